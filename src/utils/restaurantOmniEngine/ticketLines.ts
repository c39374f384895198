/** A kitchen ticket as it was sent, and what of it is still to be made. */
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { changePlates, type Plates, takePlates } from "./merge/plates.ts";
import type { KotChange, KotLine, RestaurantKot } from "./types.ts";

/** A negative quantity was taken off the ticket. */
export type TicketChange = KotLine;

/** Plates that left the order, or came back to it because they were paid. */
export const isTakenBack = ({ part, was, qty, undoes }: KotChange): boolean => !!part && !was && (qty < 0 || !!undoes);

/** Plates of a ticket, with the part of the order that brought them. */
export interface TicketPlates extends Plates<KotLine> {
  part: string;
}

function platesOn(kot: RestaurantKot): TicketPlates[] {
  // Cancelled with the last dish of its table, and perhaps on the stove by now; only what came to it later stays.
  const isCancelledWhole = !!kot.offTableAt && !kot.isPaid;
  const changes = listOf<KotChange>(kot.changes);
  const isAdded = ({ was, undoes, qty }: KotChange) => !was && !undoes && qty > 0;
  const plates: TicketPlates[] = [
    ...kot.items.map((line) => ({ part: kot.id, ordered: line, is: isCancelledWhole ? { ...line, qty: 0 } : line })),
    ...changes.filter(isAdded).map((change) => {
      const line = toKotLine(change);
      return { part: change.part ?? kot.id, ordered: line, is: line };
    }),
  ];
  for (const change of changes.filter(({ was }) => was)) {
    const isMeant = platesMeantBy(change, plates, kot);
    const before = dishKey({ ...change, itemNote: "", ...change.was });
    changePlates(plates, change.qty, (each) => isMeant(each) && dishKey(each.is) === before, toKotLine(change));
  }
  const gone = changes.filter((change) => !change.was && !isAdded(change));
  // Net, for two tills may have taken off the same plate, and what comes back makes up for both.
  for (const change of summedUp(gone, (each) => `${each.part} ${each.ordered} ${dishKey(each)}`)) {
    const isMeant = platesMeantBy(change, plates, kot);
    takePlates(plates, -change.qty, (each) => isMeant(each) && dishKey(each.is) === dishKey(change), isMeant);
  }
  return plates;
}

/** What plates were before anything became of them. */
export const asOrdered = ({ dishId, portion, was, ordered = was?.portion ?? portion }: KotChange): Dish => ({
  dishId,
  portion: ordered,
});

/** An older change names no part: it means any plates that look like it. */
function platesMeantBy(change: KotChange, plates: readonly TicketPlates[], kot: RestaurantKot) {
  if (!change.part) return ({ is }: TicketPlates) => isSameDish(is, asOrdered(change));
  const isOurs = isOfPart(change.part, plates, kot);
  return (each: TicketPlates): boolean => isOurs(each) && isSameDish(each.ordered, asOrdered(change));
}

/** What was billed first came to the ticket together with everything else on that bill. */
function isOfPart(part: string, plates: readonly TicketPlates[], { id }: RestaurantKot) {
  const known = plates.some((each) => each.part === part) ? part : id;
  return (each: TicketPlates): boolean => each.part === known;
}

export function platesOfPart(kot: RestaurantKot, part: string): TicketPlates[] {
  const plates = platesOn(kot);
  return plates.filter(isOfPart(part, plates, kot));
}

/** What has changed since it was sent, net, by dish, portion and note. */
export function changesOn(kot: RestaurantKot): TicketChange[] {
  const sent = kot.items.map((line) => ({ ...line, qty: -line.qty }));
  return summedUp([...platesOn(kot).map(({ is }) => is), ...sent], dishKey).filter(({ qty }) => qty !== 0);
}

export const toKotLine = ({ dishId, name, portion, qty, isVeg, itemNote }: KotLine): KotLine => ({
  dishId,
  name,
  portion,
  qty,
  isVeg,
  ...(itemNote && { itemNote }),
});

/** One line for each key. */
export function summedUp<Line extends TicketChange>(lines: readonly Line[], keyOf: (line: Line) => string): Line[] {
  const sums = new Map<string, Line>();
  for (const line of lines) {
    const there = sums.get(keyOf(line));
    sums.set(keyOf(line), there ? { ...there, qty: there.qty + line.qty } : line);
  }
  return [...sums.values()];
}

/** What the kitchen has to make of the ticket now, a line for each dish, portion and note. */
export const wantedOn = (kot: RestaurantKot): KotLine[] =>
  summedUp(
    platesOn(kot).map(({ is }) => is),
    dishKey,
  ).filter(({ qty }) => qty > 0);

export type Dish = Pick<KotLine, "dishId" | "portion"> & { itemNote?: string | undefined };

export const dishKey = ({ dishId, portion, itemNote = "" }: Dish): string => `${dishId} ${portion} ${itemNote}`;
export const isSameDish = (a: Dish, b: Dish) => a.dishId === b.dishId && a.portion === b.portion;

/** Nothing of the ticket is wanted any more. */
export const isCancelled = ({ items }: RestaurantKot, changes: readonly TicketChange[] = []): boolean =>
  sumOf([...items, ...changes], ({ qty }) => qty) <= 0;
