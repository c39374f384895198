/** A kitchen ticket as it was sent, and what of it is still to be made. */
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import type { KotChange, KotLine, RestaurantKot } from "./types.ts";

/** A negative quantity was taken off the ticket. */
export type TicketChange = KotLine;

/** Plates that left the order, or came back to it because they were paid. */
export const isTakenBack = ({ part, qty, undoes }: KotChange): boolean => !!part && (qty < 0 || !!undoes);

/** Net, by dish, portion and note. */
export function changesOn(kot: RestaurantKot): TicketChange[] {
  // Cancelled with the last dish of its table, and perhaps on the stove by now; only what came to it later stays.
  const isCancelledWhole = !!kot.offTableAt && !kot.isPaid;
  const whole = isCancelledWhole ? kot.items.map((item) => ({ ...item, qty: -item.qty })) : [];
  const changes = listOf<KotChange>(kot.changes).filter(({ part = kot.id }) => !isCancelledWhole || part !== kot.id);
  const platesIn = (lines: readonly KotLine[], dish: Dish) => sumOf(lines.filter(isLike(dish)), ({ qty }) => qty);
  const ofParts = changes.filter(({ part }) => part);
  const added = ofParts.filter((change) => !isTakenBack(change));
  const perPart = summedUp(ofParts, (change) => `${isTakenBack(change) ? change.part : ""} ${dishKey(change)}`);
  const possible = perPart.map((change) => {
    const ofPart = added.filter(({ part }) => part === change.part);
    // Two tills may have taken off the same plate.
    return { ...change, qty: Math.max(change.qty, -platesIn(ofPart.length > 0 ? ofPart : kot.items, change)) };
  });
  const others = changes.filter(({ part }) => !part);
  const inTurn = changedInTurn([...kot.items, ...whole, ...possible], others);
  return summedUp([...whole, ...possible, ...inTurn], dishKey).flatMap(
    ({ dishId, name, portion, isVeg, itemNote, qty }) =>
      qty === 0 ? [] : [{ dishId, name, portion, isVeg, ...(itemNote && { itemNote }), qty }],
  );
}

/** A plate goes, or becomes another portion, only where it still is: the guest may have changed his order meanwhile. */
function changedInTurn(plates: readonly KotLine[], changes: readonly KotChange[]): TicketChange[] {
  const made: TicketChange[] = [];
  for (const change of changes) {
    if (!change.was && change.qty > 0) {
      made.push(change);
      continue;
    }
    const before = plateBefore(change);
    const there = sumOf([...plates, ...made].filter(isLike(before)), ({ qty }) => qty);
    const qty = Math.min(Math.max(0, there), Math.abs(change.qty));
    made.push({ ...before, qty: -qty });
    if (change.was) made.push({ ...change, qty });
  }
  return made;
}

/** What a changed plate was; one that was taken off stays what it is. */
export const plateBefore = ({ was, ...change }: KotChange): Omit<KotChange, "was"> =>
  was ? { ...change, itemNote: "", ...was } : change;

/** One line for each key. */
function summedUp<Line extends TicketChange>(lines: readonly Line[], keyOf: (line: Line) => string): Line[] {
  const sums = new Map<string, Line>();
  for (const line of lines) {
    const there = sums.get(keyOf(line));
    sums.set(keyOf(line), there ? { ...there, qty: there.qty + line.qty } : line);
  }
  return [...sums.values()];
}

/** What the kitchen has to make of the ticket now, a line for each dish, portion and note. */
export function wantedOn(kot: RestaurantKot): KotLine[] {
  return summedUp([...kot.items, ...changesOn(kot)], dishKey).filter(({ qty }) => qty > 0);
}

export type Dish = Pick<KotLine, "dishId" | "portion"> & { itemNote?: string | undefined };

export const dishKey = ({ dishId, portion, itemNote = "" }: Dish): string => `${dishId} ${portion} ${itemNote}`;
const isLike = (dish: Dish) => (line: Dish) => dishKey(line) === dishKey(dish);
export const isSameDish = (a: Dish, b: Dish) => a.dishId === b.dishId && a.portion === b.portion;

/** Nothing of the ticket is wanted any more. */
export const isCancelled = ({ items }: RestaurantKot, changes: readonly TicketChange[] = []): boolean =>
  sumOf([...items, ...changes], ({ qty }) => qty) <= 0;
