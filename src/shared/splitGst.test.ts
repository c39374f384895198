/*
 * Checks that tax parts are rounded to the paisa and add up to the tax, and that totals end on
 * whole rupees.
 */
import { expect, test } from "vitest";
import { rupeeTotal, splitGst } from "./splitGst.ts";

// 99.99 at 2.5 % is 2.49975, so each half becomes 2.50 and the tax 5.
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
