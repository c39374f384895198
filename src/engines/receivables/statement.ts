/** A customer's account on paper, and the lists that an accountant asks for. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type CustomerLedgerEntry, customerEngine } from "../../utils/customerEngine/index.ts";
import { withBalances } from "../../utils/parties/khata.ts";
import { csvCell } from "../../utils/posting/csv.ts";
import { getAgingDistribution, getCustomerAgingSummary } from "./aging.ts";
import { rebuildReceivables } from "./dues.ts";
import { getTopOutstandingCustomers } from "./risk.ts";
import type { AgingAmounts, CustomerStatement } from "./types.ts";

/** Everything booked until now; what is dated in the future is not owed yet. */
export function buildCustomerStatement(businessId: string, customerId: string): CustomerStatement | null {
  const customer = customerEngine.getCustomerById(businessId, customerId);
  const agingSummary = getCustomerAgingSummary(businessId, customerId);
  if (!customer || !agingSummary) return null;
  const periodEnd = nowIso();
  const ledger = customerEngine.getCustomerLedger(businessId, customerId);
  const entries = withBalances(ledger.filter(isDue), "debit");
  const totalDebits = sumOf(entries, ({ debit }) => debit);
  const totalCredits = sumOf(entries, ({ credit }) => credit);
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

const table = (columns: readonly string[], rows: readonly (readonly string[])[]): string =>
  [columns, ...rows].map((row) => row.join(",")).join("\n");
const quoted = (text: string | undefined): string => csvCell(text ?? "", true);
const money = (amount: number): string => amount.toFixed(2);
const dayOf = (time: string): string => time.split("T")[0]!;

export const exportReceivablesCsv = (businessId: string): string =>
  table(
    [
      "Invoice Number",
      "Customer Code",
      "Customer Name",
      "Invoice Date",
      "Due Date",
      "Original Amount",
      "Paid Amount",
      "Outstanding Amount",
      "Status",
      "Aging Bucket",
      "Days Overdue",
    ],
    rebuildReceivables(businessId).map((receivable) => [
      quoted(receivable.invoiceNumber),
      quoted(receivable.customerCode),
      quoted(receivable.customerName),
      dayOf(receivable.invoiceDate),
      dayOf(receivable.dueDate),
      money(receivable.originalAmount),
      money(receivable.paidAmount),
      money(receivable.outstandingAmount),
      receivable.status,
      receivable.agingBucket,
      String(receivable.daysOverdue),
    ]),
  );

const bucketLabels: Readonly<Record<keyof AgingAmounts, string>> = {
  current: "Current",
  days1_30: "1 - 30 Days",
  days31_60: "31 - 60 Days",
  days61_90: "61 - 90 Days",
  days91_180: "91 - 180 Days",
  days180Plus: "180+ Days",
};

export function exportAgingReportCsv(businessId: string): string {
  const distribution = getAgingDistribution(businessId);
  const rows = Object.entries(bucketLabels).map(([field, label]) => {
    const bucket = distribution[field as keyof AgingAmounts];
    const { amount, invoiceCount, customerCount, percentageShare } = bucket;
    return [label, money(amount), String(invoiceCount), String(customerCount), `${percentageShare}%`];
  });
  const { totalOutstanding, totalInvoicesCount } = distribution;
  return table(
    ["Aging Bucket", "Outstanding Amount (₹)", "Invoices Count", "Customers Count", "Share (%)"],
    [...rows, ["TOTAL", money(totalOutstanding), String(totalInvoicesCount), "-", "100%"]],
  );
}

export const exportCustomerRiskCsv = (businessId: string): string =>
  table(
    [
      "Customer Code",
      "Customer Name",
      "Mobile",
      "Outstanding Amount (₹)",
      "Overdue Amount (₹)",
      "Credit Limit (₹)",
      "Credit Utilization (%)",
      "Risk Level",
      "Priority Level",
    ],
    getTopOutstandingCustomers(businessId, 50).map((profile) => [
      quoted(profile.customerCode),
      quoted(profile.customerName),
      quoted(profile.mobile),
      money(profile.outstandingAmount),
      money(profile.overdueAmount),
      money(profile.creditLimit),
      `${profile.creditUtilizationPct}%`,
      profile.riskLevel,
      profile.priorityLevel,
    ]),
  );
