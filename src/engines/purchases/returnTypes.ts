/** Goods that go back to the supplier of a completed purchase, and what he then owes. */

import type { Refusal } from "../../shared/refused.ts";
import type { GstSplit } from "../../shared/splitGst.ts";
import type { WrittenRecord } from "../../utils/books/records.ts";
import type { TaxedPaper } from "../../utils/gstBilling.ts";
import type { StockMovement } from "../inventory/index.ts";
import type { SupplierLedgerEntry } from "../suppliers/index.ts";

export type PurchaseReturnStatus = "DRAFT" | "COMPLETED" | "CANCELLED" | "VOIDED" | "FAILED";
export type PurchaseReturnReason =
  | "DAMAGED"
  | "DEFECTIVE"
  | "WRONG_PRODUCT"
  | "EXCESS_QUANTITY"
  | "QUALITY_ISSUE"
  | "PRICE_ISSUE"
  | "SUPPLIER_REQUEST"
  | "OTHER";
export type PurchaseReturnPermission =
  "purchase_returns.view" | "purchase_returns.create" | "purchase_returns.complete" | "purchase_returns.void";

export interface PurchaseReturnItem extends GstSplit {
  id: string;
  purchaseReturnId: string;
  originalPurchaseItemId: string;
  productId: string;
  productName: string;
  sku: string;
  unit: string;
  returnQuantity: number;
  originalUnitCost: number;
  /** The returned pieces' share of the line's and the whole bill's discount. */
  applicableDiscount: number;
  taxRate: number;
  taxableAmount: number;
  lineTotal: number;
  costingReference: string;
}

export interface PurchaseReturnTotals extends TaxedPaper {
  items: PurchaseReturnItem[];
  subtotal: number;
  discountTotal: number;
  taxableAmount: number;
  cgstTotal: number;
  sgstTotal: number;
  igstTotal: number;
  taxTotal: number;
  roundOff: number;
  grandTotal: number;
}

export interface PurchaseReturn extends PurchaseReturnTotals, WrittenRecord {
  supplierId: string;
  supplierName: string;
  supplierCode: string;
  originalPurchaseId: string;
  originalPurchaseNumber: string;
  originalPurchaseInvoiceId: string;
  originalPurchaseInvoiceNumber: string;
  supplierInvoiceNumber?: string;
  /** "PR-000003" */
  returnNumber: string;
  returnDate: string;
  status: PurchaseReturnStatus;
  reason: PurchaseReturnReason;
  reasonNotes?: string;
  /** Whether the goods lowered what is still owed on the purchase, or the supplier now owes something back. */
  adjustmentStatus: "NONE" | "ADJUSTED" | "CREDIT_DUE";
  supplierCreditRecordId?: string;
  updatedAt: string;
}

export interface SupplierCredit {
  id: string;
  businessId: string;
  supplierId: string;
  supplierName: string;
  supplierCode: string;
  purchaseReturnId: string;
  returnNumber: string;
  originalPurchaseId: string;
  amount: number;
  status: "CREDIT_DUE" | "NONE";
  notes: string;
  createdAt: string;
  updatedAt: string;
}

export interface PurchaseReturnRequestLine {
  originalPurchaseItemId: string;
  returnQuantity: number;
}

export interface PurchaseReturnInput {
  originalPurchaseId: string;
  reason: PurchaseReturnReason;
  reasonNotes?: string;
  returnDate?: string;
  items: readonly PurchaseReturnRequestLine[];
}

export interface ReturnableQuantity {
  originalQuantity: number;
  returnedQuantity: number;
  remainingQuantity: number;
}

export type PurchaseReturnCalculation = ({ success: true } & PurchaseReturnTotals) | { success: false; error: string };
export type PurchaseReturnOutcome = { success: true; purchaseReturn: PurchaseReturn } | Refusal;
export type PurchaseReturnVoidOutcome = { success: true; message: string; purchaseReturn: PurchaseReturn } | Refusal;

export interface PurchaseReturnFinalizeRequest {
  businessId: string;
  returnId: string;
  idempotencyKey?: string;
  actorUserId?: string;
  actorUserName?: string;
  actorRole?: string;
  forceFailAtStage?: "VALIDATION" | "RETURN_RECORD" | "INVENTORY" | "LEDGER" | "PAYABLE" | "CREDIT" | "OUTBOX";
}

export interface PurchaseReturnCascadeTrace {
  purchaseId: string;
  purchaseNumber: string;
  returnId: string;
  returnNumber: string;
  supplierId: string;
  inventoryMovementIds: string[];
  supplierLedgerEntryId: string;
  supplierCreditRecordId?: string;
  outboxEventIds: string[];
  auditLogId: string;
  completedAt: string;
}

export interface PurchaseReturnCompleted {
  success: true;
  purchaseReturn: PurchaseReturn;
  inventoryMovements: StockMovement[];
  supplierLedgerEntry: SupplierLedgerEntry;
  supplierCreditRecord?: SupplierCredit;
  cascadeTrace: PurchaseReturnCascadeTrace;
  isIdempotentReplay?: boolean;
}

export type PurchaseReturnFinalizeResult =
  | PurchaseReturnCompleted
  | {
      success: false;
      error: string;
      errorCode:
        | "RETURN_NOT_FOUND"
        | "ALREADY_COMPLETED"
        | "INVALID_STATUS"
        | "PERMISSION_DENIED"
        | "PURCHASE_NOT_FOUND"
        | "SUPPLIER_MISMATCH"
        | "RETURN_QUANTITY_EXCEEDED"
        | "FINALIZATION_TRANSACTION_FAILED";
      isIdempotentReplay?: undefined;
    };

export interface PurchaseReturnQuery {
  businessId: string;
  search?: string;
  supplierId?: string;
  originalPurchaseId?: string;
  status?: PurchaseReturnStatus | "ALL";
  page?: number;
  limit?: number;
}

export interface PurchaseReturnQueryResult {
  returns: PurchaseReturn[];
  total: number;
  page: number;
  totalPages: number;
  metrics: { totalReturnsCount: number; completedReturnsValue: number; totalCreditsIssuedValue: number };
}
