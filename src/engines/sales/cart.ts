/** The cart of the back office: priced line by line, taxed for the state of the buyer, held and taken up again. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced, without } from "../../shared/lists.ts";
import { roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { type Product, type ProductTaxConfig, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { heldCarts } from "./salesBooks.ts";
import type { LineTaxDetails, PosCart, PosCustomerSnapshot, SaleLine, SalePaymentMethod } from "./types.ts";

export const registeredStateOf = (businessId: string): string => {
  const profile = getBusinessProfile(businessId);
  return profile?.taxSettings?.registeredState || profile?.address?.state || "Delhi";
};

export const createWalkInCustomer = (businessId: string): PosCustomerSnapshot => ({
  customerId: `cus_walkin_${businessId}`,
  customerName: "Walk-in Customer",
  customerCode: "CUS-WALKIN",
  mobile: "N/A",
  state: registeredStateOf(businessId),
  creditLimit: 0,
  currentOutstanding: 0,
  availableCredit: 0,
  isWalkIn: true,
});

export interface PosProductFilter {
  query?: string;
  categoryId?: string;
  brandId?: string;
  inStockOnly?: boolean;
}

export function searchPosProducts(businessId: string, filters: PosProductFilter = {}): Product[] {
  const { categoryId, brandId, inStockOnly } = filters;
  const query = filters.query?.trim().toLowerCase();
  const isMeant = (wanted: string | undefined, value: string | undefined) =>
    !wanted || wanted === "ALL" || wanted === value;
  const stockOf = stockAtMainStore(businessId);
  return productCatalogEngine
    .getBusinessProducts(businessId)
    .filter((product) => product.status === "ACTIVE")
    .map((product) => ({ ...product, currentStock: stockOf(product.id) }))
    .filter(
      (product) =>
        isMeant(categoryId, product.categoryId) &&
        isMeant(brandId, product.brandId) &&
        (!inStockOnly || product.currentStock > 0) &&
        (!query ||
          [product.name, product.sku, product.barcode, product.categoryName].some((text) =>
            text?.toLowerCase().includes(query),
          )),
    );
}

function stockAtMainStore(businessId: string): (productId: string) => number {
  const { id } = inventoryEngine.getDefaultStockLocation(businessId);
  const here = inventoryEngine.getStockBalances(businessId).filter(({ locationId }) => locationId === id);
  const known = new Map(here.map(({ productId, currentStock }) => [productId, currentStock]));
  return (productId) => known.get(productId) ?? 0;
}

const sameState = (a?: string, b?: string): boolean =>
  !a?.trim() || !b?.trim() || a.trim().toLowerCase() === b.trim().toLowerCase();

/** The tax on one line. Of an odd paisa CGST gets the larger half. */
export function calculateLineTax(
  unitPrice: number,
  quantity: number,
  discountAmount: number,
  taxConfig: Partial<ProductTaxConfig> | undefined,
  customerState?: string,
  businessState?: string,
): LineTaxDetails {
  const net = Math.max(0, roundPaise(roundPaise(unitPrice * quantity) - discountAmount));
  const isIntraState = sameState(customerState, businessState);
  const isTaxed = (taxConfig?.taxType ?? "TAXABLE") === "TAXABLE";
  const gstRate = isTaxed ? Math.max(0, taxConfig?.gstRate ?? 0) : 0;
  const isInclusive = Boolean(taxConfig?.isInclusiveOfTax);
  const taxableAmount = isInclusive && gstRate > 0 ? roundPaise(net / (1 + gstRate / 100)) : net;
  const totalTaxAmount = isInclusive ? roundPaise(net - taxableAmount) : roundPaise((taxableAmount * gstRate) / 100);
  const cgstAmount = isIntraState ? roundPaise(totalTaxAmount / 2) : 0;
  const halfRate = isIntraState ? gstRate / 2 : 0;
  return {
    taxableAmount,
    gstRate,
    cgstRate: halfRate,
    cgstAmount,
    sgstRate: halfRate,
    sgstAmount: isIntraState ? roundPaise(totalTaxAmount - cgstAmount) : 0,
    igstRate: isIntraState ? 0 : gstRate,
    igstAmount: isIntraState ? 0 : totalTaxAmount,
    totalTaxAmount,
    isInclusive,
    isIntraState,
  };
}

/** Rupees off an amount; never more than the amount itself. */
function discountOn(amount: number, type: string | undefined, value: number | undefined): number {
  const given = Math.max(0, Number(value) || 0);
  return type === "PERCENTAGE"
    ? roundPaise((amount * Math.min(given, 100)) / 100)
    : Math.min(amount, roundPaise(given));
}

function repriced(line: SaleLine, customerState: string | undefined, businessState: string): SaleLine {
  const unitPrice = roundPaise(line.unitPrice);
  const itemSubtotal = roundPaise(unitPrice * line.quantity);
  const discountAmount = discountOn(itemSubtotal, line.discountType, line.discountValue);
  const taxDetails = calculateLineTax(
    unitPrice,
    line.quantity,
    discountAmount,
    line.taxConfig,
    customerState,
    businessState,
  );
  const itemNetTotal = taxDetails.isInclusive
    ? roundPaise(itemSubtotal - discountAmount)
    : roundPaise(taxDetails.taxableAmount + taxDetails.totalTaxAmount);
  return { ...line, unitPrice, itemSubtotal, discountAmount, taxDetails, itemNetTotal };
}

