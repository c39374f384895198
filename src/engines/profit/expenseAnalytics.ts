/** Where the shop's money goes: its posted vouchers and the kharcha of the drawer by category, payment, month and payee. */
import { nowMs } from "../../shared/clock.ts";
import { addDays, addMonths, type DayKey, shortMonths, toLocalDateKey, weekOf } from "../../shared/days.ts";
import { groupedBy } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type ExpenseDraft, type ExpenseStatus, expenseEngine } from "../expenses/index.ts";
import {
  type DateRange,
  monthOf,
  monthsFrom,
  type PeriodPreset,
  quarterFrom,
  resolveComparisonPeriod,
  yearFrom,
} from "../reports/periods.ts";
import { vouchersIn } from "../reports/records.ts";

/**
 * Both days belong to the period, so a single day has the same key at either end.
 */
export interface ExpensePeriod extends DateRange {
  label: string;
}

/**
 * The typed days are read only when the preset has no case of its own in `resolveExpensePeriod`,
 * as with CUSTOM. Without a preset the current month is taken and typed days are ignored.
 */
interface PeriodFields {
  businessId: string;
  preset?: PeriodPreset;
  startDate?: DayKey;
  endDate?: DayKey;
}

export function resolveExpensePeriod(
  preset: PeriodPreset = "THIS_MONTH",
  startDate?: DayKey,
  endDate?: DayKey,
  now: number | string | Date = nowMs(),
): ExpensePeriod {
  // The day is the local one, so an hour after midnight already belongs to the new day, whatever
  // the date is in UTC.
  const today = toLocalDateKey(now);
  const year = today.slice(0, 4);
  switch (preset) {
    case "TODAY":
      return { startDate: today, endDate: today, label: "Today" };
    case "YESTERDAY":
      return { startDate: addDays(today, -1), endDate: addDays(today, -1), label: "Yesterday" };
    case "THIS_WEEK":
      // Weeks begin on Monday and this one stops at today: on Sunday 2026-06-14 it runs from 06-08
      // to 06-14, on the Monday after it is one day long.
      return { startDate: weekOf(today).start, endDate: today, label: "This Week" };
    case "THIS_MONTH":
      return { ...monthOf(today), label: "This Month" };
    case "LAST_MONTH":
      return { ...monthsFrom(today, -1, 1), label: "Last Month" };
    case "THIS_QUARTER":
      // Quarters are those of the calendar and run to their last day, even when that is still
      // ahead. June gives 6 / 3 = 2, so "Q2 2026"; August gives 2.67, rounded up to Q3.
      return { ...quarterFrom(today, 0), label: `Q${Math.ceil(Number(today.slice(5, 7)) / 3)} ${year}` };
    case "THIS_YEAR":
      return { ...yearFrom(today, 0), label: `FY ${year}` };
    case "LAST_YEAR":
      return { ...yearFrom(today, -1), label: `FY ${Number(year) - 1}` };
    // CUSTOM ends here. An empty string counts as no day, just like undefined: with both left
    // empty on 2026-06-15 the range is 2026-06-01 to 2026-06-15. Each end falls back by itself, so
    // one typed day is enough.
    default: {
      const range = { startDate: startDate || monthOf(today).startDate, endDate: endDate || today };
      return { ...range, label: `${range.startDate} to ${range.endDate}` };
    }
  }
}

/** With what was paid at the counter, newest first. */
const vouchersOf = ({ businessId, preset, startDate, endDate }: PeriodFields, categoryId?: string): ExpenseDraft[] =>
  vouchersIn(businessId, resolveExpensePeriod(preset, startDate, endDate), { categoryId });

/**
 * A period without any amount gives 0 here, where the division would give NaN. 1,000 of 4,000
 * gives 25.
 */
const percentage = (part: number, whole: number): number => (whole === 0 ? 0 : roundPaise((part / whole) * 100));

/**
 * A voucher counts as recurring when it names its recurring expense or when its source says so.
 * One triggered by hand from a recurring expense is therefore recurring too, and not part of the
 * manual total.
 */
