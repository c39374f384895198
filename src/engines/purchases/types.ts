/** Purchases from a shop's suppliers, from the first draft to the goods that go back. */

import type { Refusal } from "../../shared/refused.ts";
import type { GstSplit } from "../../shared/splitGst.ts";
import type { AccountType, WayToPay } from "../../shared/waysToPay.ts";
import type { AuditRecord, WrittenRecord } from "../../utils/books/records.ts";
import type { TaxedPaper } from "../../utils/gstBilling.ts";
import type { StockMovement } from "../inventory/index.ts";
import type { SupplierLedgerEntry } from "../suppliers/index.ts";

/**
 * Among these, COMPLETED is the one the last-bought rates look at: a draft or cancelled purchase
 * never changes what the next bill suggests as a rate.
 */
export type PurchaseStatus = "DRAFT" | "PENDING" | "COMPLETED" | "CANCELLED" | "FAILED";
/**
 * Decides how much counts as paid when the totals are worked out. CASH takes the whole grand total
 * and CREDIT takes 0, both whatever amount was given. PARTIAL keeps the given amount between 0 and
 * the grand total, so 700 given against a bill of 500 is stored as 500 paid and 0 outstanding.
 */
export type PurchasePaymentTerms = "CASH" | "CREDIT" | "PARTIAL";
/**
 * FIXED is an amount in rupees, cut to the amount it is taken from; PERCENTAGE is cut to 100. A
 * missing type is worked out as FIXED, and a negative value counts as 0.
 */
export type DiscountType = "FIXED" | "PERCENTAGE";

/** A line as a screen or a file gives it; everything else follows from it. */
export interface PurchaseLineInput {
  /**
   * An id the catalog does not know still gives a line: it is named after the id, counted in whole
   * PCS and taxed at 18 unless the line brings its own rate.
   */
  productId: string;
  /**
   * Goods sold whole are rounded down with a minimum of 1, so 2.7 becomes 2 and 0 becomes 1. Where
   * the product allows decimals, the quantity is rounded to three places, and zero or less becomes
   * 0.
   */
  quantity: number;
  /** Before tax. */
  unitCost: number;
  discountType?: DiscountType;
  discountValue?: number;
  /** The product's own rate unless given. */
  taxRate?: number;
}

/** The supplier as known when the purchase was made; later edits of the supplier do not change it. */
export interface PurchaseSupplierSnapshot {
  supplierId: string;
  supplierCode: string;
  supplierName: string;
  companyName?: string;
  mobile: string;
  email?: string;
  address?: string;
  gstin?: string;
  /**
   * Compared with the shop's state after trimming and without regard to case. If either of the two
   * is not a known state name, the states read from both GSTINs decide instead, provided both can
   * be read.
   */
  state?: string;
  country?: string;
  /**
   * Used when the purchase names no days of its own. A stored 0 is kept; only a missing value
   * falls back to 30.
   */
  creditDays?: number;
  creditLimit?: number;
}

/**
 * The amounts build on each other: quantity times unitCost, less discountAmount, gives
 * taxableAmount, and the tax on that is added for lineTotal. Three pieces at 100 with 10 percent
 * off give 300, then 30 off, then 270 taxable. A discount on the whole order is not in these
 * figures; costOfLine spreads it over the lines.
 */
export interface PurchaseLineItem extends GstSplit {
  /**
   * Made from the line's position and the time of calculation, so working out the same lines again
   * gives new ids. Use productId to recognise goods across calculations.
   */
  id: string;
  productId: string;
  productName: string;
  sku: string;
  unit: string;
  allowDecimal: boolean;
  categoryName?: string;
  /** What the catalog held when the line was worked out. */
  currentStock: number;
  quantity: number;
  unitCost: number;
  discountType: DiscountType;
  /**
   * Kept after limiting, so 120 percent is stored as 100. A FIXED value larger than the line stays
   * as given, and only discountAmount is cut.
   */
  discountValue: number;
  discountAmount: number;
  taxRate: number;
  taxableAmount: number;
  lineTotal: number;
}

