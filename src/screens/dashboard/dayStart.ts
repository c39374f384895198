import { addDays, dmy } from "../../shared/days.ts";
import type { BusinessDay } from "../../ui/kit/hooks/businessDay.ts";

interface DayStart {
  dayStartCutoffIso?: string;
  dayStartCutoffDateKey?: string;
}

/** Until when today counts with yesterday: what came before the new day is under one of the two until midnight. */
export const yesterdayGoesOnUntil = (start: DayStart = {}, { selected, today }: BusinessDay): string =>
  selected === addDays(today, -1) ? startedAnewAt(start, { selected: today, today }) : "";

/** When today was started anew: its figures count from there, while the lists below them show the whole day. */
export const startedAnewAt = (
  { dayStartCutoffIso, dayStartCutoffDateKey }: DayStart = {},
  { selected, today }: BusinessDay,
): string => (selected === today && dayStartCutoffDateKey === today && dayStartCutoffIso) || "";

/** Profit is told of whole calendar days; behind it stands which, where the figures beside it begin or end elsewhere. */
export function daysOfProfit(start: DayStart | undefined, day: BusinessDay): string {
  if (startedAnewAt(start, day)) return " · poora din";
  return yesterdayGoesOnUntil(start, day) ? ` · sirf ${dmy(day.selected).replace(/ \d+$/, "")}` : "";
}
