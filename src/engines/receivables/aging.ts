/** Dues found, added up and sorted by how late they are. */
import { oncePerVersion } from "../../shared/lists.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { findPerson } from "../account/people.ts";
import { isStanding } from "./dues.ts";
import { rebuildReceivables, receivablesOf } from "./khataDues.ts";
import type {
  AgingAmounts,
  AgingBucket,
  AgingDistribution,
  AgingShare,
  CustomerAgingSummary,
  Receivable,
  ReceivablesQuery,
  ReceivablesSummary,
} from "./types.ts";

/** Under which name a summary has the amounts of a bucket. */
export const agingFieldOf: Readonly<Record<AgingBucket, keyof AgingAmounts>> = {
  CURRENT: "current",
  "1_30": "days1_30",
  "31_60": "days31_60",
  "61_90": "days61_90",
  "91_180": "days91_180",
  "180_PLUS": "days180Plus",
};
const agingFields = Object.values(agingFieldOf);

type Comparison = (a: Receivable, b: Receivable) => number;
const time = (text: string): number => Date.parse(text) || 0;
const byText = new Intl.Collator("en-IN").compare;

const comparisons: Readonly<Record<string, Comparison | undefined>> = {
  dueDate: (a, b) => time(a.dueDate) - time(b.dueDate),
  invoiceDate: (a, b) => time(a.invoiceDate) - time(b.invoiceDate),
  outstandingAmount: (a, b) => a.outstandingAmount - b.outstandingAmount,
  customerName: (a, b) => byText(a.customerName, b.customerName),
};

export function queryReceivables(query: ReceivablesQuery): Receivable[] {
  const { businessId, customerId, status = "ALL", agingBucket = "ALL", search = "", startDate, endDate } = query;
  const { sortBy = "dueDate", sortOrder = "desc" } = query;
  const term = search.trim().toLowerCase();
  const says = (text: string) => text?.toLowerCase().includes(term);
  const source = customerId ? receivablesOf(businessId, customerId) : rebuildReceivables(businessId);
  const found = source.filter(
    (receivable) =>
      (status === "ALL" || receivable.status === status) &&
      (agingBucket === "ALL" || receivable.agingBucket === agingBucket) &&
      (!startDate || time(receivable.invoiceDate) >= time(startDate)) &&
      (!endDate || time(receivable.invoiceDate) <= time(endDate)) &&
      (!term || says(receivable.invoiceNumber) || says(receivable.customerName) || says(receivable.customerCode)),
  );
  const compare = comparisons[sortBy];
  if (!compare) return sortOrder === "asc" ? found : found.reverse();
  return found.sort(sortOrder === "asc" ? compare : (a, b) => compare(b, a));
}

/** What is open, by how late it is. */
export function agingOf(receivables: readonly Receivable[]): AgingAmounts {
  const sums = Object.fromEntries(agingFields.map((field) => [field, 0])) as unknown as AgingAmounts;
  for (const { agingBucket, outstandingAmount } of receivables) sums[agingFieldOf[agingBucket]] += outstandingAmount;
  for (const field of agingFields) sums[field] = roundPaise(sums[field]);
  return sums;
}

export function getCustomerAgingSummary(businessId: string, customerId: string): CustomerAgingSummary | null {
  const customer = findPerson(businessId, customerId);
  if (!customer) return null;
  const own = receivablesOf(businessId, customer.id).filter(isStanding);
  const aging = agingOf(own);
  return {
    customerId,
    customerName: customer.name,
    customerCode: customer.customerCode,
    creditLimit: customer.creditLimit || 0,
    totalOutstanding: sumOf(agingFields, (field) => aging[field]),
    ...aging,
    totalInvoicesCount: own.length,
    overdueInvoicesCount: own.filter(({ daysOverdue }) => daysOverdue > 0).length,
  };
}

const summaryOf = oncePerVersion((receivables: readonly Receivable[]): ReceivablesSummary => {
  const standing = receivables.filter(isStanding);
  const overdue = standing.filter(({ status }) => status === "OVERDUE");
  const paidInvoicesCount = standing.filter(({ status }) => status === "PAID").length;
  return {
    totalReceivables: sumOf(standing, ({ originalAmount }) => originalAmount),
    totalPaid: sumOf(standing, ({ paidAmount }) => paidAmount),
    totalOutstanding: sumOf(standing, ({ outstandingAmount }) => outstandingAmount),
    totalOverdue: sumOf(overdue, ({ outstandingAmount }) => outstandingAmount),
    openInvoicesCount: standing.length - overdue.length - paidInvoicesCount,
    overdueInvoicesCount: overdue.length,
    paidInvoicesCount,
    agingBreakdown: agingOf(standing),
  };
});

export const getReceivablesSummary = (businessId: string): ReceivablesSummary =>
  summaryOf(rebuildReceivables(businessId));

const distributionOf = oncePerVersion((receivables: readonly Receivable[]): AgingDistribution => {
  const owing = receivables.filter((receivable) => isStanding(receivable) && receivable.outstandingAmount > 0);
  const amounts = agingOf(owing);
  const totalOutstanding = sumOf(agingFields, (field) => amounts[field]);
  const shares = Object.entries(agingFieldOf).map(([bucket, field]): [string, AgingShare] => {
    const inBucket = owing.filter(({ agingBucket }) => agingBucket === bucket);
    const amount = amounts[field];
    return [
      field,
      {
        amount,
        invoiceCount: new Set(inBucket.map(({ invoiceId }) => invoiceId)).size,
        customerCount: new Set(inBucket.map(({ customerId }) => customerId)).size,
        percentageShare: percentOf(amount, totalOutstanding),
      },
    ];
  });
  return { ...Object.fromEntries(shares), totalOutstanding, totalInvoicesCount: owing.length } as AgingDistribution;
});

export const getAgingDistribution = (businessId: string): AgingDistribution =>
  distributionOf(rebuildReceivables(businessId));
