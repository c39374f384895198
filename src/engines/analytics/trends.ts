/** How sales and purchases ran, day by day, and against the period before. */

import { addDays, type DayKey, dmy, localDays } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { piecesOf } from "../../shared/units.ts";
import { dayOfPurchase } from "../account/papers.ts";
import type { DateRange, ReportPeriod } from "../reports/periods.ts";
import { purchasesIn, rounded, salesIn } from "../reports/records.ts";
import type { SalesInvoice } from "../sales/index.ts";
import { comparePeriodValues } from "./comparison.ts";

/**
 * Days, weeks and months share this shape, so that the longer spans can be added up from the daily
 * points.
 */
export interface SalesTrendPoint {
  /** A day, "Week 2", or a month such as "2026-08". */
  dateKey: string;
  label: string;
  /**
   * The sum of net payable amounts, whereas netSales takes the taxable subtotal where a sale has
   * one.
   */
  revenue: number;
  invoices: number;
  unitsSold: number;
  /**
   * Worked out by withAverage after all adding is done; until then it stays 0.
   */
  averageInvoiceValue: number;
  discount: number;
  tax: number;
  netSales: number;
}

/** "5 Aug" */
const dayLabel = (day: DayKey): string => dmy(day).slice(0, -5);
/** "Aug 2026" */
export const monthLabel = (month: string): string => dmy(`${month}-15`).slice(3);

/**
 * Both ends are included, and a start after the end gives an empty list. From 2026-08-30 to
 * 2026-09-02 there are four days. The comparison relies on day keys sorting as text in order of
 * time.
 */
export function daysIn({ startDate, endDate }: DateRange): DayKey[] {
  const days: DayKey[] = [];
  for (let day = startDate; day <= endDate; day = addDays(day, 1)) days.push(day);
  return days;
}

const emptyPoint = (dateKey: string, label: string): SalesTrendPoint => ({
  dateKey,
  label,
  revenue: 0,
  invoices: 0,
  unitsSold: 0,
  averageInvoiceValue: 0,
  discount: 0,
  tax: 0,
  netSales: 0,
});

/** Things in the bag: what is weighed is one, and so is a line without a quantity. */
export const unitsOf = ({ items }: SalesInvoice): number =>
  sumOf(items, ({ quantity, unitCode }) => piecesOf(quantity || 1, unitCode));

/**
 * A sale without a summary counts as 0, which keeps NaN out of the sums built on this here and in
 * the analysis of customers.
 */
export const revenueOf = ({ summary }: SalesInvoice): number => summary?.netPayable || 0;

export type SalesTrend = ReturnType<typeof analyzeSalesTrend>;

/**
 * Puts the sales into daily points, then builds weeks and months from those days instead of
 * reading the sales again. The comparison period supplies only its total revenue.
 */
export function analyzeSalesTrend(businessId: string, period: ReportPeriod, comparisonPeriod: DateRange) {
  const sales = salesIn(businessId, period);
  // Every day of the period gets a point, even without sales, so the series has no gaps. The Map
  // keeps the days in order, and the week numbers below depend on that.
  const days = new Map(daysIn(period).map((day) => [day, emptyPoint(day, dayLabel(day))]));
  const dayOf = localDays();
  for (const sale of sales) {
    const point = days.get(dayOf(sale.createdAt));
    // A sale whose local day has no point is left out of the daily series; the totals below are
    // summed from the sales themselves.
    if (!point) continue;
    const revenue = revenueOf(sale);
    point.revenue += revenue;
    point.invoices += sale.billCount ?? 1;
    point.unitsSold += unitsOf(sale);
    point.discount += sale.summary?.totalDiscount || 0;
    point.tax += sale.summary?.totalTax || 0;
    // With "??" a taxable subtotal of 0 is kept, and only a missing one falls back to revenue.
    point.netSales += sale.summary?.taxableSubtotal ?? revenue;
  }
  const dailyPoints = [...days.values()].map(withAverage);
  // Weeks are counted from the first day of the period, not from a weekday. Positions 0 to 6 make
  // "Week 1" and position 7 opens "Week 2", so a period of 31 days ends with a "Week 5" of three
  // days.
  const weeklyPoints = joined(
    dailyPoints,
    (_, at) => `Week ${Math.floor(at / 7) + 1}`,
    (week) => week,
  );
  // The first seven characters of a day key are its month, so "2026-08-14" goes to "2026-08".
  const monthlyPoints = joined(dailyPoints, ({ dateKey }) => dateKey.slice(0, 7), monthLabel);
  const totalRevenue = sumOf(sales, revenueOf);
  const before = sumOf(salesIn(businessId, comparisonPeriod), revenueOf);
  // The sort is stable, so among equal days the peak is the earliest, while the lowest day, taken
  // from the end, is the latest.
  const byRevenue = (points: readonly SalesTrendPoint[]) => points.toSorted((a, b) => b.revenue - a.revenue);
  const weekly = (point: SalesTrendPoint | undefined) =>
    point ? { label: point.label, revenue: point.revenue } : { label: "None", revenue: 0 };
  const daily = (point: SalesTrendPoint | undefined) => ({
    date: point?.dateKey ?? period.startDate,
    revenue: point?.revenue ?? 0,
  });
  // For an empty period this is Infinity; no week matches it, and worstPeriod becomes "None" with
  // 0. Among equal weeks the search finds the earliest.
  const lowestWeek = Math.min(...weeklyPoints.map(({ revenue }) => revenue));
  return {
    period,
    dailyPoints,
    weeklyPoints,
    monthlyPoints,
    totalRevenue,
    totalInvoices: sumOf(sales, ({ billCount = 1 }) => billCount),
    totalUnitsSold: sales.reduce((units, sale) => units + unitsOf(sale), 0),
    growthPercentage: comparePeriodValues(totalRevenue, before).percentageChange,
    previousRevenue: before,
    bestPeriod: weekly(byRevenue(weeklyPoints)[0]),
    worstPeriod: weekly(weeklyPoints.find(({ revenue }) => revenue === lowestWeek)),
    peakDay: daily(byRevenue(dailyPoints)[0]),
    lowestDay: daily(byRevenue(dailyPoints).at(-1)),
  };
}

