/** The document's lists: how two forms of a record become one, and where a new one stands. */

import { listOf } from "../../../shared/lists.ts";
import { later } from "../../../shared/stamps.ts";
import { moneyAfterEdit } from "../billTotals.ts";
import { dishKey, summedUp } from "../ticketLines.ts";
import type {
  EventOrder,
  EventPayment,
  KotChange,
  MenuDish,
  RestaurantBill,
  RestaurantKot,
  RestaurantOmniState,
  RestaurantTableSlot,
} from "../types.ts";
import { inMenuOrder, joinDishes } from "./dishes.ts";
import { type ListRules, listRules, type RecordList, recordLists, rulesOf } from "./listRules.ts";
import { countedFrom, isGone, isGoneNow, madeAt, type NewMarks, own } from "./marks.ts";
import {
  findById,
  isSame,
  type JoinRecord,
  laterRecord,
  type Placement,
  prepareLookups,
  type Rec,
  withoutRecords,
  withRecords,
} from "./records.ts";
import { joinSlots } from "./runningOrder.ts";

export interface JoinedBooks {
  state: RestaurantOmniState;
  /** "<list>/<id>" of every record that is not as it was. */
  changed: string[];
  /** Those that are not as they arrived: whoever sent them needs the joined form. */
  corrected: string[];
  /** Accounts that a khata entry has left for another one. */
  leftAccounts: string[];
}

/** For what follows from the joining, and nobody has sent so. */
export function noteFollowing({ changed, corrected }: JoinedBooks, ...keys: string[]): void {
  changed.push(...keys);
  corrected.push(...keys);
}

export function joinList(
  joined: JoinedBooks,
  list: RecordList,
  arrived: unknown,
  marks: NewMarks | undefined,
  { unsent, keepsOrder = !unsent }: { unsent?: Record<string, string>; keepsOrder?: boolean },
): void {
  const { state } = joined;
  if (arrived === state[list] && !marks) return;
  const records = listOf<Rec>(arrived).filter((record) => typeof record?.id === "string" && record.id);
  if (records.length === 0 && !marks) return;

  let stored = listOf<Rec>(state[list]);
  if (marks) stored = withoutRecords(stored, (record) => isGoneNow(marks, state, list, record));
  if (records.length > 20) prepareLookups(stored);

  const join = joinerOf(state, list);
  const { needs = [] }: ListRules = listRules[list];
  const news: Rec[] = [];
  for (const record of records) {
    const key = `${list}/${record.id}`;
    if (isGone(state, list, record)) {
      joined.corrected.push(key);
      continue;
    }
    const there = findById(stored, record.id);
    if (!there && needs.some((field) => !record[field])) {
      joined.corrected.push(key);
      continue;
    }
    const next = there ? heldOf(there, record, join, unsent && { isUnsent: own(unsent, key) !== undefined }) : record;
    if (!isSame(next, { ...leftOut(next, record), ...record })) joined.corrected.push(key);
    if (there && isSame(next, there)) continue;
    if (list === "khataEntries" && there && there.accountId !== next.accountId)
      joined.leftAccounts.push(there.accountId);
    news.push(next);
    joined.changed.push(key);
    if (list === "menu" && (next.imageUrl ?? null) !== (there?.imageUrl ?? null)) {
      joined.changed.push(`photos/${record.id}`);
    }
  }
  const placed = withRecords(stored, news, keepsOrder ? undefined : placementIn(list));
  const next = inListOrder(list, placed, !keepsOrder);
  if (next !== state[list] && (next.length > 0 || state[list])) Object.assign(state, { [list]: next });
}

/** A device takes the server's record, unless its own is newer and still to be sent. */
export function heldOf(there: Rec, arrived: Rec, join: JoinRecord<Rec>, device?: { isUnsent: boolean }): Rec {
  // Billed or cancelled here, and the guest has changed it meanwhile: the server, which knows all bills, has to hear
  // what this device had seen of it.
  if (device?.isUnsent && there.offTableAt && !arrived.offTableAt && isOrderedLater(arrived, there)) return there;
  if (!device || (device.isUnsent && arrived.updatedAt)) return join(there, arrived);
  // A copy that does not know when it changed gives way to what this device still has to send.
  if (device.isUnsent) return join(arrived, there);
  return { ...leftOut(there, arrived), ...arrived };
}

/** As it is stored and sent. */
export function withoutApart(list: string, record: Rec): Rec {
  const { apart } = rulesOf(list) ?? {};
  if (!apart) return record;
  const rest = { ...record };
  for (const field of apart) delete rest[field];
  return rest;
}

const fieldsApart = recordLists.flatMap((list) => rulesOf(list)?.apart ?? []);

