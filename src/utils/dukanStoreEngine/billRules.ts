/** What a bill comes to and how it was paid. */
import {
  type Buyer,
  billTotals,
  COUNTERS,
  type PaymentParts,
  roundOffOf,
  splitPayment,
  worthOf,
} from "../../shared/bill.ts";
import { parseAmount, roundHalfUp, roundPaise, sumOf } from "../../shared/money.ts";
import type { QuickBill, QuickBillItem, QuickBillUpdates } from "./types.ts";

/** A voided bill counts nowhere: not in the day, the drawer, the stock or the khata. */
export const isCounterBillCounted = (bill: Pick<QuickBill, "approvalStatus">): boolean =>
  bill.approvalStatus !== "REJECTED";

type PartsPaid = Pick<QuickBill, "cashPaid" | "upiPaid" | "udhaarAmount">;

/** A counter's bill knows two purses, drawer and bank: what was paid in any way but cash is in the second. */
export function inPurses({ cash, udhaar, ...atBank }: PaymentParts): PartsPaid {
  return { cashPaid: cash, upiPaid: sumOf(Object.values(atBank), (amount) => amount), udhaarAmount: udhaar };
}

export const customerOfBill = ({
  customerName: name,
  customerPhone: mobile = "",
  khataPosting,
}: BillOfCustomer): Buyer => ({
  id: khataPosting?.accountId || mobile,
  name,
  mobile,
});
type BillOfCustomer = Pick<QuickBill, "customerName" | "customerPhone" | "khataPosting">;

const within = (value: number, most: number): number => Math.min(Math.max(0, value), Math.max(0, most));

const partsOf = (bill: Partial<PartsPaid>): PartsPaid => ({
  cashPaid: parseAmount(bill.cashPaid),
  upiPaid: parseAmount(bill.upiPaid),
  udhaarAmount: parseAmount(bill.udhaarAmount),
});

/** A screen's split stands, unless it books more than the bill: ₹500 handed over for ₹100 leave ₹100 in the drawer. */
export function heldToTotal(bill: Pick<QuickBill, "grandTotal"> & Partial<PartsPaid>): PartsPaid {
  const { cashPaid, upiPaid, udhaarAmount } = partsOf(bill);
  const total = parseAmount(bill.grandTotal);
  const cash = within(cashPaid, total);
  const upi = within(upiPaid, roundPaise(total - cash));
  return { cashPaid: cash, upiPaid: upi, udhaarAmount: within(udhaarAmount, roundPaise(total - cash - upi)) };
}

/** Who was asked for whole rupees hands over whole rupees after a correction, too. */
export function correctionsOf(bill: QuickBill): (typeof COUNTERS)["toTheRupee" | "toThePaisa"] {
  const { subTotal, discountAmount = 0, gstTotal, grandTotal } = bill;
  const wasRounded = bill.isInRupees || roundOffOf(grandTotal, subTotal - discountAmount + gstTotal) !== 0;
  return wasRounded && Number.isInteger(grandTotal) ? COUNTERS.toTheRupee : COUNTERS.toThePaisa;
}

/**
 * Lines with the rate that the bill charged for what it has sold. Very old bills name none: there it is the roundest one
 * that comes to the bill's own tax, for goods of several rates their average.
 */
export function atChargedRate(bill: QuickBill, lines = bill.items ?? []): readonly QuickBillItem[] {
  const { items: sold = [], isTaxInPrice: isInPrice = false } = bill;
  const isNamed = ({ gstRate }: QuickBillItem) => parseAmount(gstRate) > 0;
  const gstTotal = parseAmount(bill.gstTotal);
  if (!(gstTotal > 0) || sold.some(isNamed)) return lines;
  const totalsAt = (gstRate: number) => {
    const terms = { discount: parseAmount(bill.discountAmount), gst: { isInPrice } };
    return billTotals(
      sold.map((line) => ({ ...line, gstRate })),
      terms,
      correctionsOf(bill),
    );
  };
  const { itemsTotal, discount } = totalsAt(0);
  const taxable = itemsTotal - discount - (isInPrice ? gstTotal : 0);
  if (!(taxable > 0)) return lines;
  const average = (gstTotal / taxable) * 100;
  const rounded = [0, 1, 2, 3].map((decimals) => roundHalfUp(average, decimals));
  const gstRate = rounded.find((rate) => totalsAt(rate).gstTotal === gstTotal) ?? average;
  return lines.map((line) => (isNamed(line) || !sold.some(({ id }) => id === line.id) ? line : { ...line, gstRate }));
}

