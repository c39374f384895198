/** What a restaurant bill comes to and how it is paid: values in, values out. */
import { billTotals, COUNTERS } from "../../shared/bill.ts";
import { positive, wholeRupees } from "../../shared/given.ts";
import { roundPaise, roundRupee } from "../../shared/money.ts";
import { makingCostOf, subTotalOf } from "./lines.ts";
import type { BillPart } from "./merge/khata.ts";
import type { BillEditUpdates, BillSettleOptions } from "./payloads.ts";
import type { RestaurantBill, RestaurantPaymentMode, TableOrderItem } from "./types.ts";

const isAmount = (value: unknown): boolean => value !== undefined && value !== null && Number.isFinite(Number(value));

type Totals = Pick<
  RestaurantBill,
  | "subTotalBeforeDiscount"
  | "discountAmount"
  | "roundOffAdjustment"
  | "gstEnabled"
  | "isTaxInPrice"
  | "gstSlabPercent"
  | "gstAmount"
  | "cgstAmount"
  | "sgstAmount"
  | "grossTotal"
  | "makingCostTotal"
>;
type Parts = Required<Pick<RestaurantBill, BillPart>>;

/** What a table's discount takes off its dishes: whole rupees, and never more than they cost. */
export function discountOn(
  subTotal: number,
  { discountType, discountValue = 0 }: Pick<RestaurantBill, "discountType" | "discountValue">,
): number {
  const given = discountType === "PERCENT" ? (subTotal * discountValue) / 100 : discountValue;
  return Math.min(roundRupee(given), subTotal);
}

/** At settlement the screen has worked out discount and tax; they are held to what makes sense. */
export function totalsAtSettlement(items: readonly TableOrderItem[], options: BillSettleOptions): Totals {
  const subTotal = subTotalOf(items);
  const discountAmount = Math.min(positive(options.discountAmount), subTotal);
  const roundOffAdjustment = isAmount(options.roundOffAdjustment) ? roundPaise(Number(options.roundOffAdjustment)) : 0;
  const gstEnabled = !!options.gstEnabled;
  const gstAmount = gstEnabled ? positive(options.gstAmount) : 0;
  const cgstAmount = gstEnabled ? positive(options.cgstAmount ?? gstAmount / 2) : 0;
  const sgstAmount = gstEnabled ? positive(options.sgstAmount ?? gstAmount - cgstAmount) : 0;
  const taxInside = options.isTaxInPrice ? gstAmount : 0;
  const computed =
    subTotal - taxInside - discountAmount + gstAmount + wholeRupees(options.packagingCharge) + roundOffAdjustment;
  return {
    ...beforeDiscount(subTotal, taxInside),
    discountAmount,
    roundOffAdjustment,
    gstEnabled,
    ...(options.isTaxInPrice && { isTaxInPrice: true }),
    gstSlabPercent: positive(options.gstSlabPercent),
    gstAmount,
    cgstAmount,
    sgstAmount,
    grossTotal: wholeRupees(isAmount(options.grossTotalOverride) ? options.grossTotalOverride : computed),
    makingCostTotal: makingCostOf(items),
  };
}

const beforeDiscount = (subTotal: number, taxInside: number): Pick<Totals, "subTotalBeforeDiscount"> => ({
  subTotalBeforeDiscount: taxInside > 0 ? roundPaise(subTotal - taxInside) : roundRupee(subTotal),
});

/** The four parts as the screen gives them, with the rest on credit; without any, the mode takes the whole total. */
export function paymentAtSettlement(
  total: number,
  mode: RestaurantPaymentMode,
  options: BillSettleOptions,
): Parts & { paymentMode: RestaurantPaymentMode } {
  const given = [options.cashPaid, options.upiPaid, options.cardPaid, options.udhaarAmount];
  if (!given.some((part) => part !== undefined && part !== null)) {
    const parts = wholeBy(mode, total);
    return { ...parts, paymentMode: mode };
  }
  const cashPaid = wholeRupees(given[0]);
  const upiPaid = wholeRupees(given[1]);
  const cardPaid = wholeRupees(given[2]);
  const paid = cashPaid + upiPaid + cardPaid;
  const udhaarAmount = isAmount(options.udhaarAmount) ? wholeRupees(options.udhaarAmount) : Math.max(0, total - paid);
  const isSplit = (cashPaid > 0 && upiPaid > 0) || (paid > 0 && udhaarAmount > 0);
  const paymentMode = isSplit ? "SPLIT" : udhaarAmount > 0 && paid === 0 ? "UDHAAR" : mode;
  return { cashPaid, upiPaid, cardPaid, udhaarAmount, paymentMode };
}

