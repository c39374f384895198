/** How well dues come in: of one period, over time, against the period before, and what to expect. */
import { dayMs, nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import type { UdhaarPayment } from "../../utils/dukanStoreEngine/index.ts";
import { khataOf } from "../account/khata.ts";
import { type ShopSale, salesOfCounter } from "../account/sales.ts";
import { type SalesInvoice, salesEngine } from "../sales/index.ts";
import { getAgingDistribution } from "./aging.ts";
import { duesOf, isOpen, isStanding } from "./dues.ts";
import { isKhataDue, rebuildReceivables } from "./khataDues.ts";
import { getPreviousPeriodWindow, resolveReceivablesPeriod } from "./periods.ts";
import type {
  CollectionForecast,
  CollectionsAnalytics,
  CollectionTrendPoint,
  OutstandingTrendPoint,
  PeriodComparison,
  Receivable,
  ReceivablesPeriod,
} from "./types.ts";

/** An amount and when it was invoiced or collected. */
interface Moment {
  at: number;
  amount: number;
}

const invoiced = oncePerVersion((invoices: readonly SalesInvoice[]): Moment[] =>
  invoices
    .filter(({ customerSnapshot, status }) => !customerSnapshot?.isWalkIn && status !== "CANCELLED")
    .map(({ invoiceDate, summary }) => ({ at: Date.parse(invoiceDate), amount: Number(summary?.netPayable) || 0 })),
);

/** Of the counter and the tables only what stayed owed is a due. */
const onCredit = oncePerVersion((sales: readonly ShopSale[]): Moment[] =>
  sales.flatMap(({ createdAt, payments = [] }) =>
    payments
      .filter(({ method }) => method === "STORE_CREDIT")
      .map(({ amount }) => ({ at: Date.parse(createdAt), amount })),
  ),
);

const collected = oncePerVersion((payments: readonly UdhaarPayment[]): Moment[] =>
  payments.map(({ paidAt, amountPaid }) => ({ at: Date.parse(paidAt), amount: amountPaid })),
);

const invoicedIn = (businessId: string): readonly Moment[] => [
  ...invoiced(salesEngine.listInvoices(businessId)),
  ...onCredit(salesOfCounter(businessId)),
];
const collectedIn = (businessId: string): readonly Moment[] => collected(khataOf(businessId).payments);

const between = (moments: readonly Moment[], start: Date, end: Date): Moment[] =>
  moments.filter(({ at }) => at >= start.getTime() && at <= end.getTime());

const amountOf = ({ amount }: Moment): number => amount;
const ratio = (sum: number, count: number): number => (count > 0 ? roundPaise(sum / count) : 0);

export function getCollectionsAnalytics(
  businessId: string,
  period: ReceivablesPeriod = "THIS_MONTH",
  customStart?: string | Date,
  customEnd?: string | Date,
): CollectionsAnalytics {
  const { start, end, days } = resolveReceivablesPeriod(period, customStart, customEnd);
  const totalCreditSales = sumOf(between(invoicedIn(businessId), start, end), amountOf);
  const payments = between(collectedIn(businessId), start, end);
  const totalCollected = sumOf(payments, amountOf);

  const { outstanding, overdue, counts, collected } = standingOf(rebuildReceivables(businessId));
  return {
    period,
    startDate: start.toISOString(),
    endDate: end.toISOString(),
    totalReceivables: totalCreditSales,
    totalCreditSales,
    totalCollected,
    totalOutstanding: outstanding,
    totalOverdue: overdue,
    totalCurrent: roundPaise(outstanding - overdue),
    collectionRate: Math.min(100, rateOf(totalCollected, totalCreditSales)),
    averageOutstanding: ratio(outstanding, counts.total - counts.paid),
    averageCollectionAmount: ratio(totalCollected, payments.length),
    dso: totalCreditSales > 0 ? roundPaise((outstanding / totalCreditSales) * days) : 0,
    overdueRate: percentOf(overdue, outstanding),
    partialPaymentRate: percentOf(counts.partial, counts.total),
    averageDaysToCollect: ratio(collected.days, collected.count),
    invoiceCounts: { ...counts },
    agingDistribution: getAgingDistribution(businessId),
  };
}

/** What is owed and paid by now, whatever the period. */
const standingOf = oncePerVersion((receivables: readonly Receivable[]) => {
  const counts = { total: 0, open: 0, partial: 0, paid: 0, overdue: 0 };
  const countOf = { OPEN: "open", PARTIAL: "partial", PAID: "paid", OVERDUE: "overdue" } as const;
  const standing = receivables.filter(isStanding);
  const collected = { count: 0, days: 0 };
  for (const receivable of standing) {
    const { status, invoiceId } = receivable;
    counts.total++;
    counts[countOf[status as keyof typeof countOf]]++;
    // A khata is paid as a whole: none of its bills has a day on which it was settled.
    if (status !== "PAID" || isKhataDue(invoiceId)) continue;
    collected.count++;
    collected.days += daysUntilPaid(receivable);
  }
  const amountOf = ({ outstandingAmount }: Receivable) => outstandingAmount;
  const late = standing.filter(({ status }) => status === "OVERDUE");
  return { outstanding: sumOf(standing, amountOf), overdue: sumOf(late, amountOf), counts, collected };
});

/** Money without sales counts as full: old dues came in. */
const rateOf = (money: number, sales: number): number =>
  sales > 0 ? roundPaise((money / sales) * 100) : money > 0 ? 100 : 0;

/** Until the payment that settled it; what was paid at the counter took no time. */
function daysUntilPaid({ businessId, invoiceId, invoiceDate }: Receivable): number {
  const last = duesOf(businessId).allocationsOf(invoiceId).at(-1);
  return last ? Math.max(0, Math.floor((Date.parse(last.createdAt) - Date.parse(invoiceDate)) / dayMs)) || 0 : 0;
}

interface Slice {
  date: string;
  label: string;
  invoiced: number;
  collected: number;
}

const dayAndMonth = new Intl.DateTimeFormat("en-IN", { day: "numeric", month: "short" });

/** The period in equal parts, each with what was invoiced and what came in. */
function slicesOf(businessId: string, period: ReceivablesPeriod, count: number): Slice[] {
  const { start, end } = resolveReceivablesPeriod(period);
  // The period's last millisecond counts: without it a part of one day would begin on the day before.
  const width = (end.getTime() + 1 - start.getTime()) / count;
  const sumsOf = (moments: readonly Moment[]): number[] => {
    const sums = Array.from({ length: count }, () => 0);
    for (const { at, amount } of moments) {
      const slice = Math.floor((at - start.getTime()) / width);
      if (slice >= 0 && slice < count) sums[slice]! += amount;
    }
    return sums.map(roundPaise);
  };
  const sales = sumsOf(invoicedIn(businessId));
  const money = sumsOf(collectedIn(businessId));
  return sales.map((sum, at) => {
    const from = new Date(start.getTime() + at * width);
    return {
      date: toLocalDateKey(from),
      label: dayAndMonth.format(from),
      invoiced: sum,
      collected: money[at]!,
    };
  });
}

export const getCollectionTrend = (
  businessId: string,
  period: ReceivablesPeriod = "THIS_MONTH",
  points = 7,
): CollectionTrendPoint[] =>
  slicesOf(businessId, period, points).map((slice) => ({
    date: slice.date,
    label: slice.label,
    collectedAmount: slice.collected,
    invoiceAmount: slice.invoiced,
    outstandingAmount: roundPaise(Math.max(0, slice.invoiced - slice.collected)),
    collectionRate: rateOf(slice.collected, slice.invoiced),
  }));

/** Begins at nothing: it shows what the period itself added and took away. */
export function getOutstandingTrend(
  businessId: string,
  period: ReceivablesPeriod = "THIS_MONTH",
  points = 6,
): OutstandingTrendPoint[] {
  let balance = 0;
  return slicesOf(businessId, period, points).map((slice) => {
    const openingOutstanding = balance;
    balance = roundPaise(balance + slice.invoiced - slice.collected);
    return {
      date: slice.date,
      label: slice.label,
      openingOutstanding,
      newCreditSales: slice.invoiced,
      collections: slice.collected,
      adjustments: 0,
      closingOutstanding: balance,
    };
  });
}

export function compareCollectionPeriods(
  businessId: string,
  period: ReceivablesPeriod = "THIS_MONTH",
): PeriodComparison {
  const { start, end } = resolveReceivablesPeriod(period);
  const before = getPreviousPeriodWindow(start, end);
  const current = getCollectionsAnalytics(businessId, period);
  const previous = getCollectionsAnalytics(businessId, "CUSTOM", before.start, before.end);
  const change = (figure: "totalCollected" | "totalOutstanding" | "totalOverdue" | "collectionRate" | "dso") =>
    roundPaise(current[figure] - previous[figure]);
  const percent = (figure: "totalCollected" | "totalOutstanding" | "totalOverdue") => {
    const now = current[figure];
    const then = previous[figure];
    return then === 0 ? (now > 0 ? 100 : 0) : roundPaise(((now - then) / then) * 100);
  };
  return {
    current,
    previous,
    changes: {
      collectionsChange: change("totalCollected"),
      collectionsPctChange: percent("totalCollected"),
      outstandingChange: change("totalOutstanding"),
      outstandingPctChange: percent("totalOutstanding"),
      overdueChange: change("totalOverdue"),
      overduePctChange: percent("totalOverdue"),
      collectionRateChange: change("collectionRate"),
      dsoChange: change("dso"),
    },
  };
}

export function forecastCollections(businessId: string): CollectionForecast {
  const open = rebuildReceivables(businessId).filter(isOpen);
  const dueWithin = (days: number) => {
    const limit = nowMs() + days * dayMs;
    return sumOf(open, ({ dueDate, outstandingAmount }) => (Date.parse(dueDate) <= limit ? outstandingAmount : 0));
  };
  // A shop whose customers have paid before can count on more of it.
  const factor = collectedIn(businessId).length > 5 ? 0.85 : 0.7;
  const expected30 = roundPaise(dueWithin(30) * factor);
  const total = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  return {
    expectedCollections7Days: roundPaise(dueWithin(7) * factor),
    expectedCollections30Days: expected30,
    expectedOutstanding30Days: roundPaise(Math.max(0, total - expected30)),
    confidenceScore: 82,
    isEstimate: true,
  };
}
