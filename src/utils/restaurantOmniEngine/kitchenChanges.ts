/** What has changed on a running order since its tickets went to the kitchen: plates taken off, plates added. */
import { newId } from "../../shared/ids.ts";
import { sumOf } from "../../shared/money.ts";
import { loadState, type RestaurantDraft } from "./books.ts";
import { isSameLine } from "./lines.ts";
import { isOnTable } from "./merge/runningOrder.ts";
import { takenFrom, ticketOfPart } from "./merge/takes.ts";
import { addPart, correctOrder, ticketsOf, unsentLines } from "./slots.ts";
import { changesOn, type Dish, isSameDish, type TicketChange, wantedOn } from "./ticketLines.ts";
import { newTicket } from "./tickets.ts";
import type {
  KotChange,
  KotLine,
  OrderPart,
  OrderTake,
  RestaurantKot,
  RestaurantTableSlot,
  TableOrderItem,
} from "./types.ts";

const known = new WeakMap<readonly RestaurantKot[], ReadonlyMap<string, readonly TicketChange[]>>();

/** By ticket; those that stand as they were sent are not in it. */
export function getTicketChanges(businessId: string): ReadonlyMap<string, readonly TicketChange[]> {
  const { kots } = loadState(businessId);
  const there = known.get(kots);
  if (there) return there;
  const changes = new Map<string, TicketChange[]>();
  for (const kot of kots) {
    if (kot.status === "SERVED" || !(kot.changes || kot.offTableAt)) continue;
    const found = changesOn(kot);
    if (found.length > 0) changes.set(kot.id, found);
  }
  known.set(kots, changes);
  return changes;
}

/** How cooked a dish was when it was taken off the order, by the tickets that had it. */
export interface TakenBack {
  kotNumber: number;
  status: RestaurantKot["status"];
}

/**
 * A line of the running order becomes another one, or goes. What the kitchen has heard of it is told to it on the ticket;
 * plates that are only on the bill are none of its business.
 */
export function changeRunningLine(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  was: TableOrderItem,
  is: TableOrderItem,
): { slot: RestaurantTableSlot; takenBack?: TakenBack | undefined } {
  const onlyBilled = unsentLines(slot).find((line) => isSameDish(line, was) && line.unitPrice === was.unitPrice);
  const unsent = Math.min(was.qty, onlyBilled?.qty ?? 0);
  const [heard, delta] = [was.qty - unsent, is.qty - was.qty];
  const unsentNow = heard === 0 ? is.qty : Math.max(0, unsent + Math.min(0, delta));
  const heardNow = is.qty - unsentNow;
  const isSameDishStill = isSameDish(was, is) && (was.itemNote ?? "") === (is.itemNote ?? "");

  if (isSameDishStill && was.unitPrice === is.unitPrice) {
    if (heardNow > heard) return { slot: cookMore(books, slot, { ...is, qty: heardNow - heard }) };
    const fewer = difference(was, unsent, is, unsentNow);
    const { slot: left, last: takenBack } = sendBack(books, slot, was, heard - heardNow);
    return { slot: correctOrder(books, left, fewer, { unsent: fewer }), takenBack };
  }
  const corrected = correctOrder(books, slot, difference(was, was.qty, is, is.qty), {
    unsent: difference(was, unsent, is, unsentNow),
  });
  const becoming = isSameDishStill ? 0 : Math.min(heard, heardNow);
  const { last: changed } = takeBack(books, slot, was, becoming, { becomes: is });
  const { last: takenBack = changed } = takeBack(books, slot, was, heard - heardNow);
  return { slot: corrected, takenBack };
}

/** The lines that lead from one quantity of a line to another one of what it has become. */
function difference(was: TableOrderItem, wasQty: number, is: TableOrderItem, isQty: number): TableOrderItem[] {
  const isCountOnly = isSameDish(was, is) && was.unitPrice === is.unitPrice && was.itemNote === is.itemNote;
  const lines = isCountOnly
    ? [{ ...was, qty: isQty - wasQty }]
    : [
        { ...was, qty: -wasQty },
        { ...is, qty: isQty },
      ];
  return lines.filter(({ qty }) => qty !== 0);
}

const isOpen = ({ status }: RestaurantKot): boolean => status !== "READY" && status !== "SERVED";

