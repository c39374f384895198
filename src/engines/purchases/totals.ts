/** What a purchase comes to. The engine works it out itself, whatever total a screen showed. */
import { nowMs } from "../../shared/clock.ts";
import { isStateName, stateOfGstin } from "../../shared/gstStates.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundHalfUp, roundPaise, sumOf } from "../../shared/money.ts";
import { rupeeTotal, splitGst } from "../../shared/splitGst.ts";
import { isTaxInCost, type TaxedPaper } from "../../utils/gstBilling.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { readPurchases } from "./purchaseBook.ts";
import type {
  DiscountType,
  PurchaseDraft,
  PurchaseLineInput,
  PurchaseLineItem,
  PurchasePaymentTerms,
  PurchaseSupplierSnapshot,
  PurchaseTotals,
} from "./types.ts";

export function calculatePurchaseTotals(
  businessId: string,
  supplier: Pick<PurchaseSupplierSnapshot, "state" | "gstin" | "creditDays">,
  lines: readonly PurchaseLineInput[],
  orderDiscountType: DiscountType = "FIXED",
  orderDiscountValue = 0,
  paymentTerms: PurchasePaymentTerms = "CREDIT",
  creditDays?: number,
  paidAmount = 0,
): PurchaseTotals {
  const isInterState = isFromOtherState(businessId, supplier);
  const madeAt = nowMs();
  const items = lines.map((line, at) => {
    const product = productCatalogEngine.getProductById(businessId, line.productId);
    return lineItem(`item_${at + 1}_${madeAt}`, line, product, isInterState);
  });
  const subtotal = sumOf(items, ({ quantity, unitCost }) => roundPaise(quantity * unitCost));
  const itemDiscountTotal = sumOf(items, (item) => item.discountAmount);
  const net = roundPaise(subtotal - itemDiscountTotal);
  const orderDiscountAmount = discountOn(net, orderDiscountType, orderDiscountValue).discountAmount;
  const totalDiscount = roundPaise(itemDiscountTotal + orderDiscountAmount);
  const taxableAmount = roundPaise(subtotal - totalDiscount);
  const cgstTotal = sumOf(items, (item) => item.cgstAmount);
  const sgstTotal = sumOf(items, (item) => item.sgstAmount);
  const igstTotal = sumOf(items, (item) => item.igstAmount);
  const taxTotal = roundPaise(cgstTotal + sgstTotal + igstTotal);
  const { grandTotal, roundOff } = rupeeTotal(roundPaise(taxableAmount + taxTotal));
  const paid = paidUnder(paymentTerms, paidAmount, grandTotal);
  return {
    items,
    subtotal,
    itemDiscountTotal,
    orderDiscountAmount,
    totalDiscount,
    taxableAmount,
    taxTotal,
    cgstTotal,
    sgstTotal,
    igstTotal,
    isInterState,
    isTaxExempt: false,
    isTaxInCost: isTaxInCost(businessId, {}),
    roundOff,
    grandTotal,
    paidAmount: paid,
    outstandingAmount: roundPaise(grandTotal - paid),
    creditDays: creditDays === undefined ? (supplier.creditDays ?? 30) : Math.max(0, creditDays),
  };
}

/** A shop without a GSTIN never gets the tax back that it paid, so its goods cost that much more. */
export const taxInCost = (businessId: string, paper: TaxedPaper, { taxAmount }: Pick<PurchaseLineItem, "taxAmount">) =>
  isTaxInCost(businessId, paper) ? taxAmount : 0;

/** What the goods of a line really cost, their share of the discounts taken off. */
export function costOfLine(
  businessId: string,
  purchase: Pick<PurchaseTotals, "subtotal" | "itemDiscountTotal" | "orderDiscountAmount" | "isTaxInCost">,
  line: Pick<PurchaseLineItem, "taxableAmount" | "taxAmount">,
): number {
  const net = roundPaise(purchase.subtotal - purchase.itemDiscountTotal);
  const shareLeft = net > 0 ? 1 - purchase.orderDiscountAmount / net : 1;
  return line.taxableAmount * shareLeft + taxInCost(businessId, purchase, line);
}

const lastBought = oncePerVersion(
  (purchases: readonly PurchaseDraft[]): ReadonlyMap<string, TaxedPaper & { rate: number; unit: string }> =>
    new Map(
      purchases
        .filter(({ status }) => status === "COMPLETED")
        .flatMap(({ items, isTaxInCost }) =>
          items.map(({ productId, unitCost: rate, unit }) => [productId, { rate, unit, isTaxInCost }]),
        ),
    ),
);

