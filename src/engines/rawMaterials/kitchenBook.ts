/** The document with each kitchen's raw materials and vendors. */
import { raiseEvent } from "../../shared/events.ts";
import { withoutHoles } from "../../shared/lists.ts";
import { defineBook } from "../../utils/documents/index.ts";
import type { KitchenInventoryState } from "./kitchenInventoryTypes.ts";

export const KITCHEN_INVENTORY_UPDATED_EVENT = "zr:kitchen-inventory-updated";

/**
 * Names the lists that complete carries over from a stored register. A new list must be added here
 * as well as in blank, or its stored rows are dropped on the way in.
 */
const lists = ["materials", "purchases", "suppliers", "supplierPurchases", "supplierPayments"] as const;

export const blank = (businessId: string): KitchenInventoryState => ({
  businessId,
  materials: [],
  purchases: [],
  suppliers: [],
  supplierPurchases: [],
  supplierPayments: [],
});

/**
 * Starts from a blank register, so a missing field gets its empty value. The businessId comes from
 * the argument and not from the stored data, which lets restoreKitchen put a saved register under
 * another business.
 */
function complete(found: Record<string, unknown>, businessId: string): KitchenInventoryState {
  const listsFound = lists.map((list) => [list, withoutHoles(found[list])]);
  return { ...blank(businessId), ...Object.fromEntries(listsFound) };
}

export const book = defineBook<KitchenInventoryState>({
  // The prefix must stay the same as in isKey, or the book no longer recognises its own keys.
  keyOf: (businessId) => `zr_kitchen_inventory_v1_${businessId || "default"}`,
  isKey: (key) => key.startsWith("zr_kitchen_inventory_v1_"),
  blank,
  complete,
  totals: { materials: ["availableQty"], suppliers: ["totalPurchased", "totalPaid", "remainingBalance"] },
  backup: "shop",
  reset: "never",
});

book.subscribe((businessId) => raiseEvent(KITCHEN_INVENTORY_UPDATED_EVENT, { businessId }));

/** Puts a saved register in the place of the business's own. */
export const restoreKitchen = (businessId: string, saved: KitchenInventoryState): void =>
  void book.replace(businessId, complete({ ...saved }, businessId));
