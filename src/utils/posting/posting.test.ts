import { beforeEach, expect, test } from "vitest";
import { allOrNothing, stateOf } from "../books/allOrNothing.ts";
import { replayable } from "../books/replayable.ts";
import { defineBook } from "../documents/index.ts";
import { readCsv, toCsv } from "./csv.ts";
import { rupeeTotal, splitGst } from "./splitGst.ts";

test("a list comes back from a spreadsheet's file as it was, and runs no formula there", () => {
  const rows = [
    ["Name", "Amount", "Phone"],
    ['=HYPERLINK("http://x")', "-12.5", "+91 98260-12345"],
    ["@SUM(1,99)", "-3.2%", ""],
    ['Chai "special", बड़ा\nkulhad', "1,24,860", "-"],
  ];
  const file = toCsv(rows);
  expect(file).toContain(`"'=HYPERLINK(""http://x"")"`);
  expect(file).toContain(`,-12.5,+91 98260-12345`);
  expect(file).toContain(",-3.2%,");
  expect(readCsv(`\uFEFF${file}`)).toEqual(rows);
  expect(readCsv('Naam;Baaki\r\n"Asha; Indore";500\r\n\r\n')).toEqual([
    ["Naam", "Baaki"],
    ["Asha; Indore", "500"],
  ]);
});

test.each([
  [99.99, 5, false, [2.5, 2.5, 0], 5],
  [299.97, 5, false, [7.5, 7.5, 0], 15],
  [1000, 18, true, [0, 0, 180], 180],
  [50, 0, false, [0, 0, 0], 0],
])("tax on %d at %d %% splits to the paisa", (taxable, rate, isInterState, parts, tax) => {
  const split = splitGst(taxable, rate, isInterState);
  expect([split.cgstAmount, split.sgstAmount, split.igstAmount]).toEqual(parts);
  expect(split.taxAmount).toBe(tax);
});

test("a total ends on whole rupees and says what that changed", () => {
  expect(rupeeTotal(284.97)).toEqual({ grandTotal: 285, roundOff: 0.03 });
  expect(rupeeTotal(284.49)).toEqual({ grandTotal: 284, roundOff: -0.49 });
});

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
  expect(() => allOrNothing([stateOf(shelf, id, ["log"]), stateOf(ledger, id)], post)).toThrow("The ledger is closed.");
  expect(shelf.read(id)).toEqual({ ...before, log: ["tried"] });
  expect(ledger.read(id).stock).toEqual([]);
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
