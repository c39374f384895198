/** Whose dues may be lost, and whom to call first. */
import { groupIndian, roundPaise, sumOf } from "../../shared/money.ts";
import { debtors, findPerson, type Person } from "../account/people.ts";
import { isStanding } from "./dues.ts";
import { duesByCustomer, rebuildReceivables, receivablesOf } from "./khataDues.ts";
import type { CustomerRiskProfile, OverdueInvoice, PriorityLevel, Receivable, RiskLevel } from "./types.ts";

/**
 * Null means that the customer is unknown. A known customer without dues still gets a profile,
 * with score 0 and both levels LOW.
 */
export function assessCustomerCreditRisk(businessId: string, customerId: string): CustomerRiskProfile | null {
  const customer = findPerson(businessId, customerId);
  return customer ? profileOf(customer, receivablesOf(businessId, customer.id)) : null;
}

/**
 * Expects the dues of this one customer and does not check that. The late ones are picked from the
 * standing ones, so a receivable that isStanding rejects counts in no figure here.
 */
function profileOf(customer: Person, dues: readonly Receivable[]): CustomerRiskProfile {
  const standing = dues.filter(isStanding);
  const late = standing.filter(({ daysOverdue }) => daysOverdue > 0);
  const outstandingAmount = sumOf(standing, (receivable) => receivable.outstandingAmount);
  const overdueAmount = sumOf(late, (receivable) => receivable.outstandingAmount);
  // Starting from 0 gives 0 days when nothing is late.
  const daysOverdueMax = late.reduce((most, { daysOverdue }) => Math.max(most, daysOverdue), 0);
  // Without a credit limit any debt counts as exactly 100% used. That is not above 100, so
  // riskSigns gives it the 20 points of the "> 80" row and not the 30 for an exceeded limit.
  const creditLimit = customer.creditLimit || 0;
  const creditUtilizationPct =
    creditLimit > 0 ? roundPaise((outstandingAmount / creditLimit) * 100) : outstandingAmount > 0 ? 100 : 0;

  const facts = { daysOverdueMax, creditUtilizationPct, overdueInvoiceCount: late.length, overdueAmount };
  const signs = riskSigns(facts);
  const riskScore = Math.min(
    100,
    signs.reduce((sum, [points]) => sum + points, 0),
  );
  // Risk brings up to 60 points and the overdue amount up to 40, full at 50,000. Example: 35 days
  // late (20), 85% used (20) and one late invoice (10) make a risk of 50; with 25,000 overdue that
  // is 30 + 20 = 50.
  const priorityScore = Math.min(100, Math.round(0.6 * riskScore + (Math.min(50_000, overdueAmount) / 50_000) * 40));
  return {
    customerId: customer.id,
    customerName: customer.name,
    customerCode: customer.customerCode,
    mobile: customer.mobile,
    outstandingAmount,
    totalInvoiceCount: standing.length,
    creditLimit,
    ...facts,
    riskLevel: riskLevelOf(riskScore),
    riskScore,
    riskReasons: signs.map(([, reason]) => reason),
    priorityLevel: priorityLevelOf(priorityScore, daysOverdueMax, overdueAmount),
    priorityScore,
  };
}

/**
 * Picked from the profile, because profileOf spreads these four into its result under the same
 * names.
 */
type Facts = Pick<
  CustomerRiskProfile,
  "daysOverdueMax" | "creditUtilizationPct" | "overdueInvoiceCount" | "overdueAmount"
>;

/**
 * Each inner list is one topic, with its strictest test first, since the first that holds wins: 95
 * days late also passes "> 0", but has to earn 40 points and not 10. The best of all four topics,
 * 40 + 30 + 20 + 10, comes to 100. The reasons are functions, so just the chosen text is built.
 */
function riskSigns(facts: Facts): [points: number, reason: string][] {
  const { daysOverdueMax: days, creditUtilizationPct: used, overdueInvoiceCount: count, overdueAmount } = facts;
  const rows: [when: boolean, points: number, reason: () => string][][] = [
    [
      [days > 90, 40, () => `Invoices severely overdue (> 90 days: ${days}d)`],
      [days > 60, 30, () => `Invoices overdue > 60 days (${days}d)`],
      [days > 30, 20, () => `Invoices overdue > 30 days (${days}d)`],
      [days > 0, 10, () => `Invoices overdue (${days}d)`],
    ],
    [
      [used > 100, 30, () => `Credit limit exceeded (${used}%)`],
      [used > 80, 20, () => `High credit utilization (${used}%)`],
      [used > 50, 10, () => `Moderate credit utilization (${used}%)`],
    ],
    [
      [count >= 3, 20, () => `${count} concurrent overdue invoices`],
      [count >= 1, 10, () => `${count} overdue invoice`],
    ],
    [[overdueAmount > 50_000, 10, () => `High overdue value (₹${groupIndian(overdueAmount)})`]],
  ];
  return rows.flatMap((row) => {
    const first = row.find(([when]) => when);
    return first ? [[first[1], first[2]()]] : [];
  });
}

