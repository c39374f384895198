/** What a shop's plans have earned on each day, kept beside them. `earned.ts` reads it and makes it. */
import type { DayKey } from "../../shared/days.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";

export interface EarnedDays {
  /** Of which plans it was made. */
  mark: string;
  days: Readonly<Record<DayKey, { interest: number; fees: number }>>;
}

export const earnedBook = defineBackOfficeBook<EarnedDays>({
  area: "emi_earned",
  updatedEvent: "quenvo:emi-earned",
  begin: () => ({ mark: "", days: {} }),
  backup: { staysHere: "It follows from the plans." },
  reset: "never",
});
