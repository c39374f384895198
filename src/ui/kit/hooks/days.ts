/** Days as people at the counter say them; the rules of a day's beginning are those of `shared/days.ts`. */
import { nowMs } from "../../../shared/clock.ts";
import { addDays, type DayKey, dmy, monthOf, time12, todayKey, toLocalDateKey } from "../../../shared/days.ts";

export type Period = "all" | "today" | "yesterday" | "week" | "month" | "custom";

/** "Today", "Yesterday" or "26 Dec 2026". */
export function dayLabel(day: DayKey | string | number | Date, today: DayKey = todayKey()): string {
  const key = typeof day === "string" && /^\d{4}-\d\d-\d\d$/.test(day) ? day : toLocalDateKey(day);
  if (key === today) return "Today";
  if (key === addDays(today, -1)) return "Yesterday";
  return key ? dmy(key) : "";
}

const nearlyAYearMs = 300 * 24 * 3600 * 1000;

/** "26 Dec, 06:38 pm". What is so old that the same day comes round again has its year: "26 Dec 2025". */
export function rowTime(time: string | number | Date): string {
  const day = dmy(time);
  const isOld = nowMs() - new Date(time).getTime() > nearlyAYearMs;
  return day && (isOld ? day : `${day.slice(0, -5)}, ${time12(time)}`);
}

/** Whether a time falls into a period: `week` is the last seven days with today, `month` today's calendar month. */
export function inPeriod(
  time: string | number | Date,
  period: Period,
  customDay: DayKey = "",
  today: DayKey = todayKey(),
): boolean {
  if (period === "all") return true;
  const day = toLocalDateKey(time);
  if (!day) return false;
  if (period === "today") return day === today;
  if (period === "yesterday") return day === addDays(today, -1);
  if (period === "week") return day >= addDays(today, -6) && day <= today;
  if (period === "month") return day.slice(0, 7) === today.slice(0, 7);
  return day === customDay;
}

/** "Just now", "42s ago", "5m ago", and after an hour the time of day: "03:45 pm". */
export function relativeTime(time: string | number | Date, now: number = nowMs()): string {
  const then = new Date(time).getTime();
  if (Number.isNaN(then)) return "";
  const seconds = Math.max(0, Math.floor((now - then) / 1000));
  if (seconds < 15) return "Just now";
  if (seconds < 60) return `${seconds}s ago`;
  const minutes = Math.floor(seconds / 60);
  return minutes < 60 ? `${minutes}m ago` : time12(then);
}

/**
 * A day as people here write it: "26", "26/12", "26-12-26", "26 Dec", "26 dec 2026", also "2026-12-26". Without a year it is
 * the nearest such day within the limits: on 2 January "28/12" was last week.
 */
export function readDay(
  typed: string,
  today: DayKey = todayKey(),
  limits: { min?: DayKey | undefined; max?: DayKey | undefined } = {},
): DayKey | undefined {
  const iso = /^(\d{4})-(\d\d?)-(\d\d?)$/.exec(typed.trim());
  const [day = "", month, year] = iso ? iso.slice(1).reverse() : (typed.toLowerCase().match(/\d+|[a-z]{3,}/g) ?? []);
  const number = !month ? Number(today.slice(5, 7)) : /\d/.test(month) ? Number(month) : monthOf(month);
  const inYear = (of: string | number): DayKey => [of, String(number).padStart(2, "0"), day.padStart(2, "0")].join("-");
  const thisYear = Number(today.slice(0, 4));
  const key = year
    ? inYear(year.length === 2 ? `20${year}` : year)
    : month
      ? nearest([thisYear, thisYear - 1, thisYear + 1].map(inYear), today, limits)
      : inYear(thisYear);
  const date = new Date(`${key}T00:00:00Z`);
  // The 31st of February would otherwise become a day in March.
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(key) ? key : undefined;
}

function nearest(days: readonly DayKey[], today: DayKey, { min = "", max = "9999" }: { min?: DayKey; max?: DayKey }) {
  const distance = (day: DayKey) => Math.abs(Date.parse(day) - Date.parse(today));
  const allowed = days.filter((day) => min <= day && day <= max);
  return allowed.reduce((best, day) => (distance(day) < distance(best) ? day : best), allowed[0] ?? days[0]!);
}

/** "26 Dec 2026", "1 – 31 Dec 2026", "28 Nov – 4 Dec 2026": a period as briefly as it can be said. */
export function spanText(start: DayKey, end: DayKey): string {
  const from = dmy(start).split(" ");
  const to = dmy(end).split(" ");
  if (!from[2] || !to[2]) return "";
  if (start === end) return to.join(" ");
  const shared = from[2] !== to[2] ? 3 : from[1] !== to[1] ? 2 : 1;
  return `${from.slice(0, shared).join(" ")} – ${to.join(" ")}`;
}
