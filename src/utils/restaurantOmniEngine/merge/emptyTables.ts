/**
 * Two tills take the last dishes off one table, or the money for them, and neither knows that nothing is left: the table
 * would stay busy with an order of no dishes, which nobody can settle.
 */
import { stampAfter } from "../../../shared/stamps.ts";
import type { RestaurantKot } from "../types.ts";
import { type JoinedBooks, noteFollowing } from "./lists.ts";
import { isShare } from "./plates.ts";
import { findById, withRecords } from "./records.ts";
import { freedSlot, linesOfParts } from "./runningOrder.ts";

export function freeEmptyTables(joined: JoinedBooks): void {
  const { state } = joined;
  const isChanged = new Set(joined.changed);
  for (const slot of state.tables.filter(({ id }) => isChanged.has(`tables/${id}`))) {
    const { orderParts = [], heldDraftItems } = slot;
    if (orderParts.length === 0 || heldDraftItems?.length || linesOfParts(orderParts).length > 0) continue;
    const at = stampAfter(slot.updatedAt ?? "", slot.updatedAt);
    const isPaid = orderParts.some(isShare);
    const tickets = orderParts.flatMap(({ id }) => findById(state.kots, id) ?? []);
    state.kots = withRecords(
      state.kots,
      tickets.map((kot) => offTable(kot, at, isPaid)),
    );
    state.tables = withRecords(state.tables, [freedSlot(slot, at)]);
    noteFollowing(joined, `tables/${slot.id}`, ...tickets.map(({ id }) => `kots/${id}`));
  }
}

/** What is paid is still cooked and carried out; what was cancelled shows as such. */
const offTable = (kot: RestaurantKot, at: string, isPaid: boolean): RestaurantKot => ({
  ...kot,
  offTableAt: kot.offTableAt ?? at,
  ...(isPaid && { isPaid }),
  updatedAt: stampAfter(at, kot.updatedAt),
});
