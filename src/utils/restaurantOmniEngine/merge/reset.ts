/** Clearing test data, the same on the server and on the device that asked for it. */
import type { RestaurantResetOptions } from "../payloads.ts";
import type { MenuDish, RestaurantOmniState, RestaurantTableSlot } from "../types.ts";
import { showKhata } from "./figures.ts";
import { listOf } from "./records.ts";
import { freedSlot, withRunningOrder } from "./runningOrder.ts";
import type { DeletionMark } from "./types.ts";

/**
 * The books without what was cleared. Each cleared list notes when: older records are dropped from then on, from
 * whichever device they come.
 */
export function resetBooks(
  state: RestaurantOmniState,
  options: RestaurantResetOptions,
  now: string,
): RestaurantOmniState {
  const next: RestaurantOmniState = { ...state };
  const clearedLists: Record<string, string> = { ...state.clearedLists };
  const clear = (...lists: (keyof RestaurantOmniState)[]) => {
    for (const list of lists) clearedLists[list] = now;
  };

  if (options.keepMenu === false) {
    const gone = listOf<MenuDish>(state.menu).map((dish): [string, DeletionMark] => [
      dish.id,
      { at: now, deleted: true },
    ]);
    Object.assign(next, { menu: [], customCategories: [], categoriesChangedAt: now });
    delete next.menuCategories;
    next.deletedIds = { ...state.deletedIds, ...Object.fromEntries(gone) };
  }
  if (options.clearBills !== false) {
    clear("bills");
    Object.assign(next, { bills: [], nextBillNumber: 101 });
  }
  if (options.clearKots !== false) {
    clear("kots");
    Object.assign(next, { kots: [], nextKotNumber: 1 });
  }
  if (options.clearUdhaar !== false) {
    clear("khataCustomers", "khataEntries");
    Object.assign(next, { khataCustomers: [], khataEntries: [] });
  }
  if (options.clearExpenses !== false) {
    clear("kitchenExpenses");
    next.kitchenExpenses = [];
  }
  if (options.clearSuppliers) {
    clear("rawMaterialState");
    delete next.rawMaterialState;
  }
  next.tables = listOf<RestaurantTableSlot>(state.tables).map((slot) =>
    options.resetTables !== false
      ? clearedSlot(slot, now)
      : options.clearKots !== false
        ? withoutTickets(slot, now)
        : slot,
  );
  next.clearedLists = clearedLists;
  showKhata(next, new Set(listOf<{ id: string }>(next.khataCustomers).map((account) => account.id)));
  return next;
}

/** Free, with the order that somebody holds on it left alone. */
function clearedSlot(slot: RestaurantTableSlot, now: string): RestaurantTableSlot {
  const { heldDraftItems, isOnHold, heldUpdatedAt, heldChangedAt } = slot;
  return { ...freedSlot(slot, now), heldDraftItems, isOnHold, heldUpdatedAt, heldChangedAt };
}

/** The running order goes on without the tickets that brought it. */
function withoutTickets(slot: RestaurantTableSlot, now: string): RestaurantTableSlot {
  if (!slot.orderParts?.some((part) => part.kotNumber !== undefined)) return slot;
  const parts = slot.orderParts.map(({ kotNumber: _, ...part }) => ({ ...part, since: slot.freedAt, updatedAt: now }));
  return { ...withRunningOrder(slot, parts), activeKotNumbers: [] };
}
