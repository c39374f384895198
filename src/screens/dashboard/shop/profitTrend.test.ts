import { expect, test } from "vitest";
import { formatCompactRupees, type ProfitOf, trendBuckets, trendDrawing, trendTotals } from "./profitTrend.ts";

const today = "2026-12-26";
const days =
  (sales: Record<string, number>, runningCosts = 0): ProfitOf =>
  (from, to) => {
    const sold = Object.entries(sales).reduce((sum, [day, total]) => sum + (from <= day && day <= to ? total : 0), 0);
    return { billedSales: sold, givenBack: 0, netRevenue: sold, runningCosts, profit: sold * 0.25 - runningCosts };
  };

test("each day falls into the one bar of its time", () => {
  const sales = days({ [today]: 100, "2026-12-20": 20, "2026-12-19": 3, "2026-12-27": 5000 });
  const salesIn = (period: "DAILY" | "WEEKLY" | "MONTHLY") =>
    trendBuckets(period, today, sales).map((bucket) => [bucket.shortLabel, bucket.sales] as const);
  expect(salesIn("DAILY")).toEqual([
    ["Sun", 20],
    ["Mon", 0],
    ["Tue", 0],
    ["Wed", 0],
    ["Thu", 0],
    ["Fri", 0],
    ["Today", 100],
  ]);
  expect(salesIn("WEEKLY").slice(2)).toEqual([
    ["Wk 3", 3],
    ["This Wk", 120],
  ]);
  expect([salesIn("MONTHLY")[0]![0], salesIn("MONTHLY")[11]]).toEqual(["Jan", ["Dec", 5123]]);
});

test("a loss is told as one, and its bar stays at the line", () => {
  const buckets = trendBuckets("MONTHLY", today, days({ "2026-12-01": 10_000 }, 3000));
  expect(buckets.at(-1)).toMatchObject({ sales: 10_000, netProfit: -500 });
  expect(trendTotals(buckets.slice(-1)).margin).toBe("-5.0");
  // More came back than was sold.
  expect(trendTotals([{ ...buckets.at(-1)!, netRevenue: -2000 }]).margin).toBe("0.0");
  expect(trendDrawing(buckets, "MONTHLY", true).slots.at(-1)!.profitBar.height).toBe(2);
});

test("the scale ends at the next thousand, and an empty bar leaves a stub", () => {
  const drawn = (total: number) => trendDrawing(trendBuckets("DAILY", today, days({ [today]: total })), "DAILY", true);
  expect(drawn(12_345).scaleTop).toBe(13_000);
  expect(drawn(0).gridLines.map(({ label }) => label)).toEqual(["₹0", "₹250", "₹500", "₹750", "₹1.0k"]);
  expect(drawn(0).slots[0]!.salesBar.height).toBe(2);
  expect([-1500, 150_000, 999].map(formatCompactRupees)).toEqual(["-₹1.5k", "₹1.5L", "₹999"]);
});
