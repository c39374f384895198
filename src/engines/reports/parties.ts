/** Customers and suppliers with their trade and balances, and how old the dues are on both sides. */

import { dayMs, nowMs } from "../../shared/clock.ts";
import { localDays, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { later } from "../../shared/stamps.ts";
import { dayOfPurchase } from "../account/papers.ts";
import { openPayables, type Payable } from "../account/payables.ts";
import { debtors, idsOnBills } from "../account/people.ts";
import type { ShopSale } from "../account/sales.ts";
import { creditors } from "../account/suppliers.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { agingColumns } from "./agingColumns.ts";
import { countedSales, finder, paidOf, purchasesIn, type ReportFilter, rounded, Tally } from "./records.ts";
import { assertReportPermission } from "./rights.ts";

interface Trade {
  bills: number;
  value: number;
  paid: number;
  lastDay: string;
}

function add(trades: Tally<Trade>, partyId: string, value: number, paid: number, day: string, bills = 1): void {
  const trade = trades.row(partyId, () => ({ ...noTrade }));
  trade.bills += bills;
  trade.value += value;
  trade.paid += paid;
  // What came back of an older bill is no bill of its day.
  if (bills > 0 && day > trade.lastDay) trade.lastDay = day;
}

const salesByCustomer = oncePerVersion((sales: readonly ShopSale[]) => {
  const trades = new Tally<Trade>();
  const dayOf = localDays();
  for (const sale of sales) {
    const { customerSnapshot: customer, summary, createdAt, billCount } = sale;
    add(trades, customer?.customerId, summary?.netPayable || 0, paidOf(sale), dayOf(createdAt), billCount);
  }
  return trades;
});

const noTrade: Trade = { bills: 0, value: 0, paid: 0, lastDay: "" };
const tradeOf = (trades: Tally<Trade>, ids: Iterable<string>): Trade =>
  rounded(
    Array.from(ids, (id) => trades.find(id) ?? noTrade).reduce(
      (sum, { bills, value, paid, lastDay }) => ({
        bills: sum.bills + bills,
        value: sum.value + value,
        paid: sum.paid + paid,
        lastDay: later(lastDay, sum.lastDay) ?? "",
      }),
      { ...noTrade },
    ),
  );

export type CustomerReportRow = ReturnType<typeof buildCustomerReport>[number];

/** Who owes most comes first. */
export function buildCustomerReport({ businessId, search }: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "customer.report.view");
  const finds = finder(search);
  const trades = salesByCustomer(countedSales(businessId));
  const idsOf = idsOnBills(businessId);
  return debtors(businessId)
    .filter(({ name, customerCode, mobile }) => finds(name, customerCode, mobile))
    .map((customer) => {
      const { id, customerCode, name, mobile, email, city, groupName } = customer;
      const { bills, value, paid, lastDay } = tradeOf(trades, idsOf(customer));
      const outstandingBalance = customer.netOutstanding || 0;
      const creditLimit = customer.creditLimit || 0;
      return {
        customerId: id,
        customerCode,
        name,
        mobile,
        email,
        city,
        groupName,
        totalInvoices: bills,
        totalSalesValue: value,
        totalPaid: paid,
        outstandingBalance,
        advanceBalance: customer.totalAdvance || 0,
        creditLimit,
        creditExposurePercent: percentOf(outstandingBalance, creditLimit),
        lastSaleDate: lastDay || undefined,
      };
    })
    .sort((a, b) => b.outstandingBalance - a.outstandingBalance);
}

export type SupplierReportRow = ReturnType<typeof buildSupplierReport>[number];

export function buildSupplierReport({ businessId, search }: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "supplier.report.view");
  const finds = finder(search);
  const trades = new Tally<Trade>();
  for (const purchase of purchasesIn(businessId, { startDate: "", endDate: "9999" })) {
    const { supplier, grandTotal, paidAmount } = purchase;
    add(trades, supplier.supplierId, grandTotal, paidAmount, dayOfPurchase(purchase));
  }
  return creditors(businessId)
    .filter(({ name, supplierCode, mobile }) => finds(name, supplierCode, mobile))
    .sort((a, b) => a.name.localeCompare(b.name))
    .map((supplier) => {
      const { id, supplierCode, name, companyName, mobile, gstin, vendor, kitchen } = supplier;
      const { bills, value, paid, lastDay } = tradeOf(trades, new Set([id, vendor?.id ?? id, kitchen?.id ?? id]));
      return {
        supplierId: id,
        supplierCode,
        name,
        companyName,
        mobile,
        gstin,
        totalPurchases: bills,
        totalPurchaseValue: value,
        totalPaid: paid,
        outstandingPayable: supplier.netOutstanding || 0,
        advancePaid: supplier.totalAdvance || 0,
        creditLimit: supplier.creditLimit || 0,
        creditDays: supplier.creditDays || 0,
        lastPurchaseDate: lastDay || undefined,
      };
    })
    .sort((a, b) => b.outstandingPayable - a.outstandingPayable);
}

