import { expect, test } from "vitest";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { otherPortion } from "../bills/orderLines.ts";
import { type Adjustments, howItCameAbout, noAdjustments, type Paying, paymentOf, tableBill } from "./tableBill.ts";

const gst = (isOn: boolean) => ({ isOn, slabPercent: 5, splitCgstSgst: true, isInPrice: false });

/** Sums worked out by hand. */
test.each<[what: string, lines: [number, number][], typed: Partial<Adjustments>, tax: boolean, expected: number[]]>([
  [
    "the lines alone",
    [
      [260, 1],
      [45, 4],
      [210, 1],
      [60, 2],
    ],
    {},
    false,
    [770, 0, 0, 770],
  ],
  [
    "5 % on top",
    [
      [260, 1],
      [45, 4],
      [210, 1],
      [60, 2],
    ],
    {},
    true,
    [770, 0, 38.5, 809],
  ],
  ["tax after the discount", [[770, 1]], { discount: "50" }, true, [770, 50, 36, 756]],
  ["10 % of 455", [[455, 1]], { discountType: "PERCENT", discount: "10" }, false, [455, 46, 0, 409]],
  ["210 with tax", [[210, 1]], {}, true, [210, 0, 10.5, 221]],
  ["never below nothing", [[100, 1]], { discount: "500", roundOff: "-3" }, true, [100, 100, 0, 0]],
  [
    "the round-off is left of a bill given free",
    [[100, 1]],
    { discount: "500", roundOff: "2" },
    false,
    [100, 100, 0, 2],
  ],
  ["more than 100 %", [[100, 1]], { discountType: "PERCENT", discount: "150" }, false, [100, 100, 0, 0]],
  ["−0.40 rounds away", [[100, 1]], { roundOff: "-0.4" }, false, [100, 0, 0, 100]],
  ["letters are no round-off", [[100, 1]], { roundOff: "abc" }, false, [100, 0, 0, 100]],
])("%s", (_, priced, typed, tax, expected) => {
  const lines = priced.map(([price, qty], at) => line(`d${at}`, price, qty));
  const bill = tableBill(lines, { ...noAdjustments, ...typed }, gst(tax));
  expect([bill.subTotal, bill.discountAmount, bill.gstTotal, bill.total]).toEqual(expected);
  expect(bill.cgstAmount + bill.sgstAmount).toBeCloseTo(bill.gstTotal, 2);
});

test("a total says how it came about", () => {
  const bill = tableBill([line("thali", 770, 1)], { ...noAdjustments, discount: "50", roundOff: "-1" }, gst(true));
  expect(howItCameAbout(bill)).toBe("₹770 − ₹50 + GST ₹36.00 − ₹1");
  expect(howItCameAbout(tableBill([line("thali", 770, 1)], noAdjustments, gst(false)))).toBe("");
});

const paying = (fields: Partial<Paying>): Paying => ({
  mode: "UPI",
  cash: "0",
  upi: "0",
  accountId: "",
  customerName: "",
  customerPhone: "",
  ...fields,
});

test("a payment covers the bill to the rupee, and credit needs somebody to owe it", () => {
  expect(paymentOf(756, paying({})).parts).toEqual({ cash: 0, upi: 756, card: 0, udhaar: 0 });
  const split = { mode: "SPLIT", cash: "300", upi: "100" } as const;
  expect(paymentOf(450, paying({ ...split, upi: "200" })).refusal).toBe(
    "Cash (₹300) + UPI (₹200) total cannot exceed Bill Total ₹450.",
  );
  expect(paymentOf(450, paying(split)).refusal).toMatch(/^₹50 Udhaar Due ke liye/);
  expect(paymentOf(450, paying({ ...split, accountId: "k1" }))).toEqual({
    parts: { cash: 300, upi: 100, card: 0, udhaar: 50 },
  });
  const suresh = { mode: "UDHAAR", customerName: "Suresh" } as const;
  expect(paymentOf(450, paying({ ...suresh, customerPhone: "982601187" })).refusal).toBeTruthy();
  expect(paymentOf(450, paying({ ...suresh, customerPhone: "+91 98260 11876" })).refusal).toBeUndefined();
});

test("a dish that left the menu still changes between half and full", () => {
  const half = otherPortion(line("old", 100, 1), undefined);
  expect(half).toMatchObject({ portion: "HALF", unitPrice: 60 });
  expect(otherPortion(half, undefined)).toMatchObject({ portion: "FULL", unitPrice: 100 });
});
