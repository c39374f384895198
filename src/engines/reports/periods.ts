/** Which days a report speaks of, and which ones just before they are compared with. Days are the device's own. */
import { nowMs } from "../../shared/clock.ts";
import { addDays, addMonths, type DayKey, localDays, toLocalDateKey, weekOf } from "../../shared/days.ts";

export const REPORT_PERIOD_OPTIONS = [
  { value: "TODAY", label: "Today" },
  { value: "YESTERDAY", label: "Yesterday" },
  { value: "THIS_WEEK", label: "This Week" },
  { value: "LAST_WEEK", label: "Last Week" },
  { value: "THIS_MONTH", label: "This Month" },
  { value: "LAST_MONTH", label: "Last Month" },
  { value: "THIS_QUARTER", label: "This Quarter" },
  { value: "LAST_QUARTER", label: "Last Quarter" },
  { value: "THIS_YEAR", label: "This Year" },
  { value: "LAST_YEAR", label: "Last Year" },
  { value: "CUSTOM", label: "Custom Date Range" },
] as const;

export type PeriodPreset = (typeof REPORT_PERIOD_OPTIONS)[number]["value"];

/** Both days are included. */
export interface DateRange {
  startDate: DayKey;
  endDate: DayKey;
}

export interface ReportPeriod extends DateRange {
  preset: PeriodPreset;
  startIso: string;
  endIso: string;
  label: string;
}

export const monthOf = (day: DayKey): DateRange => monthsFrom(day, 0, 1);

/** `count` whole months, the first one `shift` months from the month of a day. */
export function monthsFrom(day: DayKey, shift: number, count: number): DateRange {
  const startDate = addMonths(`${day.slice(0, 7)}-01`, shift);
  return { startDate, endDate: addDays(addMonths(startDate, count), -1) };
}

const quarterOf = (day: DayKey): number => Math.ceil(Number(day.slice(5, 7)) / 3);

export const quarterFrom = (day: DayKey, shift: number): DateRange =>
  monthsFrom(`${day.slice(0, 4)}-${String(quarterOf(day) * 3 - 2).padStart(2, "0")}-01`, shift * 3, 3);

export function yearFrom(day: DayKey, shift: number): DateRange {
  const year = Number(day.slice(0, 4)) + shift;
  return { startDate: `${year}-01-01`, endDate: `${year}-12-31` };
}

const week = (day: DayKey): DateRange => {
  const { start, end } = weekOf(day);
  return { startDate: start, endDate: end };
};

const oneDay = (day: DayKey): DateRange => ({ startDate: day, endDate: day });

export function resolveReportPeriod(
  preset: PeriodPreset = "THIS_MONTH",
  startDate?: DayKey,
  endDate?: DayKey,
  now: number | string | Date = nowMs(),
): ReportPeriod {
  const [range, label] = daysOf(preset, toLocalDateKey(now), startDate, endDate);
  const midnight = (day: DayKey) => {
    const [year, month, date] = day.split("-").map(Number) as [number, number, number];
    return new Date(year, month - 1, date);
  };
  const first = midnight(range.startDate);
  const last = midnight(range.endDate);
  last.setHours(23, 59, 59, 999);
  return {
    preset,
    startDate: toLocalDateKey(first),
    endDate: toLocalDateKey(last),
    startIso: first.toISOString(),
    endIso: last.toISOString(),
    label,
  };
}

function daysOf(preset: PeriodPreset, today: DayKey, start?: DayKey, end?: DayKey): [DateRange, label: string] {
  switch (preset) {
    case "TODAY":
      return [oneDay(today), "Today"];
    case "YESTERDAY":
      return [oneDay(addDays(today, -1)), "Yesterday"];
    case "THIS_WEEK":
      return [week(today), "This Week"];
    case "LAST_WEEK":
      return [week(addDays(today, -7)), "Last Week"];
    case "THIS_MONTH":
      return [monthOf(today), "This Month"];
    case "LAST_MONTH":
      return [monthsFrom(today, -1, 1), "Last Month"];
    case "THIS_QUARTER":
      return [quarterFrom(today, 0), `Q${quarterOf(today)} (This Quarter)`];
    case "LAST_QUARTER": {
      const range = quarterFrom(today, -1);
      return [range, `Q${quarterOf(range.startDate)} ${range.startDate.slice(0, 4)} (Last Quarter)`];
    }
    case "THIS_YEAR":
      return [yearFrom(today, 0), `This Year (${today.slice(0, 4)})`];
    case "LAST_YEAR":
      return [yearFrom(today, -1), `Last Year (${yearFrom(today, -1).startDate.slice(0, 4)})`];
    default:
      return start && end
        ? [{ startDate: start, endDate: end }, `${start} to ${end}`]
        : [monthOf(today), "Custom (Current Month)"];
  }
}

/** The like period just before: the month before a month, and as many days before any other stretch. */
export function resolveComparisonPeriod(
  period: Pick<ReportPeriod, "preset" | "startDate" | "endDate">,
  now: number | string | Date = nowMs(),
): ReportPeriod {
  const { preset, startDate, endDate } = period;
  const custom = (range: DateRange) => resolveReportPeriod("CUSTOM", range.startDate, range.endDate, now);
  switch (preset) {
    case "TODAY":
      return resolveReportPeriod("YESTERDAY", undefined, undefined, now);
    case "THIS_WEEK":
      return resolveReportPeriod("LAST_WEEK", undefined, undefined, now);
    case "THIS_MONTH":
      return resolveReportPeriod("LAST_MONTH", undefined, undefined, now);
    case "THIS_QUARTER":
      return resolveReportPeriod("LAST_QUARTER", undefined, undefined, now);
    case "THIS_YEAR":
      return resolveReportPeriod("LAST_YEAR", undefined, undefined, now);
    case "LAST_MONTH":
      return custom(monthsFrom(startDate, -1, 1));
    case "LAST_QUARTER":
      return custom(monthsFrom(startDate, -3, 3));
    case "LAST_YEAR":
      return custom(yearFrom(startDate, -1));
    default: {
      const days = Math.round((Date.parse(endDate) - Date.parse(startDate)) / 86_400_000) + 1;
      return custom({ startDate: addDays(startDate, -days), endDate: addDays(startDate, -1) });
    }
  }
}

/** Whether a record belongs: a day as entered counts as it is, a time by the device's own day. */
export function isInPeriod(text: string | undefined, { startDate, endDate }: DateRange): boolean {
  if (!text) return false;
  const day = text.includes("T") ? toLocalDateKey(text) : text.slice(0, 10);
  return startDate <= day && day <= endDate;
}

/** The same for a year of records: neighbours mostly share a day, which is then read only once. */
export function inPeriod({ startDate, endDate }: DateRange): (text: string | undefined) => boolean {
  const dayOf = localDays();
  return (text) => {
    if (!text) return false;
    const day = dayOf(text);
    return startDate <= day && day <= endDate;
  };
}
