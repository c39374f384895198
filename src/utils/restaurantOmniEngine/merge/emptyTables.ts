/**
 * Two tills take the last dishes off one table, or the money for them, and neither knows that nothing is left: the table
 * would stay busy with an order of no dishes, which nobody can settle.
 */
import { stampAfter } from "../../../shared/stamps.ts";
import type { RestaurantKot, RestaurantTableSlot } from "../types.ts";
import type { JoinedBooks } from "./lists.ts";
import { findById, withRecords } from "./records.ts";
import { freedSlot, linesOfParts } from "./runningOrder.ts";

export function freeEmptyTables(joined: JoinedBooks): void {
  const { state, changed } = joined;
  const isChanged = new Set(changed);
  for (const slot of state.tables.filter(({ id }) => isChanged.has(`tables/${id}`))) {
    const { orderParts = [], heldDraftItems = [] } = slot;
    if (orderParts.length === 0 || heldDraftItems.length > 0 || linesOfParts(orderParts).length > 0) continue;
    const at = stampAfter(slot.updatedAt ?? "", slot.updatedAt);
    const isPaid = orderParts.some(({ from }) => from);
    const tickets = orderParts.flatMap(({ id }) => findById(state.kots, id) ?? []);
    state.kots = withRecords(
      state.kots,
      tickets.map((kot) => offTable(kot, slot, at, isPaid)),
    );
    state.tables = withRecords(state.tables, [freedSlot(slot, at)]);
    const keys = [`tables/${slot.id}`, ...tickets.map(({ id }) => `kots/${id}`)];
    changed.push(...keys);
    joined.corrected.push(...keys);
  }
}

/** Guests at a table have eaten when they have paid; a parcel is still cooked, and what was cancelled shows as such. */
function offTable(kot: RestaurantKot, { orderType }: RestaurantTableSlot, at: string, isPaid: boolean): RestaurantKot {
  const isEaten = isPaid && orderType === "DINE_IN";
  return {
    ...kot,
    offTableAt: kot.offTableAt ?? at,
    ...(isPaid && { isPaid }),
    ...(isEaten && { status: "SERVED", servedAt: kot.servedAt ?? at }),
    updatedAt: stampAfter(at, kot.updatedAt),
  };
}
