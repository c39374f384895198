/** A restaurant bill while it is being corrected: what was typed, and what the books will make of it. */

import { mayOwe, splitPayment } from "../../shared/bill.ts";
import { parseAmount, sumOf } from "../../shared/money.ts";
import { isPlaceholderPhone } from "../../shared/phones.ts";
import { moneyAfterEdit } from "../../utils/restaurantOmniEngine/billTotals.ts";
import type {
  BillEditUpdates,
  RestaurantBill,
  RestaurantPaymentMode,
  TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";
import { subTotalOf } from "../../utils/restaurantOmniEngine/lines.ts";

export interface BillEditDraft {
  tableLabel: string;
  paymentMode: RestaurantPaymentMode;
  /** Typed anew; until then the bill's own stands. */
  discount?: string;
  customerName: string;
  customerPhone: string;
  khataCustomerId: string;
  cash: string;
  upi: string;
  items: readonly TableOrderItem[];
}

export const billEditDraft = (bill: RestaurantBill): BillEditDraft => ({
  tableLabel: bill.tableLabel,
  paymentMode: bill.paymentMode,
  customerName: bill.customerName || bill.khataCustomerName || "",
  customerPhone: isPlaceholderPhone(bill.customerPhone) ? "" : (bill.customerPhone ?? ""),
  khataCustomerId: bill.khataCustomerId ?? "",
  cash: String(bill.cashPaid || 0),
  upi: String(bill.upiPaid || 0),
  items: bill.items,
});

/** Only what was changed: money that nobody touched is not worked out anew. */
function updatesOf(bill: RestaurantBill, draft: BillEditDraft): BillEditUpdates {
  const before = billEditDraft(bill);
  const discountAmount = Math.max(0, parseAmount(draft.discount));
  const isNew = (...fields: (keyof BillEditDraft)[]) => fields.some((field) => draft[field] !== before[field]);
  // Whoever changes the dishes and types the old sum again means it.
  const isDiscountNew =
    draft.discount !== undefined && (isNew("items") || discountAmount !== (bill.discountAmount || 0));
  return {
    ...(isNew("tableLabel") && { tableLabel: draft.tableLabel }),
    ...(isNew("items") && { items: [...draft.items] }),
    ...(isDiscountNew && { discountAmount }),
    ...(isNew("paymentMode") && { paymentMode: draft.paymentMode }),
    ...(draft.paymentMode === "SPLIT" &&
      isNew("paymentMode", "cash", "upi") && {
        cashPaid: Math.max(0, parseAmount(draft.cash)),
        upiPaid: Math.max(0, parseAmount(draft.upi)),
      }),
    // An emptied account id says that the bill is no longer on that account.
    ...(isNew("customerName", "customerPhone", "khataCustomerId") && {
      customerName: draft.customerName,
      customerPhone: draft.customerPhone,
      khataCustomerId: draft.khataCustomerId,
    }),
  };
}

export interface BillEditPreview {
  updates: BillEditUpdates;
  subTotal: number;
  discount: number;
  gst: number;
  slabPercent: number;
  pieces: number;
  total: number;
  /** Paid in a way that this editor does not ask for: by card. */
  otherPaid: number;
  due: number;
  refusal?: string;
}

/** The figures are those that saving will store, since the same rule makes both. */
export function billEditPreview(
  bill: RestaurantBill,
  draft: BillEditDraft,
  texts: { noLines: string; noCustomer: string },
): BillEditPreview {
  const updates = updatesOf(bill, draft);
  const after = { ...bill, ...moneyAfterEdit(bill, updates) };
  const due = after.paymentMode === "UDHAAR" ? after.grossTotal : (after.udhaarAmount ?? 0);
  const otherPaid = after.paymentMode === "SPLIT" ? (after.cardPaid ?? 0) : 0;
  const split = splitPayment("SPLIT", after.grossTotal - otherPaid, draft.cash, draft.upi);
  const debtor = { accountId: draft.khataCustomerId, name: draft.customerName, phone: draft.customerPhone };
  const refusal =
    draft.items.length === 0
      ? texts.noLines
      : draft.paymentMode === "SPLIT" && split.error
        ? split.error
        : due > 0 && !mayOwe.onCorrection(debtor)
          ? texts.noCustomer
          : undefined;
  return {
    updates,
    subTotal: subTotalOf(draft.items),
    discount: after.discountAmount || 0,
    gst: after.gstEnabled ? after.gstAmount : 0,
    slabPercent: after.gstSlabPercent,
    pieces: sumOf(draft.items, ({ qty }) => qty),
    total: after.grossTotal,
    otherPaid,
    due,
    ...(refusal && { refusal }),
  };
}
