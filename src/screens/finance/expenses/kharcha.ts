/** All that running the shop costs, in one list: vouchers, and what was paid out at the counter. */
import { comparePeriodValues, sameDaysBefore } from "../../../engines/analytics/comparison.ts";
import { type ExpenseDraft, expenseEngine } from "../../../engines/expenses/index.ts";
import { resolveReportPeriod } from "../../../engines/reports/periods.ts";
import { vouchersIn } from "../../../engines/reports/records.ts";
import { groupedBy } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";

export interface Kharcha extends ExpenseDraft {
  /** Its paper; what was only written at the counter has none. */
  voucher?: ExpenseDraft | undefined;
  /** Planned, cancelled or voided on its own day: in none of the sums. */
  isCounted: boolean;
}

const ever = { startDate: "", endDate: "9999" };
const pageSize = 50;

function papersOf(businessId: string) {
  const all = expenseEngine.listExpenses({ businessId, limit: Number.MAX_SAFE_INTEGER }).expenses;
  const byId = new Map(all.map((voucher) => [voucher.id, voucher]));
  const posted = all.filter(({ status }) => status === "COMPLETED");
  const byEntry = new Map(posted.map((voucher) => [voucher.drawerEntryId, voucher]));
  // What a void took back leads to the voucher itself.
  return { all, paperOf: (id: string) => byId.get(id.replace(/ void$/, "")) ?? byEntry.get(id) };
}

/** Newest day first. */
function kharchaOf(businessId: string): Kharcha[] {
  const { all, paperOf } = papersOf(businessId);
  const counted = vouchersIn(businessId, ever);
  const known = new Set(counted.map(({ id }) => id));
  // Those of the drawer stand in the list as what the drawer has.
  const others = all.filter(({ id, status, drawerEntryId }) => {
    return status !== "COMPLETED" && !drawerEntryId && !known.has(id);
  });
  return [
    ...others.map((voucher) => ({ ...voucher, voucher, isCounted: false })),
    ...counted.map((spent) => ({ ...spent, voucher: paperOf(spent.id), isCounted: true })),
  ].sort((a, b) => (a.expenseDate < b.expenseDate ? 1 : a.expenseDate > b.expenseDate ? -1 : 0));
}

export interface KharchaCriteria {
  search: string;
  category: string;
  status: string;
  page: number;
}

export function findKharcha(businessId: string, { search, category, status, page }: KharchaCriteria) {
  const all = kharchaOf(businessId);
  const term = search.trim().toLowerCase();
  const found = all.filter((one) => {
    const texts = [one.title, one.categoryName, one.payee?.payeeName, one.payee?.companyName, one.description];
    return (
      (!category || one.categoryName === category) &&
      (!status || one.status === status) &&
      (!term ||
        [...texts, one.voucher?.expenseNumber, one.voucher?.referenceNumber].some((text) =>
          text?.toLowerCase().includes(term),
        ))
    );
  });
  return {
    found: found.slice((page - 1) * pageSize, page * pageSize),
    total: found.length,
    totalPages: Math.max(1, Math.ceil(found.length / pageSize)),
    categories: [...new Set(all.map(({ categoryName }) => categoryName))].sort(),
  };
}

const totalOf = (vouchers: readonly ExpenseDraft[]): number => sumOf(vouchers, ({ grandTotal }) => grandTotal);

/** The running month, and what is still owed from all of them. */
export function monthOfKharcha(businessId: string) {
  const period = resolveReportPeriod("THIS_MONTH");
  const { paperOf } = papersOf(businessId);
  const spent = vouchersIn(businessId, period);
  const days = sameDaysBefore(period);
  const before = totalOf(vouchersIn(businessId, days));
  const total = totalOf(spent);
  const due = vouchersIn(businessId, ever).filter(({ outstandingAmount }) => outstandingAmount !== 0);
  const taxed = spent.filter(({ taxAmount }) => taxAmount !== 0);
  return {
    month: period.startDate.slice(0, 7),
    total,
    atCounter: totalOf(spent.filter(({ id }) => !paperOf(id))),
    before: before > 0 ? { days, amount: before, ...comparePeriodValues(total, before) } : undefined,
    due: sumOf(due, ({ outstandingAmount }) => outstandingAmount),
    dueCount: due.length,
    tax: sumOf(taxed, ({ taxAmount }) => taxAmount),
    taxedCount: taxed.length,
    categories: [...groupedBy(spent, ({ categoryName }) => categoryName)]
      .map(([name, vouchers]) => ({ name, value: totalOf(vouchers) }))
      .sort((a, b) => b.value - a.value),
  };
}

/** What is behind a line that has no paper. */
export const counterEntry = (businessId: string, id: string): ExpenseDraft | undefined =>
  vouchersIn(businessId, ever).find((spent) => spent.id === id);

export const paperBehind = (businessId: string, id: string): ExpenseDraft | undefined =>
  papersOf(businessId).paperOf(id);
