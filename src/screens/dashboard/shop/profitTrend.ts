/** Sales and profit of the last days, weeks or months, and where their bars stand. */
import type { profitIn } from "../../../engines/account/profit.ts";
import { addDays, addMonths, type DayKey, shortMonths } from "../../../shared/days.ts";
import { roundRupee } from "../../../shared/money.ts";
import { weekdayOf } from "../../../ui/kit/hooks/businessDay.ts";

export type TrendPeriod = "DAILY" | "WEEKLY" | "MONTHLY";

type Profit = ReturnType<typeof profitIn>;

/** What some days brought, both included. */
export type ProfitOf = (
  from: DayKey,
  to: DayKey,
) => Pick<Profit, "billedSales" | "givenBack" | "netRevenue" | "runningCosts" | "profit">;

export interface Bucket {
  key: string;
  label: string;
  shortLabel: string;
  /** Of its own bills; what came back of older ones stands beside it, as everywhere. */
  sales: number;
  givenBack: number;
  /** Without tax: a margin is a share of what the shop may keep. */
  netRevenue: number;
  expenses: number;
  netProfit: number;
}

interface Span {
  key: string;
  label: string;
  shortLabel: string;
  /** Both days belong to it. */
  from: DayKey;
  to: DayKey;
}

const weekLabels = [
  ["Week 1 (3 Weeks Ago)", "Wk 1"],
  ["Week 2 (2 Weeks Ago)", "Wk 2"],
  ["Week 3 (Last Week)", "Wk 3"],
  ["Week 4 (This Week)", "This Wk"],
] as const;

/** Oldest first; the last one holds today. */
const spans: Record<TrendPeriod, (today: DayKey) => Span[]> = {
  DAILY: (today) =>
    [6, 5, 4, 3, 2, 1, 0].map((daysAgo) => {
      const day = addDays(today, -daysAgo);
      const weekday = weekdayOf(day).slice(0, 3);
      const date = `${Number(day.slice(8))} ${shortMonths[Number(day.slice(5, 7)) - 1]}`;
      const [label, shortLabel] = daysAgo === 0 ? [`Today (${date})`, "Today"] : [`${weekday}, ${date}`, weekday];
      return { key: `d_${daysAgo}`, label, shortLabel, from: day, to: day };
    }),
  WEEKLY: (today) =>
    weekLabels.map(([label, shortLabel], at) => {
      const to = addDays(today, -7 * (weekLabels.length - 1 - at));
      return { key: `w_${at}`, label, shortLabel, from: addDays(to, -6), to };
    }),
  MONTHLY: (today) =>
    Array.from({ length: 12 }, (_, at) => {
      const monthsAgo = 11 - at;
      const month = addMonths(today, -monthsAgo, 1).slice(0, 7);
      const shortLabel = shortMonths[Number(month.slice(5)) - 1]!;
      const label = `${shortLabel} ${month.slice(0, 4)}`;
      return { key: `m_${monthsAgo}`, label, shortLabel, from: `${month}-01`, to: `${month}-31` };
    }),
};

export const trendBuckets = (period: TrendPeriod, today: DayKey, profitOf: ProfitOf): Bucket[] =>
  spans[period](today).map(({ from, to, ...names }) => {
    const { billedSales, givenBack, netRevenue, runningCosts, profit } = profitOf(from, to);
    return {
      ...names,
      sales: roundRupee(billedSales),
      givenBack,
      netRevenue,
      expenses: roundRupee(runningCosts),
      netProfit: roundRupee(profit),
    };
  });

export function trendTotals(buckets: readonly Bucket[]) {
  const sum = (figure: "sales" | "netRevenue" | "expenses" | "netProfit") =>
    buckets.reduce((total, bucket) => total + bucket[figure], 0);
  const sales = sum("sales");
  const netRevenue = sum("netRevenue");
  const expenses = sum("expenses");
  const profit = sum("netProfit");
  // More came back than was sold: a loss over that would read as a margin.
  return { sales, expenses, profit, margin: netRevenue > 0 ? ((profit / netRevenue) * 100).toFixed(1) : "0.0" };
}

/** "₹1.5L", "₹2.5k", "₹750" */
export function formatCompactRupees(amount: number): string {
  const size = Math.abs(amount);
  const sign = amount < 0 ? "-" : "";
  if (size >= 100_000) return `${sign}₹${(size / 100_000).toFixed(1)}L`;
  if (size >= 1_000) return `${sign}₹${(size / 1_000).toFixed(1)}k`;
  return `${sign}₹${roundRupee(size)}`;
}

// ---- the drawing, in its own units ----

const margin = { top: 18, bottom: 34, left: 56, right: 16 };
const height = 230;
const plotHeight = height - margin.top - margin.bottom;
const baseline = margin.top + plotHeight;
const smallestBar = 2;

export function trendDrawing(buckets: readonly Bucket[], period: TrendPeriod, showsProfit: boolean) {
  const width = period === "MONTHLY" ? 760 : 620;
  const highest = Math.max(1000, ...buckets.flatMap(({ sales, netProfit }) => [sales, netProfit]));
  const scaleTop = Math.ceil(highest / 1000) * 1000;
  const slotWidth = (width - margin.left - margin.right) / buckets.length;
  const barWidth = Math.min(22, Math.max(8, slotWidth * (showsProfit ? 0.3 : 0.42)));
  // A loss stands at the line, and is told in figures.
  const heightOf = (amount: number) => (Math.max(0, amount) / scaleTop) * plotHeight;
  const bar = (x: number, amount: number) => {
    const barHeight = Math.max(smallestBar, heightOf(amount));
    return { x, y: baseline - barHeight, width: barWidth, height: barHeight };
  };
  return {
    width,
    height,
    scaleTop,
    plot: { left: margin.left, right: width - margin.right, top: margin.top },
    gridLines: [0, 0.25, 0.5, 0.75, 1].map((fraction) => ({
      y: baseline - fraction * plotHeight,
      label: formatCompactRupees(roundRupee(scaleTop * fraction)),
      isSolid: fraction === 0,
    })),
    slots: buckets.map(({ sales, netProfit }, at) => {
      const x = margin.left + at * slotWidth;
      const centre = x + slotWidth / 2;
      return {
        x,
        centre,
        width: slotWidth,
        salesBar: bar(showsProfit ? centre - 2 - barWidth : centre - barWidth / 2, sales),
        profitBar: bar(centre + 2, netProfit),
        profitY: baseline - heightOf(netProfit),
      };
    }),
  };
}
