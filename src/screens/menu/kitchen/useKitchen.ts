/*
 * Reads one business's kitchen state through useStore, tied to the engine's update event for later
 * changes.
 */
import {
  KITCHEN_INVENTORY_UPDATED_EVENT,
  KitchenInventoryEngine,
} from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";

export const useKitchen = (businessId: string) =>
  useStore(() => KitchenInventoryEngine.getState(businessId), KITCHEN_INVENTORY_UPDATED_EVENT);
