/** Whether the shop earned money: what was sold, what it cost, what the shop itself costs, and the proof of it. */

import { gstHalves } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { atOtherTills, profitIn } from "../account/profit.ts";
import { expenseEngine } from "../expenses/index.ts";
import { type DateRange, inPeriod, isInPeriod, type PeriodPreset } from "../reports/periods.ts";
import { flowsOf, type MoneyFlow, moneyIn, signedAmount } from "../reports/records.ts";
import { salesEngine } from "../sales/index.ts";
import { getVoucherSummary, resolveExpensePeriod } from "./expenseAnalytics.ts";

interface StatementRequest {
  businessId: string;
  preset?: PeriodPreset;
  startDate?: DayKey;
  endDate?: DayKey;
}

export type ProfitAndLossStatement = ReturnType<typeof getProfitAndLossStatement>;

export function getProfitAndLossStatement({ businessId, preset = "THIS_MONTH", ...days }: StatementRequest) {
  const { startDate, endDate } = resolveExpensePeriod(preset, days.startDate, days.endDate);
  const period = { startDate, endDate };
  const revenue = revenueIn(businessId, period);
  const costs = costsIn(businessId, period);
  const earned = (amountOf: (entry: (typeof revenue)[number]) => number) => sumOf(revenue, amountOf);
  const counter = DukanStoreEngine.getFigures(startDate, endDate, businessId).bills;
  const tables = RestaurantOmniEngine.getFigures(businessId, startDate, endDate).bills;
  const others = atOtherTills(businessId, startDate, endDate);
  const all = (figure: "sales" | "gst" | "cost" | "udhaar" | "count") =>
    roundPaise(counter[figure] + tables[figure] + others[figure]);
  const soldOver = all("sales");
  const counterGst = all("gst");
  const counterCost = all("cost");
  const overCounter = roundPaise(soldOver - counterGst);
  const { cgstAmount: counterCgst, sgstAmount: counterSgst } = gstHalves(roundPaise(counterGst - counter.igst));

  const grossRevenue = roundPaise(earned(({ grossAmount }) => grossAmount) + soldOver);
  const taxableRevenue = roundPaise(earned(({ taxableAmount }) => taxableAmount) + overCounter);
  const totalGstCollected = roundPaise(earned(({ totalTaxAmount }) => totalTaxAmount) + counterGst);
  const earnings = profitIn(businessId, startDate, endDate);
  const { runningCosts: operatingExpenses, instalmentsEarned, billedSales, givenBack } = earnings;
  const netRevenue = roundPaise(earned((entry) => entry.netRevenue) + overCounter + instalmentsEarned);
  const totalCogs = roundPaise(sumOf(costs, ({ totalCost }) => totalCost) + counterCost);
  const grossProfit = roundPaise(netRevenue - totalCogs);

  const expenses = getVoucherSummary({ businessId, preset: "CUSTOM", ...period });
  const counterExpenses = roundPaise(operatingExpenses - expenses.totalExpenses);
  const operatingProfit = roundPaise(grossProfit - operatingExpenses);

  const isMeant = inPeriod(period);
  const flowOf = flowsOf(businessId);
  const moved = moneyIn(businessId, period);
  const moneyFor = (...flows: MoneyFlow[]) =>
    sumOf(
      moved.filter((movement) => flows.includes(flowOf(movement))),
      signedAmount,
    );
  const cashInflow = moneyFor("SALE", "COLLECTION", "OTHER_IN");
  const cashOutflow = roundPaise(0 - moneyFor("EXPENSE", "PURCHASE", "OTHER_OUT"));
  const sales = salesEngine.listCompletedSales(businessId).filter((sale) => isMeant(sale.completedAt));

  return {
    businessId,
    dateRange: { preset, ...period },
    generatedAt: nowIso(),
    grossRevenue,
    /** Of the days' own bills; the gross revenue is less by what was given back for earlier ones. */
    billedSales,
    givenBack,
    salesDiscountTotal: roundPaise(grossRevenue + instalmentsEarned - (netRevenue + totalGstCollected)),
    taxableRevenue,
    salesCgstAmount: roundPaise(earned(({ cgstAmount }) => cgstAmount) + counterCgst),
    salesSgstAmount: roundPaise(earned(({ sgstAmount }) => sgstAmount) + counterSgst),
    salesIgstAmount: roundPaise(earned(({ igstAmount }) => igstAmount) + counter.igst),
    totalGstCollected,
    /** Interest and fees of plans; they are in the net revenue, and on no sales invoice. */
    instalmentsEarned,
    netRevenue,
    totalCogs,
    cogsItemCount: costs.length,
    grossProfit,
    grossMarginPercentage: percentOf(grossProfit, netRevenue),
    operatingExpenses,
    /** What of the figures stands in the counter's book alone. */
    fromCounter: { netRevenue: overCounter, cost: counterCost, expenses: counterExpenses },
    expenseTaxableAmount: expenses.taxableAmount,
    expenseTaxAmount: expenses.totalTaxAmount,
    expenseVoucherCount: expenses.expenseCount,
    operatingProfit,
    operatingMarginPercentage: percentOf(operatingProfit, netRevenue),
    cashInflow,
    cashOutflow,
    netCashFlow: roundPaise(cashInflow - cashOutflow),
    accountsReceivableAdded: roundPaise(sumOf(sales, ({ balanceDue }) => balanceDue) + all("udhaar")),
    accountsPayableAdded: expenses.outstandingExpenses,
    traceSummary: {
      salesCount: sales.length + all("count"),
      voidedSalesCount: financialEngine.getSaleReversals(businessId).length,
      cogsEntriesCount: costs.length,
      expensesCount: expenses.expenseCount,
      voidedExpensesCount: expenseEngine.listExpenseReversals(businessId).length,
    },
  };
}

