import { expect, test } from "vitest";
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