/** Those that can still be changed in the pan first, of these the newest. */
const ticketsToChange = (books: RestaurantDraft, slot: RestaurantTableSlot): RestaurantKot[] => {
  const onBill = (slot.orderParts ?? []).filter((part) => isOnTable(slot, part));
  const newestFirst = ticketsOf((id) => books.find("kots", id), onBill).reverse();
  return [...newestFirst.filter(isOpen), ...newestFirst.filter((kot) => !isOpen(kot))];
};

function note(
  books: RestaurantDraft,
  kot: RestaurantKot,
  line: KotLine,
  qty: number,
  about: Partial<Pick<KotChange, "part" | "was">> = {},
): void {
  const { dishId, name, portion, isVeg, itemNote } = line;
  const dish = { dishId, name, portion, isVeg, ...(itemNote && { itemNote }) };
  const change = { id: newId("kc"), at: books.now, ...dish, qty, ...about };
  books.put("kots", { ...kot, changes: [...(kot.changes ?? []), change] });
}

/** Plates leave the order where they came to it, so that another till which bills or changes it counts the same ones. */
function sendBack(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  line: TableOrderItem,
  plates: number,
): { slot: RestaurantTableSlot; last?: RestaurantKot | undefined } {
  const parts = slot.orderParts ?? [];
  const gone = parts.flatMap(({ from = [] }) => from);
  const tickets = ticketsToChange(books, slot).map(({ id }) => id);
  const placeOf = (part: OrderPart) => tickets.indexOf(ticketOfPart(part) ?? "");
  const inTurn = parts
    .toReversed()
    .filter((part) => !part.from && !part.unsent && isOnTable(slot, part))
    .sort((a, b) => (placeOf(a) < 0 ? 1 : placeOf(b) < 0 ? -1 : placeOf(a) - placeOf(b)));
  const from: OrderTake[] = [];
  let left = plates;
  let last: RestaurantKot | undefined;
  for (const part of inTurn) {
    const seen = sumOf(part.lines, (there) => (isSameLine(there, line) ? there.qty : 0));
    const qty = Math.min(left, seen - takenFrom(gone, part.id, line));
    if (qty <= 0) continue;
    const ticket = ticketOfPart(part);
    const { dishId, portion, unitPrice } = line;
    from.push({ part: part.id, lines: [{ dishId, portion, unitPrice, qty, seen }] });
    last = takeBack(books, slot, line, qty, ticket ? { ticket, part: part.id } : {}).last ?? last;
    left -= qty;
  }
  if (from.length === 0) return { slot, last };
  return { slot: addPart(books, slot, { id: newId("part"), lines: [], from, isTakenBack: true }), last };
}

/** Tells the tickets that brought them. Only what is not cooked yet can still become another portion or wish. */
function takeBack(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  dish: Dish,
  plates: number,
  { becomes, ticket, part }: { becomes?: KotLine; ticket?: string; part?: string } = {},
): { last?: RestaurantKot | undefined } {
  let left = plates;
  let last: RestaurantKot | undefined;
  for (const { id, status } of ticketsToChange(books, slot)) {
    if (becomes && (status === "READY" || status === "SERVED")) break;
    if (ticket && ticket !== id) continue;
    for (const line of wantedOn(books.find("kots", id)!).filter((item) => isSameDish(item, dish))) {
      const qty = Math.min(left, line.qty);
      if (qty <= 0) break;
      const kot = books.find("kots", id)!;
      const { portion, itemNote } = line;
      if (becomes) note(books, kot, becomes, qty, { was: { portion, ...(itemNote && { itemNote }) } });
      else note(books, kot, line, -qty, part ? { part } : {});
      left -= qty;
      last = kot;
    }
  }
  return { last };
}

/** After this time a plate more is an order of its own: the first ones may be on the table. */
const sameOrderMs = 5 * 60_000;

function cookMore(books: RestaurantDraft, slot: RestaurantTableSlot, line: TableOrderItem): RestaurantTableSlot {
  const [newest] = ticketsToChange(books, slot);
  if (newest && isOpen(newest) && Date.parse(books.now) - Date.parse(newest.createdAt) < sameOrderMs) {
    const part = newId("part");
    note(books, newest, line, line.qty, { part });
    return addPart(books, slot, { id: part, lines: [line], sentAs: newest.id, since: slot.freedAt });
  }
  const { id, kotNumber } = newTicket(books, slot, [line]);
  const printedParts = slot.printedParts && [...slot.printedParts, id];
  return addPart(books, { ...slot, ...(printedParts && { printedParts }) }, { id, kotNumber, lines: [line] });
}
