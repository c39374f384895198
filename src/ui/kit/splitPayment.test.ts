/*
 * Checks splitPayment with a table of typed amounts and with a sweep of totals, where no paise may
 * be lost or turn negative.
 */
import { expect, test } from "vitest";
import { roundPaise } from "../../shared/money.ts";
import { type PayMode, splitPayment } from "./splitPayment.ts";

// In the fifth row cash takes 300 of 450, UPI is cut from 200 to the remaining 150, and 500 typed
// against 450 sets the error.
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
  // Relies on the parts keeping their key order: cash, upi, card, udhaar.
  expect(Object.values(split.parts)).toEqual(parts);
  expect(split.due).toBe(split.parts.udhaar);
  expect(split.error !== undefined).toBe(isRefused);
});

test("whatever is typed, the parts add up to the bill", () => {
  for (let paise = 0; paise < 3000; paise += 7) {
    const total = paise / 100;
    const { parts } = splitPayment("SPLIT", total, String((paise * 3) % 1900), String(paise / 300));
    // Card is left out because SPLIT never fills it.
    expect(roundPaise(parts.cash + parts.upi + parts.udhaar)).toBe(roundPaise(total));
    expect(Math.min(parts.cash, parts.upi, parts.udhaar)).toBeGreaterThanOrEqual(0);
  }
});