const wholeBy = (mode: RestaurantPaymentMode, total: number): Parts => ({
  cashPaid: mode === "CASH" ? total : 0,
  upiPaid: mode === "UPI" ? total : 0,
  cardPaid: mode === "CARD" ? total : 0,
  udhaarAmount: mode === "UDHAAR" ? total : 0,
});

/**
 * The bill's money after an edit. Totals are worked out anew only when something that makes them is given, the payment
 * only when the total or the payment is: a corrected name never changes what the guest owes.
 */
export function moneyAfterEdit(bill: RestaurantBill, updates: BillEditUpdates): Partial<RestaurantBill> {
  const changes = (...fields: (keyof BillEditUpdates)[]) => fields.some((field) => updates[field] !== undefined);
  const isRecounted = changes("items", "discountAmount", "gstEnabled", "gstSlabPercent", "roundOffAdjustment");
  const totals: Partial<RestaurantBill> = isRecounted ? totalsAfterEdit(bill, updates) : {};
  const total = totals.grossTotal ?? bill.grossTotal;
  const isPaidAnew =
    total !== bill.grossTotal || changes("paymentMode", "cashPaid", "upiPaid", "cardPaid", "udhaarAmount");
  if (!isPaidAnew) return totals;
  const paymentMode = updates.paymentMode ?? bill.paymentMode;
  return { ...totals, paymentMode, ...partsAfterEdit(bill, updates, paymentMode, total) };
}

function totalsAfterEdit(bill: RestaurantBill, updates: BillEditUpdates): Partial<RestaurantBill> & Totals {
  const items = updates.items ?? bill.items;
  const subTotal = subTotalOf(items);
  // 10 % are 10 % of the dishes that are left, unless somebody has typed another sum on the paid bill.
  const isAsGiven = bill.discountAmount === discountOn(subTotalOf(bill.items ?? []), bill);
  const discount = isAsGiven ? discountOn(subTotal, bill) : bill.discountAmount;
  const discountAmount = Math.min(positive(updates.discountAmount ?? discount), subTotal);
  const gstEnabled = updates.gstEnabled ?? !!bill.gstEnabled;
  // A bill without GST holds 0 for want of a rate; one with GST was really charged 0 %.
  const slab = updates.gstSlabPercent ?? (bill.gstEnabled ? bill.gstSlabPercent : bill.gstSlabPercent || undefined);
  const gstSlabPercent = gstEnabled ? (isAmount(slab) ? positive(slab) : 5) : 0;
  const roundOffAdjustment = roundPaise(Number(updates.roundOffAdjustment ?? bill.roundOffAdjustment ?? 0) || 0);
  const isInPrice = !!bill.isTaxInPrice;
  const isUndivided = bill.gstAmount > 0 && !bill.cgstAmount && !bill.sgstAmount;
  const gst = { slabPercent: gstSlabPercent, isInPrice, splitCgstSgst: !isUndivided };
  const made = billTotals(
    items.map(({ unitPrice, qty }) => ({ price: unitPrice, quantity: qty })),
    { discount: discountAmount, roundOff: roundOffAdjustment, gst },
    COUNTERS.taxInRupees,
  );
  return {
    items,
    ...beforeDiscount(subTotal, isInPrice ? made.gstTotal : 0),
    discountAmount,
    roundOffAdjustment,
    gstEnabled,
    gstSlabPercent,
    gstAmount: made.gstTotal,
    cgstAmount: made.cgstAmount,
    sgstAmount: made.sgstAmount,
    grossTotal: made.total,
    makingCostTotal: makingCostOf(items),
  };
}

function partsAfterEdit(
  bill: RestaurantBill,
  updates: BillEditUpdates,
  mode: RestaurantPaymentMode,
  total: number,
): Parts {
  if (mode !== "SPLIT") return wholeBy(mode, total);
  const within = (value: unknown, most: number) => Math.min(wholeRupees(value), Math.max(0, most));
  const cashPaid = within(updates.cashPaid ?? bill.cashPaid, total);
  const upiPaid = within(updates.upiPaid ?? bill.upiPaid, total - cashPaid);
  const cardPaid = within(updates.cardPaid ?? bill.cardPaid, total - cashPaid - upiPaid);
  const rest = total - cashPaid - upiPaid - cardPaid;
  return {
    cashPaid,
    upiPaid,
    cardPaid,
    udhaarAmount: isAmount(updates.udhaarAmount) ? wholeRupees(updates.udhaarAmount) : rest,
  };
}