export interface PurchaseTotals extends TaxedPaper {
  items: PurchaseLineItem[];
  subtotal: number;
  itemDiscountTotal: number;
  /**
   * Taken from what the item discounts leave. With a subtotal of 1000 and 100 off the items, 10
   * percent is 90, which makes totalDiscount 190 and taxableAmount 810.
   */
  orderDiscountAmount: number;
  totalDiscount: number;
  taxableAmount: number;
  taxTotal: number;
  cgstTotal: number;
  sgstTotal: number;
  igstTotal: number;
  isInterState: boolean;
  isTaxExempt: boolean;
  roundOff: number;
  /** Whole rupees. */
  grandTotal: number;
  paidAmount: number;
  /**
   * Cannot fall below 0, because paidAmount is limited to the grand total first.
   */
  outstandingAmount: number;
  creditDays: number;
}

export interface PurchaseDraft extends PurchaseTotals, WrittenRecord {
  /** "PUR-000012" */
  purchaseNumber: string;
  /** The number on the supplier's own bill. */
  supplierInvoiceNumber?: string;
  supplier: PurchaseSupplierSnapshot;
  status: PurchaseStatus;
  orderDiscountType: DiscountType;
  orderDiscountValue: number;
  paymentTerms: PurchasePaymentTerms;
  dueDate: string;
  purchaseDate: string;
  expectedPaymentDate?: string;
  internalNotes?: string;
  /** Such as the shop's own order number. */
  supplierReference?: string;
  notes?: string;
  updatedAt: string;
}

export interface PurchaseDraftInput {
  supplierId: string;
  items: readonly PurchaseLineInput[];
  supplierInvoiceNumber?: string;
  orderDiscountType?: DiscountType;
  orderDiscountValue?: number;
  paymentTerms?: PurchasePaymentTerms;
  creditDays?: number;
  dueDate?: string;
  /**
   * Has an effect on the totals only under PARTIAL terms.
   */
  paidAmount?: number;
  purchaseDate?: string;
  expectedPaymentDate?: string;
  internalNotes?: string;
  supplierReference?: string;
  notes?: string;
}

export type PurchaseDraftPatch = Partial<PurchaseDraftInput> & { id: string; status?: PurchaseStatus };

export interface PurchaseActor {
  userId: string;
  userName: string;
  role: string;
}

export type PurchasePermission =
  "purchases.view" | "purchases.create" | "purchases.update" | "purchases.cancel" | "purchases.complete";

export type PurchaseDraftOutcome = { success: true; draft: PurchaseDraft } | Refusal;

export interface PurchaseAuditLog extends AuditRecord {
  purchaseId: string;
  purchaseNumber: string;
  action:
    | "PURCHASE_DRAFT_CREATED"
    | "SUPPLIER_CHANGED"
    | "PURCHASE_DRAFT_UPDATED"
    | "PURCHASE_DRAFT_CANCELLED"
    | "PURCHASE_COMPLETED";
}

export interface PurchaseQuery {
  businessId: string;
  search?: string;
  supplierId?: string;
  status?: PurchaseStatus | "ALL";
  paymentTerms?: PurchasePaymentTerms | "ALL";
  page?: number;
  limit?: number;
}

export interface PurchaseQueryResult {
  purchases: PurchaseDraft[];
  total: number;
  page: number;
  totalPages: number;
  metrics: { totalDrafts: number; pendingTotalValue: number; completedTotalValue: number };
}

// What a completed purchase leaves behind.

export type PurchaseFailureStage = "INVOICE" | "INVENTORY" | "LEDGER" | "PAYMENT" | "OUTBOX";

export interface PurchasePaymentInput {
  method: WayToPay;
  amount: number;
  /** Such as a bank's transfer number. */
  reference?: string;
}

export interface PurchaseFinalizeRequest {
  businessId: string;
  purchaseId: string;
  /** A repeated call with the same key gets the first answer again. */
  idempotencyKey?: string;
  payments?: readonly PurchasePaymentInput[];
  notes?: string;
  actorUserId?: string;
  actorUserName?: string;
  actorRole?: string;
  /** Lets the posting fail there, to check that nothing of it stays. */
  forceFailAtStage?: PurchaseFailureStage;
}

