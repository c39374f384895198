/** What a table pays: its lines, less discount, plus tax and round-off, and how the payment covers it. */
import { formatInr, groupIndian, parseAmount, roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { hasTenDigits } from "../../shared/phones.ts";
import type { DiscountType } from "../../ui/bills/DiscountField.tsx";
import { type PayMode, type PaymentParts, splitPayment } from "../../ui/kit/splitPayment.ts";
import { calculateGst, type GstBillingConfig } from "../../utils/gstBilling.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

/** As typed for one table; the next table starts without any. */
export interface Adjustments {
  discountType: DiscountType;
  discount: string;
  offerLabel: string;
  roundOff: string;
}

export const noAdjustments: Adjustments = { discountType: "FLAT", discount: "", offerLabel: "", roundOff: "0" };

export type GstChoice = Pick<GstBillingConfig, "defaultSlabPercent" | "splitCgstSgst"> & { isOn: boolean };

export interface TableBill {
  pieces: number;
  subTotal: number;
  discountValue: number;
  discountAmount: number;
  roundOff: number;
  gstTotal: number;
  cgstAmount: number;
  sgstAmount: number;
  total: number;
}

export function tableBill(lines: readonly TableOrderItem[], typed: Adjustments, gst: GstChoice): TableBill {
  const subTotal = sumOf(lines, ({ unitPrice, qty }) => unitPrice * qty);
  const discountValue = Math.max(0, parseAmount(typed.discount));
  const discount = typed.discountType === "PERCENT" ? (subTotal * Math.min(100, discountValue)) / 100 : discountValue;
  const discountAmount = Math.min(subTotal, roundRupee(discount));
  const roundOff = roundPaise(parseAmount(typed.roundOff));
  const taxable = Math.max(0, roundPaise(subTotal - discountAmount));
  const { gstTotal, cgstAmount, sgstAmount } = calculateGst(
    taxable,
    gst.isOn,
    gst.defaultSlabPercent,
    gst.splitCgstSgst,
  );
  return {
    pieces: sumOf(lines, ({ qty }) => qty),
    subTotal,
    discountValue,
    discountAmount,
    roundOff,
    gstTotal,
    cgstAmount,
    sgstAmount,
    total: Math.max(0, roundRupee(taxable + gstTotal + roundOff)),
  };
}

export const itemCount = (pieces: number): string => `${pieces} ${pieces === 1 ? "item" : "items"}`;

/** "₹770 − ₹50 + GST ₹36.00"; nothing where the total is simply the sum of the lines. */
export function howItCameAbout({ subTotal, discountAmount, gstTotal, roundOff }: TableBill): string {
  const parts = [
    formatInr(subTotal),
    discountAmount > 0 && `− ${formatInr(discountAmount)}`,
    gstTotal > 0 && `+ GST ₹${groupIndian(gstTotal, "paise")}`,
    roundOff !== 0 && `${roundOff < 0 ? "−" : "+"} ${formatInr(Math.abs(roundOff))}`,
  ].filter(Boolean);
  return parts.length > 1 ? parts.join(" ") : "";
}

export interface Paying {
  mode: PayMode;
  cash: string;
  upi: string;
  accountId: string;
  customerName: string;
  customerPhone: string;
}

/** The parts of a payment in whole rupees, or why it cannot be taken. */
export function paymentOf(total: number, paying: Paying): { parts: PaymentParts; refusal?: string } {
  const whole = (typed: string) => Math.max(0, roundRupee(parseAmount(typed)));
  const { parts, due, error } = splitPayment(paying.mode, total, whole(paying.cash), whole(paying.upi));
  if (error) return { parts, refusal: error };
  const isNamed = paying.accountId || (paying.customerName.trim() && hasTenDigits(paying.customerPhone));
  if (due <= 0 || isNamed) return { parts };
  const refusal = `${formatInr(due)} Udhaar Due ke liye Customer Name & 10-digit Mobile dalein ya Regular Khata Customer assign karein.`;
  return { parts, refusal };
}
