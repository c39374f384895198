import { expect, test } from "vitest";
import { goneAndBack, readQuantity, unitsOfTrade } from "./units.ts";

test.each([
  ["250g", "Kg", 0.25],
  ["250 gm", "Kg", 0.25],
  ["1 kg 250 g", "Kg", 1.25],
  ["1,5", "Kg", 1.5],
  ["0,250", "Kg", 0.25],
  ["1/2", "Kg", 0.5],
  ["1.5kg", "Gram", 1500],
  ["500 ml", "Litre", 0.5],
  ["50 kg", "QTL", 0.5],
  ["1,250", "Kg", undefined],
  ["1,250", "Pc", 1250],
  ["250 ml", "Kg", undefined],
  ["12x", "Kg", undefined],
  ["1.2.3", "Kg", undefined],
  ["", "Kg", undefined],
  ["0.5", "Dozen", 0.5],
  ["1.5", "Dozen", 1.5],
  ["6 pc", "Dozen", 0.5],
  ["half dozen", "Dozen", 0.5],
  ["half a dozen", "Pc", 6],
  ["0.3", "Dozen", undefined],
  ["0.5", "Pc", undefined],
  ["0.5", "Box", undefined],
  ["2", "Box", 2],
  ["0.5", "", 0.5],
  ["4/10", "Strip", 0.4],
  ["half", "Strip", 0.5],
  ["4/10", "Pc", undefined],
])("%s of an item sold by %s", (typed, unit, quantity) => {
  expect(readQuantity(typed, unit)).toBe(quantity);
});

test.each([
  [
    ["KG", "Boori", "Piece"],
    ["Pc", "Boori", "Kg"],
  ],
  [
    ["Strip", "Tablet", "Piece"],
    ["Strip", "Tablet", "Pc"],
  ],
  [
    ["Service", "Session", "Piece"],
    ["Service", "Session", "Pc"],
  ],
])("a trade of %j offers first %j", (own, first) => {
  expect(unitsOfTrade(own).slice(0, 3)).toEqual(first);
});

test("goods of older bills that came back are told apart from what was sold, and what evened out is left out", () => {
  const lines = [500, -500].map((quantity) => ({ quantity, unit: "Gram" }));
  const pieces = { quantity: -6, unit: "Pc" };
  expect(goneAndBack([...lines, pieces, { quantity: 2, unit: "Litre" }])).toEqual({ gone: "2 Litre", back: "6" });
  expect(goneAndBack([])).toEqual({ gone: "0", back: "0" });
});