export interface PurchaseBusinessSnapshot {
  legalName: string;
  tradeName?: string;
  gstin?: string;
  address?: string;
  state?: string;
}

/**
 * Carries totalDiscount but not its two parts, itemDiscountTotal and orderDiscountAmount. Since
 * costOfLine needs those, work out costs from the purchase and not from its invoice.
 */
export interface PurchaseInvoice
  extends WrittenRecord,
    Pick<
      PurchaseDraft,
      | "supplierInvoiceNumber"
      | "purchaseNumber"
      | "items"
      | "subtotal"
      | "totalDiscount"
      | "taxableAmount"
      | "cgstTotal"
      | "sgstTotal"
      | "igstTotal"
      | "taxTotal"
      | "roundOff"
      | "grandTotal"
      | "paidAmount"
      | "outstandingAmount"
      | "paymentTerms"
    > {
  purchaseId: string;
  purchaseInvoiceNumber: string;
  invoiceDate: string;
  businessSnapshot: PurchaseBusinessSnapshot;
  supplierSnapshot: PurchaseSupplierSnapshot;
}

export interface PurchasePayment extends WrittenRecord {
  purchaseId: string;
  invoiceId: string;
  supplierId: string;
  amount: number;
  paymentMethod: WayToPay;
  status: "PAID";
  referenceNumber?: string;
}

/** Money out of the shop for one payment. */
export interface PurchaseFinancialMovement extends WrittenRecord {
  purchaseId: string;
  invoiceId: string;
  paymentId: string;
  accountType: AccountType;
  direction: "OUT";
  amount: number;
  reference: string;
  description: string;
}

/** Names every record that the posting wrote. */
export interface PurchaseCascadeTrace {
  purchaseId: string;
  purchaseNumber: string;
  invoiceId: string;
  purchaseInvoiceNumber: string;
  supplierInvoiceNumber?: string;
  supplierSnapshot: PurchaseSupplierSnapshot;
  inventoryMovementIds: string[];
  supplierLedgerEntryId: string;
  paymentIds: string[];
  financialMovementIds: string[];
  outboxEventIds: string[];
  auditLogId: string;
  completedAt: string;
}

export type PurchaseFinalizeErrorCode =
  | "DRAFT_NOT_FOUND"
  | "DRAFT_CANCELLED"
  | "PERMISSION_DENIED"
  | "SUPPLIER_NOT_FOUND"
  | "SUPPLIER_ARCHIVED"
  | "EMPTY_ITEMS"
  | "INVALID_PRODUCT"
  | "PRODUCT_ARCHIVED"
  | "INVALID_QUANTITY"
  | "INVALID_DECIMAL_PRECISION"
  | "INVALID_UNIT_COST"
  | "INSUFFICIENT_CASH_PAYMENT"
  | "EXCESS_PAYMENT"
  | "CREDIT_LIMIT_EXCEEDED"
  | "FINALIZATION_TRANSACTION_FAILED";

/**
 * Only the purchase is certain to be there. Check each of the other records before use, even after
 * success.
 */
export interface PurchaseCompleted {
  success: true;
  purchase: PurchaseDraft;
  invoice?: PurchaseInvoice;
  inventoryMovements?: StockMovement[];
  supplierLedgerEntry?: SupplierLedgerEntry;
  payments?: PurchasePayment[];
  financialMovements?: PurchaseFinancialMovement[];
  cascadeTrace?: PurchaseCascadeTrace;
  isIdempotentReplay?: boolean;
}

/**
 * The undefined isIdempotentReplay on the failure side lets callers read that field before they
 * have checked success; without it TypeScript would reject the access.
 */
export type PurchaseFinalizeResult =
  | PurchaseCompleted
  | { success: false; error: string; errorCode: PurchaseFinalizeErrorCode; isIdempotentReplay?: undefined };
