/** Purchases from suppliers: drafts, the posting that makes them final, and goods that go back. */
import {
  cancelPurchaseDraft,
  createPurchaseDraft,
  getPurchaseDraft,
  hasPurchasePermission,
  isDuplicateSupplierInvoiceNumber,
  listCompletedPurchases,
  queryPurchases,
  updatePurchaseDraft,
} from "./drafts.ts";
import {
  finalizePurchase,
  getPurchaseCascadeTrace,
  listPurchaseInvoices,
  nextPurchaseInvoiceNumber,
} from "./finalize.ts";
import { readPurchases } from "./purchaseBook.ts";
import {
  createPurchaseReturnDraft,
  finalizePurchaseReturn,
  getPurchaseReturn,
  getPurchaseReturnCascadeTrace,
  hasPurchaseReturnPermission,
  listSupplierCredits,
  queryPurchaseReturns,
  voidPurchaseReturn,
} from "./returns.ts";
import { calculatePurchaseReturn, getReturnableQuantity } from "./returnTotals.ts";
import { exportPurchaseSnapshot, importPurchaseSnapshot, seedDemoPurchaseDraft } from "./snapshot.ts";
import { calculatePurchaseTotals, hasTaxInCost, rateBefore } from "./totals.ts";

export { supplierOnBill } from "./drafts.ts";
export { PURCHASES_UPDATED_EVENT } from "./purchaseBook.ts";
export type * from "./returnTypes.ts";
export type { PurchaseSnapshot } from "./snapshot.ts";
export type * from "./types.ts";

export const purchaseEngine = {
  calculatePurchaseTotals,
  rateBefore,
  hasTaxInCost,
  createPurchaseDraft,
  updatePurchaseDraft,
  cancelPurchaseDraft,
  finalizePurchase,

  getPurchaseDraft,
  queryPurchases,
  listCompletedPurchases,
  listPurchaseInvoices,
  getPurchaseCascadeTrace,
  getPurchasePayments: (businessId: string) => readPurchases(businessId).payments,
  getPurchaseFinancialMovements: (businessId: string) => readPurchases(businessId).financialMovements,
  getPurchaseAuditLogs: (businessId: string, purchaseId?: string) =>
    readPurchases(businessId).auditLogs.filter((log) => !purchaseId || log.purchaseId === purchaseId),

  hasPurchasePermission,
  isDuplicateSupplierInvoiceNumber,
  nextPurchaseInvoiceNumber,
  exportPurchaseSnapshot,
  importPurchaseSnapshot,
  seedDemoPurchaseDraft,
};

export const purchaseReturnEngine = {
  getReturnableQuantity,
  calculatePurchaseReturn,
  createPurchaseReturnDraft,
  finalizePurchaseReturn,
  voidPurchaseReturn,

  getPurchaseReturn,
  queryPurchaseReturns,
  getPurchaseReturnCascadeTrace,
  listSupplierCredits,
  hasPurchaseReturnPermission,
};
