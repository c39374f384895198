/** The stretches of time over which collections are looked at, in the device's own days. */
import { dayMs, nowMs } from "../../shared/clock.ts";

import type { PeriodWindow, ReceivablesPeriod } from "./types.ts";

export function resolveReceivablesPeriod(
  period: ReceivablesPeriod,
  customStart?: string | Date,
  customEnd?: string | Date,
): PeriodWindow {
  const now = new Date(nowMs());
  const year = now.getFullYear();
  const month = now.getMonth();
  const day = now.getDate();
  const endOf = (date: Date) => new Date(new Date(date).setHours(23, 59, 59, 999));
  const window = (start: Date, end = endOf(now)): PeriodWindow => ({
    start,
    end,
    days: Math.max(1, Math.ceil(Math.abs(end.getTime() - start.getTime()) / dayMs)),
  });
  switch (period) {
    case "TODAY":
      return window(new Date(year, month, day));
    case "THIS_WEEK":
      return window(new Date(year, month, day - ((now.getDay() + 6) % 7)));
    case "THIS_MONTH":
      return window(new Date(year, month, 1));
    case "LAST_MONTH":
      return window(new Date(year, month - 1, 1), endOf(new Date(year, month, 0)));
    case "THIS_QUARTER":
      return window(new Date(year, month - (month % 3), 1));
    case "THIS_YEAR":
      return window(new Date(year, 0, 1));
    case "LAST_YEAR":
      return window(new Date(year - 1, 0, 1), endOf(new Date(year - 1, 11, 31)));
    case "CUSTOM":
      return window(customStart ? new Date(customStart) : now, endOf(customEnd ? new Date(customEnd) : now));
    default:
      return window(now);
  }
}

/** As many days as the given ones, right before them. */
export function getPreviousPeriodWindow(start: Date, end: Date): PeriodWindow {
  const days = Math.max(1, Math.ceil((end.getTime() - start.getTime()) / dayMs));
  const previousStart = new Date(start.getTime() - days * dayMs);
  previousStart.setHours(0, 0, 0, 0);
  return { start: previousStart, end: new Date(start.getTime() - 1), days };
}
