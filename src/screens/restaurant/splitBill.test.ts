import { expect, test } from "vitest";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { allOfIt, halfOfAll, nextTag, sharedLines, shareTotal, withStep } from "./splitBill.ts";

const gst = { isOn: true, slabPercent: 5, splitCgstSgst: true, isInPrice: false };

test("guests who share a table pay for the plates they take, and a free plate stays free", () => {
  const lines = [line("naan", 45, 5), line("naan", 0, 1), line("dal", 180, 1)];
  const halves = sharedLines(lines, halfOfAll(lines));
  expect(halves.map(({ qty, unitPrice }) => [qty, unitPrice])).toEqual([
    [2, 45],
    [1, 0],
    [1, 180],
  ]);
  expect(shareTotal(halves, gst)).toEqual({
    tax: { gstAmount: 14, cgstAmount: 7, sgstAmount: 7 },
    total: 284,
  });
  expect(shareTotal(halves, { ...gst, splitCgstSgst: false }).tax).toMatchObject({
    cgstAmount: 0,
    sgstAmount: 0,
  });
  expect(sharedLines(lines, withStep(allOfIt(lines), lines[0]!, 1))).toEqual(lines);
  expect(sharedLines([line("naan", 45, 1)], allOfIt(lines))[0]!.qty).toBe(1);
  expect(["A", "Y", "Z", "Guest 1"].map(nextTag)).toEqual(["B", "Z", "Z-Next", "Guest 1-Next"]);
});
