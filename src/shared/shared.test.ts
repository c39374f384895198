/*
 * Checks the small shared helpers for money, ids, days and phones against worked values. The id
 * test sets the clock to a fixed moment, so a hook sets it again after each test.
 */
import { afterEach, expect, test } from "vitest";
import { setClock } from "./clock.ts";
import { addDays, addMonths, istDayKey } from "./days.ts";
import { cleanBizId, newId } from "./ids.ts";
import { compactRupees, formatInr, parseAmount, roundPaise, roundRupee } from "./money.ts";
import { isWhatsAppNumber, phoneKey, whatsAppChatLink } from "./phones.ts";

afterEach(() => setClock());

// Half up means towards the larger number, so -2.5 gives -2. 1.005 * 100 is 100.49999999999999 in
// floating point, which plain rounding would take down to 1.
test("money is rounded half up, to the rupee and to the paisa, also where floating point falls short", () => {
  expect([2.5, -2.5, 0.4999, 1e21].map(roundRupee)).toEqual([3, -2, 0, 1e21]);
  expect([1.005, 10.075, -1.005, 1e-7, Number.NaN].map(roundPaise)).toEqual([1.01, 10.08, -1, 0, 0]);
});

test.each([
  [formatInr(124860), "₹1,24,860"],
  [formatInr(950.5), "₹950.50"],
  [formatInr(-500), "-₹500"],
  [formatInr(-0.001), "₹0"],
  [formatInr(905, "paise"), "₹905.00"],
  [compactRupees(1250000), "₹12.5L"],
])("%s reads %s", (text, expected) => expect(text).toBe(expected));

test("typed amounts are read with or without signs, and rubbish is nothing", () => {
  expect(["₹1,250.50", " 40 ", "abc", "", null].map(parseAmount)).toEqual([1250.5, 40, 0, 0, 0]);
});

// The clock stands still, so the time cannot tell these ids apart. The Set drops repeats, and a
// size of 10,000 means there were none.
test("ids never repeat, also ten thousand in one millisecond with a short random part", () => {
  setClock(1_700_000_000_000);
  const ids = new Set(Array.from({ length: 10_000 }, () => newId("bill", 2)));
  expect(ids.size).toBe(10_000);
  expect([cleanBizId("biz 7/ab"), cleanBizId(""), cleanBizId(undefined)]).toEqual(["biz_7_ab", "default", "default"]);
});

test("India's day begins at 18:30 UTC, and a monthly date returns to its anchor", () => {
  expect([istDayKey("2026-12-30T18:29:59Z"), istDayKey("2026-12-30T18:30:00Z")]).toEqual(["2026-12-30", "2026-12-31"]);
  expect(addMonths("2027-01-31", 1)).toBe("2027-02-28");
  // The third argument carries the anchor day 31, which "2027-02-28" alone no longer shows.
  expect(addMonths("2027-02-28", 1, 31)).toBe("2027-03-31");
});

// So many days lie beyond what a Date can hold, hence the last day with a four-digit year.
test("a phone number typed as days of credit gives a day, and no crash", () => {
  expect(addDays("2026-12-31", 9876543210)).toBe("9999-12-31");
  expect([addDays("2028-03-01", -1), addDays("2026-12-31", 1)]).toEqual(["2028-02-29", "2027-01-01"]);
});

test("one phone written three ways is one person; a placeholder is nobody", () => {
  expect(["+91 98260 41200", "098260-41200", "9826041200"].map(phoneKey)).toEqual(Array(3).fill("9826041200"));
  expect(phoneKey("98XXXXXXXX")).toBe("");
  // The "&" has to become %26, or it would end the text parameter.
  expect(whatsAppChatLink("98260 41200", "₹5 & more")).toBe("https://wa.me/919826041200?text=%E2%82%B95%20%26%20more");
});

// "0731 2551234" has the digits of a mobile behind a zero, 7312551234; only the way it is written,
// code and number apart, marks it as a landline.
test.each([
  ["98260 41200", true],
  ["+91 98260-41200", true],
  ["098260 41200", true],
  ["+971 50 123 4567", true],
  ["0731 2551234", false],
  ["(0731) 2551234", false],
  ["011-23456789", false],
  ["2551234", false],
  ["98XXXXXXXX", false],
  [undefined, false],
])("a bill by WhatsApp to %j: %j", (phone, canGo) => expect(isWhatsAppNumber(phone)).toBe(canGo));
