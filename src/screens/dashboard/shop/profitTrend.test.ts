import { expect, test } from "vitest";
import { formatCompactRupees, trendBuckets, trendDrawing, trendTotals } from "./profitTrend.ts";

const today = "2026-12-26";
const at = (day: string, time = "12:00:00") => `${day}T${time}`;
const sale = (createdAt: string, grandTotal: number) => ({ createdAt, grandTotal });
const spent = (createdAt: string, amount: number) => ({ createdAt, amount });

test("each record falls into the one bar of its time", () => {
  const sales = [
    sale(at(today, "00:00:00"), 100),
    sale(at("2026-12-20", "00:00:00"), 20),
    sale(at("2026-12-19", "23:59:59.999"), 3),
    sale(at("2026-12-27"), 5000),
    sale("not a time", 9),
  ];
  const salesIn = (period: "DAILY" | "WEEKLY" | "MONTHLY") =>
    trendBuckets(period, sales, [], 0.24, today).map((bucket) => [bucket.shortLabel, bucket.sales] as const);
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

test("profit is what the margin leaves after the expenses, and never below nothing", () => {
  const profitOf = (expense: number) => {
    const buckets = trendBuckets("DAILY", [sale(at(today), 10_000)], [spent(at(today), expense)], 0.24, today);
    return [buckets.at(-1)!.netProfit, trendTotals(buckets).margin];
  };
  expect(profitOf(1000)).toEqual([1400, "14.0"]);
  expect(profitOf(3000)).toEqual([0, "0.0"]);
});

test("the scale ends at the next thousand, and an empty bar leaves a stub", () => {
  const drawn = (total: number) =>
    trendDrawing(trendBuckets("DAILY", [sale(at(today), total)], [], 0.24, today), "DAILY", true);
  expect(drawn(12_345).scaleTop).toBe(13_000);
  expect(drawn(0).gridLines.map(({ label }) => label)).toEqual(["₹0", "₹250", "₹500", "₹750", "₹1.0k"]);
  expect(drawn(0).slots[0]!.salesBar.height).toBe(2);
  expect([-1500, 150_000, 999].map(formatCompactRupees)).toEqual(["-₹1.5k", "₹1.5L", "₹999"]);
});
