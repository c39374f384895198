import { beforeEach, expect, test } from "vitest";
import { defineBook } from "../documents/index.ts";
import { allOrNothing } from "./allOrNothing.ts";
import { replayable } from "./replayable.ts";

interface Shelf {
  stock: { id: string; pieces: number }[];
  note?: string;
  log: string[];
}

const book = (area: string) =>
  defineBook<Shelf>({
    keyOf: (id) => `posting_${area}_${id}`,
    isKey: (key) => key.startsWith(`posting_${area}_`),
    blank: () => ({ stock: [], log: [] }),
    backup: "shop",
    reset: "never",
    afterFailure: ["log"],
  });
const [shelf, ledger] = [book("shelf"), book("ledger")];
let shop = 0;
beforeEach(() => void shop++);

test("a posting that fails in its second book leaves the first as it was, but for what may stay", () => {
  const id = String(shop);
  shelf.change(id, (draft) => void draft.stock.push({ id: "soap", pieces: 10 }));
  const before = shelf.read(id);
  const post = () => {
    shelf.change(id, (draft) => {
      draft.stock[0]!.pieces = 4;
      draft.note = "half done";
      draft.log.push("tried");
    });
    ledger.change(id, (draft) => void draft.stock.push({ id: "due", pieces: 1 }));
    throw new Error("The ledger is closed.");
  };
  expect(() => allOrNothing(post)).toThrow("The ledger is closed.");
  expect(shelf.read(id)).toEqual({ ...before, log: ["tried"] });
  expect(ledger.exists(id)).toBe(false);
});

test("one key books once; a refused attempt may be repeated", () => {
  const known = new Map<string, { success: boolean; receipt?: number }>();
  const answers = { find: (key: string) => known.get(key), keep: known.set.bind(known) };
  let booked = 0;
  const collect = (key: string | undefined, isOpen = true) =>
    replayable(key, answers, () => (isOpen ? { success: true, receipt: ++booked } : { success: false }));
  expect(collect("a", false)).toEqual({ success: false });
  expect([collect("a"), collect("a")]).toEqual([
    { success: true, receipt: 1 },
    { success: true, receipt: 1, isIdempotentReplay: true },
  ]);
  expect(collect(undefined)).toEqual({ success: true, receipt: 2 });
});
