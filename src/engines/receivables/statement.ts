/** A customer's account on paper, and the lists that an accountant asks for. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { type CsvColumn, csvTable, plain, words } from "../../shared/csv.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { CustomerLedgerEntry } from "../../utils/customerEngine/index.ts";
import { withBalances } from "../../utils/parties/khata.ts";
import { khataLines } from "../account/khata.ts";
import { findPerson } from "../account/people.ts";
import { getAgingDistribution, getCustomerAgingSummary } from "./aging.ts";
import { rebuildReceivables } from "./khataDues.ts";
import { getTopOutstandingCustomers } from "./risk.ts";
import type { AgingAmounts, CustomerRiskProfile, CustomerStatement, Receivable } from "./types.ts";

/** Everything booked until now; what is dated in the future is not owed yet. */
export function buildCustomerStatement(businessId: string, customerId: string): CustomerStatement | null {
  const customer = findPerson(businessId, customerId);
  // Both are needed; if either is missing there is no statement at all, rather than one with gaps.
  const agingSummary = getCustomerAgingSummary(businessId, customerId);
  if (!customer || !agingSummary) return null;
  // Taken once, so that an account without entries starts and ends at the same moment.
  const periodEnd = nowIso();
  // The filter has to come before the balances, or a line dated in the future would enter them. An
  // entry whose date cannot be parsed stays in, because NaN is not greater than now.
  const entries = withBalances(khataLines(businessId, customerId).filter(isDue), "debit");
  const totalDebits = sumOf(entries, ({ debit }) => debit);
  const totalCredits = sumOf(entries, ({ credit }) => credit);
  // The statement reaches back to the first entry, hence the opening balance of 0. It takes
  // entries[0] as the earliest and so relies on the order in which the lines arrive. Debits of
  // 1200 and credits of 450 close at 750; a customer who has paid 500 against 300 closes at -200.
  return {
    customer,
    periodStart: entries[0]?.entryDate ?? periodEnd,
    periodEnd,
    openingBalance: 0,
    totalDebits,
    totalCredits,
    closingBalance: roundPaise(totalDebits - totalCredits),
    agingSummary,
    entries,
  };
}

/** A payment dated today counts from its first minute, wherever the clock of its date stands. */
const isDue = ({ entryDate }: CustomerLedgerEntry): boolean =>
  !(Date.parse(entryDate) > nowMs()) || entryDate.slice(0, 10) <= todayKey();

/**
 * The columns appear in the file in this order. Text taken from the records goes through words;
 * dates, amounts and fixed codes go through plain. Amounts carry neither a currency sign nor
 * grouping.
 */
const receivableColumns: readonly CsvColumn<Receivable>[] = [
  words("Invoice Number", ({ invoiceNumber }) => invoiceNumber),
  words("Customer Code", ({ customerCode }) => customerCode),
  words("Customer Name", ({ customerName }) => customerName),
  plain("Invoice Date", ({ invoiceDate }) => toLocalDateKey(invoiceDate)),
  plain("Due Date", ({ dueDate }) => toLocalDateKey(dueDate)),
  plain("Original Amount", ({ originalAmount }) => originalAmount.toFixed(2)),
  plain("Paid Amount", ({ paidAmount }) => paidAmount.toFixed(2)),
  plain("Outstanding Amount", ({ outstandingAmount }) => outstandingAmount.toFixed(2)),
  plain("Status", ({ status }) => status),
  plain("Aging Bucket", ({ agingBucket }) => agingBucket),
  plain("Days Overdue", ({ daysOverdue }) => daysOverdue),
];

/**
 * No status is filtered out here: whatever rebuildReceivables returns gets a row.
 */
export const exportReceivablesCsv = (businessId: string): string =>
  csvTable(receivableColumns, rebuildReceivables(businessId));

/** How late an amount is, in words. */
export const agingNames: Readonly<Record<keyof AgingAmounts, string>> = {
  current: "Current",
  days1_30: "1 - 30 Days",
  days31_60: "31 - 60 Days",
  days61_90: "61 - 90 Days",
  days91_180: "91 - 180 Days",
  days180Plus: "180+ Days",
};

/**
 * One row of the aging report. The "-" is for the total row: a customer can owe in several
 * buckets, so adding up the customer counts could count him twice.
 */
interface AgingLine {
  label: string;
  amount: number;
  invoices: number;
  customers: number | "-";
  share: number;
}

const agingColumns: readonly CsvColumn<AgingLine>[] = [
  plain("Aging Bucket", ({ label }) => label),
  plain("Outstanding Amount (₹)", ({ amount }) => amount.toFixed(2)),
  plain("Invoices Count", ({ invoices }) => invoices),
  plain("Customers Count", ({ customers }) => customers),
  plain("Share (%)", ({ share }) => `${share}%`),
];

/**
 * The keys of agingNames decide which rows there are and in what order. The totals come from the
 * distribution itself, and the share of the total row is set to 100, so that rounded shares adding
 * up to 99.99 do not show.
 */
export function exportAgingReportCsv(businessId: string): string {
  const distribution = getAgingDistribution(businessId);
  const lines = Object.entries(agingNames).map(([field, label]): AgingLine => {
    const { amount, invoiceCount, customerCount, percentageShare } = distribution[field as keyof AgingAmounts];
    return { label, amount, invoices: invoiceCount, customers: customerCount, share: percentageShare };
  });
  const { totalOutstanding: amount, totalInvoicesCount: invoices } = distribution;
  return csvTable(agingColumns, [...lines, { label: "TOTAL", amount, invoices, customers: "-", share: 100 }]);
}

/**
 * creditLimit.toFixed needs a number, which profileOf provides by turning a missing limit into 0.
 * Such a customer shows a limit of 0.00 and, if he owes anything, 100% utilization.
 */
const riskColumns: readonly CsvColumn<CustomerRiskProfile>[] = [
  words("Customer Code", ({ customerCode }) => customerCode),
  words("Customer Name", ({ customerName }) => customerName),
  words("Mobile", ({ mobile }) => mobile),
  plain("Outstanding Amount (₹)", ({ outstandingAmount }) => outstandingAmount.toFixed(2)),
  plain("Overdue Amount (₹)", ({ overdueAmount }) => overdueAmount.toFixed(2)),
  plain("Credit Limit (₹)", ({ creditLimit }) => creditLimit.toFixed(2)),
  plain("Credit Utilization (%)", ({ creditUtilizationPct }) => `${creditUtilizationPct}%`),
  plain("Risk Level", ({ riskLevel }) => riskLevel),
  plain("Priority Level", ({ priorityLevel }) => priorityLevel),
];

/**
 * Holds at most the 50 customers who owe the most, largest first; whoever has no standing due is
 * left out.
 */
export const exportCustomerRiskCsv = (businessId: string): string =>
  csvTable(riskColumns, getTopOutstandingCustomers(businessId, 50));
