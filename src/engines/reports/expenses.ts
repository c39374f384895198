import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import { type ExpenseDraft, expenseEngine, type RecurringExpense } from "../expenses/index.ts";
import {
  finder,
  newestDayFirst,
  paymentsOfVoucher,
  periodOf,
  type ReportFilter,
  rounded,
  Tally,
  vouchersIn,
} from "./records.ts";
import { assertReportPermission } from "./rights.ts";

/** The vouchers that the report counts, newest first. */
export function vouchersBehind(filter: ReportFilter, role = "CLIENT_ADMIN"): ExpenseDraft[] {
  assertReportPermission(role, "expense.report.view");
  const { businessId, categoryId, paymentMethod } = filter;
  const finds = finder(filter.search);
  return vouchersIn(businessId, periodOf(filter), { categoryId, paymentMethod }).filter(
    ({ expenseNumber, title, payee }) => finds(expenseNumber, title, payee?.payeeName),
  );
}

export type ExpenseReport = ReturnType<typeof buildExpenseReport>;

/** What running the shop cost, under which category and to whom. */
export function buildExpenseReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "expense.report.view");
  const period = periodOf(filter);
  const kept = vouchersBehind(filter, role);

  const sums = { expenseCount: 0, grossAmount: 0, taxAmount: 0, grandTotal: 0 };
  const categories = new Tally<typeof sums & { categoryId: string; categoryName: string; categoryCode: string }>();
  const days = new Tally<typeof sums & { date: string; paidAmount: number; outstandingAmount: number }>();
  const payees = new Tally<{
    payeeId: string | undefined;
    payeeName: string;
    companyName: string | undefined;
    expenseCount: number;
    grandTotal: number;
    paidAmount: number;
    outstandingAmount: number;
  }>();
  const modes: Record<WayToPay, number> = { CASH: 0, UPI: 0, CARD: 0, BANK_TRANSFER: 0 };
  for (const voucher of kept) {
    const { grossAmount, taxAmount, grandTotal, paidAmount, outstandingAmount, expenseDate: date, payee } = voucher;
    const id = voucher.categoryId || "UNCATEGORIZED";
    const category = categories.row(id, () => ({
      categoryId: id,
      categoryName: voucher.categoryName || "General Expenses",
      categoryCode: id,
      ...sums,
    }));
    const day = days.row(date, () => ({ date, paidAmount: 0, outstandingAmount: 0, ...sums }));
    for (const row of [category, day]) {
      row.expenseCount++;
      row.grossAmount += grossAmount;
      row.taxAmount += taxAmount;
      row.grandTotal += grandTotal;
    }
    const payeeName = payee?.payeeName || "Direct Vendor";
    const payeeRow = payees.row(payeeName, () => ({
      payeeId: payee?.payeeId,
      payeeName,
      companyName: payee?.companyName,
      expenseCount: 0,
      grandTotal: 0,
      paidAmount: 0,
      outstandingAmount: 0,
    }));
    payeeRow.expenseCount++;
    payeeRow.grandTotal += grandTotal;
    for (const row of [day, payeeRow]) {
      row.paidAmount += paidAmount;
      row.outstandingAmount += outstandingAmount;
    }
    for (const { paymentMethod, amount } of paymentsOfVoucher(voucher)) {
      if (paymentMethod in modes) modes[paymentMethod as WayToPay] += amount;
    }
  }

  rounded(modes);
  const recurring = runningSchedules(filter.businessId);
  const totalGrandTotal = sumOf(kept, ({ grandTotal }) => grandTotal);
  const totalOutstandingAmount = sumOf(kept, ({ outstandingAmount }) => outstandingAmount);
  const byTotal = (a: { grandTotal: number }, b: { grandTotal: number }) => b.grandTotal - a.grandTotal;
  return {
    period,
    summary: {
      expenseCount: kept.length,
      totalGrossAmount: sumOf(kept, ({ grossAmount }) => grossAmount),
      totalTaxAmount: sumOf(kept, ({ taxAmount }) => taxAmount),
      totalGrandTotal,
      totalPaidAmount: sumOf(kept, ({ paidAmount }) => paidAmount),
      totalOutstandingAmount,
      recurringExpenseCount: recurring.length,
      recurringMonthlyLiability: monthlyCost(recurring),
      cashExpenses: modes.CASH,
      bankExpenses: modes.BANK_TRANSFER,
      upiExpenses: modes.UPI,
      cardExpenses: modes.CARD,
      creditPayables: totalOutstandingAmount,
    },
    byCategory: categories
      .list()
      .map((row) => ({ ...row, percentageOfTotal: percentOf(row.grandTotal, totalGrandTotal) }))
      .sort(byTotal),
    byDate: days.list().sort(newestDayFirst),
    byPayee: payees.list().sort(byTotal),
    recentExpenses: kept.slice(0, 15).map(voucherRow),
  };
}

const voucherRow = (voucher: ExpenseDraft) => ({
  id: voucher.id,
  expenseNumber: voucher.expenseNumber,
  date: voucher.expenseDate,
  title: voucher.title,
  categoryName: voucher.categoryName,
  payeeName: voucher.payee?.payeeName || "Direct Vendor",
  grandTotal: voucher.grandTotal,
  paidAmount: voucher.paidAmount,
  status: voucher.status,
  paymentMethod: voucher.paymentMethod || "CASH",
});

export const runningSchedules = (businessId: string): RecurringExpense[] =>
  expenseEngine
    .listRecurringExpenses(businessId)
    .filter(({ status, isActive }) => status === "ACTIVE" || isActive === true);

const timesAMonth: Readonly<Record<string, number>> = { MONTHLY: 1, WEEKLY: 4.33, QUARTERLY: 1 / 3, YEARLY: 1 / 12 };

/** What the schedules come to in a month. */
export const monthlyCost = (schedules: readonly RecurringExpense[]): number =>
  roundPaise(
    schedules.reduce((sum, { estimatedAmount, amount, grossAmount, frequency }) => {
      return sum + (estimatedAmount || amount || grossAmount || 0) * (timesAMonth[frequency] ?? 0);
    }, 0),
  );
