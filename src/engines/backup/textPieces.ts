import { breather } from "./breathe.ts";

/**
 * A value's compact JSON text, record by record: the books of a year are far too long to write, or to hash, in one go.
 * `asStored` keeps the order of the fields, `byName` sorts them.
 */
export function* textPieces(value: unknown, order: "asStored" | "byName", depth = 3): Generator<string> {
  const textOf = order === "byName" ? sortedText : plainText;
  const found = asJson(value);
  if (depth === 0 || typeof found !== "object" || found === null) {
    yield textOf(found);
  } else if (Array.isArray(found)) {
    yield "[";
    for (const [at, record] of found.entries()) {
      if (at > 0) yield ",";
      yield textOf(record);
    }
    yield "]";
  } else {
    yield "{";
    let isFirst = true;
    for (const name of namesOf(found, order)) {
      yield `${isFirst ? "" : ","}${JSON.stringify(name)}:`;
      isFirst = false;
      yield* textPieces((found as Fields)[name], order, depth - 1);
    }
    yield "}";
  }
}

/** The same as bytes, in pieces worth handing on; the page gets its turns in between. */
export async function* encodedPieces(
  value: unknown,
  change = (text: string) => text,
): AsyncGenerator<{ bytes: Uint8Array<ArrayBuffer>; length: number }> {
  const breathe = breather();
  const encoder = new TextEncoder();
  let batch = "";
  for (const piece of textPieces(value, "asStored")) {
    batch += piece;
    if (batch.length < 64_000) continue;
    yield { bytes: encoder.encode(change(batch)), length: batch.length };
    batch = "";
    await breathe();
  }
  yield { bytes: encoder.encode(change(batch)), length: batch.length };
}

type Fields = Record<string, unknown>;

/** JSON has no word for what is missing, and writes null for it in a list. */
const plainText = (value: unknown): string => JSON.stringify(value) ?? "null";

function sortedText(value: unknown): string {
  const found = asJson(value);
  if (typeof found !== "object" || found === null) return plainText(found);
  if (Array.isArray(found)) return `[${found.map(sortedText).join(",")}]`;
  const fields = namesOf(found, "byName").map(
    (name) => `${JSON.stringify(name)}:${sortedText((found as Fields)[name])}`,
  );
  return `{${fields.join(",")}}`;
}

/** Fields without a value are left out, as in every JSON text: a package must read back with the same checksum. */
function namesOf(record: object, order: "asStored" | "byName"): string[] {
  const names = Object.keys(record).filter((name) => isWritten((record as Fields)[name]));
  return order === "byName" ? names.sort() : names;
}

const isWritten = (value: unknown): boolean =>
  value !== undefined && typeof value !== "function" && typeof value !== "symbol";

/** Dates and their like say themselves how they are written. */
const asJson = (value: unknown): unknown =>
  typeof (value as { toJSON?: unknown } | null | undefined)?.toJSON === "function"
    ? (value as { toJSON(): unknown }).toJSON()
    : value;