export type ReceivablesAgingReport = ReturnType<typeof buildReceivablesAgingReport>;

/** What customers owe on invoices, by how late it is. */
export function buildReceivablesAgingReport(businessId: string, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "receivables.report.view");
  const open = receivablesEngine.rebuildReceivables(businessId).filter(({ status }) => status !== "PAID");
  const debtors = new Tally<{
    customerId: string;
    customerName: string;
    customerCode: string;
    totalOutstanding: number;
    overdueAmount: number;
    oldestInvoiceDays: number;
  }>();
  for (const { customerId, customerName, customerCode, outstandingAmount, daysOverdue } of open) {
    const debtor = debtors.row(customerId, () => ({
      customerId,
      customerName,
      customerCode,
      totalOutstanding: 0,
      overdueAmount: 0,
      oldestInvoiceDays: 0,
    }));
    debtor.totalOutstanding += outstandingAmount;
    if (daysOverdue > 0) debtor.overdueAmount += outstandingAmount;
    debtor.oldestInvoiceDays = Math.max(debtor.oldestInvoiceDays, daysOverdue);
  }
  const late = open.filter(({ daysOverdue }) => daysOverdue > 0);
  const totalReceivable = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  const totalOverdueAmount = sumOf(late, ({ outstandingAmount }) => outstandingAmount);
  return {
    totalReceivable,
    ...agingColumns(open),
    totalOverdueAmount,
    overdueInvoicesCount: late.length,
    /** What is not late yet. */
    collectionRatePercent: totalReceivable > 0 ? percentOf(totalReceivable - totalOverdueAmount, totalReceivable) : 100,
    topDebtors: debtors
      .list()
      .sort((a, b) => b.totalOutstanding - a.totalOutstanding)
      .slice(0, 10),
  };
}

/** Where a purchase names no credit days. */
const usualCreditDays = 30;

/** How many days ago the goods were bought, by the calendar. */
export const ageOf = ({ day }: Payable): number =>
  Math.max(0, Math.round((Date.parse(toLocalDateKey(nowMs())) - Date.parse(day)) / dayMs));

export type PayablesAgingReport = ReturnType<typeof buildPayablesAgingReport>;

/** What the shop owes its suppliers, by how far it is past the credit days. */
export function buildPayablesAgingReport(businessId: string, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "payables.report.view");
  const open = openPayables(businessId);
  const buckets = { currentAmount: 0, bucket1_30: 0, bucket31_60: 0, bucket61_90: 0, bucket90_plus: 0 };
  const owed = new Tally<{
    supplierId: string;
    supplierName: string;
    supplierCode: string;
    totalOutstanding: number;
    creditDays: number;
  }>();
  for (const payable of open) {
    const { outstandingAmount, supplierId, supplierName, supplierCode } = payable;
    const creditDays = payable.creditDays || usualCreditDays;
    const late = ageOf(payable) - creditDays;
    if (late <= 0) buckets.currentAmount += outstandingAmount;
    else if (late <= 30) buckets.bucket1_30 += outstandingAmount;
    else if (late <= 60) buckets.bucket31_60 += outstandingAmount;
    else if (late <= 90) buckets.bucket61_90 += outstandingAmount;
    else buckets.bucket90_plus += outstandingAmount;
    const creditor = owed.row(supplierId, () => ({
      supplierId,
      supplierName,
      supplierCode,
      totalOutstanding: 0,
      creditDays,
    }));
    creditor.totalOutstanding += outstandingAmount;
  }
  rounded(buckets);
  const totalPayable = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  return {
    totalPayable,
    ...buckets,
    totalOverdueAmount: roundPaise(totalPayable - buckets.currentAmount),
    topCreditors: owed
      .list()
      .sort((a, b) => b.totalOutstanding - a.totalOutstanding)
      .slice(0, 10),
  };
}
