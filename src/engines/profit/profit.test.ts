/*
 * Checks how periods are cut and compared, and that expenses and the profit statement agree on the
 * same books. Each test sets the clock and works in a shop of its own; `spend` and `sell` then
 * write vouchers and sales through the real engines, dated by that clock or by the given day. The
 * first tests use fixed dates at the edges of weeks, months and years. The last one builds a
 * random year from a seed, keeps its own tally beside it, and holds the statement, the categories
 * and the months against that tally.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { nowIso, setClock } from "../../shared/clock.ts";
import { addDays } from "../../shared/days.ts";
import { sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { type CogsEntry, financialEngine } from "../../utils/financialEngine/index.ts";
import { expenseEngine } from "../expenses/index.ts";
import { resolveComparisonPeriod, resolveReportPeriod } from "../reports/periods.ts";
import {
  compareExpensePeriods,
  getExpenseCategoryBreakdown,
  getMonthlyExpenseTrend,
  getProfitAndLossStatement,
  reconcileProfitAndLoss,
  resolveExpensePeriod,
} from "./index.ts";

const actor = { userId: "u1", userName: "Asha", role: "OWNER" };
let shops = 0;
let shop = "";
/**
 * A time without a zone is read as local time, which matches the local day keys of the engines
 * wherever the tests run.
 */
const at = (day: string, time = "12:00:00") => setClock(Date.parse(`${day}T${time}`));
beforeEach(() => {
  // A new id for each test keeps the vouchers and sales of one test out of the sums of the next.
  shop = `shop_profit_${shops++}`;
  at("2026-06-15");
});
afterEach(() => setClock());

test.each([
  ["THIS_WEEK", "2026-06-14", "2026-06-08", "2026-06-14"],
  ["THIS_WEEK", "2026-06-15", "2026-06-15", "2026-06-15"],
  ["LAST_MONTH", "2026-01-10", "2025-12-01", "2025-12-31"],
  ["THIS_QUARTER", "2026-06-15", "2026-04-01", "2026-06-30"],
  ["LAST_YEAR", "2026-06-15", "2025-01-01", "2025-12-31"],
  ["CUSTOM", "2026-06-15", "2026-06-01", "2026-06-15"],
] as const)("%s on %s runs from %s to %s", (preset, today, startDate, endDate) => {
  // The empty strings stand for days left blank in a form, and only the CUSTOM row depends on
  // them: it must fall back to the start of the month and today.
  expect(resolveExpensePeriod(preset, "", "", `${today}T10:00:00`)).toMatchObject({ startDate, endDate });
});

// Whole periods are compared with whole periods, whatever their length: March, with 31 days, is
// set against the 28 days of February. Seen on Sunday 14 June, last week is 1 to 7 June, so 25 to
// 31 May comes before it.
test.each([
  ["LAST_MONTH", "2026-04-02", "2026-02-01", "2026-02-28"],
  ["THIS_QUARTER", "2026-02-10", "2025-10-01", "2025-12-31"],
  ["LAST_QUARTER", "2026-02-10", "2025-07-01", "2025-09-30"],
  ["LAST_YEAR", "2026-02-10", "2024-01-01", "2024-12-31"],
  ["LAST_WEEK", "2026-06-14", "2026-05-25", "2026-05-31"],
] as const)("%s, seen on %s, is compared with %s to %s", (preset, today, startDate, endDate) => {
  const period = resolveReportPeriod(preset, undefined, undefined, `${today}T10:00:00`);
  expect(resolveComparisonPeriod(period, `${today}T10:00:00`)).toMatchObject({ startDate, endDate });
});

test("typed days are compared with as many days before them", () => {
  const period = resolveReportPeriod("CUSTOM", "2026-03-10", "2026-03-19");
  expect(resolveComparisonPeriod(period)).toMatchObject({ startDate: "2026-02-28", endDate: "2026-03-09" });
});

/**
 * A voucher counts only after both steps, the draft and then finalizing it. A refused draft throws
 * at once, so that a test stops at the cause and not at a wrong sum later.
 */
function spend(expenseDate: string, grossAmount: number, taxRate = 0) {
  const [category] = expenseEngine.listExpenseCategories(shop);
  const terms = { title: "Kharcha", categoryId: category!.id, expenseDate, grossAmount, taxRate };
  const made = expenseEngine.createExpenseDraft(shop, actor, terms);
  if (!made.success) throw new Error(made.error);
  expenseEngine.finalizeExpense({ businessId: shop, expenseId: made.expense.id });
  return made.expense;
}

