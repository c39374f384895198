/*
 * Checks the day and time helpers against a clock set to 26 December 2026, 18:42 local time,
 * before each test. Results that depend on today, such as "Yesterday" or "1m ago", are therefore
 * the same on whatever day the tests run.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { dayLabel, inPeriod, type Period, relativeTime, rowTime } from "./days.ts";

/**
 * Months count from 0, so 11 is December.
 */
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
  // `Date` rolls a day below 1 back into the month before: 25 days ago is 1 December, 26 days ago
  // is day 0, which is 30 November.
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
  // The last age is 3660 seconds, 61 minutes before 18:42, and reads as a time of day.
  const ages = [14, 59, 61, 61 * 60].map((seconds) => relativeTime(now - seconds * 1000));
  expect(ages).toEqual(["Just now", "59s ago", "1m ago", "05:41 pm"]);
  expect([relativeTime("soon"), rowTime("soon")]).toEqual(["", ""]);
});
