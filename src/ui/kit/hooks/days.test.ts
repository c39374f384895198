import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../../shared/clock.ts";
import { dayLabel, inPeriod, type Period, readDay, relativeTime, rowTime, spanText } from "./days.ts";

const now = new Date(2026, 11, 26, 18, 42).getTime();
beforeEach(() => setClock(now));
afterEach(() => setClock());

test.each<[Period, number, boolean]>([
  ["today", 0, true],
  ["today", 1, false],
  ["yesterday", 1, true],
  ["week", 6, true],
  ["week", 7, false],
  ["month", 25, true],
  ["month", 26, false],
  ["all", 900, true],
])("%s, a bill of %d days ago: %s", (period, daysAgo, expected) => {
  expect(inPeriod(new Date(2026, 11, 26 - daysAgo, 0, 5), period)).toBe(expected);
});

test("a chosen day holds that day alone, and an unreadable time is in no period", () => {
  expect(inPeriod(new Date(2026, 11, 20, 23, 59), "custom", "2026-12-20")).toBe(true);
  expect(inPeriod(new Date(2026, 11, 21, 0, 1), "custom", "2026-12-20")).toBe(false);
  expect(inPeriod("soon", "today")).toBe(false);
});

test("days and times read as people say them", () => {
  expect([0, 1, 2].map((ago) => dayLabel(new Date(2026, 11, 26 - ago)))).toEqual(["Today", "Yesterday", "24 Dec 2026"]);
  expect(dayLabel("2026-12-26")).toBe("Today");
  expect(rowTime(now)).toBe("26 Dec, 06:42 pm");
  expect(rowTime(new Date(2025, 11, 26))).toBe("26 Dec 2025");
  const ages = [14, 59, 61, 61 * 60].map((seconds) => relativeTime(now - seconds * 1000));
  expect(ages).toEqual(["Just now", "59s ago", "1m ago", "05:41 pm"]);
  expect([relativeTime("soon"), rowTime("soon")]).toEqual(["", ""]);
});

test("a typed day is read as people here write it, and a period is said briefly", () => {
  const today = "2026-12-26";
  const typed = { "5": "2026-12-05", "5/1": "2027-01-05", "05-01-27": "2027-01-05", "5 jan 2027": "2027-01-05" };
  for (const [text, day] of Object.entries(typed)) expect(readDay(text, today), text).toBe(day);
  expect([readDay("28/12", "2027-01-02"), readDay("5/1", today, { max: today })]).toEqual(["2026-12-28", "2026-01-05"]);
  expect(["2026-2-3", "31/2", "kal", ""].map((text) => readDay(text, today))).toEqual([
    "2026-02-03",
    undefined,
    undefined,
    undefined,
  ]);
  expect(spanText("2026-12-26", "2026-12-26")).toBe("26 Dec 2026");
  expect(spanText("2026-12-01", "2026-12-31")).toBe("1 – 31 Dec 2026");
  expect(spanText("2026-11-28", "2026-12-04")).toBe("28 Nov – 4 Dec 2026");
  expect(spanText("2026-12-28", "2027-01-03")).toBe("28 Dec 2026 – 3 Jan 2027");
});
