import type { BusinessDay } from "../../ui/kit/hooks/businessDay.ts";

interface DayStart {
  dayStartCutoffIso?: string;
  dayStartCutoffDateKey?: string;
}

/** When today was started anew: its figures count from there, while the lists below them show the whole day. */
export const startedAnewAt = (
  { dayStartCutoffIso, dayStartCutoffDateKey }: DayStart = {},
  { selected, today }: BusinessDay,
): string => (selected === today && dayStartCutoffDateKey === today && dayStartCutoffIso) || "";