export const isRecurring = ({ recurringExpenseId, generationSource }: ExpenseDraft): boolean =>
  Boolean(recurringExpenseId) || generationSource === "RECURRING_AUTOMATION" || generationSource === "MANUAL_TRIGGER";

/**
 * Empty names are skipped like missing ones. The result also serves as a grouping key in
 * `getTopPayees`, so vouchers with neither an id nor a name all meet under "General Payee".
 */
const payeeNameOf = ({ payee }: ExpenseDraft): string => payee?.payeeName || payee?.companyName || "General Payee";

export type ExpenseSummary = ReturnType<typeof getExpenseSummary>;

export function getExpenseSummary({
  categoryId,
  payeeId,
  ...period
}: PeriodFields & { categoryId?: string; payeeId?: string }) {
  // `vouchersOf` takes no payee, so that filter is applied here; `papersOf` hands the payee on to
  // the expense engine. Both lists must be narrowed alike, or the voided figures would speak of
  // other payees than the totals.
  const posted = vouchersOf(period, categoryId).filter(({ payee }) => !payeeId || payee?.payeeId === payeeId);
  return summaryOf(posted, papersOf(period, { categoryId, payeeId, status: "VOIDED" }));
}

/** Of the vouchers alone, as their ledger has them: the statement names what the counter spent apart from it. */
export const getVoucherSummary = (period: PeriodFields) =>
  summaryOf(papersOf(period, { status: "COMPLETED" }), papersOf(period, { status: "VOIDED" }));

/**
 * Reads the vouchers of one status straight from the expense engine, without the counter's
 * spending that `vouchersOf` brings in.
 */
function papersOf(
  { businessId, preset, startDate: from, endDate: to }: PeriodFields,
  asked: { categoryId?: string | undefined; payeeId?: string | undefined; status: ExpenseStatus },
): ExpenseDraft[] {
  const { startDate, endDate } = resolveExpensePeriod(preset, from, to);
  // The sums need every voucher of the period, so the limit is set beyond any real count; a
  // shorter list would give totals that are too low without any error.
  const limit = Number.MAX_SAFE_INTEGER;
  return expenseEngine.listExpenses({ businessId, startDate, endDate, limit, ...asked }).expenses;
}

/**
 * The voided vouchers feed only their own count and total. Every other figure comes from the
 * posted ones, so a voucher must not stand in both lists.
 */
function summaryOf(posted: readonly ExpenseDraft[], voided: readonly ExpenseDraft[]) {
  const total = (amountOf: (voucher: ExpenseDraft) => number) => sumOf(posted, amountOf);
  // The highest starts from 0, which also answers an empty period. The lowest cannot start there,
  // because 0 would beat every positive amount, so it starts from the first voucher and needs its
  // own check for an empty list.
  const totals = posted.map(({ grandTotal }) => grandTotal);
  const totalExpenses = total(({ grandTotal }) => grandTotal);
  const recurringExpenseTotal = sumOf(posted.filter(isRecurring), ({ grandTotal }) => grandTotal);
  // Taken as the remainder, so that both parts add up to the total: of 10,000 with 2,500
  // recurring, 7,500 is manual, and the shares are 25 and 75.
  const manualExpenseTotal = roundPaise(totalExpenses - recurringExpenseTotal);
  return {
    totalExpenses,
    totalGrossAmount: total(({ grossAmount }) => grossAmount),
    taxableAmount: total(({ taxableAmount }) => taxableAmount),
    totalTaxAmount: total(({ taxAmount }) => taxAmount),
    cgstAmount: total(({ cgstAmount }) => cgstAmount),
    sgstAmount: total(({ sgstAmount }) => sgstAmount),
    igstAmount: total(({ igstAmount }) => igstAmount),
    paidExpenses: total(({ paidAmount }) => paidAmount),
    outstandingExpenses: total(({ outstandingAmount }) => outstandingAmount),
    expenseCount: posted.length,
    averageExpense: posted.length > 0 ? roundPaise(totalExpenses / posted.length) : 0,
    highestExpense: totals.reduce((most, amount) => Math.max(most, amount), 0),
    lowestExpense: totals.length > 0 ? totals.reduce((least, amount) => Math.min(least, amount)) : 0,
    voidedExpensesCount: voided.length,
    voidedExpensesTotal: sumOf(voided, ({ grandTotal }) => grandTotal),
    recurringExpenseTotal,
    manualExpenseTotal,
    recurringPercentage: percentage(recurringExpenseTotal, totalExpenses),
    manualPercentage: percentage(manualExpenseTotal, totalExpenses),
  };
}

