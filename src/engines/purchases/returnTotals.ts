/** What goods are worth when they go back: exactly their share of what the purchase cost. */
import { newId } from "../../shared/ids.ts";
import { roundHalfUp, roundPaise, sumOf } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { rupeeTotal, splitGst } from "../../shared/splitGst.ts";
import { getPurchaseDraft } from "./drafts.ts";
import { readPurchases } from "./purchaseBook.ts";
import type {
  PurchaseReturnCalculation,
  PurchaseReturnItem,
  PurchaseReturnReason,
  PurchaseReturnRequestLine,
  ReturnableQuantity,
} from "./returnTypes.ts";
import type { PurchaseDraft, PurchaseLineItem } from "./types.ts";

const gone = new Set(["CANCELLED", "VOIDED", "FAILED"]);

/** How much of a purchased line stands on returns; a saved draft holds its pieces too. */
export function returnedOf(businessId: string, purchaseId: string, lineId: string, exceptReturnId?: string): number {
  const returns = readPurchases(businessId).returns.filter(
    ({ id, originalPurchaseId, status }) =>
      originalPurchaseId === purchaseId && id !== exceptReturnId && !gone.has(status),
  );
  const lines = returns.flatMap(({ items }) => items).filter((item) => item.originalPurchaseItemId === lineId);
  return quantityOf(lines.reduce((sum, { returnQuantity }) => sum + returnQuantity, 0));
}

/** Weights to the gram. */
export const quantityOf = (quantity: number): number => roundHalfUp(quantity, 3);

export function getReturnableQuantity(businessId: string, purchaseId: string, lineId: string): ReturnableQuantity {
  const line = getPurchaseDraft(businessId, purchaseId)?.items.find(({ id }) => id === lineId);
  if (!line) return { originalQuantity: 0, returnedQuantity: 0, remainingQuantity: 0 };
  const returnedQuantity = returnedOf(businessId, purchaseId, lineId);
  return {
    originalQuantity: line.quantity,
    returnedQuantity,
    remainingQuantity: Math.max(0, quantityOf(line.quantity - returnedQuantity)),
  };
}

export function calculatePurchaseReturn(
  businessId: string,
  purchase: PurchaseDraft,
  _reason: PurchaseReturnReason,
  _reasonNotes: string | undefined,
  lines: readonly PurchaseReturnRequestLine[],
): PurchaseReturnCalculation {
  if (purchase.businessId !== businessId)
    return refused("PERMISSION_DENIED", "Tenant mismatch between return and purchase.");
  if (purchase.status !== "COMPLETED") return refused("WRONG_STATE", "Only completed purchases can be returned.");
  if (!lines?.length) return refused("INVALID", "Return must contain at least one item.");

  const items: PurchaseReturnItem[] = [];
  for (const { originalPurchaseItemId: lineId, returnQuantity } of lines) {
    const line = purchase.items.find(({ id }) => id === lineId);
    if (!line) return refused("NOT_FOUND", `Original purchase item "${lineId}" not found.`);
    const given = Math.max(0, Number(returnQuantity) || 0);
    const quantity = line.allowDecimal ? quantityOf(given) : Math.floor(given);
    const named = `for item "${line.productName}"`;
    if (quantity <= 0) return refused("INVALID", `Return quantity ${named} must be greater than zero.`);
    const asked = items.filter((item) => item.originalPurchaseItemId === lineId);
    const remaining = quantityOf(
      getReturnableQuantity(businessId, purchase.id, lineId).remainingQuantity -
        asked.reduce((sum, item) => sum + item.returnQuantity, 0),
    );
    if (quantity > remaining) {
      const limit = `exceeds remaining returnable quantity (${remaining})`;
      return refused("INVALID", `Requested return quantity (${quantity}) ${named} ${limit}.`);
    }
    items.push(returnItem(purchase, line, quantity));
  }

  const subtotal = sumOf(items, ({ returnQuantity, originalUnitCost }) =>
    roundPaise(returnQuantity * originalUnitCost),
  );
  const discountTotal = sumOf(items, ({ applicableDiscount }) => applicableDiscount);
  const taxableAmount = roundPaise(subtotal - discountTotal);
  const taxTotal = sumOf(items, ({ taxAmount }) => taxAmount);
  return {
    success: true,
    items,
    subtotal,
    discountTotal,
    taxableAmount,
    cgstTotal: sumOf(items, ({ cgstAmount }) => cgstAmount),
    sgstTotal: sumOf(items, ({ sgstAmount }) => sgstAmount),
    igstTotal: sumOf(items, ({ igstAmount }) => igstAmount),
    taxTotal,
    isTaxInCost: purchase.isTaxInCost,
    ...rupeeTotal(roundPaise(taxableAmount + taxTotal)),
  };
}

function returnItem(purchase: PurchaseDraft, line: PurchaseLineItem, returnQuantity: number): PurchaseReturnItem {
  const gross = roundPaise(returnQuantity * line.unitCost);
  const lineDiscount = line.quantity > 0 ? roundPaise((line.discountAmount / line.quantity) * returnQuantity) : 0;
  const net = roundPaise(gross - lineDiscount);
  // Tax was due on the line before the whole bill's discount, so it comes back the same way.
  const tax = splitGst(net, line.taxRate, purchase.isInterState);
  const purchaseNet = roundPaise(purchase.subtotal - purchase.itemDiscountTotal);
  const orderShare = purchaseNet > 0 ? roundPaise((purchase.orderDiscountAmount * net) / purchaseNet) : 0;
  const taxableAmount = roundPaise(net - orderShare);
  return {
    id: newId("ret_item", 4),
    purchaseReturnId: "",
    originalPurchaseItemId: line.id,
    productId: line.productId,
    productName: line.productName,
    sku: line.sku,
    unit: line.unit,
    returnQuantity,
    originalUnitCost: line.unitCost,
    applicableDiscount: roundPaise(lineDiscount + orderShare),
    taxRate: line.taxRate,
    taxableAmount,
    ...tax,
    lineTotal: roundPaise(taxableAmount + tax.taxAmount),
    costingReference: costingReferenceOf(purchase, line),
  };
}

export const costingReferenceOf = ({ id }: Pick<PurchaseDraft, "id">, line: Pick<PurchaseLineItem, "id">): string =>
  `PUR_${id}_ITEM_${line.id}`;
