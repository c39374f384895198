/** What an expense comes to: every operation works it out itself, whatever a screen shows. */
import { roundPaise } from "../../shared/money.ts";
import { rupeeTotal, splitGst } from "../../shared/splitGst.ts";
import type { ExpenseTotals, ExpenseTotalsInput } from "./types.ts";

/**
 * Missing, unreadable and negative figures count as 0: `Number(undefined)` is NaN, which `|| 0`
 * catches, and -5 is raised to 0.
 */
const atLeastZero = (value: number | undefined): number => Math.max(0, Number(value) || 0);

export function calculateExpenseTotals(terms: ExpenseTotalsInput): ExpenseTotals {
  const { isTaxExempt = false, isZeroRated = false, isInterState = false, paymentMethod = "CASH" } = terms;
  const grossAmount = roundPaise(atLeastZero(terms.grossAmount));
  const discountType = terms.discountType || "FIXED";
  const isPercentage = discountType === "PERCENTAGE";
  // A percentage stops at 100, while a fixed value is kept as entered and just its effect is
  // limited below. A fixed 700 on a gross of 500 returns `discountValue` 700 but `discountAmount`
  // 500.
  const discountValue = Math.min(atLeastZero(terms.discountValue), isPercentage ? 100 : Number.POSITIVE_INFINITY);
  const discountAmount = roundPaise(
    isPercentage ? (grossAmount * discountValue) / 100 : Math.min(discountValue, grossAmount),
  );
  // Tax is worked out on what is left after the discount: 1000 less 10 percent is taxed on 900.
  const taxableAmount = roundPaise(Math.max(0, grossAmount - discountAmount));
  const taxRate = isTaxExempt || isZeroRated ? 0 : atLeastZero(terms.taxRate);
  const tax = splitGst(taxableAmount, taxRate, isInterState);
  const { grandTotal, roundOff } = rupeeTotal(roundPaise(taxableAmount + tax.taxAmount));
  // Credit ignores any paid figure. Otherwise a missing one means paid in full, and more than the
  // total is cut: 600 against 500 counts as 500.
  const paidAmount =
    paymentMethod === "CREDIT" ? 0 : roundPaise(Math.min(atLeastZero(terms.paidAmount ?? grandTotal), grandTotal));
  return {
    grossAmount,
    discountType,
    discountValue,
    discountAmount,
    taxableAmount,
    taxRate,
    isTaxExempt,
    isZeroRated,
    isInterState,
    ...tax,
    roundOff,
    grandTotal,
    paidAmount,
    outstandingAmount: roundPaise(Math.max(0, grandTotal - paidAmount)),
  };
}