/**
 * The three sums that the breakdowns by category, month and payee spread into their rows, and from
 * which the one by payment takes two.
 */
const sumsOf = (vouchers: readonly ExpenseDraft[]) => ({
  totalAmount: sumOf(vouchers, ({ grandTotal }) => grandTotal),
  paidAmount: sumOf(vouchers, ({ paidAmount }) => paidAmount),
  outstandingAmount: sumOf(vouchers, ({ outstandingAmount }) => outstandingAmount),
});

export type ExpenseCategoryShare = ReturnType<typeof getExpenseCategoryBreakdown>[number];

export function getExpenseCategoryBreakdown(period: PeriodFields) {
  const vouchers = vouchersOf(period);
  const all = sumOf(vouchers, ({ grandTotal }) => grandTotal);
  const groups = groupedBy(vouchers, ({ categoryId }) => categoryId);
  const categories = expenseEngine.listExpenseCategories(period.businessId);
  // Vouchers can carry a category id that the shop's list does not have. Those ids get rows of
  // their own; without them the rows would add up to less than `all`.
  const others = [...groups.keys()].filter((id) => !categories.some((category) => category.id === id));
  return [...categories.map(({ id }) => id), ...others]
    .flatMap((categoryId) => {
      const found = groups.get(categoryId);
      // A category without vouchers in the period gets no row: the empty array vanishes in
      // `flatMap`.
      if (!found) return [];
      const category = categories.find(({ id }) => id === categoryId);
      const sums = sumsOf(found);
      // The name in the shop's list wins over the one written on the vouchers, so a renamed
      // category shows its present name. For an id outside the list the first voucher's name
      // stands in, then "Uncategorized".
      return [
        {
          categoryId,
          categoryName: category?.name ?? (found[0]!.categoryName || "Uncategorized"),
          categoryCode: category?.code ?? "UNCAT",
          categoryColor: category?.color,
          categoryIcon: category?.icon,
          ...sums,
          count: found.length,
          percentageOfTotal: percentage(sums.totalAmount, all),
        },
      ];
    })
    .sort((a, b) => b.totalAmount - a.totalAmount);
}

/**
 * The labels to show, and the order of the rows before sorting. Since the sort is stable, methods
 * with equal payments stay in this order.
 */
const methods: Readonly<Record<string, string>> = {
  CASH: "Cash Payment",
  UPI: "UPI / QR Transfer",
  CARD: "Credit / Debit Card",
  BANK_TRANSFER: "Direct Bank NEFT/RTGS",
  CREDIT: "Party Credit / Bill Payable",
  OTHER: "Other Settlements",
};

export type ExpenseMethodShare = ReturnType<typeof getExpensePaymentMethodBreakdown>[number];

export function getExpensePaymentMethodBreakdown(period: PeriodFields) {
  const vouchers = vouchersOf(period);
  // The shares are of the money paid, not of the amounts billed. A method whose vouchers are all
  // unpaid shows 0 percent, with its whole sum under `outstandingCredit`.
  const paid = sumOf(vouchers, ({ paidAmount }) => paidAmount);
  // A voucher without a method is counted as cash.
  const groups = groupedBy(vouchers, ({ paymentMethod }) => paymentMethod || "CASH");
  const known = Object.keys(methods);
  // Methods outside the table follow after the known ones and show their raw code as the label, so
  // no payment drops out of the breakdown.
  return [...known, ...[...groups.keys()].filter((method) => !known.includes(method))]
    .flatMap((method) => {
      const found = groups.get(method);
      if (!found) return [];
      const { paidAmount, outstandingAmount } = sumsOf(found);
      return [
        {
          method,
          methodLabel: methods[method] ?? method,
          totalPaid: paidAmount,
          count: found.length,
          outstandingCredit: outstandingAmount,
          percentageOfPaid: percentage(paidAmount, paid),
        },
      ];
    })
    .sort((a, b) => b.totalPaid - a.totalPaid);
}

