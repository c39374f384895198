/** What a cart comes to. Prices, tax and stock are the shop's own, never what the buyer's side says. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { findGood } from "./catalogue.ts";
import { getOnlineStoreById } from "./stores.ts";
import type {
  CartLine,
  FulfillmentMode,
  OnlineStore,
  OrderedProduct,
  StorefrontCart,
  StorefrontProduct,
} from "./types.ts";

export function calculateStorefrontCart(
  businessId: string,
  storeId: string,
  ordered: readonly OrderedProduct[],
  fulfillmentMode: FulfillmentMode = "DELIVERY",
): StorefrontCart {
  const store = getOnlineStoreById(businessId, storeId);
  const errors = store ? closedBecause(store) : ["Online store not found or unavailable."];
  const items = store ? priceLines(store, ordered, errors) : [];
  const subtotal = sumOf(items, (line) => line.lineSubtotal);
  const deliveryFee = store && items.length > 0 && fulfillmentMode === "DELIVERY" ? feeFor(store, subtotal) : 0;
  const { minOrderAmount = 0 } = store?.settings ?? {};
  if (items.length > 0 && subtotal < minOrderAmount) {
    const minimum = `Minimum order amount for this store is ₹${minOrderAmount}.`;
    errors.push(`${minimum} Current subtotal: ₹${subtotal.toFixed(2)}.`);
  }
  return {
    cartId: `cart_${nowMs()}`,
    businessId,
    storeId,
    branchId: store?.branchId,
    sessionId: `sess_${nowMs()}`,
    items,
    itemCount: items.reduce((sum, { quantity }) => sum + quantity, 0),
    subtotal,
    taxAmount: sumOf(items, (line) => line.lineTax),
    discountAmount: 0,
    deliveryFee,
    grandTotal: roundPaise(sumOf(items, (line) => line.lineTotal) + deliveryFee),
    fulfillmentMode,
    isValid: items.length > 0 && errors.length === 0,
    validationErrors: errors,
    updatedAt: nowIso(),
  };
}

function closedBecause({ status }: OnlineStore): string[] {
  if (status === "ACTIVE") return [];
  if (status === "PAUSED") return ["Store is currently paused and not accepting new orders."];
  return [`Store is ${status.toLowerCase()} and cannot process checkout.`];
}

function feeFor({ settings: { deliveryFee = 0, freeDeliveryThreshold = 0 } }: OnlineStore, subtotal: number): number {
  return freeDeliveryThreshold > 0 && subtotal >= freeDeliveryThreshold ? 0 : deliveryFee;
}

function priceLines(store: OnlineStore, ordered: readonly OrderedProduct[], errors: string[]): CartLine[] {
  // One product may stand in two lines, and both take from the same pieces.
  const wanted = new Map<string, number>();
  const counted = ordered
    .filter(({ productId, quantity }) => productId && quantity > 0)
    .map(({ productId, quantity }) => ({
      productId: findGood(store, productId)?.product.productId ?? productId,
      quantity,
    }));
  for (const { productId, quantity } of counted) wanted.set(productId, (wanted.get(productId) ?? 0) + quantity);

  const lines: CartLine[] = [];
  for (const { productId, quantity } of counted) {
    const good = findGood(store, productId);
    const first = !lines.some((line) => line.productId === productId);
    if (!good?.isActive) {
      errors.push(`Product "${productId}" is no longer available.`);
    } else if (good.isHidden) {
      errors.push(`Item "${good.product.name}" is no longer listed in the online store.`);
    } else {
      const all = wanted.get(productId) ?? quantity;
      if (first && good.balance < all) {
        const missing = `Requested: ${all}, Available: ${good.balance}`;
        errors.push(`Insufficient stock for "${good.product.name}". ${missing}`);
      }
      lines.push(priced(good.product, quantity, isTaxInPrice(store, good.product)));
    }
  }
  return lines;
}

export const isTaxInPrice = ({ settings }: OnlineStore, product: StorefrontProduct): boolean =>
  settings.taxInclusivePricing || !!product.isTaxInPrice;

function priced(product: StorefrontProduct, quantity: number, isInclusive: boolean): CartLine {
  const { productId, name, sku, sellingPrice, taxRate, unit, imageUrl } = product;
  const lineSubtotal = roundPaise(sellingPrice * quantity);
  const lineTax = roundPaise(
    isInclusive ? lineSubtotal - lineSubtotal / (1 + taxRate / 100) : (lineSubtotal * taxRate) / 100,
  );
  return {
    productId,
    productName: name,
    sku,
    quantity,
    unitPrice: sellingPrice,
    taxRate,
    unit,
    imageUrl,
    lineSubtotal,
    lineTax,
    lineTotal: isInclusive ? lineSubtotal : roundPaise(lineSubtotal + lineTax),
  };
}