/** The cart with all its sums; a discount on the whole cart lowers what is taxed, and the lines keep their tax. */
export function recalculateCart(cart: PosCart, businessState = registeredStateOf(cart.businessId)): PosCart {
  const items = cart.items.map((line) => repriced(line, cart.customer.state || businessState, businessState));
  const subtotal = sumOf(items, ({ itemSubtotal }) => itemSubtotal);
  const itemDiscountsTotal = sumOf(items, ({ discountAmount }) => discountAmount);
  const afterLines = Math.max(0, roundPaise(subtotal - itemDiscountsTotal));
  const { cartDiscountType = "PERCENTAGE", cartDiscountValue = 0, enableRounding = true } = cart.summary;
  const cartDiscountAmount = discountOn(afterLines, cartDiscountType, cartDiscountValue);
  const taxable = roundPaise(sumOf(items, ({ taxDetails }) => taxDetails.taxableAmount) - cartDiscountAmount);
  const totalCgst = sumOf(items, ({ taxDetails }) => taxDetails.cgstAmount);
  const totalSgst = sumOf(items, ({ taxDetails }) => taxDetails.sgstAmount);
  const totalIgst = sumOf(items, ({ taxDetails }) => taxDetails.igstAmount);
  const totalTax = roundPaise(totalCgst + totalSgst + totalIgst);
  const grossTotal = roundPaise(taxable + totalTax);
  const netPayable = enableRounding ? roundRupee(grossTotal) : grossTotal;
  const amountPaidTotal = sumOf(cart.payments, ({ amount }) => amount);
  return {
    ...cart,
    items,
    summary: {
      subtotal,
      itemDiscountsTotal,
      cartDiscountType,
      cartDiscountValue,
      cartDiscountAmount,
      totalDiscount: roundPaise(itemDiscountsTotal + cartDiscountAmount),
      taxableSubtotal: Math.max(0, taxable),
      totalCgst,
      totalSgst,
      totalIgst,
      totalTax,
      grossTotal,
      enableRounding,
      roundingAdjustment: roundPaise(netPayable - grossTotal),
      netPayable,
    },
    amountPaidTotal,
    changeDue: Math.max(0, roundPaise(amountPaidTotal - netPayable)),
    updatedAt: nowIso(),
  };
}

export function createPosCart(businessId: string, userId = "usr_pos_operator_01", userName = "POS Operator"): PosCart {
  const now = nowIso();
  const prefix = getBusinessProfile(businessId)?.invoiceSettings?.prefix || "POS-";
  const draw = 1000 + (crypto.getRandomValues(new Uint32Array(1))[0]! % 9000);
  return recalculateCart({
    id: newId("cart", 4),
    businessId,
    saleNumber: `${prefix}${new Date(nowMs()).getFullYear()}-${draw}`,
    registerId: "pos_reg_main",
    registerName: "Main Counter POS",
    status: "DRAFT",
    customer: createWalkInCustomer(businessId),
    items: [],
    summary: { cartDiscountType: "PERCENTAGE", cartDiscountValue: 0, enableRounding: true } as PosCart["summary"],
    payments: [],
    amountPaidTotal: 0,
    changeDue: 0,
    createdAt: now,
    updatedAt: now,
    createdByUserId: userId,
    createdByUserName: userName,
  });
}

/** Whether this cart's customer may take so much on account. A limit of 0 sets none. */
export function validateStoreCredit(
  cart: PosCart,
  _method: SalePaymentMethod,
  amount: number,
): { isValid: true } | { isValid: false; errorMessage: string } {
  const { isWalkIn, creditLimit, availableCredit } = cart.customer;
  if (isWalkIn) {
    const errorMessage =
      "Store Credit / On Account sales are not permitted for Walk-in Customers. Please select a registered customer.";
    return { isValid: false, errorMessage };
  }
  if (creditLimit > 0 && amount > availableCredit) {
    const errorMessage = `Credit Limit Exceeded! Available credit is ₹${availableCredit.toFixed(2)}, but requested credit payment is ₹${amount.toFixed(2)}.`;
    return { isValid: false, errorMessage };
  }
  return { isValid: true };
}

export const listHeldCarts = (businessId: string): readonly PosCart[] => heldCarts.read(businessId);

export function holdCart(businessId: string, cart: PosCart, holdName?: string): readonly PosCart[] {
  const list = listHeldCarts(businessId);
  const now = nowIso();
  const name = holdName || cart.holdName || `Hold #${list.length + 1}`;
  const held: PosCart = { ...cart, status: "ON_HOLD", holdName: name, heldAt: now, updatedAt: now };
  const before = list.find(({ id }) => id === cart.id);
  return heldCarts.advance(businessId, before ? replaced(list, before, held) : prepend(held, list));
}

export function deleteHeldCart(businessId: string, cartId: string): readonly PosCart[] {
  const list = listHeldCarts(businessId);
  const held = list.find(({ id }) => id === cartId);
  return held ? heldCarts.advance(businessId, without(list, held)) : list;
}