const riskLevelOf = (score: number): RiskLevel =>
  score >= 70 ? "CRITICAL" : score >= 45 ? "HIGH" : score >= 20 ? "MEDIUM" : "LOW";

/**
 * Days and amount can lift the level past what the score says: 61 days late is URGENT even for a
 * small sum, and anything overdue is at least MEDIUM.
 */
function priorityLevelOf(score: number, days: number, overdue: number): PriorityLevel {
  if (score >= 75 || days > 60 || overdue > 50_000) return "URGENT";
  if (score >= 50 || days > 30) return "HIGH";
  return score >= 25 || overdue > 0 ? "MEDIUM" : "LOW";
}

/** Everybody present who owes something or has bought on account, with his dues. */
function owing(businessId: string): { customer: Person; dues: readonly Receivable[] }[] {
  // Rebuilt and grouped once for the whole shop, so that the loop below needs just a lookup per
  // customer.
  const byCustomer = duesByCustomer(rebuildReceivables(businessId));
  return debtors(businessId).flatMap((customer) => {
    const dues = byCustomer.get(customer.id);
    return dues?.some(isStanding) ? [{ customer, dues }] : [];
  });
}

export const listCustomerRiskProfiles = (businessId: string): CustomerRiskProfile[] =>
  owing(businessId).map(({ customer, dues }) => profileOf(customer, dues));

/**
 * toSorted works on a copy, so the caller's list keeps its order; equal figures stay in the order
 * they came in.
 */
const most = <T>(list: readonly T[], figure: (one: T) => number, limit: number): T[] =>
  list.toSorted((a, b) => figure(b) - figure(a)).slice(0, limit);

/** Whose dues come to the most. Only they get a profile, which takes longer than a sum. */
function topCustomers(businessId: string, amountOf: (due: Receivable) => number, limit: number): CustomerRiskProfile[] {
  const sums = owing(businessId).map((one) => ({ ...one, sum: sumOf(one.dues, amountOf) }));
  return most(sums, ({ sum }) => sum, limit).map(({ customer, dues }) => profileOf(customer, dues));
}

export const getTopOutstandingCustomers = (businessId: string, limit = 10): CustomerRiskProfile[] =>
  topCustomers(businessId, ({ outstandingAmount }) => outstandingAmount, limit);

/**
 * Dues that are not late count as 0 here: a customer with 90,000 not yet due ranks below one who
 * is late with 500.
 */
export const getTopOverdueCustomers = (businessId: string, limit = 10): CustomerRiskProfile[] =>
  topCustomers(businessId, ({ daysOverdue, outstandingAmount }) => (daysOverdue > 0 ? outstandingAmount : 0), limit)
    // Fewer may be late than are asked for.
    .filter(({ overdueAmount }) => overdueAmount > 0);

/**
 * The largest amounts come first, not the latest. The risk is worked out after the cut to the
 * limit, so no profile is built for invoices that drop out. An invoice whose customer is not found
 * gets LOW.
 */
export function getTopOverdueInvoices(businessId: string, limit = 10): OverdueInvoice[] {
  const dues = rebuildReceivables(businessId);
  const riskOf = (customerId: string): RiskLevel => {
    const customer = findPerson(businessId, customerId);
    return customer ? profileOf(customer, duesByCustomer(dues).get(customerId) ?? []).riskLevel : "LOW";
  };
  const overdue = dues.filter(({ status }) => status === "OVERDUE");
  return most(overdue, ({ outstandingAmount }) => outstandingAmount, limit).map((receivable) => ({
    ...receivable,
    riskLevel: riskOf(receivable.customerId),
  }));
}

/** Of the hundred largest. */
export const getOldestOverdueInvoices = (businessId: string, limit = 10): OverdueInvoice[] =>
  most(getTopOverdueInvoices(businessId, 100), ({ daysOverdue }) => daysOverdue, limit);
