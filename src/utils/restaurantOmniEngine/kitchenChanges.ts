/** What has changed on a running order since its tickets went to the kitchen: plates taken off, plates added. */
import { newId } from "../../shared/ids.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { loadState, type RestaurantDraft } from "./books.ts";
import { isSameLine } from "./lines.ts";
import { lineNow, type Plates, platesIn, takenOf, takePlates } from "./merge/plates.ts";
import { isOnTable } from "./merge/runningOrder.ts";
import { ticketOfPart } from "./merge/takes.ts";
import { addPart, correctOrder, ticketsOf, unsentLines } from "./slots.ts";
import { changesOn, isSameDish, platesOfPart, type TicketChange, toKotLine } from "./ticketLines.ts";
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

/** By ticket; those that stand as they were sent are not in it. */
export const getTicketChanges = (businessId: string): ReadonlyMap<string, readonly TicketChange[]> =>
  changesByTicket(loadState(businessId).kots);

const changesByTicket = oncePerVersion((kots: readonly RestaurantKot[]) => {
  const changes = new Map<string, TicketChange[]>();
  for (const kot of kots) {
    if (kot.status === "SERVED" || !(kot.changes || kot.offTableAt)) continue;
    const found = changesOn(kot);
    if (found.length > 0) changes.set(kot.id, found);
  }
  return changes;
});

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
  const stays = isSameLine(was, is) && (was.itemNote ?? "") === (is.itemNote ?? "");
  const changed = stays ? { slot } : movePlates(books, slot, was, Math.min(was.qty, is.qty), is);
  if (is.qty < was.qty) {
    const less = movePlates(books, changed.slot, was, was.qty - is.qty);
    return { slot: less.slot, takenBack: less.takenBack ?? changed.takenBack };
  }
  if (is.qty === was.qty) return changed;
  const more = { ...is, qty: is.qty - was.qty };
  const onlyBilled = unsentLines(slot).find((line) => isSameLine(line, was))?.qty ?? 0;
  if (onlyBilled < was.qty) return { ...changed, slot: cookMore(books, changed.slot, more) };
  return { ...changed, slot: correctOrder(books, changed.slot, [more], { unsent: [more] }) };
}

/** Plates of a line leave the order, or become another line of it. */
function movePlates(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  line: TableOrderItem,
  count: number,
  is?: TableOrderItem,
): { slot: RestaurantTableSlot; takenBack?: TakenBack | undefined } {
  const takes = choosePlates(books, slot, line, count);
  if (takes.length === 0) return { slot };
  // A price is none of the kitchen's business.
  const isToldOf = !is || !isSameDish(line, is) || (line.itemNote ?? "") !== (is.itemNote ?? "");
  const told = isToldOf ? takes.flatMap((take) => tellKitchen(books, take, is) ?? []) : [];
  const from = takes.map(({ part, lines }) => ({ part, lines }));
  const part = is ? { lines: [{ ...is, qty: count }] } : { lines: [], isTakenBack: true };
  return { slot: addPart(books, slot, { id: newId("part"), ...part, from }), takenBack: told.at(-1) };
}

const isOpen = ({ status }: RestaurantKot): boolean => status !== "READY" && status !== "SERVED";

/** Those that can still be changed in the pan first, of these the newest. */
const ticketsToChange = (books: RestaurantDraft, slot: RestaurantTableSlot): RestaurantKot[] => {
  const onBill = (slot.orderParts ?? []).filter((part) => isOnTable(slot, part));
  const newestFirst = ticketsOf((id) => books.find("kots", id), onBill).reverse();
  return [...newestFirst.filter(isOpen), ...newestFirst.filter((kot) => !isOpen(kot))];
};

/** What the kitchen has not heard of goes first. */
function choosePlates(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  line: TableOrderItem,
  count: number,
): OrderTake[] {
  const tickets = ticketsToChange(books, slot).map(({ id }) => id);
  const turnOf = (part: OrderPart) => {
    const turn = tickets.indexOf(ticketOfPart(part) ?? "");
    return part.unsent ? -1 : turn < 0 ? tickets.length : turn;
  };
  const inTurn = platesIn(slot.orderParts ?? [])
    .filter(({ part }) => isOnTable(slot, part))
    .toReversed()
    .sort((a, b) => turnOf(a.part) - turnOf(b.part));
  let left = count;
  return inTurn.flatMap(({ part, plates }) => {
    const lines = plates.flatMap((each) => {
      const qty = isSameLine(each.is, line) ? Math.min(left, each.is.qty) : 0;
      left -= qty;
      return qty > 0 ? [takenOf(each, qty)] : [];
    });
    const ticket = ticketOfPart(part);
    return lines.length > 0 ? [{ part: part.id, ...(ticket && { ticket }), lines }] : [];
  });
}

/** Tells the ticket that brought the plates. Only what is not cooked yet can still become another portion or wish. */
function tellKitchen(books: RestaurantDraft, { part, ticket = "", lines }: OrderTake, is?: KotLine) {
  const kot = books.find("kots", ticket);
  if (!kot || (is && !isOpen(kot))) return undefined;
  const plates = platesOfPart(kot, part);
  const changes = lines.flatMap((taken) => {
    const isOrdered = (each: Plates<KotLine>) => isSameDish(each.ordered, taken);
    const isNow = (each: Plates<KotLine>) => isSameDish(each.is, lineNow(taken));
    // What was cooked before it became another portion stands on its ticket as it was ordered.
    const alike = plates.filter((each) => isOrdered(each) || isNow(each));
    const likeness = (each: Plates<KotLine>) => 2 * Number(isOrdered(each)) + Number(isNow(each));
    let left = taken.qty;
    return alike
      .sort((a, b) => likeness(b) - likeness(a))
      .flatMap((each): KotChange[] => {
        const line = each.is;
        const qty = takePlates([each], left, () => true);
        if (qty <= 0) return [];
        left -= qty;
        const { portion, itemNote } = line;
        const orderedAs = each.ordered.portion === portion ? {} : { ordered: each.ordered.portion };
        const about = { id: newId("kc"), at: books.now, part, ...orderedAs };
        if (!is) return [{ ...about, ...line, qty: -qty }];
        return [{ ...about, ...toKotLine(is), qty, was: { portion, ...(itemNote && { itemNote }) } }];
      });
  });
  if (changes.length > 0) books.put("kots", { ...kot, changes: [...(kot.changes ?? []), ...changes] });
  return kot;
}

/** After this time a plate more is an order of its own: the first ones may be on the table. */
const sameOrderMs = 5 * 60_000;

function cookMore(books: RestaurantDraft, slot: RestaurantTableSlot, line: TableOrderItem): RestaurantTableSlot {
  const [newest] = ticketsToChange(books, slot);
  if (newest && isOpen(newest) && Date.parse(books.now) - Date.parse(newest.createdAt) < sameOrderMs) {
    const part = newId("part");
    const change = { id: newId("kc"), at: books.now, ...toKotLine(line), part };
    books.put("kots", { ...newest, changes: [...(newest.changes ?? []), change] });
    return addPart(books, slot, { id: part, lines: [line], sentAs: newest.id, since: slot.freedAt });
  }
  const { id, kotNumber } = newTicket(books, slot, [line]);
  const printedParts = slot.printedParts && [...slot.printedParts, id];
  return addPart(books, { ...slot, ...(printedParts && { printedParts }) }, { id, kotNumber, lines: [line] });
}
