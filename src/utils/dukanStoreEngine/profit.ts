import { roundRupee } from "../../shared/money.ts";
import type { DukanSummary, PettyExpense } from "./types.ts";

/** What of a day's sales usually remains after the goods are paid. */
export const dayMarginRatio = 0.24;

/** The goods are in the margin already: a sack of sugar bought today is no second cost of what today sold. */
export const isGoodsBought = ({ category }: Pick<PettyExpense, "category">): boolean => category === "SAMAN_PURCHASE";

export function estimatedProfit({
  todaySales,
  todayRunningCosts,
}: Pick<DukanSummary, "todaySales" | "todayRunningCosts">) {
  const net = roundRupee(todaySales * dayMarginRatio) - todayRunningCosts;
  return { net, marginPercent: todaySales > 0 ? roundRupee((net / todaySales) * 100) : 0 };
}
