/**
 * Checks a cart against the menu and freezes its prices. The order of checks and roundings decides the paise, so an
 * order keeps what this worked out, whatever becomes of the menu.
 */
import { nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { roundPaise } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { type MenuAddon, type MenuItem, restaurantMenuEngine } from "../partnerMenu/index.ts";
import type { OrderPricingSnapshot, OrderTaxSnapshot, RestaurantCartLine, RestaurantOrderItem } from "./types.ts";

export const roundMoney2 = roundPaise;

export type CartValidationResult =
  | { isValid: false; error: string }
  | {
      isValid: true;
      error?: undefined;
      orderItems: RestaurantOrderItem[];
      subtotal: number;
      discountAmount: number;
      taxSnapshot: OrderTaxSnapshot;
      pricingSnapshot: OrderPricingSnapshot;
    };

/** GST on restaurant food, contained in the prices. */
const standardRate = 5;

/** Writes nothing: a screen may ask at every tap. */
export function validateAndSnapshotCart(
  businessId: string,
  restaurantId: string,
  items: readonly RestaurantCartLine[],
  discountType = "NONE",
  discountValue = 0,
  packagingCharge = 0,
  deliveryCharge = 0,
): CartValidationResult {
  try {
    const orderItems = frozenLines(businessId, restaurantId, items);
    const subtotal = orderItems.reduce((sum, { lineTotal }) => roundPaise(sum + lineTotal), 0);
    const discountAmount = discountOf(subtotal, discountType, discountValue);
    const discounted = roundPaise(Math.max(0, subtotal - discountAmount));
    const taxSnapshot = taxWithin(discounted);
    const packaging = roundPaise(Math.max(0, packagingCharge));
    const delivery = roundPaise(Math.max(0, deliveryCharge));
    const pricingSnapshot: OrderPricingSnapshot = {
      subtotal,
      discountType,
      discountValue,
      discountAmount,
      taxAmount: taxSnapshot.totalTaxAmount,
      packagingCharge: packaging || undefined,
      deliveryCharge: delivery || undefined,
      grandTotal: roundPaise(discounted + packaging + delivery),
    };
    return { isValid: true, orderItems, subtotal, discountAmount, taxSnapshot, pricingSnapshot };
  } catch (error) {
    if (error instanceof Refused) return { isValid: false, error: error.message };
    throw error;
  }
}

const refusal = (sentence: string) => new Refused("CART_REFUSED", sentence);

function frozenLines(
  businessId: string,
  restaurantId: string,
  lines: readonly RestaurantCartLine[],
): RestaurantOrderItem[] {
  if (!lines?.length) throw refusal("Cart cannot be empty. At least one item is required.");
  const all = { includeArchived: true };
  const menu: Menu = {
    dishes: new Map(
      restaurantMenuEngine.getRestaurantMenuItems(businessId, restaurantId, all).map((dish) => [dish.itemId, dish]),
    ),
    addons: new Map(
      restaurantMenuEngine.getRestaurantMenuAddons(businessId, restaurantId).map((addon) => [addon.addonId, addon]),
    ),
  };
  return lines.map((line, at) => frozenLine(line, at, menu));
}

/** Only the outlet's own: another one's dish is as unknown as one that never was. */
interface Menu {
  dishes: ReadonlyMap<string, MenuItem>;
  addons: ReadonlyMap<string, MenuAddon>;
}

function frozenLine(line: RestaurantCartLine, at: number, menu: Menu): RestaurantOrderItem {
  const { quantity } = line;
  if (!Number.isInteger(quantity) || quantity <= 0) {
    throw refusal(`Invalid quantity '${quantity}' for item at index ${at + 1}. Quantity must be a positive integer.`);
  }
  const dish = dishOnSale(line.itemId, menu);
  const variant = variantOnSale(line.variantId, dish);
  const unitPrice = variant?.price ?? dish.price;
  const customizations = chosenOptions(line, dish);
  const addons = chosenAddons(line, menu);
  const choicesPrice = customizations.reduce((sum, { price }) => roundPaise(sum + price), 0);
  const addonsPrice = addons.reduce((sum, { totalPrice }) => roundPaise(sum + totalPrice), 0);
  const lineDiscount = roundPaise(Math.max(0, line.lineDiscount ?? 0));
  const portionPrice = roundPaise(unitPrice + choicesPrice + addonsPrice);
  return {
    orderItemId: `rord_item_${nowMs()}_${at}_${randomBase36(4)}`,
    itemId: dish.itemId,
    itemName: dish.name,
    foodType: dish.foodType,
    variantId: line.variantId,
    variantName: variant?.name,
    quantity,
    unitPrice,
    customizations,
    addons,
    notes: line.notes?.trim() || undefined,
    lineDiscount,
    taxRatePercent: dish.taxRatePercent || standardRate,
    taxInclusive: dish.taxInclusive !== false,
    lineTotal: roundPaise(Math.max(0, portionPrice * quantity - lineDiscount)),
  };
}

function dishOnSale(itemId: string, { dishes }: Menu): MenuItem {
  const dish = dishes.get(itemId);
  if (!dish) throw refusal(`Menu item '${itemId}' not found in restaurant catalog.`);
  if (dish.isArchived) throw refusal(`Cannot order archived menu item '${dish.name}'.`);
  if (!dish.isActive) throw refusal(`Menu item '${dish.name}' is currently inactive.`);
  if (!dish.isAvailable || dish.availabilityStatus !== "AVAILABLE") {
    throw refusal(`Menu item '${dish.name}' is currently out of stock / unavailable.`);
  }
  return dish;
}

function variantOnSale(variantId: string | undefined, { name, variants = [] }: MenuItem) {
  if (!variantId) return undefined;
  const variant = variants.find((known) => known.variantId === variantId);
  if (!variant) throw refusal(`Variant '${variantId}' does not exist for item '${name}'.`);
  if (!variant.isActive || !variant.isAvailable) {
    throw refusal(`Variant '${variant.name}' for item '${name}' is unavailable.`);
  }
  return variant;
}

function chosenOptions({ customizations = [] }: RestaurantCartLine, dish: MenuItem) {
  const { customizationGroups: groups = [], name } = dish;
  const chosen = customizations.map(({ groupId, optionId }) => {
    const group = groups.find((known) => known.groupId === groupId);
    if (!group) throw refusal(`Customization group '${groupId}' not found on item '${name}'.`);
    if (!group.isActive) throw refusal(`Customization group '${group.name}' is inactive.`);
    const option = group.options.find((known) => known.optionId === optionId);
    if (!option) throw refusal(`Option '${optionId}' not found in group '${group.name}'.`);
    return {
      groupId,
      groupName: group.name,
      optionId,
      optionName: option.name,
      price: roundPaise(option.price || 0),
    };
  });
  // A line without any choice is taken as it is, also where the dish asks for one.
  if (chosen.length === 0) return chosen;
  for (const group of groups.filter(({ isActive }) => isActive)) {
    const { minSelection, maxSelection, isRequired } = group;
    const count = chosen.filter(({ groupId }) => groupId === group.groupId).length;
    if (isRequired && count < minSelection) {
      throw refusal(`Group '${group.name}' requires at least ${minSelection} selection(s). Found: ${count}.`);
    }
    if (maxSelection > 0 && count > maxSelection) {
      throw refusal(`Group '${group.name}' allows at most ${maxSelection} selection(s). Found: ${count}.`);
    }
  }
  return chosen;
}

const chosenAddons = ({ addons = [] }: RestaurantCartLine, menu: Menu) =>
  addons.map(({ addonId, quantity }) => {
    if (!(typeof quantity === "number" && quantity > 0)) {
      throw refusal(`Invalid addon quantity for '${addonId}'. Must be > 0.`);
    }
    const addon = menu.addons.get(addonId);
    if (!addon) throw refusal(`Addon '${addonId}' not found in restaurant catalog.`);
    if (!addon.isActive) throw refusal(`Addon '${addon.name}' is inactive.`);
    const price = roundPaise(addon.price);
    return { addonId, name: addon.name, price, quantity, totalPrice: roundPaise(price * quantity) };
  });

function discountOf(subtotal: number, type: string, value: number): number {
  if (type === "FIXED") {
    if (value < 0) throw refusal("Fixed discount cannot be negative.");
    if (value > subtotal) throw refusal(`Discount (₹${value}) cannot exceed order subtotal (₹${subtotal}).`);
    return roundPaise(value);
  }
  if (type === "PERCENTAGE") {
    if (value < 0 || value > 100) throw refusal("Percentage discount must be between 0% and 100%.");
    return roundPaise((subtotal * value) / 100);
  }
  return 0;
}

function taxWithin(amount: number): OrderTaxSnapshot {
  const totalTaxAmount = roundPaise((amount * standardRate) / (100 + standardRate));
  const cgstAmount = roundPaise(totalTaxAmount / 2);
  return {
    taxRatePercent: standardRate,
    taxInclusive: true,
    cgstAmount,
    sgstAmount: roundPaise(totalTaxAmount - cgstAmount),
    igstAmount: 0,
    totalTaxAmount,
  };
}
