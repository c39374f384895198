/** Purchases as a backup carries them, and the sample with which a demonstration shop begins. */
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { createPurchaseDraft } from "./drafts.ts";
import { changePurchases, type PurchasesState, readPurchases } from "./purchaseBook.ts";
import type { PurchaseLineInput } from "./types.ts";

export interface PurchaseSnapshot {
  drafts?: PurchasesState["purchases"];
  invoices?: PurchasesState["invoices"];
  auditLogs?: PurchasesState["auditLogs"];
  /** The last purchase invoice number. */
  sequence?: number;
  payments?: PurchasesState["payments"];
  returns?: PurchasesState["returns"];
  supplierCredits?: PurchasesState["supplierCredits"];
  financialMovements?: PurchasesState["financialMovements"];
  traces?: PurchasesState["traces"];
  returnTraces?: PurchasesState["returnTraces"];
}

export function exportPurchaseSnapshot(businessId: string): Required<PurchaseSnapshot> {
  const { purchases, invoices, payments, financialMovements, traces, auditLogs, ...state } = readPurchases(businessId);
  const { returns, supplierCredits, returnTraces, counters } = state;
  return {
    drafts: purchases,
    invoices,
    payments,
    financialMovements,
    traces,
    auditLogs,
    returns,
    supplierCredits,
    returnTraces,
    sequence: counters.invoice ?? 1000,
  };
}

/** Puts the lists of a snapshot in the place of the business's own; a list that it lacks stays as it is. */
export function importPurchaseSnapshot(businessId: string, snapshot: PurchaseSnapshot): void {
  const { drafts, sequence, ...lists } = snapshot;
  const given = Object.entries({ purchases: drafts, ...lists }).filter(([, list]) => Array.isArray(list));
  // Traces name no business.
  const own = (name: string) => (record: object) => (/trace/i.test(name) ? record : { ...record, businessId });
  const taken = given.map(([name, list]) => [name, (list as object[]).map(own(name))]);
  changePurchases(businessId, (state) => {
    const after: PurchasesState = { ...state, ...Object.fromEntries(taken) };
    const counters = {
      ...state.counters,
      purchase: highest(
        state.counters.purchase,
        after.purchases.map(({ purchaseNumber }) => purchaseNumber),
      ),
      return: highest(
        state.counters.return,
        after.returns.map(({ returnNumber }) => returnNumber),
      ),
      ...(typeof sequence === "number" && {
        invoice: highest(
          Math.max(sequence, state.counters.invoice ?? 0),
          after.invoices.map(({ purchaseInvoiceNumber }) => purchaseInvoiceNumber),
        ),
      }),
    };
    return [{ ...after, counters }, undefined];
  });
}

/** Numbers go on after the last one that came back: "PUR-000012" → 12. */
const highest = (known = 0, numbers: readonly string[]): number =>
  numbers.reduce((last, number) => Math.max(last, Number(/\d+$/.exec(number)?.[0] ?? 0)), known);

/** One draft to look at, where the demonstration shop has a supplier and something to buy. */
export function seedDemoPurchaseDraft(businessId = "biz_delhi_retail_01"): void {
  if (readPurchases(businessId).purchases.length > 0) return;
  const [supplier] = supplierEngine.querySuppliers({ businessId, limit: 10 }).suppliers;
  const [first, second] = productCatalogEngine.searchProducts({ businessId, limit: 10 }).products;
  if (!supplier || !first) return;
  const items: PurchaseLineInput[] = [
    {
      productId: first.id,
      quantity: 50,
      unitCost: first.purchasePrice || 120,
      discountType: "PERCENTAGE",
      discountValue: 5,
      taxRate: 18,
    },
  ];
  if (second) {
    const unitCost = second.purchasePrice || 350;
    items.push({
      productId: second.id,
      quantity: 20,
      unitCost,
      discountType: "FIXED",
      discountValue: 100,
      taxRate: 18,
    });
  }
  createPurchaseDraft(
    businessId,
    {
      supplierId: supplier.id,
      supplierInvoiceNumber: "INV-SUP-9901",
      items,
      orderDiscountType: "FIXED",
      orderDiscountValue: 200,
      paymentTerms: "CREDIT",
      creditDays: 30,
      paidAmount: 0,
      internalNotes: "Restocking for the festive season",
      supplierReference: "PO-2026-881",
    },
    { userId: "usr_demo_owner_01", userName: "Demo Owner", role: "CLIENT_ADMIN" },
  );
}