export type ExpenseTrendMonth = ReturnType<typeof getMonthlyExpenseTrend>[number];

/** The oldest month first; a month without expenses stands there with zeros. */
export function getMonthlyExpenseTrend({
  businessId,
  monthsBack = 6,
  refDate = nowMs(),
}: {
  businessId: string;
  monthsBack?: number;
  refDate?: number | string | Date;
}) {
  // Counting starts from the first of the month, a day that every month has; from the 31st, a step
  // back could meet a month without that day.
  const now = `${toLocalDateKey(refDate).slice(0, 7)}-01`;
  // With 6 months seen from June 2026 the steps run from -5 to 0, so from 2026-01-01 to
  // 2026-06-01. Zero or a negative count gives an empty list.
  const months = Array.from({ length: Math.max(0, monthsBack) }, (_, at) => addMonths(now, at + 1 - monthsBack));
  const first = months[0] ?? now;
  // One reading covers the whole span, up to the last day of the newest month, and is then split
  // by the first seven characters of the date, such as "2026-06".
  const vouchers = vouchersOf({ businessId, preset: "CUSTOM", startDate: first, endDate: monthOf(now).endDate });
  const groups = groupedBy(vouchers, ({ expenseDate }) => expenseDate.slice(0, 7));
  return months.map((month) => {
    const found = groups.get(month.slice(0, 7)) ?? [];
    const year = Number(month.slice(0, 4));
    // Counted from 0, as the list of month names is: "06" becomes 5.
    const monthIndex = Number(month.slice(5, 7)) - 1;
    return {
      monthKey: month.slice(0, 7),
      monthLabel: `${shortMonths[monthIndex]} ${year}`,
      year,
      monthIndex,
      ...sumsOf(found),
      taxableAmount: sumOf(found, ({ taxableAmount }) => taxableAmount),
      taxAmount: sumOf(found, ({ taxAmount }) => taxAmount),
      count: found.length,
    };
  });
}

export type TopExpenseItem = ReturnType<typeof getTopExpenses>[number];

/**
 * Ranked by the full amount of the voucher, whether paid or still owed; with equal amounts the
 * order of `vouchersOf` stays.
 */
export function getTopExpenses({ limit = 5, ...period }: PeriodFields & { limit?: number }) {
  return vouchersOf(period)
    .sort((a, b) => b.grandTotal - a.grandTotal)
    .slice(0, limit)
    .map((voucher) => {
      const { id, expenseNumber, title, categoryName, grossAmount, grandTotal, paidAmount } = voucher;
      const { outstandingAmount, expenseDate, paymentMethod, status } = voucher;
      return {
        id,
        expenseNumber,
        title,
        categoryName,
        payeeName: payeeNameOf(voucher),
        grossAmount,
        grandTotal,
        paidAmount,
        outstandingAmount,
        expenseDate,
        paymentMethod,
        status,
        isRecurring: isRecurring(voucher),
      };
    });
}

export type TopPayeeItem = ReturnType<typeof getTopPayees>[number];

export function getTopPayees(period: PeriodFields) {
  const vouchers = vouchersOf(period);
  const all = sumOf(vouchers, ({ grandTotal }) => grandTotal);
  // The payee's id decides, and the name only where there is no id. Vouchers with one id but
  // differently written names thus form one row, under the name on the first of them.
  return [...groupedBy(vouchers, (voucher) => voucher.payee?.payeeId || payeeNameOf(voucher)).values()]
    .map((found) => {
      // A group exists only because a voucher opened it, so the first element is always there.
      const { payee } = found[0]!;
      const sums = sumsOf(found);
      return {
        payeeId: payee?.payeeId,
        payeeName: payeeNameOf(found[0]!),
        companyName: payee?.companyName,
        ...sums,
        voucherCount: found.length,
        percentageOfTotal: percentage(sums.totalAmount, all),
      };
    })
    .sort((a, b) => b.totalAmount - a.totalAmount);
}