/** What did not come with a record because both sides know it. */
const leftOut = (there: Rec, arrived: Rec): Partial<Rec> => {
  const kept: Partial<Rec> = {};
  for (const field of fieldsApart) {
    if (arrived[field] === undefined && there[field] !== undefined) kept[field] = there[field];
  }
  return kept;
};

function joinerOf(state: RestaurantOmniState, list: RecordList): JoinRecord<Rec> {
  const joiners: Partial<Record<RecordList, unknown>> = {
    kots: joinTickets,
    bills: joinBills,
    menu: joinDishes,
    eventOrders: joinBookings,
    khataCustomers: (stored: Rec, arrived: Rec) => ({ ...leftOut(stored, {} as Rec), ...ownFields(stored, arrived) }),
    tables: (a: RestaurantTableSlot, b: RestaurantTableSlot) => joinSlots(a, b, isClosedIn(state)),
  };
  const join = (joiners[list] ?? laterRecord) as JoinRecord<Rec>;
  return (stored, arrived) => withLaterCount(join(stored, arrived), stored, arrived);
}

/**
 * Whoever changed a record before he heard that its cash is still in the drawer does not take it out, and nobody does by
 * letting it count from earlier than it did.
 */
function withLaterCount(joined: Rec, stored: Rec, arrived: Rec): Rec {
  const countsFrom = arrived.countsFrom >= countedFrom(stored) ? arrived.countsFrom : stored.countsFrom;
  return joined.countsFrom === countsFrom ? joined : { ...joined, countsFrom };
}

/**
 * An account's figures come from its entries, whoever sends which. Nobody who has not heard that it was opened anew dates
 * it back, or a deletion and a data reset before that would take it away.
 */
function ownFields(stored: Rec, arrived: Rec): Rec {
  const createdAt = later(stored.createdAt, arrived.createdAt);
  return withoutApart("khataCustomers", { ...laterRecord(stored, arrived), ...(createdAt && { createdAt }) });
}

/** Whether a ticket was billed, cancelled or cleared away. */
export const isClosedIn = (state: RestaurantOmniState) => (part: { id: string; at: string }) => {
  const ticket = findById(state.kots, part.id);
  return ticket ? !!ticket.offTableAt : isGone(state, "kots", { ...part, dateIso: part.at });
};

/** Billed or cancelled stays so; a guest's change of the order is not undone by the kitchen's change of its state. */
function joinTickets(stored: RestaurantKot, arrived: RestaurantKot): RestaurantKot {
  const joined = { ...laterRecord(stored, arrived) };
  const ordered = (arrived.itemsChangedAt ?? "") >= (stored.itemsChangedAt ?? "") ? arrived : stored;
  if (ordered.itemsChangedAt) {
    const { items, note, waiterName, itemsChangedAt, changeKey } = ordered;
    Object.assign(joined, { items, note, waiterName, itemsChangedAt, ...(changeKey && { changeKey }) });
  }
  if (stored.billedParts && arrived.billedParts) {
    joined.billedParts = { ...arrived.billedParts, ...stored.billedParts };
    joined.items = summedUp(Object.values(joined.billedParts).flat(), dishKey);
  }
  const orderKey = stored.orderKey ?? arrived.orderKey;
  if (orderKey) joined.orderKey = orderKey;
  if (stored.printedBy || arrived.printedBy) joined.printedBy = { ...arrived.printedBy, ...stored.printedBy };
  const cancelled = [stored, arrived].find((ticket, at) => isCancelledUnseen(ticket, at === 0 ? arrived : stored));
  const closed = [stored.offTableAt, arrived.offTableAt].filter((at) => at !== undefined).sort();
  if (closed[0] && !cancelled) joined.offTableAt = closed[0];
  else delete joined.offTableAt;
  if (stored.isPaid || arrived.isPaid) joined.isPaid = true;
  // The plates that were taken off were those of the order before; of the new one none is.
  const changes = [stored, arrived].flatMap((ticket) =>
    listOf<KotChange>(ticket.changes).filter(({ part = ticket.id }) => ticket !== cancelled || part !== ticket.id),
  );
  delete joined.changes;
  if (changes.length > 0) {
    const each = new Map(changes.map((change) => [change.id, change]));
    joined.changes = [...each.values()].sort((a, b) => (a.at + a.id < b.at + b.id ? -1 : 1));
  }
  const confirmed = [stored, arrived].find((ticket) => ticket.qrConfirmed);
  if (confirmed) Object.assign(joined, { qrConfirmed: true, qrConfirmedAt: confirmed.qrConfirmedAt });
  return joined;
}

/** Who took the last dish off did not know what the guest had ordered in its place. */
const isCancelledUnseen = (cancelled: RestaurantKot, other: RestaurantKot): boolean =>
  !!cancelled.offTableAt && !cancelled.isPaid && !other.offTableAt && isOrderedLater(other, cancelled);

