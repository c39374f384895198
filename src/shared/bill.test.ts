import { expect, test } from "vitest";
import { billTotals, COUNTERS, mayOwe, type PayMode, splitPayment, taxByLine } from "./bill.ts";
import { roundPaise, sumOf } from "./money.ts";

test.each<[PayMode, number, string, string, [cash: number, upi: number, card: number, udhaar: number], boolean]>([
  ["CASH", 99.5, "10", "10", [99.5, 0, 0, 0], false],
  ["CARD", 450, "", "", [0, 0, 450, 0], false],
  ["UDHAAR", 450, "300", "", [0, 0, 0, 450], false],
  ["SPLIT", 450, "300", "100", [300, 100, 0, 50], false],
  ["SPLIT", 450, "300", "200", [300, 150, 0, 0], true],
  ["SPLIT", 100, "₹500", "", [100, 0, 0, 0], true],
  ["SPLIT", 99.5, "-5", "abc", [0, 0, 0, 99.5], false],
])("%s of ₹%d with %s cash and %s UPI", (mode, total, cash, upi, parts, isRefused) => {
  const split = splitPayment(mode, total, cash, upi);
  expect(Object.values(split.parts)).toEqual(parts);
  expect(split.due).toBe(split.parts.udhaar);
  expect(split.error !== undefined).toBe(isRefused);
});

test("whatever is typed, the parts add up to the bill", () => {
  for (let paise = 0; paise < 3000; paise += 7) {
    const total = paise / 100;
    const { parts } = splitPayment("SPLIT", total, String((paise * 3) % 1900), String(paise / 300));
    expect(roundPaise(parts.cash + parts.upi + parts.udhaar)).toBe(roundPaise(total));
    expect(Math.min(parts.cash, parts.upi, parts.udhaar)).toBeGreaterThanOrEqual(0);
  }
});

const rupees = (price: number, gstRate = 5) => ({ price, quantity: 1, gstRate });

test.each<[what: string, ...Parameters<typeof billTotals>, books: [subTotal: number, tax: number, total: number]]>([
  ["own rates, to the paisa", [rupees(99.9), rupees(100, 18)], { gst: {} }, COUNTERS.toThePaisa, [199.9, 23, 222.9]],
  ["one rate, to the rupee", [rupees(99.9)], { gst: { slabPercent: 5 } }, COUNTERS.toTheRupee, [99.9, 5, 105]],
  ["tax in rupees", [rupees(90)], { gst: { slabPercent: 5 } }, COUNTERS.taxInRupees, [90, 5, 95]],
  ["a slab of 0", [rupees(100)], { gst: { slabPercent: 0 } }, COUNTERS.toTheRupee, [100, 0, 100]],
  ["tax in the price", [rupees(100)], { gst: { isInPrice: true } }, COUNTERS.toThePaisa, [95.24, 4.76, 100]],
  [
    "tax in the price, one rate, less ₹10",
    [rupees(118)],
    { discount: 10, gst: { slabPercent: 18, isInPrice: true } },
    COUNTERS.toTheRupee,
    [101.53, 16.47, 108],
  ],
])("%s", (_, lines, terms, counter, [subTotal, gstTotal, total]) => {
  const made = billTotals(lines, terms, counter);
  expect(made).toMatchObject({ subTotal, gstTotal, total });
  expect(Math.abs(made.subTotal - made.discount + made.gstTotal - made.total)).toBeLessThanOrEqual(0.5);
});

test("CGST and SGST of goods of several rates add up to what the counter shows, whatever their order", () => {
  for (let paise = 101; paise < 9000; paise += 37) {
    const lines = [rupees(paise / 100, 18), rupees((paise % 700) / 100), rupees((paise * 3) / 100, 12), rupees(20, 18)];
    const { gstTotal, cgstAmount, sgstAmount } = billTotals(lines, { gst: {} }, COUNTERS.toThePaisa);
    const taxes = taxByLine(lines, gstTotal);
    expect([sumOf(taxes, ({ cgstAmount: cgst }) => cgst), sumOf(taxes, ({ sgstAmount: sgst }) => sgst)]).toEqual([
      cgstAmount,
      sgstAmount,
    ]);
    for (const { tax, cgstAmount: cgst, sgstAmount: sgst } of taxes) {
      expect(roundPaise(cgst + sgst)).toBe(tax);
      expect(Math.abs(cgst - sgst)).toBeLessThan(0.015);
    }
  }
});

test("who may owe: at a counter an account or a name with a mobile, and less where less is asked", () => {
  const ramesh = { name: "Ramesh", phone: "98260 41200" };
  const people = [ramesh, { accountId: "k1" }, { ...ramesh, name: " " }, { ...ramesh, phone: "98260" }, {}];
  expect(people.map(mayOwe.atCounter)).toEqual([true, true, false, false, false]);
  expect(people.map(mayOwe.byMobile)).toEqual([true, false, true, false, false]);
  expect([...people, { name: "Walk-in Guest" }].map(mayOwe.onCorrection)).toEqual([
    true,
    true,
    true,
    true,
    false,
    false,
  ]);
});
