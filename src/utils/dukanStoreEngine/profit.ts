import { roundRupee } from "../../shared/money.ts";
import type { DukanSummary } from "./types.ts";

/** What of a day's sales usually remains after the goods are paid. */
export const dayMarginRatio = 0.24;

export function estimatedProfit({ todaySales, todayExpenses }: Pick<DukanSummary, "todaySales" | "todayExpenses">) {
  const net = roundRupee(todaySales * dayMarginRatio) - todayExpenses;
  return { net, marginPercent: todaySales > 0 ? roundRupee((net / todaySales) * 100) : 0 };
}
