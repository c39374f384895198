/** A kitchen ticket as it was sent, and what of it is still to be made. */
import { sumOf } from "../../shared/money.ts";
import type { KotLine, RestaurantKot } from "./types.ts";

/** A negative quantity was taken off the ticket. */
export type TicketChange = KotLine;

/** Net, by dish, portion and note. */
export function changesOn(kot: RestaurantKot): TicketChange[] {
  const takenBack = kot.items.map((item) => ({ ...item, qty: -item.qty }));
  // Cancelled with the last dish of its table, and perhaps on the stove by now.
  if (kot.offTableAt && !kot.isPaid) return takenBack;
  const net = new Map<string, TicketChange>();
  for (const { dishId, name, portion, isVeg, itemNote, qty } of kot.changes ?? []) {
    const key = dishKey({ dishId, portion, itemNote });
    const before = net.get(key)?.qty ?? 0;
    net.set(key, { dishId, name, portion, isVeg, ...(itemNote && { itemNote }), qty: before + qty });
  }
  // Two tills may have taken off the same plate.
  const most = (change: TicketChange) => sumOf(takenBack.filter(isLike(change)), ({ qty }) => qty);
  return [...net.values()]
    .map((change) => ({ ...change, qty: Math.max(change.qty, most(change)) }))
    .filter(({ qty }) => qty !== 0);
}

/** What the kitchen has to make of the ticket now, a line for each dish, portion and note. */
export function wantedOn(kot: RestaurantKot): KotLine[] {
  const wanted = new Map<string, KotLine>();
  for (const line of [...kot.items, ...changesOn(kot)]) {
    const there = wanted.get(dishKey(line));
    wanted.set(dishKey(line), there ? { ...there, qty: there.qty + line.qty } : line);
  }
  return [...wanted.values()].filter(({ qty }) => qty > 0);
}

export type Dish = Pick<KotLine, "dishId" | "portion"> & { itemNote?: string | undefined };

export const dishKey = ({ dishId, portion, itemNote = "" }: Dish): string => `${dishId} ${portion} ${itemNote}`;
const isLike = (dish: Dish) => (line: Dish) => dishKey(line) === dishKey(dish);
export const isSameDish = (a: Dish, b: Dish) => a.dishId === b.dishId && a.portion === b.portion;

/** Nothing of the ticket is wanted any more. */
export const isCancelled = ({ items }: RestaurantKot, changes: readonly TicketChange[] = []): boolean =>
  sumOf([...items, ...changes], ({ qty }) => qty) <= 0;
