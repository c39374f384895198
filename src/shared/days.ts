/** Business days: the device's own day on the page, India's day wherever the server asks. */
import { dayMs, nowMs } from "./clock.ts";
import { oncePerVersions } from "./lists.ts";
import { isWithin, type Span, spanOfDay } from "./spans.ts";

export type DayKey = string; // YYYY-MM-DD

const two = (part: number) => String(part).padStart(2, "0");
const asDate = (time: string | number | Date): Date => (time instanceof Date ? time : new Date(time));

/** The local calendar date of a time; a text that is no time gives its first ten characters. */
export function toLocalDateKey(time: string | number | Date = nowMs()): DayKey {
  const date = asDate(time);
  if (Number.isNaN(date.getTime())) return typeof time === "string" ? time.slice(0, 10) : "";
  return `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;
}

export const todayKey = (): DayKey => toLocalDateKey(nowMs());

export const isSameDay = (a: string | number | Date, b: string | number | Date): boolean =>
  !Number.isNaN(asDate(a).getTime()) && toLocalDateKey(a) === toLocalDateKey(b);

/** Reads the local day of many times in turn. Neighbours in a list mostly share theirs, whose limits are worked out once. */
export function localDays(): (time: string) => DayKey {
  let day = "";
  let span: Span | undefined;
  return (time) => {
    // A day by itself, or nothing in a damaged record.
    if (!time || time.length === 10) return time || "";
    if (span && time.endsWith("Z") && isWithin(span, time)) return day;
    day = toLocalDateKey(time);
    span = spanOfDay(day);
    return day;
  };
}

const recordsOfDay = oncePerVersions((records: readonly { createdAt: string }[], day: DayKey): readonly object[] =>
  records.filter(isMadeOn(day)),
);

/**
 * The records made on a day, of a list that is never written to. ISO times are compared as texts, so that a year of
 * bills is looked through in a millisecond or two, once for each version of the list; a text that is no time counts by
 * its first ten characters.
 */
export const madeOn = <T extends { createdAt: string }>(records: readonly T[], day: DayKey): readonly T[] =>
  recordsOfDay(records, day) as readonly T[];

function isMadeOn(day: DayKey): (record: { createdAt: string }) => boolean {
  const span = spanOfDay(day);
  if (!span) return () => false;
  return ({ createdAt }) => {
    if (!createdAt) return false;
    if (createdAt.length === span.from.length && createdAt.endsWith("Z")) return isWithin(span, createdAt);
    return toLocalDateKey(createdAt) === day;
  };
}

/** Whether a text begins with a day; 31 February is none, though `Date` takes it for one in March. */
export const isDay = (text: string): boolean =>
  /^\d{4}-\d{2}-\d{2}/.test(text) && toLocalDateKey(new Date(`${text.slice(0, 10)}T12:00:00`)) === text.slice(0, 10);

/** How far India's clocks are ahead of UTC, all year round. */
export const indiaOffsetMs = 5.5 * 60 * 60 * 1000;

/** The date in India at a time, whatever zone the machine runs in. */
export function istDayKey(time: string | number | Date = nowMs()): DayKey {
  const date = asDate(time);
  return Number.isNaN(date.getTime()) ? "" : new Date(date.getTime() + indiaOffsetMs).toISOString().slice(0, 10);
}

const lastDay = Date.parse("9999-12-31");

/** The day `count` days after a day (before, when negative). A slip of the finger leads to the last day at most. */
export const addDays = (day: DayKey, count: number): DayKey =>
  new Date(Math.min(Date.parse(`${day}T00:00:00Z`) + Math.trunc(count) * dayMs, lastDay)).toISOString().slice(0, 10);

/** The same day of the month `months` later; the 31st becomes the last day of a shorter month and returns afterwards. */
export function addMonths(day: DayKey, months: number, anchorDay = Number(day.slice(8, 10))): DayKey {
  const first = new Date(`${day.slice(0, 7)}-01T00:00:00Z`);
  first.setUTCMonth(first.getUTCMonth() + months);
  const lastDay = new Date(Date.UTC(first.getUTCFullYear(), first.getUTCMonth() + 1, 0)).getUTCDate();
  return `${first.toISOString().slice(0, 7)}-${two(Math.min(anchorDay, lastDay))}`;
}

/** The year in which a day's financial year began: books run from April to March. */
export const financialYearOf = (day: DayKey): number => Number(day.slice(0, 4)) - (day.slice(5, 7) < "04" ? 1 : 0);

export const stepMonth = (month: string, by: number): string => addMonths(`${month}-01`, by).slice(0, 7);

/** Every day of a month, such as "2026-12"; none when it is no month. */
export function daysOfMonth(month: string): DayKey[] {
  const first = `${month}-01`;
  if (Number.isNaN(Date.parse(first))) return [];
  const last = Number(addDays(addMonths(first, 1), -1).slice(8));
  return Array.from({ length: last }, (_, at) => addDays(first, at));
}

/** The month's days under "Sun" to "Sat"; an empty text holds the place of each weekday before the 1st. */
export const monthCells = (month: string): (DayKey | "")[] => {
  const days = daysOfMonth(month);
  return [...Array<"">(days[0] ? new Date(days[0]).getUTCDay() : 0).fill(""), ...days];
};

/** Monday to Sunday of the week that a day lies in; an unreadable day gives today for both. */
export function weekOf(day: DayKey): { start: DayKey; end: DayKey } {
  const date = new Date(`${day.slice(0, 10)}T00:00:00Z`);
  if (Number.isNaN(date.getTime())) return { start: todayKey(), end: todayKey() };
  const start = addDays(day.slice(0, 10), -((date.getUTCDay() + 6) % 7));
  return { start, end: addDays(start, 6) };
}

/** As they stand in dates. */
export const shortMonths = ["Jan", "Feb", "Mar", "Apr", "May", "Jun", "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"];

/** "December 2026" */
export const monthName = (month: string): string =>
  new Date(`${month}-01T12:00:00`).toLocaleDateString("en-IN", { month: "long", year: "numeric" });

/** "dec", "December" and "Dec" are the twelfth; another word is none, 0. */
export const monthOf = (name: string): number =>
  shortMonths.findIndex((month) => name.toLowerCase().startsWith(month.toLowerCase())) + 1;

/** "26 Dec 2026", of a time or of a day; nothing of what is neither. */
export function dmy(time: DayKey | string | number | Date): string {
  const isDay = typeof time === "string" && /^\d{4}-\d\d-\d\d$/.test(time);
  const date = asDate(isDay ? `${time}T12:00:00` : time);
  return Number.isNaN(date.getTime()) ? "" : `${date.getDate()} ${shortMonths[date.getMonth()]} ${date.getFullYear()}`;
}

/** The same, and a text that is no day as it was written. */
export const dayText = (day: string): string => dmy(day) || day;

/** "06:42 pm" */
export function time12(time: string | number | Date): string {
  const date = asDate(time);
  if (Number.isNaN(date.getTime())) return "";
  const hour = date.getHours();
  return `${two(hour % 12 || 12)}:${two(date.getMinutes())} ${hour < 12 ? "am" : "pm"}`;
}

/** "26 Dec 2026, 06:42 pm" */
export const dateTimeText = (time: string | number | Date): string =>
  Number.isNaN(asDate(time).getTime()) ? "" : `${dmy(time)}, ${time12(time)}`;