/**
 * Relies on rounded changing the point in place, so the average is taken from rounded revenue:
 * 1,000 over 3 bills gives 333.33. Without bills it is 0 instead of a division by zero.
 */
function withAverage(point: SalesTrendPoint): SalesTrendPoint {
  rounded(point);
  return { ...point, averageInvoiceValue: point.invoices ? roundPaise(point.revenue / point.invoices) : 0 };
}

/**
 * Adds up points that share a key and keeps the groups in the order in which their keys first
 * appear, which is the order of time for sorted days.
 */
function joined(
  points: readonly SalesTrendPoint[],
  keyOf: (point: SalesTrendPoint, at: number) => string,
  labelOf: (key: string) => string,
): SalesTrendPoint[] {
  const groups = new Map<string, SalesTrendPoint>();
  for (const [at, point] of points.entries()) {
    const key = keyOf(point, at);
    const group = groups.get(key) ?? emptyPoint(key, labelOf(key));
    groups.set(key, group);
    // The average is left out because averages can't be added. One bill of 100 and four averaging
    // 50 make 300 over 5 bills, so 60 and not 75; withAverage works it out anew.
    for (const field of ["revenue", "invoices", "unitsSold", "discount", "tax", "netSales"] as const) {
      group[field] += point[field];
    }
  }
  return [...groups.values()].map(withAverage);
}

export type PurchaseTrend = ReturnType<typeof analyzePurchaseTrend>;

/**
 * The growth of sales is handed in by the caller, so the sales needn't be read again to compare
 * the two.
 */
export function analyzePurchaseTrend(
  businessId: string,
  period: ReportPeriod,
  comparisonPeriod: DateRange,
  salesGrowthPercentage: number,
) {
  const purchases = purchasesIn(businessId, period);
  // Unlike the sales trend, this has points only for days with a purchase, in the order in which
  // the purchases first bring them up.
  const points = new Map<DayKey, ReturnType<typeof emptyDay>>();
  for (const purchase of purchases) {
    const day = dayOfPurchase(purchase);
    const point = points.get(day) ?? emptyDay(day);
    points.set(day, point);
    point.purchaseValue += purchase.grandTotal;
    point.purchasesCount++;
    point.tax += purchase.taxTotal;
    point.discount += purchase.totalDiscount;
    point.paid += purchase.paidAmount;
    point.outstanding += purchase.outstandingAmount;
  }
  const totalPurchaseValue = sumOf(purchases, ({ grandTotal }) => grandTotal);
  const before = sumOf(purchasesIn(businessId, comparisonPeriod), ({ grandTotal }) => grandTotal);
  // Purchases that didn't grow can't be a divisor, so the ratio is then 1. Sales up 20 per cent
  // against purchases up 10 give 2; the sign turns negative when one grew and the other shrank.
  const growth = comparePeriodValues(totalPurchaseValue, before).percentageChange;
  return {
    period,
    points: [...points.values()].map(rounded),
    totalPurchaseValue,
    totalTax: sumOf(purchases, ({ taxTotal }) => taxTotal),
    totalDiscount: sumOf(purchases, (purchase) => purchase.totalDiscount),
    totalPaid: sumOf(purchases, ({ paidAmount }) => paidAmount),
    totalOutstanding: sumOf(purchases, ({ outstandingAmount }) => outstandingAmount),
    purchaseGrowthPercentage: growth,
    salesVsPurchaseGrowthRatio: growth === 0 ? 1 : roundPaise(salesGrowthPercentage / growth),
  };
}

const emptyDay = (dateKey: DayKey) => ({
  dateKey,
  label: dayLabel(dateKey),
  purchaseValue: 0,
  purchasesCount: 0,
  tax: 0,
  discount: 0,
  paid: 0,
  outstanding: 0,
});
