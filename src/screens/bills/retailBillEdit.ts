/** A counter bill while it is being corrected: what was typed, and what the books will make of it. */
import { CREDIT_NEEDS_ACCOUNT, mayOwe } from "../../shared/bill.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { parseAmount } from "../../shared/money.ts";
import { isPlaceholderPhone } from "../../shared/phones.ts";
import { quantitiesText } from "../../shared/units.ts";
import { correctedBill } from "../../utils/dukanStoreEngine/billRules.ts";
import type {
  BillPaymentMode,
  QuickBill,
  QuickBillItem,
  QuickBillUpdates,
} from "../../utils/dukanStoreEngine/index.ts";

export interface RetailDraft {
  customerName: string;
  customerPhone: string;
  accountId: string;
  items: readonly QuickBillItem[];
  /** Typed anew; until then the bill's own stands. */
  discount?: string;
  paymentMode: BillPaymentMode;
  cash: string;
  upi: string;
  isGstBill: boolean;
}

export const retailDraft = (bill: QuickBill): RetailDraft => ({
  customerName: isWalkInName(bill.customerName) ? "" : bill.customerName,
  customerPhone: isPlaceholderPhone(bill.customerPhone) ? "" : (bill.customerPhone ?? ""),
  accountId: bill.khataPosting?.accountId ?? "",
  items: bill.items ?? [],
  paymentMode: bill.paymentMode,
  cash: String(bill.cashPaid || 0),
  upi: String(bill.upiPaid || 0),
  isGstBill: !!bill.isGstBill,
});

/** A picked item joins the line that sells the same at the same price, unless that one is of a batch or an IMEI. */
export function withPicked(items: readonly QuickBillItem[], picked: QuickBillItem): readonly QuickBillItem[] {
  const at = items.findIndex(({ id, price, detail }) => id === picked.id && price === picked.price && !detail);
  const there = items[at];
  return there ? items.with(at, { ...there, quantity: there.quantity + picked.quantity }) : [...items, picked];
}

/** How a thing is taxed, where the bill does not say it. */
type TaxOf = (item: QuickBillItem) => Pick<QuickBillItem, "gstRate" | "isTaxInPrice">;

/** Goods that come onto a GST bill carry their own tax; what this bill has sold goes on at its rate, also untaxed. */
function taxedItems(bill: QuickBill, { items, isGstBill }: RetailDraft, taxOf: TaxOf): readonly QuickBillItem[] {
  if (!isGstBill) return items;
  const charged = new Map(bill.isGstBill ? bill.items.map((item) => [item.id, item]) : []);
  return items.map((item) => {
    if (parseAmount(item.gstRate) > 0) return item;
    const { gstRate = 0, isTaxInPrice } = charged.get(item.id) ?? taxOf(item);
    return { ...item, gstRate, isTaxInPrice };
  });
}

export interface RetailPreview {
  updates: QuickBillUpdates;
  /** The bill as saving will store it, since the same rule makes both. */
  after: QuickBill;
  /** "3 + 1.75 Kg" */
  quantities: string;
  refusal?: string;
}

export function retailPreview(bill: QuickBill, draft: RetailDraft, taxOf: TaxOf): RetailPreview {
  const typedName = draft.customerName.trim();
  const updates: QuickBillUpdates = {
    customerName: typedName || (isWalkInName(bill.customerName) ? bill.customerName : ""),
    customerPhone: draft.customerPhone,
    items: taxedItems(bill, draft, taxOf),
    ...(draft.discount !== undefined && { discountAmount: parseAmount(draft.discount) }),
    paymentMode: draft.paymentMode,
    cashPaid: Math.max(0, parseAmount(draft.cash)),
    upiPaid: Math.max(0, parseAmount(draft.upi)),
    isGstBill: draft.isGstBill,
  };
  const after = correctedBill(bill, updates, bill.createdAt);
  const hasNobody = !mayOwe.onCorrection({ name: typedName, phone: draft.customerPhone });
  const refusal =
    draft.items.length === 0
      ? "Add at least 1 item or use Void / Reject Bill for audit trail."
      : after.udhaarAmount > 0 && hasNobody
        ? CREDIT_NEEDS_ACCOUNT
        : undefined;
  return {
    updates,
    after,
    quantities: quantitiesText(draft.items.map(({ quantity, unit }) => ({ quantity: parseAmount(quantity), unit }))),
    ...(refusal && { refusal }),
  };
}
