/** When a bill was made, as its slip shows it. */
import { nowMs } from "../../shared/clock.ts";
import { indiaOffsetMs, monthOf } from "../../shared/days.ts";

/** The page prints the device's time; the server, wherever it stands, India's. */
export type PrintedClock = "device" | "india";

export interface PrintedMoment {
  /** "05-03-2026" */
  dateStr: string;
  /** "03:05 PM" */
  timeStr: string;
}

export function formatReceiptDateAndTime(
  createdAtIso?: string,
  dateText?: string,
  clock: PrintedClock = "device",
): PrintedMoment {
  const created = createdAtIso ? Date.parse(createdAtIso) : Number.NaN;
  if (!Number.isNaN(created)) return shown(wallTime(created, clock));
  return shown(readDayFirst(dateText ?? "") ?? wallTime(Date.parse(isoPart(dateText)) || nowMs(), clock));
}

type WallTime = [day: number, month: number, year: number, hour: number, minute: number];

function wallTime(ms: number, clock: PrintedClock): WallTime {
  const date = new Date(ms);
  if (clock === "device")
    return [date.getDate(), date.getMonth() + 1, date.getFullYear(), date.getHours(), date.getMinutes()];
  const india = new Date(ms + indiaOffsetMs);
  return [
    india.getUTCDate(),
    india.getUTCMonth() + 1,
    india.getUTCFullYear(),
    india.getUTCHours(),
    india.getUTCMinutes(),
  ];
}

const isoPart = (text = "") => (/^\d{4}-\d{2}-\d{2}/.test(text) ? text : "");

const dayFirst =
  /^\s*(\d{1,2})[\s/.-]+(\d{1,2}|[a-z]{3,9})[\s/.,-]+(\d{4})(?:[\s,]+(\d{1,2}):(\d{2})(?::\d{2})?\s*(?:([ap])\.?m\.?)?)?\s*$/i;

/** "30/12/2026, 6:42:10 pm" and "30 Dec 2026, 18:42" */
function readDayFirst(text: string): WallTime | undefined {
  const [, day, monthText = "", year, hourText = "0", minute = "0", half] = dayFirst.exec(text) ?? [];
  const month = Number(monthText) || monthOf(monthText);
  const hour = half ? (Number(hourText) % 12) + (half.toLowerCase() === "p" ? 12 : 0) : Number(hourText);
  const isReal = Number(day) >= 1 && Number(day) <= 31 && month >= 1 && month <= 12 && hour < 24 && Number(minute) < 60;
  return isReal ? [Number(day), month, Number(year), hour, Number(minute)] : undefined;
}

function shown([day, month, year, hour, minute]: WallTime): PrintedMoment {
  const two = (part: number) => String(part).padStart(2, "0");
  return {
    dateStr: `${two(day)}-${two(month)}-${year}`,
    timeStr: `${two(hour % 12 || 12)}:${two(minute)} ${hour < 12 ? "AM" : "PM"}`,
  };
}
