/** What the purchase editor holds while a supplier's bill is typed in, and what the engine gets of it. */
import {
  type DiscountType,
  type PurchaseDraft,
  type PurchaseDraftInput,
  type PurchaseLineInput,
  type PurchasePaymentTerms,
  purchaseEngine,
} from "../../../engines/purchases/index.ts";
import { addDays, type DayKey, todayKey } from "../../../shared/days.ts";
import { newId } from "../../../shared/ids.ts";
import { parseAmount } from "../../../shared/money.ts";
import type { Product } from "../../../utils/productCatalogEngine/index.ts";

/** `key` tells two lines of the same product apart. */
export type EditorLine = PurchaseLineInput & { key: string };

export interface EditorFields {
  supplierId: string;
  supplierInvoiceNumber: string;
  purchaseDate: DayKey;
  paymentTerms: PurchasePaymentTerms;
  creditDays: string;
  /** Only when it was chosen; else it follows from the bill's date and the days. */
  dueDate: DayKey;
  paidAmount: string;
  orderDiscountType: DiscountType;
  orderDiscountValue: string;
  supplierReference: string;
  internalNotes: string;
  notes: string;
  lines: readonly EditorLine[];
}

export const newPurchase = (): EditorFields => ({
  supplierId: "",
  supplierInvoiceNumber: "",
  purchaseDate: todayKey(),
  paymentTerms: "CREDIT",
  creditDays: "30",
  dueDate: "",
  paidAmount: "",
  orderDiscountType: "FIXED",
  orderDiscountValue: "",
  supplierReference: "",
  internalNotes: "",
  notes: "",
  lines: [],
});

export const fieldsOfPurchase = (purchase: PurchaseDraft): EditorFields => ({
  supplierId: purchase.supplier.supplierId,
  supplierInvoiceNumber: purchase.supplierInvoiceNumber ?? "",
  purchaseDate: purchase.purchaseDate,
  paymentTerms: purchase.paymentTerms,
  creditDays: String(purchase.creditDays),
  dueDate: purchase.dueDate,
  paidAmount: purchase.paidAmount ? String(purchase.paidAmount) : "",
  orderDiscountType: purchase.orderDiscountType,
  orderDiscountValue: purchase.orderDiscountValue ? String(purchase.orderDiscountValue) : "",
  supplierReference: purchase.supplierReference ?? "",
  internalNotes: purchase.internalNotes ?? "",
  notes: purchase.notes ?? "",
  lines: purchase.items.map(({ productId, quantity, unitCost, discountType, discountValue, taxRate }) => ({
    key: newId("line"),
    productId,
    quantity,
    unitCost,
    discountType,
    discountValue,
    taxRate,
  })),
});

const gstOf = ({ taxConfig }: Product): number => (taxConfig.taxType === "TAXABLE" ? taxConfig.gstRate : 0);

/** A product that is on the bill already counts one more there. Answers the key of its line. */
export function withProduct(lines: readonly EditorLine[], product: Product): [readonly EditorLine[], string] {
  const known = lines.find(({ productId }) => productId === product.id);
  if (known)
    return [lines.map((line) => (line === known ? { ...line, quantity: line.quantity + 1 } : line)), known.key];
  const line: EditorLine = {
    key: newId("line"),
    productId: product.id,
    quantity: 1,
    unitCost: purchaseEngine.rateBefore(product.businessId, product) || 100,
    discountType: "FIXED",
    discountValue: 0,
    taxRate: gstOf(product),
  };
  return [[...lines, line], line.key];
}

export const dueDateOf = ({ dueDate, purchaseDate, creditDays }: EditorFields): DayKey =>
  dueDate || addDays(purchaseDate || todayKey(), parseAmount(creditDays));

/** An emptied field goes along as an empty text, or the engine would keep what stood there. */
export const inputOf = (fields: EditorFields): PurchaseDraftInput => ({
  supplierId: fields.supplierId,
  supplierInvoiceNumber: fields.supplierInvoiceNumber.trim(),
  items: fields.lines.map(({ key: _, ...line }) => line),
  orderDiscountType: fields.orderDiscountType,
  orderDiscountValue: parseAmount(fields.orderDiscountValue),
  paymentTerms: fields.paymentTerms,
  creditDays: parseAmount(fields.creditDays),
  dueDate: dueDateOf(fields),
  paidAmount: parseAmount(fields.paidAmount),
  purchaseDate: fields.purchaseDate,
  supplierReference: fields.supplierReference.trim(),
  internalNotes: fields.internalNotes.trim(),
  notes: fields.notes.trim(),
});