/**
 * Growth means here that spending rose, so UP is more cost and not a better result.
 */
export interface ExpensePeriodComparison {
  currentPeriodLabel: string;
  previousPeriodLabel: string;
  currentAmount: number;
  previousAmount: number;
  difference: number;
  percentageChange: number;
  isGrowth: boolean;
  growthDirection: "UP" | "DOWN" | "NEUTRAL";
  /** There was nothing to divide by. */
  isSafeZeroDivision: boolean;
  formattedChange: string;
}

/** Compares like with like: a quarter with the quarter before, typed days with as many days before them. */
export function compareExpensePeriods({
  businessId,
  preset = "THIS_MONTH",
  ...typed
}: {
  businessId: string;
  preset?: PeriodPreset;
  currentStart?: DayKey;
  currentEnd?: DayKey;
  previousStart?: DayKey;
  previousEnd?: DayKey;
}): ExpensePeriodComparison {
  const { currentStart, currentEnd } = typed;
  // Typed days count only as a pair. With just one of them, the preset decides the current period.
  const typedPeriod: ExpensePeriod | undefined =
    currentStart && currentEnd ? { startDate: currentStart, endDate: currentEnd, label: "Current Period" } : undefined;
  const isTyped = typedPeriod !== undefined;
  const current = typedPeriod ?? resolveExpensePeriod(preset);
  // Typed days must go in as CUSTOM, or they would be compared by the rule of the preset. For 10
  // to 19 March 2026 the ten days before are 28 February to 9 March.
  const before = resolveComparisonPeriod({ ...current, preset: isTyped ? "CUSTOM" : preset });
  // Each end of the earlier period can be typed by itself, and the other still comes from the
  // comparison. For THIS_YEAR the label is borrowed from LAST_YEAR, so that both read alike: "FY
  // 2026" beside "FY 2025".
  const previous: ExpensePeriod = {
    startDate: typed.previousStart || before.startDate,
    endDate: typed.previousEnd || before.endDate,
    label: isTyped
      ? "Previous Period"
      : preset === "THIS_YEAR"
        ? resolveExpensePeriod("LAST_YEAR").label
        : before.label,
  };
  // The days are already settled, and CUSTOM makes the summary take them as they are. Without it
  // the default preset would put the current month in place of both periods, and the two amounts
  // would be equal.
  const amountOf = ({ startDate, endDate }: DateRange) =>
    getExpenseSummary({ businessId, preset: "CUSTOM", startDate, endDate }).totalExpenses;
  const currentAmount = amountOf(current);
  const previousAmount = amountOf(previous);
  const difference = roundPaise(currentAmount - previousAmount);
  return {
    currentPeriodLabel: current.label,
    previousPeriodLabel: previous.label,
    currentAmount,
    previousAmount,
    difference,
    isGrowth: difference > 0,
    ...changeOf(currentAmount, previousAmount),
  };
}

function changeOf(now: number, before: number) {
  if (before === 0) {
    // Nothing before and nothing now is no change. Going from 0 to 5,000 has no true percentage,
    // so it is shown as 100 and marked as new.
    return now === 0
      ? { percentageChange: 0, growthDirection: "NEUTRAL" as const, isSafeZeroDivision: true, formattedChange: "0.0%" }
      : {
          percentageChange: 100,
          growthDirection: "UP" as const,
          isSafeZeroDivision: true,
          formattedChange: "+100.0% (New)",
        };
  }
  // 3,000 after 4,000 gives -1,000 / 4,000, so -25, DOWN and "-25.0%". The minus comes with the
  // number; only the plus has to be added.
  const percentageChange = percentage(now - before, before);
  // The rounded percentage decides, so a change too small to survive the rounding is NEUTRAL, in
  // step with the text that is shown.
  const growthDirection = percentageChange > 0 ? "UP" : percentageChange < 0 ? "DOWN" : "NEUTRAL";
  const formattedChange = `${percentageChange > 0 ? "+" : ""}${percentageChange.toFixed(1)}%`;
  return { percentageChange, growthDirection, isSafeZeroDivision: false, formattedChange } as const;
}