type Ordered = Pick<RestaurantKot, "id" | "itemsChangedAt">;

/** The guest has changed his order since. */
export const isOrderedLater = (ticket: Ordered, than: Ordered): boolean =>
  (ticket.itemsChangedAt ?? "") > (than.itemsChangedAt ?? "");

/** Whoever approved or changed a bill before he heard that it was void has not restored it: the money was given back. */
function withUnheardVoid(latest: RestaurantBill, ...copies: RestaurantBill[]): RestaurantBill {
  const isUnheard = ({ approvalStatus, voids = 0 }: RestaurantBill) =>
    approvalStatus === "REJECTED" && voids > (latest.voids ?? 0);
  const unheard = copies.find(isUnheard);
  if (!unheard) return latest;
  const { approvalStatus, rejectedReason, approvedBy, udhaarApplied, voids } = unheard;
  return { ...latest, approvalStatus, rejectedReason, approvedBy, udhaarApplied, voids };
}

/** Whoever changed a bill before he heard that another till had billed the order has not approved it again. */
export function joinBills(stored: RestaurantBill, arrived: RestaurantBill): RestaurantBill {
  const latest = withUnheardVoid(laterRecord(stored, arrived), stored, arrived);
  const marked = stored.sharesOrderWith ? stored : arrived;
  if (!marked.sharesOrderWith || latest.sharesOrderWith) return latest;
  const { sharesOrderWith, approvalStatus, rejectedReason, udhaarApplied } = marked;
  const isVoid = approvalStatus === "REJECTED";
  const left = { ...latest, sharesOrderWith, ...(isVoid && { approvalStatus, rejectedReason, udhaarApplied }) };
  if (isVoid || !marked.takenOff) return left;
  const { items, takes, takenOff } = marked;
  return { ...left, ...moneyAfterEdit(latest, { items }), takes, takenOff };
}

/** Instalments taken on two devices both count, and whoever takes one leaves the order as it was last edited. */
export function joinBookings(stored: EventOrder, arrived: EventOrder): EventOrder {
  const last = laterRecord(stored, arrived);
  const other = last === stored ? arrived : stored;
  const latest = (other.editedAt ?? "") > (last.editedAt ?? "") ? { ...other, updatedAt: last.updatedAt } : last;
  const payments = new Map<string, EventPayment>();
  for (const payment of [...listOf<EventPayment>(stored.payments), ...listOf<EventPayment>(arrived.payments)]) {
    payments.set(payment.id, payment);
  }
  if (payments.size === listOf(latest.payments).length) return latest;
  const oldestFirst = [...payments.values()].sort((a, b) => ((a.createdAt ?? "") < (b.createdAt ?? "") ? -1 : 1));
  return withPayments(latest, oldestFirst);
}

export function withPayments(order: EventOrder, payments: EventPayment[]): EventOrder {
  const sumOf = (counted: EventPayment[]) => counted.reduce((sum, payment) => sum + payment.amount, 0);
  const totalPaid = sumOf(payments);
  return {
    ...order,
    payments,
    advancePaid: sumOf(payments.filter((payment) => payment.isAdvance)),
    totalPaid,
    remainingBalance: Math.max(0, order.totalAmount - totalPaid),
  };
}

function placementIn(list: RecordList): Placement | undefined {
  const { order } = listRules[list];
  return order === "as they come" ? undefined : { timeOf: madeAt, newestFirst: order === "newest first" };
}

function inListOrder(list: RecordList, records: Rec[], isDevice: boolean): Rec[] {
  if (list === "menu") return inMenuOrder(records as unknown as MenuDish[]) as unknown as Rec[];
  if (list === "whatsappOrders" && records.length > 50) {
    return records.toSorted((a, b) => (madeAt(a) < madeAt(b) ? 1 : -1)).slice(0, 50);
  }
  return list === "tables" && isDevice ? tablesFirst(records) : records;
}

/**
 * The floor's tables by their numbers, then the slots of the counter. After hours without a network the tables reach the
 * server in the order of their tickets, and a new phone would show table 6 first.
 */
export function tablesFirst<Slot extends { id: string }>(slots: readonly Slot[]): Slot[] {
  const isTable = (slot: Slot) => (slot as Rec).slotType === "TABLE";
  const numberOf = ({ id }: Slot) => Number(/^T(\d+)/.exec(id)?.[1] ?? Number.MAX_SAFE_INTEGER);
  const tables = slots.filter(isTable).sort((a, b) => numberOf(a) - numberOf(b));
  return [...tables, ...slots.filter((slot) => !isTable(slot))];
}
