/** What has changed on a running order since its tickets went to the kitchen: plates taken off, plates added. */
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { loadState } from "./books.ts";
import type { KotLine, RestaurantKot, RestaurantOmniState, RestaurantTableSlot } from "./types.ts";

/** A negative quantity was taken off the ticket. */
export type TicketChange = Pick<KotLine, "dishId" | "name" | "portion" | "isVeg" | "qty">;

const known = new WeakMap<RestaurantOmniState["tables"], Map<string, TicketChange[]>>();

/** By ticket; those that stand as they were sent are not in it. */
export function getTicketChanges(businessId: string): ReadonlyMap<string, readonly TicketChange[]> {
  const { tables, kots } = loadState(businessId);
  const there = known.get(tables);
  if (there) return there;
  const changes = new Map<string, TicketChange[]>();
  for (const slot of tables) noteChanges(changes, slot, kots);
  for (const kot of kots) {
    // Cancelled with the last dish of its table, and perhaps on the stove by now.
    const isCancelled = kot.offTableAt && !kot.isPaid && kot.status !== "SERVED";
    if (isCancelled)
      changes.set(
        kot.id,
        kot.items.map((item) => ({ ...item, qty: -item.qty })),
      );
  }
  known.set(tables, changes);
  return changes;
}

/** Nothing of the ticket is wanted any more. */
export const isCancelled = ({ items }: RestaurantKot, changes: readonly TicketChange[] = []): boolean =>
  sumOf([...items, ...changes], ({ qty }) => qty) <= 0;

function noteChanges(changes: Map<string, TicketChange[]>, slot: RestaurantTableSlot, kots: RestaurantKot[]): void {
  const parts = listOf<NonNullable<RestaurantTableSlot["orderParts"]>[number]>(slot.orderParts);
  const corrections = parts.filter((part) => part.kotNumber === undefined && !part.from);
  if (corrections.length === 0) return;
  const ids = new Set(parts.filter((part) => part.kotNumber !== undefined).map(({ id }) => id));
  const newestFirst = kots.filter((kot) => ids.has(kot.id)).reverse();
  const net = new Map<string, TicketChange>();
  for (const { dishId, name, portion, isVeg, qty } of corrections.flatMap(({ lines }) => lines)) {
    const key = `${dishId} ${portion}`;
    net.set(key, { dishId, name, portion, isVeg, qty: (net.get(key)?.qty ?? 0) + qty });
  }
  for (const change of net.values()) {
    const isSame = (item: KotLine) => item.dishId === change.dishId && item.portion === change.portion;
    const withDish = newestFirst.filter((kot) => kot.items.some(isSame));
    let { qty } = change;
    for (const kot of withDish.length > 0 ? withDish : newestFirst.slice(0, 1)) {
      if (qty === 0) break;
      const sent = kot.items.filter(isSame).reduce((sum, item) => sum + item.qty, 0);
      const part = qty > 0 ? qty : Math.max(qty, -sent);
      changes.set(kot.id, [...(changes.get(kot.id) ?? []), { ...change, qty: part }]);
      qty -= part;
    }
  }
}