/** The detailed register gives its discount in per cent: goods that are brought back take their share of it along. */
export function discountLeft({ invoiceNumber, ...bill }: QuickBill, lines: readonly QuickBillItem[]): number {
  const discount = Math.max(0, parseAmount(bill.discountAmount));
  const worth = invoiceNumber ? sumOf(bill.items ?? [], worthOf) : 0;
  const share = worth > 0 ? sumOf(lines, worthOf) / worth : 1;
  return share === 1 ? discount : roundPaise(discount * share);
}

/**
 * The bill as corrected. Totals are worked out anew only when something that makes them has changed,
 * and the payment only when the total or the payment has: a corrected name never costs the customer a paisa.
 */
export function correctedBill(bill: QuickBill, updates: QuickBillUpdates, at: string): QuickBill {
  const lines = updates.items ?? bill.items ?? [];
  const isGstBill = updates.isGstBill ?? bill.isGstBill;
  const discountAmount = Math.max(0, parseAmount(updates.discountAmount ?? discountLeft(bill, lines)));
  const isSameSale =
    isGstBill === bill.isGstBill &&
    discountAmount === Math.max(0, parseAmount(bill.discountAmount)) &&
    hasSameValue(lines, bill.items);
  const items = isSameSale || !isGstBill ? lines : atChargedRate(bill, lines);
  const gst = isGstBill ? { isInPrice: !!bill.isTaxInPrice } : undefined;
  const rounded = correctionsOf(bill);
  const made = isSameSale ? undefined : billTotals(items, { discount: discountAmount, gst }, rounded);
  const totals = made
    ? { subTotal: made.subTotal, gstTotal: made.gstTotal, grandTotal: made.total }
    : { subTotal: bill.subTotal, gstTotal: bill.gstTotal, grandTotal: bill.grandTotal };

  const paymentMode = updates.paymentMode || bill.paymentMode;
  const before = partsOf(bill);
  const given = partsOf({
    cashPaid: updates.cashPaid ?? bill.cashPaid,
    upiPaid: updates.upiPaid ?? bill.upiPaid,
    udhaarAmount: updates.udhaarAmount ?? bill.udhaarAmount,
  });
  const isSamePayment =
    totals.grandTotal === bill.grandTotal &&
    paymentMode === bill.paymentMode &&
    given.cashPaid === before.cashPaid &&
    given.upiPaid === before.upiPaid &&
    given.udhaarAmount === before.udhaarAmount;

  return {
    ...bill,
    customerName: (updates.customerName ?? bill.customerName ?? "").trim() || "Walk-in Customer",
    customerPhone: updates.customerPhone === undefined ? bill.customerPhone : updates.customerPhone.trim(),
    items,
    discountAmount,
    ...totals,
    paymentMode,
    ...(isSamePayment
      ? before
      : inPurses(splitPayment(paymentMode, totals.grandTotal, given.cashPaid, given.upiPaid).parts)),
    isGstBill,
    // An older bill shows it by its total, which may need no rounding by now.
    ...(made && rounded === COUNTERS.toTheRupee && { isInRupees: true }),
    updatedAt: at,
    editedAt: at,
  };
}

const hasSameValue = (a: readonly QuickBillItem[], b: readonly QuickBillItem[]): boolean =>
  a === b ||
  (a.length === b.length &&
    a.every((item, at) => {
      const other = b[at]!;
      return (
        parseAmount(item.price) === parseAmount(other.price) &&
        parseAmount(item.quantity) === parseAmount(other.quantity) &&
        parseAmount(item.gstRate) === parseAmount(other.gstRate)
      );
    }));
