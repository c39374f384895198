/** What the dashboard works out from the engines' figures. */
import { roundRupee } from "../../shared/money.ts";

const monthMarginRatio = 0.22;

export const estimatedMonthProfit = (sales: number, runningCosts: number): number =>
  roundRupee(sales * monthMarginRatio - runningCosts);
