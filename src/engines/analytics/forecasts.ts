/** What the coming days may bring, from what the books already say. */
import { nowIso } from "../../shared/clock.ts";
import { addDays, todayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { later } from "../../shared/stamps.ts";
import { monthlyCost, runningSchedules } from "../reports/expenses.ts";
import { countedSales, salesIn } from "../reports/records.ts";
import type { CashFlowAnalysis } from "./cashAndTax.ts";
import type { PayablesAnalysis, ReceivablesAnalysis } from "./standing.ts";

/**
 * Derived from what forecastSales returns, so a field added to or dropped from either of its two
 * return objects changes this type as well.
 */
export type SalesForecast = ReturnType<typeof forecastSales>;

/**
 * Applied once to the daily average, not compounded from day to day. The status text below spells
 * out the same +5% by hand, so the two have to change together.
 */
const momentum = 1.05;
/**
 * Noon UTC read back with getUTCDay gives the weekday of the calendar day itself, whatever time
 * zone the machine runs in. 0 is Sunday and 6 is Saturday.
 */
const isWeekend = (day: string): boolean => [0, 6].includes(new Date(`${day}T12:00:00Z`).getUTCDay());

/** Of several books, each with its newest first; what was changed later stands behind them. */
const firstSaleAt = oncePerVersion((sales: ReturnType<typeof countedSales>): string => {
  // Starting from the present moment means an empty list counts as a shop that opened today. The
  // whole list is walked because its first or last entry need not be the oldest.
  let first = nowIso();
  for (const { createdAt } of sales) if (createdAt < first) first = createdAt;
  return first;
});

/** From what a day sold over the last three months, or since the first sale. */
export function forecastSales(businessId: string, horizon: "7_DAYS" | "30_DAYS" | (string & {})) {
  const today = todayKey();
  // Going back 89 days makes 90 with today included. A younger shop starts at its first sale, so
  // that days before it opened do not pull the average down.
  const startDate = later(addDays(today, -89), toLocalDateKey(firstSaleAt(countedSales(businessId))))!;
  const sales = salesIn(businessId, { startDate, endDate: today });
  // One sale shows no pattern. The result keeps the same fields with zeros and an empty list, so a
  // caller can tell it apart by confidenceLevel.
  if (sales.length < 2) {
    return {
      horizon,
      forecastValue: 0,
      confidenceLevel: "INSUFFICIENT_DATA" as const,
      method: "INSUFFICIENT_DATA" as const,
      historicalPeriodDays: 0,
      historicalDailyAverage: 0,
      projectedDailyPoints: [],
      growthMultiplier: 1,
      statusNotes: "At least 2 historical sales invoices required to generate statistical projection.",
    };
  }
  // Both end days count, hence the 1 added: 89 days apart is a period of 90. A shop that opened
  // today gets 1, which also keeps the division below from dividing by zero.
  const historicalPeriodDays = Math.round((Date.parse(today) - Date.parse(startDate)) / 86_400_000) + 1;
  // Divided by calendar days and not by days with sales, so quiet days lower the average: 9,000
  // over 90 days is 100 a day.
  const historicalDailyAverage = roundPaise(sumOf(sales, ({ summary }) => summary?.netPayable) / historicalPeriodDays);
  // Horizons other than the two named here run for 90 days.
  const days = { "7_DAYS": 7, "30_DAYS": 30 }[horizon as string] ?? 90;
  const projectedDailyPoints = Array.from({ length: days }, (_, at) => {
    const date = addDays(today, at + 1);
    // With an average of 1,000, a weekday comes to 1,050 and a Saturday or Sunday to 1,260. The
    // bounds lie 15% either side, so 892.50 to 1,207.50 for that weekday.
    const projectedSales = roundPaise(historicalDailyAverage * momentum * (isWeekend(date) ? 1.2 : 1));
    const lowerBound = roundPaise(projectedSales * 0.85);
    const upperBound = roundPaise(projectedSales * 1.15);
    return { date, projectedSales, lowerBound, upperBound };
  });
  // The forecast adds up the rounded points, so it agrees with the list shown beside it.
  // Confidence rests on the number of sales alone: 21 or more is HIGH.
  return {
    horizon,
    forecastValue: sumOf(projectedDailyPoints, ({ projectedSales }) => projectedSales),
    confidenceLevel: sales.length > 20 ? ("HIGH" as const) : ("MEDIUM" as const),
    method: "WEIGHTED_MOVING_AVERAGE" as const,
    historicalPeriodDays,
    historicalDailyAverage,
    projectedDailyPoints,
    growthMultiplier: momentum,
    statusNotes: `Forecast calculated over ${sales.length} historical invoices with +5% projected momentum.`,
  };
}

export type CashFlowProjection = ReturnType<typeof projectCashFlow>;

const horizonDays = 30;

/** The cash of the next thirty days: dues that will likely come, purchases to pay, and expenses that come again. */
export function projectCashFlow(
  businessId: string,
  { estimatedCashInHand: openingCash }: CashFlowAnalysis,
  { currentAmount, bucket1_30 }: ReceivablesAnalysis,
  payables: PayablesAnalysis,
) {
  const today = todayKey();
  // Four fifths of the current dues and half of bucket1_30 are expected; no other receivable is
  // counted. Dues of 100,000 and 40,000 give 80,000 + 20,000 = 100,000.
  const inflow = roundPaise(currentAmount * 0.8 + bucket1_30 * 0.5);
  // A figure of zero falls through to the sum of the two buckets as well, not just a missing one.
  const outflow = payables.upcomingDue30Days || roundPaise(payables.currentAmount + payables.bucket1_30);
  const recurring = monthlyCost(runningSchedules(businessId));
  const net = roundPaise(inflow - outflow - recurring);
  // Money is spread evenly over the days, so the timeline shows a steady slope and not the real
  // due dates. The closing total further down is taken from net, free of this daily rounding.
  const expectedInflow = roundPaise(inflow / horizonDays);
  const expectedOutflow = roundPaise((outflow + recurring) / horizonDays);
  // Carried from one day to the next inside the callback below, so the days must be built in
  // order.
  let balance = openingCash;
  const dailyTimeline = Array.from({ length: horizonDays }, (_, at) => {
    balance = roundPaise(balance + expectedInflow - expectedOutflow);
    return {
      date: addDays(today, at + 1),
      expectedInflow,
      expectedOutflow,
      netDayCash: roundPaise(expectedInflow - expectedOutflow),
      projectedClosingCash: balance,
      isNegativeBalanceRisk: balance < 10_000,
    };
  });
  // Starts from today's opening cash, so when the balance never falls below it, today is the
  // lowest point. On a tie the earlier day stays.
  const lowest = dailyTimeline.reduce(
    (low, { date, projectedClosingCash: cash }) => (cash < low.cashBalance ? { date, cashBalance: cash } : low),
    { date: today, cashBalance: openingCash },
  );
  return {
    horizonDays,
    openingCash,
    projectedInflowReceivables: inflow,
    projectedOutflowPayables: outflow,
    projectedRecurringExpenses: recurring,
    projectedNetCashFlow: net,
    projectedClosingCash: roundPaise(openingCash + net),
    lowestProjectedCashPoint: lowest,
    dailyTimeline,
    dataSufficiency: "ACTUAL_PROJECTED" as const,
  };
}
