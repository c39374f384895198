/** The day that a counter is in, and the one its owner looks at. */
import { addDays, type DayKey } from "../../../shared/days.ts";

export interface BusinessDay {
  today: DayKey;
  selected: DayKey;
}

/** After midnight "Today" moves along; who looks at an earlier day stays there. */
export function rolledOver(day: BusinessDay, today: DayKey): BusinessDay {
  if (day.today === today) return day;
  return { today, selected: day.selected === day.today ? today : day.selected };
}

/** Until just after the next midnight. */
export function msUntilNextDay(now: number): number {
  const midnight = new Date(now);
  midnight.setHours(24, 0, 0, 150);
  return Math.max(1000, midnight.getTime() - now);
}

/** "Today", "Yesterday" or "24-12-2026". */
export function dayTitle({ today, selected }: BusinessDay): string {
  if (selected === today) return "Today";
  if (selected === addDays(today, -1)) return "Yesterday";
  return selected.split("-").reverse().join("-");
}

const weekdays = ["Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"];

export const weekdayOf = (day: DayKey): string => weekdays[new Date(`${day}T12:00:00`).getDay()] ?? "";
