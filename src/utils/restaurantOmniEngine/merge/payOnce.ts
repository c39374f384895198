/**
 * Each plate is paid once and none is forgotten, whoever else is at the table. The server hears the bills one after the
 * other: what an earlier one has taken is off a later one, which is void when nothing is left of it; and what came to
 * the table while somebody settled it stays on it.
 */

import { listOf } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";
import { stampAfter } from "../../../shared/stamps.ts";
import { moneyAfterEdit } from "../billTotals.ts";
import { isSameLine } from "../lines.ts";
import type {
  KotLine,
  OrderPart,
  OrderTake,
  RestaurantBill,
  RestaurantKot,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
  TakenLine,
} from "../types.ts";
import { withStock } from "./dishes.ts";
import { isOrderedLater, type JoinedBooks, noteFollowing } from "./lists.ts";
import { countedFrom } from "./marks.ts";
import { lineNow } from "./plates.ts";
import { findById, withRecords } from "./records.ts";
import { withRunningOrder } from "./runningOrder.ts";
import { orderedOn, takenBackFrom } from "./takenBack.ts";
import { isStanding, partsOfBill, settledBy, takenFrom, takesLess, takesOf } from "./takes.ts";

/** Bills that took something from an order and that these books have not seen; what was decided about one holds. */
export const newTableBills = (stored: RestaurantOmniState, arrived: unknown): string[] =>
  listOf<RestaurantBill>(arrived)
    .filter((bill) => partsOfBill(bill).length > 0 && !bill.sharesOrderWith && !findById(stored.bills, bill.id))
    .map(({ id }) => id);

export function payOnce(joined: JoinedBooks, stored: RestaurantOmniState, newIds: readonly string[]): void {
  const { state } = joined;
  const sharing = billsByPart(state.bills);
  const arrival = new Map(newIds.map((id, place) => [id, place]));
  for (const [place, id] of newIds.entries()) {
    const bill = findById(state.bills, id);
    if (!bill || !isStanding(bill)) continue;
    const ids = new Set(partsOfBill(bill).flatMap((part) => sharing.get(part) ?? []));
    const others = [...ids]
      .flatMap((other) => findById(state.bills, other) ?? [])
      .filter((other) => other.id !== id && other.sharesOrderWith !== id && isStanding(other))
      .sort(newestFirst);
    const isBefore = (other: RestaurantBill) => (arrival.get(other.id) ?? -1) < place;
    // One that still waits for the owner's approval gives way to one that counts.
    const givesWay = (other: RestaurantBill) => isWaiting(other) && !isWaiting(bill);
    const first = others.filter((other) => isBefore(other) && !givesWay(other));
    decide(joined, bill, first);
    const standing = findById(state.bills, id);
    if (!standing || !isStanding(standing)) continue;
    for (const other of others.filter(givesWay)) decide(joined, other, [standing]);
  }
  for (const id of newIds) {
    const bill = findById(state.bills, id);
    if (bill?.closedParts && takesOf(bill).length > 0) keepUnbilled(joined, stored, bill.closedParts, bill);
  }
}

/**
 * A till took the money for some plates of a ticket and took the others off, and had not heard that the guest had changed
 * his order: no bill has closed it, and what he wants now is still to be paid.
 */
export function keepChangedOrders(joined: JoinedBooks, stored: RestaurantOmniState, arrived: unknown): void {
  for (const ticket of listOf<RestaurantKot>(arrived)) {
    const { id } = ticket;
    const before = findById(stored.kots, id);
    const now = findById(joined.state.kots, id);
    if (!before || before.offTableAt || !now?.offTableAt || !now.isPaid || !isOrderedLater(before, ticket)) continue;
    const isBilled = joined.state.bills.some((bill) => bill.closedParts?.includes(id));
    if (!isBilled) keepUnbilled(joined, stored, [id]);
  }
}

const isWaiting = (bill: RestaurantBill): boolean => bill.approvalStatus === "PENDING_APPROVAL";

/** The list may hold these bills alone, in any order: their times say which came last. */
const newestFirst = (a: RestaurantBill, b: RestaurantBill): number =>
  `${countedFrom(a)} ${a.id}` > `${countedFrom(b)} ${b.id}` ? -1 : 1;

/** The bills of each part of an order. */
function billsByPart(bills: readonly RestaurantBill[]): Map<string, string[]> {
  const ids = new Map<string, string[]>();
  for (const bill of bills) {
    for (const part of partsOfBill(bill)) {
      const there = ids.get(part);
      if (there) there.push(bill.id);
      else ids.set(part, [bill.id]);
    }
  }
  return ids;
}

