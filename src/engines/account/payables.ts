/** What is still to be paid for which goods. A supplier's balance is true; his newest purchases are the open ones. */
import type { DayKey } from "../../shared/days.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { groupedBy } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { type PurchaseDraft, type PurchaseInvoice, purchaseEngine } from "../purchases/index.ts";
import { dayOfPurchase, vendorPurchases } from "./papers.ts";
import { type Creditor, findSupplier, suppliersOf } from "./suppliers.ts";

export interface Payable {
  supplierId: string;
  supplierName: string;
  supplierCode: string;
  creditDays: number;
  /** Absent for what stood in the khata before any purchase. */
  purchaseId?: string;
  /** When the goods were bought. */
  day: DayKey;
  outstandingAmount: number;
}

export function openPayables(businessId: string): Payable[] {
  const bought = [...purchaseEngine.listCompletedPurchases(businessId), ...vendorPurchases(businessId)];
  const of = groupedBy(bought, ({ supplier }) => findSupplier(businessId, supplier.supplierId)?.id ?? "");
  const known = suppliersOf(businessId).flatMap((supplier) => openOf(supplier, of.get(supplier.id) ?? []));
  // Whose supplier was removed from the books.
  const others = (of.get("") ?? []).filter(({ outstandingAmount }) => outstandingAmount > 0);
  return [
    ...known,
    ...others.map((purchase) => {
      const { supplierId, supplierName, supplierCode } = purchase.supplier;
      const { id: purchaseId, creditDays, outstandingAmount } = purchase;
      const day = dayOfPurchase(purchase);
      return { supplierId, supplierName, supplierCode, purchaseId, creditDays, day, outstandingAmount };
    }),
  ];
}

/** What is still open of a completed purchase, later payments and returned goods taken off. */
export function openOfPurchases(businessId: string): (purchaseId: string) => number {
  const open = new Map(openPayables(businessId).map((payable) => [payable.purchaseId, payable.outstandingAmount]));
  return (purchaseId) => open.get(purchaseId) ?? 0;
}

/** What was paid for a purchase, at once and later. Goods that went back lower what is open, but nobody paid for them. */
export function paidForPurchases(businessId: string): (invoice: PurchaseInvoice) => number {
  const openOf = openOfPurchases(businessId);
  const owed = new Map(
    purchaseEngine.listCompletedPurchases(businessId).map(({ id, outstandingAmount }) => [id, outstandingAmount]),
  );
  return ({ purchaseId, paidAmount }) => roundPaise(paidAmount + (owed.get(purchaseId) ?? 0) - openOf(purchaseId));
}

function openOf(supplier: Creditor, purchases: readonly PurchaseDraft[]): Payable[] {
  const { id: supplierId, name: supplierName, supplierCode, createdAt, due } = supplier;
  const about = { supplierId, supplierName, supplierCode };
  const open: Payable[] = [];
  let rest = Math.max(0, due);
  for (const purchase of purchases.toSorted((a, b) => (dayOfPurchase(a) < dayOfPurchase(b) ? 1 : -1))) {
    const outstandingAmount = Math.min(rest, purchase.outstandingAmount);
    if (outstandingAmount <= 0) continue;
    const { id: purchaseId, creditDays } = purchase;
    open.push({ ...about, purchaseId, creditDays, day: dayOfPurchase(purchase), outstandingAmount });
    rest = roundPaise(rest - outstandingAmount);
  }
  // What stood in the khata before any purchase, or was written into it by hand.
  const day = toLocalDateKey(createdAt);
  if (rest > 0) open.push({ ...about, creditDays: supplier.creditDays, day, outstandingAmount: rest });
  return open;
}