/** Whether the tax that was last paid on a product is in what it costs. */
export const hasTaxInCost = (businessId: string, productId: string): boolean =>
  isTaxInCost(businessId, lastBought(readPurchases(businessId).purchases).get(productId) ?? {});

/** What the next bill may ask for one. Suppliers write their rates without tax, also where the cost has it in. */
export function rateBefore(
  businessId: string,
  { id, purchasePrice, unitCode }: Pick<Product, "id" | "purchasePrice" | "unitCode">,
): number {
  const last = lastBought(readPurchases(businessId).purchases).get(id);
  return last?.unit === unitCode && isTaxInCost(businessId, last) ? last.rate : purchasePrice;
}

function lineItem(
  id: string,
  line: PurchaseLineInput,
  product: Product | undefined,
  isInterState: boolean,
): PurchaseLineItem {
  const { productId } = line;
  const allowDecimal = product?.allowDecimalQty ?? false;
  const quantity = quantityFor(line.quantity, allowDecimal);
  const unitCost = roundPaise(Math.max(0, line.unitCost));
  const discount = discountOn(roundPaise(quantity * unitCost), line.discountType, line.discountValue);
  const taxableAmount = roundPaise(quantity * unitCost - discount.discountAmount);
  const taxRate = Math.max(0, line.taxRate ?? rateOf(product));
  const tax = splitGst(taxableAmount, taxRate, isInterState);
  return {
    id,
    productId,
    productName: product?.name ?? `Product ${productId}`,
    sku: product?.sku ?? `SKU-${productId}`,
    unit: product?.unitCode ?? "PCS",
    allowDecimal,
    categoryName: product?.categoryName,
    currentStock: product?.currentStock ?? 0,
    quantity,
    unitCost,
    ...discount,
    taxRate,
    taxableAmount,
    ...tax,
    lineTotal: roundPaise(taxableAmount + tax.taxAmount),
  };
}

/** Whole pieces, at least one; weights to the gram. A weight of nothing stays nothing, and can't be completed. */
function quantityFor(given: number, allowDecimal: boolean): number {
  if (!allowDecimal) return Math.max(1, Math.floor(given) || 0);
  return given > 0 ? Math.max(0.001, roundHalfUp(given, 3)) : 0;
}

function discountOn(amount: number, discountType: DiscountType = "FIXED", value = 0) {
  const given = Math.max(0, value);
  if (discountType !== "PERCENTAGE") {
    return { discountType, discountValue: given, discountAmount: roundPaise(Math.min(given, amount)) };
  }
  const percent = Math.min(100, given);
  return { discountType, discountValue: percent, discountAmount: roundPaise((amount * percent) / 100) };
}

function rateOf(product: Product | undefined): number {
  if (!product) return 18;
  return product.taxConfig.taxType === "TAXABLE" ? product.taxConfig.gstRate : 0;
}

function paidUnder(terms: PurchasePaymentTerms, given: number, grandTotal: number): number {
  if (terms === "CASH") return grandTotal;
  if (terms === "CREDIT") return 0;
  return roundPaise(Math.min(Math.max(0, given), grandTotal));
}

/** By their states; where one is written as "MP", or not at all, two GSTINs say it. Who has told nothing counts as a neighbour. */
function isFromOtherState(
  businessId: string,
  { state, gstin }: Pick<PurchaseSupplierSnapshot, "state" | "gstin">,
): boolean {
  const ours = stateOfBusiness(businessId).toLowerCase();
  const theirs = state?.trim().toLowerCase() ?? "";
  const registered = [getBusinessProfile(businessId)?.taxSettings?.gstin, gstin].map(stateOfGstin);
  if (registered.every(Boolean) && ![ours, theirs].every(isStateName)) return registered[0] !== registered[1];
  return !!theirs && theirs !== ours;
}

function stateOfBusiness(businessId: string): string {
  const profile = getBusinessProfile(businessId);
  const { gstin, registeredState } = profile?.taxSettings ?? {};
  // A shop that never said where it stands has the country in the place of its state.
  const known = [profile?.address?.state, registeredState].map((state) => state?.trim());
  return known.find((state) => state && state !== "India") || stateOfGstin(gstin) || "Delhi";
}