const sell = (taxableAmount: number, cost: number) => {
  const saleId = `sale_${taxableAmount}_${cost}`;
  // 9 percent each for the central and the state part: 20,000 gives 1,800 twice, so 3,600 of GST
  // and a gross amount of 23,600.
  const gst = taxableAmount * 0.09;
  financialEngine.recordRevenueEntry({
    businessId: shop,
    saleId,
    invoiceId: saleId,
    saleDate: "",
    createdByUserId: "u1",
    grossAmount: taxableAmount + 2 * gst,
    taxableAmount,
    cgstAmount: gst,
    sgstAmount: gst,
    igstAmount: 0,
  });
  const { costs } = financialEngine.saleLists;
  const entry = { id: saleId, saleId, totalCost: cost, createdAt: nowIso() } as CogsEntry;
  // The cost is added to the sale's list directly, as a new array with the earlier entries first.
  // Without it the statement would have revenue and no cost of goods.
  costs.advance(shop, costs.read(shop).concat(entry));
};

test("a sale after midnight counts on the new day, and the proof holds each month by itself", () => {
  // Half past midnight is the hour at which the local day and the UTC day differ in zones ahead of
  // UTC; a sale dated by UTC would fall into June there.
  at("2026-07-01", "00:30:00");
  sell(20_000, 12_000);
  spend("2026-07-01", 5_000);
  // 20,000 less a cost of 12,000 leaves 8,000, which is 40 percent; less the expense of 5,000 it
  // leaves 3,000. The GST stays out of the revenue.
  expect(getProfitAndLossStatement({ businessId: shop })).toMatchObject({
    netRevenue: 20_000,
    totalGstCollected: 3_600,
    salesDiscountTotal: 0,
    grossProfit: 8_000,
    grossMarginPercentage: 40,
    operatingProfit: 3_000,
    cashOutflow: 5_000,
  });
  // A month later, the statement without dates must be empty of July's sale, and the proof must
  // hold for August alone.
  at("2026-08-03");
  expect(getProfitAndLossStatement({ businessId: shop }).netRevenue).toBe(0);
  expect(reconcileProfitAndLoss(shop)).toMatchObject({ isReconciled: true, notes: [/verified/] });
});

test("a quarter is compared with the quarter before", () => {
  spend("2026-02-10", 4_000);
  spend("2026-05-31", 3_000);
  expect(compareExpensePeriods({ businessId: shop, preset: "THIS_QUARTER" })).toMatchObject({
    currentAmount: 3_000,
    previousAmount: 4_000,
    percentageChange: -25,
    formattedChange: "-25.0%",
  });
});

test.each(seedsOf(5))("a year of vouchers and voids adds up, and every month proves itself (SEED=%i)", (seed) => {
  const { upTo, pick } = diceOf(seed);
  const standing: { day: string; total: number; id: string }[] = [];
  /** A day that is over keeps its cost, and that of the void takes it back. */
  const voidedLater: { day: string; total: number }[] = [];
  for (let step = 0; step < 80; step++) {
    // The days come in no order, so vouchers are also written before ones already in the books.
    const day = addDays("2027-04-01", upTo(365));
    at(day);
    const victim = upTo(5) === 0 ? pick(standing) : undefined;
    if (victim) {
      expenseEngine.voidExpense({ businessId: shop, expenseId: victim.id, reason: "Wrong" });
      standing.splice(standing.indexOf(victim), 1);
      // A void on the voucher's own day leaves no trace. On another day both months keep an entry:
      // 700 spent in May and voided in June gives 700 in May and -700 in June, and 0 over the
      // year. Subtracting from 0 keeps a zero voucher at 0 instead of -0.
      if (victim.day !== day) voidedLater.push(victim, { day, total: 0 - victim.total });
      continue;
    }
    // Dividing by 7 gives amounts with endless decimals, so the rounding is tested as well. The
    // tally takes the engine's own `grandTotal`, not a second calculation.
    const { id, grandTotal } = spend(day, upTo(90_000) / 7, pick([0, 5, 18]));
    standing.push({ day, total: grandTotal, id });
  }
  at("2028-03-31");
  const year = { preset: "CUSTOM" as const, startDate: "2027-04-01", endDate: "2028-03-31" };
  // Standing vouchers are enough for the year, since every void and its voucher lie within it and
  // cancel out.
  const total = sumOf(standing, (voucher) => voucher.total);
  expect(getProfitAndLossStatement({ businessId: shop, ...year }).operatingExpenses).toBe(total);
  expect(sumOf(getExpenseCategoryBreakdown({ businessId: shop, ...year }), ({ totalAmount }) => totalAmount)).toBe(
    total,
  );
  for (const { monthKey, totalAmount } of getMonthlyExpenseTrend({ businessId: shop, monthsBack: 12 })) {
    const own = [...standing, ...voidedLater].filter(({ day }) => day.startsWith(monthKey));
    // The month stands on both sides only so that a failing comparison names it.
    expect([monthKey, totalAmount]).toEqual([monthKey, sumOf(own, (voucher) => voucher.total)]);
    const proof = reconcileProfitAndLoss(shop, `${monthKey}-01`, `${monthKey}-31`);
    expect([monthKey, proof.isReconciled, proof.expenseVariance]).toEqual([monthKey, true, 0]);
  }
});
