/** Whether the shop earned money: what was sold, what it cost, what the shop itself costs, and the proof of it. */

import { gstHalves } from "../../shared/bill.ts";
import { nowIso } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { DukanStoreEngine, type OutsideMoney } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { backOfficeMoney } from "../account/money.ts";
import { profitIn } from "../account/profit.ts";
import { tableFigures } from "../account/tables.ts";
import { expenseEngine } from "../expenses/index.ts";
import { type DateRange, inPeriod, isInPeriod, type PeriodPreset } from "../reports/periods.ts";
import { salesEngine } from "../sales/index.ts";
import { getExpenseSummary, resolveExpensePeriod } from "./expenseAnalytics.ts";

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
  const own = DukanStoreEngine.getFigures(startDate, endDate, businessId);
  const tables = tableFigures(businessId, startDate, endDate);
  const sold = { sales: own.bills.sales + tables.sales, gst: own.bills.gst + tables.gst };
  const counter = { ...own, bills: { ...own.bills, ...sold, cost: own.bills.cost + tables.cost } };
  const overCounter = roundPaise(counter.bills.sales - counter.bills.gst);
  const { cgstAmount: counterCgst, sgstAmount: counterSgst } = gstHalves(counter.bills.gst);

  const grossRevenue = roundPaise(earned(({ grossAmount }) => grossAmount) + counter.bills.sales);
  const taxableRevenue = roundPaise(earned(({ taxableAmount }) => taxableAmount) + overCounter);
  const totalGstCollected = roundPaise(earned(({ totalTaxAmount }) => totalTaxAmount) + counter.bills.gst);
  const netRevenue = roundPaise(earned((entry) => entry.netRevenue) + overCounter);
  const totalCogs = roundPaise(sumOf(costs, ({ totalCost }) => totalCost) + counter.bills.cost);
  const grossProfit = roundPaise(netRevenue - totalCogs);

  const expenses = getExpenseSummary({ businessId, preset: "CUSTOM", ...period });
  const operatingExpenses = profitIn(businessId, startDate, endDate).runningCosts;
  const counterExpenses = roundPaise(operatingExpenses - expenses.totalExpenses);
  const operatingProfit = roundPaise(grossProfit - operatingExpenses);

  const isMeant = inPeriod(period);
  const moved = backOfficeMoney(businessId).filter(({ createdAt }) => isMeant(createdAt));
  const moneyFor = (...purposes: OutsideMoney["purpose"][]) =>
    sumOf(
      moved.filter(({ purpose }) => purposes.includes(purpose)),
      ({ amount }) => amount,
    );
  const { bills, payments, expenses: petty } = counter;
  const cashInflow = roundPaise(
    moneyFor("SALE", "COLLECTION", "OTHER_IN") + bills.cash + bills.upi + payments.cash + payments.upi,
  );
  const cashOutflow = roundPaise(petty.cash + petty.upi - moneyFor("EXPENSE", "PURCHASE", "OTHER_OUT"));
  const sales = salesEngine.listCompletedSales(businessId).filter((sale) => isMeant(sale.completedAt));

  return {
    businessId,
    dateRange: { preset, ...period },
    generatedAt: nowIso(),
    grossRevenue,
    salesDiscountTotal: roundPaise(grossRevenue - (taxableRevenue + totalGstCollected)),
    taxableRevenue,
    salesCgstAmount: roundPaise(earned(({ cgstAmount }) => cgstAmount) + counterCgst),
    salesSgstAmount: roundPaise(earned(({ sgstAmount }) => sgstAmount) + counterSgst),
    salesIgstAmount: earned(({ igstAmount }) => igstAmount),
    totalGstCollected,
    netRevenue,
    totalCogs,
    cogsItemCount: costs.length,
    grossProfit,
    grossMarginPercentage: marginOf(grossProfit, netRevenue),
    operatingExpenses,
    /** What of the figures stands in the counter's book alone. */
    fromCounter: { netRevenue: overCounter, cost: counter.bills.cost, expenses: counterExpenses },
    expenseTaxableAmount: expenses.taxableAmount,
    expenseTaxAmount: expenses.totalTaxAmount,
    expenseVoucherCount: expenses.expenseCount,
    operatingProfit,
    operatingMarginPercentage: marginOf(operatingProfit, netRevenue),
    cashInflow,
    cashOutflow,
    netCashFlow: roundPaise(cashInflow - cashOutflow),
    accountsReceivableAdded: roundPaise(sumOf(sales, ({ balanceDue }) => balanceDue) + bills.udhaar),
    accountsPayableAdded: expenses.outstandingExpenses,
    traceSummary: {
      salesCount: sales.length + bills.count,
      voidedSalesCount: financialEngine.getSaleReversals(businessId).length,
      cogsEntriesCount: costs.length,
      expensesCount: expenses.expenseCount,
      voidedExpensesCount: expenseEngine.listExpenseReversals(businessId).length,
    },
  };
}

const marginOf = (profit: number, netRevenue: number): number =>
  netRevenue > 0 ? roundPaise((profit / netRevenue) * 100) : 0;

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
  const { fromCounter } = statement;
  const voided = new Set(expenseEngine.listExpenseReversals(businessId).map((reversal) => reversal.originalExpenseId));
  const posted = expenseEngine
    .listExpenseLedgerEntries(businessId)
    .filter(({ entryDate, expenseId }) => isInPeriod(entryDate, period) && !voided.has(expenseId));

  const expenses = compared(operatingExpenses, roundPaise(sumOf(posted, ({ debit }) => debit) + fromCounter.expenses));
  const revenue = compared(
    netRevenue,
    roundPaise(sumOf(revenueIn(businessId, period), (entry) => entry.netRevenue) + fromCounter.netRevenue),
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
