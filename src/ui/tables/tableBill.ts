/** What a table pays: its lines, less discount, plus tax and round-off, and how the payment covers it. */

import {
  billTotals,
  COUNTERS,
  type GstTerms,
  mayOwe,
  type PayMode,
  type PaymentParts,
  splitPayment,
  sumInWords,
} from "../../shared/bill.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { countOf } from "../../shared/words.ts";
import { getGstBillingConfig, gstTermsOf, startsWithGst } from "../../utils/gstBilling.ts";
import { discountOn } from "../../utils/restaurantOmniEngine/billTotals.ts";
import {
  type PrintedTerms,
  type RestaurantTableSlot,
  type TableOrderItem,
  typedFor,
} from "../../utils/restaurantOmniEngine/index.ts";
import { subTotalOf } from "../../utils/restaurantOmniEngine/lines.ts";
import type { DiscountType } from "../bills/DiscountField.tsx";

/** As typed for one table; the next table starts without any. */
export interface Adjustments {
  discountType: DiscountType;
  discount: string;
  offerLabel: string;
  roundOff: string;
}

export const noAdjustments: Adjustments = { discountType: "FLAT", discount: "", offerLabel: "", roundOff: "0" };

/** For the bill that is printed: whichever till takes the money goes on from there. */
export const termsOf = ({ discountType, discount, offerLabel, roundOff }: Adjustments): Omit<PrintedTerms, "at"> => ({
  discountType,
  discountValue: parseAmount(discount),
  offerLabel,
  roundOffAdjustment: parseAmount(roundOff),
});

const asTyped = oncePerVersion(
  ({ discountType = "FLAT", discountValue, offerLabel = "", roundOffAdjustment }: PrintedTerms): Adjustments => ({
    discountType,
    discount: discountValue ? String(discountValue) : "",
    offerLabel,
    roundOff: String(roundOffAdjustment),
  }),
);

/** Typed at this till, else as the printed bill has them. */
export const adjustmentsOf = (businessId: string, slot: RestaurantTableSlot): Adjustments =>
  typedFor<Adjustments>(businessId, slot) ?? (slot.printedTerms ? asTyped(slot.printedTerms) : noAdjustments);

/** It only evens a bill out: what is more is a discount, or a mobile number in the wrong field. */
const mostRoundOff = 10;

/** Why the typed round-off does not count. */
export const roundOffError = ({ roundOff }: Adjustments): string | undefined =>
  Math.abs(parseAmount(roundOff)) > mostRoundOff
    ? `Round-off ${formatInr(mostRoundOff)} tak hi. Chhoot Discount mein likhein.`
    : undefined;

export type GstChoice = Required<GstTerms> & { isOn: boolean };

/** A dish as bills count it. */
export const billedLines = (lines: readonly TableOrderItem[]) =>
  lines.map(({ unitPrice, qty }) => ({ price: unitPrice, quantity: qty }));

/** What a delivery platform sells it also taxes. */
export const gstOf = (businessId: string, slot: RestaurantTableSlot | undefined): GstChoice => ({
  ...gstTermsOf(getGstBillingConfig(businessId)),
  isOn: slot?.orderType !== "ZOMATO_SWIGGY" && startsWithGst(businessId),
});

export interface TableBill {
  pieces: number;
  /** The lines at their marked prices. */
  subTotal: number;
  discountValue: number;
  discountAmount: number;
  roundOff: number;
  gstTotal: number;
  cgstAmount: number;
  sgstAmount: number;
  taxOnTop: number;
  total: number;
}

export function tableBill(lines: readonly TableOrderItem[], typed: Adjustments, gst: GstChoice): TableBill {
  const subTotal = subTotalOf(lines);
  const discountValue = Math.max(0, parseAmount(typed.discount));
  const discount = discountOn(subTotal, { discountType: typed.discountType, discountValue });
  const roundOff = roundOffError(typed) ? 0 : roundPaise(parseAmount(typed.roundOff));
  const made = billTotals(
    billedLines(lines),
    { discount, roundOff, gst: gst.isOn ? gst : undefined },
    COUNTERS.toTheRupee,
  );
  return {
    pieces: sumOf(lines, ({ qty }) => qty),
    subTotal,
    discountValue,
    discountAmount: made.discount,
    roundOff,
    gstTotal: made.gstTotal,
    cgstAmount: made.cgstAmount,
    sgstAmount: made.sgstAmount,
    taxOnTop: made.taxOnTop,
    total: made.total,
  };
}

export const itemCount = (pieces: number): string => countOf(pieces, "item");

export const howItCameAbout = (bill: TableBill): string =>
  sumInWords({ ...bill, itemsTotal: bill.subTotal, discount: bill.discountAmount });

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
  const { accountId, customerName: name, customerPhone: phone } = paying;
  if (due <= 0 || mayOwe.atCounter({ accountId, name, phone })) return { parts };
  const refusal = `${formatInr(due)} Udhaar Due ke liye Customer Name & 10-digit Mobile dalein ya Regular Khata Customer assign karein.`;
  return { parts, refusal };
}
