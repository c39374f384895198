/** What a shop's plans have earned on each day, kept beside them. `earned.ts` reads it and makes it. */
import type { DayKey } from "../../shared/days.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";

export type EarnedDays = Readonly<Record<DayKey, { interest: number; fees: number }>>;

/**
 * The days under the mark of the plans they were made of: of two windows that keep theirs at once, each finds its own whole,
 * and never the days of one under the other's mark.
 */
export const earnedBook = defineBackOfficeBook<Readonly<Record<string, EarnedDays>>>({
  area: "emi_earned",
  updatedEvent: "quenvo:emi-earned",
  begin: () => ({}),
  backup: { staysHere: "It follows from the plans." },
  reset: "never",
});
