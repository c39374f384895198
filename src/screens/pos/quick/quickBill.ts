/** The quick billing dialog's cart: its lines, its totals, and the bill that becomes of them. */

import { billTotals, COUNTERS, mayOwe, splitPayment } from "../../../shared/bill.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { inPurses } from "../../../utils/dukanStoreEngine/billRules.ts";
import type { BillPaymentMode, NewQuickBill, QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { type CounterItem, usualGstRate } from "../items.ts";
import { withQuantity } from "../lines.ts";

export type QuickItem = Pick<CounterItem, "id" | "name" | "price" | "gstRate" | "isTaxInPrice" | "barcode"> & {
  unit?: string;
};
export type QuickLine = QuickItem & { quantity: number };

export interface QuickDraft {
  lines: readonly QuickLine[];
  isGstBill: boolean;
  /** The shop marks its prices with the tax in them. */
  isTaxInPrice: boolean;
  customerName: string;
  customerPhone: string;
  /** The khata account that name and mobile were taken from. */
  accountId: string;
  accountSearch: string;
  mode: BillPaymentMode;
  /** As typed. */
  cash: string;
  upi: string;
  customName: string;
  customPrice: string;
  /** Rung up last; it stays in sight until the next bill is begun. */
  bill?: QuickBill | undefined;
  onWhatsApp?: "sent" | "link" | undefined;
}

export const emptyDraft = (gst: Pick<QuickDraft, "isGstBill" | "isTaxInPrice">): QuickDraft => ({
  lines: [],
  isGstBill: gst.isGstBill,
  isTaxInPrice: gst.isTaxInPrice,
  customerName: "",
  customerPhone: "",
  accountId: "",
  accountSearch: "",
  mode: "UPI",
  cash: "",
  upi: "",
  customName: "",
  customPrice: "",
});

export const quickItems = (items: readonly CounterItem[]): QuickItem[] =>
  items.map(({ id, name, unit, price, gstRate, isTaxInPrice, barcode }) => ({
    id,
    name,
    unit,
    price,
    gstRate,
    ...(isTaxInPrice && { isTaxInPrice }),
    ...(barcode && { barcode }),
  }));

export function withOneMore(lines: readonly QuickLine[], item: QuickItem): readonly QuickLine[] {
  return lines.some(({ id }) => id === item.id)
    ? withQuantity(lines, item.id, (quantity) => quantity + 1)
    : [...lines, { ...item, quantity: 1 }];
}

/** What was typed in for a thing that is in no list; nothing without a name and a price. */
export function customItem(
  { customName, customPrice, isGstBill }: QuickDraft,
  id: string,
  usualRate = usualGstRate,
): QuickItem | undefined {
  const name = customName.trim();
  const price = parseAmount(customPrice);
  return name && price > 0 ? { id, name, price, gstRate: isGstBill ? usualRate : 0 } : undefined;
}

export interface QuickTotals {
  subTotal: number;
  gstTotal: number;
  grandTotal: number;
}

/** Each line is taxed at its own rate. */
export function quickTotals({ lines, isGstBill, isTaxInPrice }: QuickDraft): QuickTotals {
  const gst = isGstBill ? { isInPrice: isTaxInPrice } : undefined;
  const { subTotal, gstTotal, total } = billTotals(lines, { gst }, COUNTERS.toThePaisa);
  return { subTotal, gstTotal, grandTotal: total };
}

/** Half in cash is where most splits begin. */
export function withMode(draft: QuickDraft, mode: BillPaymentMode): QuickDraft {
  const isUntouched = parseAmount(draft.cash) === 0 && parseAmount(draft.upi) === 0;
  const half = Math.floor(quickTotals(draft).grandTotal / 2);
  return { ...draft, mode, ...(mode === "SPLIT" && isUntouched && { cash: String(half), upi: "0" }) };
}

/** What the customer still owes when this bill is done. */
export const dueOf = (draft: QuickDraft): number =>
  splitPayment(draft.mode, quickTotals(draft).grandTotal, draft.cash, draft.upi).due;

/** The bill for the books, or the sentence why there is none yet. */
export function billOf(draft: QuickDraft): { bill: NewQuickBill } | { refusal: string } {
  const totals = quickTotals(draft);
  const { parts, due } = splitPayment(draft.mode, totals.grandTotal, draft.cash, draft.upi);
  const name = draft.customerName.trim();
  const phone = draft.customerPhone.trim();
  if (due > 0 && !mayOwe.atCounter({ name, phone })) {
    return { refusal: `${formatInr(due)} Udhaar ke liye Customer Name aur 10-digit Mobile dalein!` };
  }
  return {
    bill: {
      customerName: name || "Walk-in Customer (Grahak)",
      ...(phone && { customerPhone: phone }),
      items: draft.lines,
      ...totals,
      paymentMode: draft.mode,
      ...inPurses(parts),
      isGstBill: draft.isGstBill,
      ...(draft.isTaxInPrice && { isTaxInPrice: true }),
    },
  };
}

/** The next customer's bill: nothing of the last one's person or payment stays. */
export const nextDraft = (draft: QuickDraft): QuickDraft => ({
  ...emptyDraft(draft),
  mode: draft.mode,
  customName: draft.customName,
  customPrice: draft.customPrice,
});
