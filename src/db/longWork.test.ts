import { expect, test } from "vitest";
import { parseInPieces, stringifyInPieces, TooLongText, TooManyParts } from "./longJson.ts";

/** Records within lists within records, with names and texts that look like signs. */
function invented(random: () => number, depth = 0): unknown {
  const pick = Math.floor(random() * (depth > 4 ? 5 : 8));
  const names = ["", "7", "12", "a", '"', "__proto__", "},", "\\", "ग्राहक", "[", "constructor", "length"];
  const name = () => names[Math.floor(random() * names.length)]!;
  if (pick < 5) return [null, true, random() * 1e6, name() + name(), -0.5][pick];
  const inner = Array.from({ length: Math.floor(random() * 7) }, () => invented(random, depth + 1));
  if (pick < 7) return inner;
  // As a text, because a record written here would take "__proto__" for its kind.
  return JSON.parse(`{${inner.map((value) => `${JSON.stringify(name())}:${JSON.stringify(value)}`)}}`);
}

test("a long text is read and written in pieces as it would be in one", async () => {
  const seed = Date.now();
  let state = seed;
  const random = () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  for (let round = 0; round < 400; round++) {
    const value = { list: [invented(random), invented(random)], field: invented(random) };
    const text = JSON.stringify(value, null, round % 2);
    const read = await parseInPieces(Buffer.from(text), undefined, Math.floor(random() * 60));
    expect(JSON.stringify(read), `seed ${seed}: ${text}`).toBe(JSON.stringify(value));
    let written = "";
    for await (const portion of stringifyInPieces(value)) written += portion;
    expect(written, `seed ${seed}`).toBe(JSON.stringify(value));
  }
});

test.each(['{"a":[1,2', '{"a":[1,2}', '[1,"x":2]', "[1,2]]", '{"a":1,2}', "[1,2],[3]"])(
  "%s is refused, wherever it is cut",
  async (text) => {
    for (const piece of [0, 2, 100]) await expect(parseInPieces(Buffer.from(text), undefined, piece)).rejects.toThrow();
  },
);

test("what holds more parts than anybody sends is not read at all", async () => {
  const limits = { depth: 3, records: 5, fields: 6, text: 9 };
  for (const text of ["[[[[1]]]]", "[[],[],[],[],[]]", "[1,2,3,4,5,6,7,8]"]) {
    await expect(parseInPieces(Buffer.from(text), limits)).rejects.toThrow(TooManyParts);
  }
  await expect(parseInPieces(Buffer.from('["0123456789"]'), limits)).rejects.toThrow(TooLongText);
});
