/** Clearing test data, the same on the server and on the device that asked for it. */
import { listOf } from "../../../shared/lists.ts";
import { stampAfter } from "../../../shared/stamps.ts";
import type { RestaurantResetOptions } from "../payloads.ts";
import type { RestaurantOmniState, RestaurantTableSlot } from "../types.ts";
import { showKhata } from "./figures.ts";
import { countedFrom, own } from "./marks.ts";
import type { Rec } from "./records.ts";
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
  const gone: { list: string; record: Rec }[] = [];
  const markedAt = ({ id }: Rec) => own(state.deletedIds, id)?.at ?? "";
  const drop = (list: keyof RestaurantOmniState, isMeant = (_: Rec) => true) =>
    gone.push(...listOf<Rec>(state[list]).flatMap((record) => (isMeant(record) ? { list, record } : [])));
  const clear = (...lists: (keyof RestaurantOmniState)[]) => {
    for (const list of lists) {
      clearedLists[list] = now;
      // Made, or brought back, by a device whose clock was ahead: the time alone would not drop them.
      drop(list, (record) => countedFrom(record) > now || markedAt(record) > now);
    }
  };

  if (options.keepMenu === false) {
    drop("menu");
    Object.assign(next, { menu: [], customCategories: [], categoriesChangedAt: now });
    delete next.menuCategories;
  }
  if (options.clearBills !== false) {
    clear("bills", "lateChanges");
    Object.assign(next, { bills: [], nextBillNumber: 101 });
    if (state.lateChanges) next.lateChanges = [];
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
  if (gone.length > 0) {
    const marks = gone.map(({ list, record }): [string, DeletionMark] => [
      record.id,
      { at: stampAfter(now, markedAt(record)), deleted: true, list },
    ]);
    next.deletedIds = { ...state.deletedIds, ...Object.fromEntries(marks) };
  }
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