/** Takes off a bill what earlier ones have taken. */
function decide(joined: JoinedBooks, bill: RestaurantBill, earlier: readonly RestaurantBill[]): void {
  // Guests may have paid their shares before, or on a till whose clock is wrong.
  const sameOrder = earlier.find((other) => isSameSet(listOf(bill.closedParts), listOf(other.closedParts)));
  const paid = paidTwice(joined, bill, earlier);
  const hasPaid = (other: RestaurantBill) =>
    paid.some(({ part, lines }) => lines.some((line) => takenFrom(takesOf(other), part, line) > 0));
  const first = sameOrder ?? earlier.find(hasPaid) ?? earlier[0];
  if (!first) {
    const gone = changedAway(joined, bill);
    if (gone.length > 0) shorten(joined, bill, gone);
    return;
  }
  if (sameOrder) shorten(joined, bill, paid, first, []);
  else if (paid.length > 0) shorten(joined, bill, paid, first);
  else if (takesOf(bill).length === 0) {
    // From an older till, which doesn't say what it took: people look at them.
    put(joined, { ...bill, sharesOrderWith: first.id, updatedAt: stampAfter(bill.createdAt, bill.updatedAt) });
  }
}

const isSameSet = (a: readonly string[], b: readonly string[]): boolean =>
  a.length > 0 && a.length === b.length && a.every((id) => b.includes(id));

/** The plates that the order never had as often as they were paid for. */
const paidTwice = ({ state }: JoinedBooks, bill: RestaurantBill, earlier: readonly RestaurantBill[]): OrderTake[] =>
  plates(bill, (take, line) => {
    // A ticket may have changed since the till looked at it.
    const ordered = findById(state.kots, take.part) ? orderedOn(state, take.part, line) : line.seen;
    const charged = takenFrom(earlier.flatMap(takesOf), take.part, line) + takenBackFrom(state, take, line);
    return Math.min(line.qty, Math.max(settledBy(earlier, take.part, line), charged) + line.qty - ordered);
  });

/** Somebody took plates off the order while the cashier settled it: the guest gets and pays what he wanted last. */
const changedAway = ({ state }: JoinedBooks, bill: RestaurantBill): OrderTake[] =>
  plates(bill, (take, line) => {
    const takenBack = takenBackFrom(state, take, line);
    const isChanged = takenBack > 0 || !!findById(state.kots, take.part)?.itemsChangedAt;
    const ordered = findById(state.kots, take.part) ? orderedOn(state, take.part, line) : line.seen;
    return isChanged ? Math.min(line.qty, line.qty + takenBack - ordered) : 0;
  });

/** Some of the plates that a bill took, with the part of the order from which it took them. */
const plates = (bill: RestaurantBill, countOf: (take: OrderTake, line: TakenLine) => number): OrderTake[] =>
  takesOf(bill).flatMap((take) => {
    const gone: TakenLine[] = [];
    for (const line of take.lines) {
      // Some of them may have become another portion before they were billed.
      const alike = take.lines.filter((each) => isSameLine(each, line));
      const all = countOf(take, { ...line, qty: sumOf(alike, ({ qty }) => qty) });
      const left = all - sumOf(gone, (each) => (isSameLine(each, line) ? each.qty : 0));
      if (left > 0 && line.qty > 0) gone.push({ ...line, qty: Math.min(left, line.qty) });
    }
    return gone.length > 0 ? [{ ...take, lines: gone }] : [];
  });

function withoutLines(
  items: readonly TableOrderItem[] | undefined,
  gone: readonly (TakenLine | TableOrderItem)[],
): TableOrderItem[] {
  const left = listOf<TableOrderItem>(items).map((line) => ({ ...line }));
  for (const line of gone) {
    const there = left.find((item) => isSameLine(item, line));
    if (there) there.qty -= line.qty;
  }
  return left.filter(({ qty }) => qty > 0);
}

function shorten(
  joined: JoinedBooks,
  bill: RestaurantBill,
  gone: readonly OrderTake[],
  first?: RestaurantBill,
  items = withoutLines(
    bill.items,
    gone.flatMap(({ lines }) => lines.map(lineNow)),
  ),
): void {
  const updatedAt = stampAfter(bill.createdAt, bill.updatedAt);
  const sharesOrderWith = first?.id ?? bill.id;
  if (items.length === 0) {
    const { approvedBy: _, ...rest } = bill;
    const rejectedReason = first
      ? `Same order as ${first.billNumber}, billed by ${first.actorLabel}`
      : "The guest took everything off the order";
    const isVoid = { approvalStatus: "REJECTED", rejectedReason, udhaarApplied: false } as const;
    put(joined, { ...rest, ...isVoid, sharesOrderWith, updatedAt });
  } else {
    const takenOff = withoutLines(bill.items, items);
    const money = moneyAfterEdit(bill, { items });
    const takes = takesLess(takesOf(bill), gone);
    put(joined, { ...bill, ...money, takes, sharesOrderWith, takenOff, updatedAt });
  }
  bringPlatesBack(joined, bill, withoutLines(bill.items, items));
}

