import { dayMs } from "../../shared/clock.ts";
import { type DayKey, indiaOffsetMs, istDayKey, toLocalDateKey } from "../../shared/days.ts";

/** From midnight to midnight, as the stored ISO times say it: `from` belongs to the day, `until` to the next. */
export interface DaySpan {
  day: DayKey;
  from: string;
  until: string;
  /** Counts only what was written down later on that day. */
  after?: string;
}

/** The server closes days by India's clock, whatever zone it runs in. */
export function indianDay(day: DayKey): DaySpan {
  const from = Date.parse(`${day}T00:00:00.000Z`) - indiaOffsetMs;
  return istDayKey(from) === day ? spanOf(day, from, from + dayMs) : { day, from: "", until: "" };
}

/** The page closes the days of its own clock. */
export function deviceDay(day: DayKey): DaySpan {
  const midnight = new Date(`${day}T00:00:00`);
  if (toLocalDateKey(midnight) !== day) return { day, from: "", until: "" };
  const next = new Date(midnight);
  next.setDate(next.getDate() + 1);
  return spanOf(day, midnight.getTime(), next.getTime());
}

const spanOf = (day: DayKey, from: number, until: number): DaySpan => ({
  day,
  from: new Date(from).toISOString(),
  until: new Date(until).toISOString(),
});

/** A time that nobody can read lies in no day. */
export function isWithin({ from, until }: DaySpan, time: unknown): boolean {
  if (typeof time !== "string" || !time || !from) return false;
  // Years of bills are looked through as texts; only a time written in another way has to be read.
  if (time.length === from.length && time.endsWith("Z")) return time >= from && time < until;
  const ms = Date.parse(time);
  return ms >= Date.parse(from) && ms < Date.parse(until);
}