function revenueIn(businessId: string, period: DateRange) {
  const isMeant = inPeriod(period);
  return financialEngine
    .getRevenueEntries(businessId)
    .filter(({ saleDate, createdAt }) => isMeant(saleDate || createdAt));
}

function costsIn(businessId: string, period: DateRange) {
  const isMeant = inPeriod(period);
  return financialEngine.getCogsEntries(businessId).filter(({ createdAt }) => isMeant(createdAt));
}

export type ProfitAndLossReconciliation = ReturnType<typeof reconcileProfitAndLoss>;

/** Holds the statement against the ledgers of the same days, and against its own two sums. */
export function reconcileProfitAndLoss(businessId: string, startDate?: DayKey, endDate?: DayKey) {
  const isCustom = Boolean(startDate && endDate);
  const statement = getProfitAndLossStatement({
    businessId,
    ...(isCustom ? { preset: "CUSTOM", startDate, endDate } : { preset: "THIS_MONTH" }),
  });
  const { dateRange: period, operatingExpenses, netRevenue, totalCogs, grossProfit, operatingProfit } = statement;
  const { fromCounter, instalmentsEarned } = statement;
  const voided = new Set(expenseEngine.listExpenseReversals(businessId).map((reversal) => reversal.originalExpenseId));
  const posted = expenseEngine
    .listExpenseLedgerEntries(businessId)
    .filter(({ entryDate, expenseId }) => isInPeriod(entryDate, period) && !voided.has(expenseId));

  const expenses = compared(operatingExpenses, roundPaise(sumOf(posted, ({ debit }) => debit) + fromCounter.expenses));
  const revenue = compared(
    netRevenue,
    roundPaise(
      sumOf(revenueIn(businessId, period), (entry) => entry.netRevenue) + fromCounter.netRevenue + instalmentsEarned,
    ),
  );
  const costs = compared(
    totalCogs,
    roundPaise(sumOf(costsIn(businessId, period), ({ totalCost }) => totalCost) + fromCounter.cost),
  );
  const equationValid =
    Math.abs(grossProfit - (netRevenue - totalCogs)) < 0.01 &&
    Math.abs(operatingProfit - (grossProfit - operatingExpenses)) < 0.01;
  const notes = [
    ...(expenses.isEqual ? [] : [`Expense variance detected: ₹${expenses.variance}`]),
    ...(revenue.isEqual ? [] : [`Revenue variance detected: ₹${revenue.variance}`]),
    ...(costs.isEqual ? [] : [`COGS variance detected: ₹${costs.variance}`]),
    ...(equationValid
      ? [
          "Fundamental P&L Accounting Equation verified: Gross Profit = Revenue - COGS, Operating Profit = Gross Profit - Operating Expenses.",
        ]
      : []),
  ];
  return {
    businessId,
    asOfDate: nowIso(),
    isReconciled: expenses.isEqual && revenue.isEqual && costs.isEqual && equationValid,
    expenseEngineTotal: operatingExpenses,
    expenseLedgerTotal: expenses.ledger,
    expensePayablesTotal: statement.accountsPayableAdded,
    expensePaymentsTotal: statement.cashOutflow,
    expenseReconciled: expenses.isEqual,
    expenseVariance: expenses.variance,
    salesRevenueTotal: netRevenue,
    revenueLedgerTotal: revenue.ledger,
    revenueReconciled: revenue.isEqual,
    revenueVariance: revenue.variance,
    salesCogsTotal: totalCogs,
    inventoryCogsTotal: costs.ledger,
    cogsReconciled: costs.isEqual,
    cogsVariance: costs.variance,
    equationValid,
    notes,
  };
}

function compared(stated: number, ledger: number) {
  const variance = roundPaise(Math.abs(stated - ledger));
  return { ledger, variance, isEqual: variance < 0.05 };
}