function put(joined: JoinedBooks, bill: RestaurantBill): void {
  const { state } = joined;
  state.bills = withRecords(state.bills, [bill]);
  noteFollowing(joined, `bills/${bill.id}`);
}

/** They were cooked once, and both tills took them off the stock. */
function bringPlatesBack(joined: JoinedBooks, bill: RestaurantBill, lines: readonly TableOrderItem[]): void {
  for (const dishId of new Set(lines.map((line) => line.dishId))) {
    const dish = findById(joined.state.menu, dishId);
    // A later count has seen what is really there.
    if (!dish?.stock || dish.stock.countedAt > bill.createdAt) continue;
    const plates = sumOf(lines, (line) => (line.dishId === dishId ? line.qty : 0));
    const next = withStock(dish, { ...dish.stock, sold: { ...dish.stock.sold, [bill.id]: -plates } });
    joined.state.menu = withRecords(joined.state.menu, [next]);
    noteFollowing(joined, `menu/${dishId}`);
  }
}

/** What a guest added to his ticket after the cashier had looked at it: it stays on the table. */
function keepUnbilled(
  joined: JoinedBooks,
  stored: RestaurantOmniState,
  closedParts: readonly string[],
  bill?: RestaurantBill,
): void {
  const { state } = joined;
  const closed = new Set(closedParts);
  const before = listOf<RestaurantTableSlot>(stored.tables).find((slot) =>
    slot.orderParts?.some(({ id }) => closed.has(id)),
  );
  const slot = before && findById(state.tables, before.id);
  if (!slot) return;
  const bills = state.bills.filter((other) => other.id === bill?.id || isStanding(other));
  const parts = listOf<OrderPart>(before.orderParts).flatMap((part): OrderPart[] => {
    const isOver = closed.has(part.id) && !!findById(state.kots, part.id)?.offTableAt;
    if (part.kotNumber === undefined || !isOver) return [];
    const lines = part.lines.flatMap((line) => {
      const charged = takenFrom(bills.flatMap(takesOf), part.id, line);
      const takenBack = takenBackFrom(state, { part: part.id }, line);
      const qty = line.qty - Math.max(settledBy(bills, part.id, line), charged + takenBack);
      return qty > 0 ? [{ ...line, qty }] : [];
    });
    const rest = { id: `${part.id}_rest`, at: stampAfter(part.at, slot.freedAt) };
    return lines.length > 0 ? [ticketOfRest(joined, part, lines, rest)] : [];
  });
  const news = parts.filter(({ id }) => !slot.orderParts?.some((part) => part.id === id));
  if (news.length === 0) return;
  const at = stampAfter(slot.updatedAt ?? "", slot.updatedAt);
  const occupied: RestaurantTableSlot = { ...slot, status: "OCCUPIED", startedAt: slot.startedAt ?? at, updatedAt: at };
  state.tables = withRecords(state.tables, [
    withRunningOrder(occupied, [...listOf<OrderPart>(slot.orderParts), ...news]),
  ]);
  noteFollowing(joined, `tables/${slot.id}`);
}

/** The unbilled plates of a ticket become one of their own, which the kitchen sees; the old one keeps what was paid. */
function ticketOfRest(
  joined: JoinedBooks,
  part: OrderPart,
  lines: TableOrderItem[],
  rest: { id: string; at: string },
): OrderPart {
  const { state } = joined;
  const kotNumber = state.nextKotNumber++;
  joined.changed.push("nextKotNumber/");
  const old = findById(state.kots, part.id);
  if (old) {
    const isLeft = (item: KotLine) =>
      lines.find((line) => line.dishId === item.dishId && line.portion === item.portion);
    const items = old.items.flatMap((item) => {
      const qty = item.qty - (isLeft(item)?.qty ?? 0);
      return qty > 0 ? [{ ...item, qty }] : [];
    });
    const changedAt = stampAfter(rest.at, old.updatedAt, old.itemsChangedAt);
    const { offTableAt: _, isPaid: __, servedAt: ___, readyAt: ____, changes: _____, ...kept } = old;
    const { orderKey: ______, changeKey: _______, ...open } = kept;
    const next: RestaurantKot = {
      ...open,
      ...rest,
      kotNumber,
      status: "NEW",
      createdAt: rest.at,
      updatedAt: changedAt,
      itemsChangedAt: changedAt,
      items: lines.map(({ unitPrice: _, unitMakingCost: __, ...line }) => line),
    };
    const kots = [{ ...old, items, itemsChangedAt: changedAt, updatedAt: changedAt }, next];
    state.kots = withRecords(state.kots, kots);
    noteFollowing(joined, `kots/${old.id}`, `kots/${next.id}`);
  }
  return { ...rest, kotNumber, lines };
}
