/**
 * Documents without the fields that copies are joined by: kept by an older version, or sent by a caller that fetches
 * the document, changes what it knows and sends it back whole. They are put into the words of the books: what such
 * a caller changed becomes parts, entries and times of its own, and joins like any other change.
 */
import { groupedBy, listOf, withoutHoles } from "../../../shared/lists.ts";
import { later, stampAfter } from "../../../shared/stamps.ts";
import { isSameLine } from "../lines.ts";
import type {
  KhataBillEntry,
  MenuDish,
  OrderPart,
  RestaurantBill,
  RestaurantKhataCustomer,
  RestaurantKot,
  RestaurantMeta,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
} from "../types.ts";
import { carriedEntry, entriesOfAccount } from "./khata.ts";
import { recordLists } from "./listRules.ts";
import { metaFieldsOf } from "./meta.ts";
import { findById, isSame, type Rec } from "./records.ts";
import { linesOfParts, withRunningOrder } from "./runningOrder.ts";
import type { KhataEntry } from "./types.ts";

type PlainCopy = Partial<RestaurantOmniState>;

/** The document with parts on every busy table and entries for every khata account; the same on every device. */
export function withJoinedFields(found: RestaurantOmniState): RestaurantOmniState {
  // The first document of a shop is kept as it was sent; what it lists without an id can't be joined.
  const state = found.khataEntries ? found : withoutNameless(found);
  const lacksParts = (slot: RestaurantTableSlot) =>
    !slot.orderParts && listOf(slot.activeItems).length + listOf(slot.activeKotNumbers).length > 0;
  const tables = listOf<RestaurantTableSlot>(state.tables);
  if (state.khataEntries && !tables.some(lacksParts)) return state;
  return {
    ...state,
    tables: tables.map((slot) => (lacksParts(slot) ? withParts(slot, listOf(state.kots)) : slot)),
    khataEntries: state.khataEntries ?? entriesOfAccounts(listOf(state.khataCustomers), listOf(state.bills)),
  };
}

function withoutNameless(found: RestaurantOmniState): RestaurantOmniState {
  const state = { ...found };
  for (const list of recordLists) {
    const records = listOf<Rec | null>(found[list]);
    if (found[list] && !records.every((record) => record?.id)) {
      Object.assign(state, { [list]: records.filter((record) => record?.id) });
    }
  }
  return state;
}

function entriesOfAccounts(accounts: RestaurantKhataCustomer[], bills: RestaurantBill[]): KhataEntry[] {
  const findBill = billFinder(bills);
  return accounts.flatMap((account) => entriesOfAccount(account, findBill));
}

/** Numbers may repeat across devices; a number with its time names one bill. */
function billFinder(...lists: (readonly RestaurantBill[])[]) {
  let bills: Map<string, RestaurantBill> | undefined;
  return (entry: KhataBillEntry): RestaurantBill | undefined => {
    bills ??= new Map(lists.flat().map((bill) => [`${bill.billNumber} ${bill.createdAt}`, bill]));
    return bills.get(`${entry.billNumber} ${entry.dateIso}`);
  };
}

function withParts(slot: RestaurantTableSlot, kots: readonly RestaurantKot[]): RestaurantTableSlot {
  const tickets = ticketParts(slot, kots, []);
  const correction = correctionTo(slot, tickets, `rest_${slot.id}_${slot.freedAt ?? ""}`, slot.startedAt ?? "");
  const parts = correction ? [...tickets, correction] : tickets;
  const printed = slot.status === "BILL_PRINTED" ? { printedParts: parts.map((part) => part.id) } : {};
  return { ...withRunningOrder({ ...slot, ...printed }, parts), activeKotNumbers: listOf(slot.activeKotNumbers) };
}

/** The tickets whose numbers stand on the slot and that no known part brings already. */
function ticketParts(
  slot: RestaurantTableSlot,
  kots: readonly RestaurantKot[],
  known: readonly OrderPart[],
): OrderPart[] {
  return listOf<number>(slot.activeKotNumbers).flatMap((kotNumber) => {
    const kot = kots.findLast((ticket) => ticket.kotNumber === kotNumber && ticket.tableId === slot.id);
    if (!kot || kot.offTableAt || known.some((part) => part.id === kot.id)) return [];
    const lines = listOf<TableOrderItem>(kot.items).flatMap((line) => {
      const priced = listOf<TableOrderItem>(slot.activeItems).find(
        (item) => item.dishId === line.dishId && item.portion === line.portion,
      );
      return priced ? [{ ...priced, ...line }] : [];
    });
    return [{ id: kot.id, at: kot.createdAt ?? "", kotNumber, lines }];
  });
}

/** What leads from the lines of these parts to the lines that the slot shows. */
function correctionTo(slot: RestaurantTableSlot, parts: OrderPart[], id: string, at: string): OrderPart | undefined {
  const shown = listOf<TableOrderItem>(slot.activeItems).filter((line) => line?.dishId && line.qty > 0);
  const known = linesOfParts(parts);
  const lines: TableOrderItem[] = [];
  for (const line of known) {
    const stays = shown.filter((there) => isSameLine(there, line)).reduce((sum, there) => sum + there.qty, 0);
    if (stays < line.qty) lines.push({ ...line, qty: stays - line.qty });
  }
  for (const line of shown) {
    const there = known.find((item) => isSameLine(item, line))?.qty ?? 0;
    if (line.qty > there) lines.push({ ...line, qty: line.qty - there });
  }
  if (lines.length === 0) return undefined;
  return { id, at: stampAfter(at, ...parts.map((part) => part.at)), lines, since: slot.freedAt };
}

/** What a caller who knows nothing of those fields has changed, in the words of the books. */
export function changesOfDocument(
  before: RestaurantOmniState,
  arrived: PlainCopy,
  now: string,
  newId: () => string,
): PlainCopy {
  const stored = withJoinedFields(before);
  const changes: PlainCopy = { ...arrived };
  if (Array.isArray(arrived.tables)) Object.assign(changes, slotChanges(stored, arrived, now, newId));
  if (Array.isArray(arrived.khataCustomers)) changes.khataEntries = khataChanges(stored, arrived, newId);
  if (arrived.restaurantMeta) changes.restaurantMeta = datedMeta(stored.restaurantMeta, arrived.restaurantMeta, now);
  if (Array.isArray(arrived.menu)) Object.assign(changes, menuChanges(stored, arrived, now));
  const isEditedList = (["menuCategories", "customCategories"] as const).some(
    (field) => arrived[field] && !isSame(arrived[field], stored[field]),
  );
  if (isEditedList && !arrived.categoriesChangedAt) changes.categoriesChangedAt = now;
  return changes;
}

function slotChanges(stored: RestaurantOmniState, arrived: PlainCopy, now: string, newId: () => string): PlainCopy {
  const kots = listOf<RestaurantKot>(arrived.kots);
  const closed: RestaurantKot[] = [];

  const tables = listOf<RestaurantTableSlot>(arrived.tables).map((slot) => {
    const there = slot?.id ? findById(stored.tables, slot.id) : undefined;
    if (!there) return slot?.orderParts ? slot : withParts(slot, kots);
    if (there === slot || isSame(there, slot)) return there;

    const numbers = listOf<number>(slot.activeKotNumbers);
    // The number may stand for a ticket of the caller's own.
    const ofNumber = (number: number) => kots.filter((kot) => kot.kotNumber === number && kot.tableId === slot.id);
    const isKnown = ({ id, kotNumber }: OrderPart) => {
      if (kotNumber === undefined) return true;
      const named = ofNumber(kotNumber);
      return numbers.includes(kotNumber) && (named.length === 0 || named.some((kot) => kot.id === id));
    };
    const storedParts = there.orderParts ?? [];
    for (const part of storedParts) {
      // Served and no longer on the table: the caller has billed it.
      const kot = part.kotNumber === undefined || isKnown(part) ? undefined : kots.find(({ id }) => id === part.id);
      if (kot?.status === "SERVED" && !kot.offTableAt) closed.push({ ...kot, offTableAt: now });
    }

    const isOlder = !!slot.updatedAt && !!there.updatedAt && slot.updatedAt < there.updatedAt;
    const known = storedParts.filter(isKnown);
    const added = ticketParts(slot, kots, storedParts);
    const correction = isOlder ? undefined : correctionTo(slot, [...known, ...added], newId(), now);
    const guest =
      slot.status === "VACANT"
        ? []
        : [slot.customerName ?? there.customerName, slot.customerPhone ?? there.customerPhone];
    const isSameGuest = isSame(guest, [there.customerName, there.customerPhone]);
    const isFreed = slot.status === "VACANT" && there.status !== "VACANT" && !isOlder;
    return {
      ...slot,
      customerName: guest[0],
      customerPhone: guest[1],
      guestChangedAt: isSameGuest ? there.guestChangedAt : (slot.updatedAt ?? now),
      // Freed by a caller who keeps no time of it: what he had seen on the table is off it.
      freedAt: isFreed ? stampAfter(now, there.freedAt) : there.freedAt,
      heldChangedAt: isSame(slot.heldDraftItems, there.heldDraftItems) ? there.heldChangedAt : (slot.updatedAt ?? now),
      placeChangedAt: isSame([slot.label, slot.seats, slot.floorZone], [there.label, there.seats, there.floorZone])
        ? there.placeChangedAt
        : (slot.updatedAt ?? now),
      ...(slot.status === "BILL_PRINTED" ? { printedParts: [...known, ...added].map((part) => part.id) } : {}),
      orderParts: [...known, ...added, ...(correction ? [{ ...correction, since: there.freedAt }] : [])],
    };
  });
  if (closed.length === 0) return { tables };
  return { tables, kots: kots.map((kot) => closed.find(({ id }) => id === kot.id) ?? kot) };
}

function khataChanges(stored: RestaurantOmniState, arrived: PlainCopy, newId: () => string): KhataEntry[] {
  const known = listOf<KhataEntry>(stored.khataEntries);
  const findBill = billFinder(listOf(stored.bills), listOf(arrived.bills));
  const brought = groupedBy(withoutHoles<KhataEntry>(arrived.khataEntries), ({ accountId }) => accountId);
  return listOf<RestaurantKhataCustomer>(arrived.khataCustomers).flatMap((account) => {
    const there = account?.id ? findById(stored.khataCustomers, account.id) : undefined;
    if (there === account || (there && isSame(there, account))) return [];
    if (!there) return brought.get(account.id) ?? entriesOfAccount(account, findBill);

    const ours = known.filter((entry) => entry.accountId === account.id);
    const shown = entriesOfAccount(account, findBill)
      .filter((entry) => entry.kind !== "CARRIED")
      .map((entry) => ({ ...entry, id: sameBillEntry(ours, entry)?.id ?? entry.id }));
    const added = shown.filter((entry) => !ours.some(({ id }) => id === entry.id));
    if ((account.updatedAt ?? "~") < (there.updatedAt ?? "")) return added;
    // The totals count what the caller had seen; whatever else they say was typed by hand.
    const seen = ours.filter(
      (entry) => !entry.shown || shown.some(({ id }) => id === entry.id) || isBeyondHistory(entry, account),
    );
    const correction = carriedEntry(account, [...seen, ...added], newId());
    return correction ? [...added, { ...correction, kind: "CORRECTION" }] : added;
  });
}

/** A deleted bill can no longer name its entry; its number and time still do. */
function sameBillEntry(ours: readonly KhataEntry[], { kind, shown }: KhataEntry): KhataEntry | undefined {
  if (kind !== "BILL" || !shown || !("billNumber" in shown)) return undefined;
  return ours.find(
    (entry) =>
      entry.kind === "BILL" &&
      entry.shown &&
      "billNumber" in entry.shown &&
      entry.shown.billNumber === shown.billNumber &&
      entry.dateIso === shown.dateIso,
  );
}

/** Histories are cut after some time; an entry older than a full one was seen and is not shown any more. */
function isBeyondHistory(entry: KhataEntry, account: RestaurantKhataCustomer): boolean {
  const [list, full] =
    entry.kind === "BILL"
      ? [account.billHistory, 50]
      : entry.kind === "RECOVERY"
        ? [account.recoveryHistory, 100]
        : [account.directUdhaarEntries, 50];
  return !!list && list.length >= full && entry.dateIso < (list.at(-1)?.dateIso ?? "");
}

function datedMeta(stored: RestaurantMeta = {}, arrived: RestaurantMeta, now: string): RestaurantMeta {
  const changedAt: Record<string, string> = { ...arrived.changedAt };
  for (const field of metaFieldsOf(arrived)) {
    const isNews = !isSame(arrived[field], stored[field]);
    // No time, or the same beside another value: the caller changed the value and knows nothing of times.
    if (isNews && [undefined, stored.changedAt?.[field]].includes(changedAt[field])) changedAt[field] = now;
  }
  return { ...arrived, changedAt };
}

/** The menu arrives whole: what it lacks was deleted, unless the caller cannot have seen it yet. */
function menuChanges(stored: RestaurantOmniState, arrived: PlainCopy, now: string): PlainCopy {
  const menu = listOf<MenuDish>(arrived.menu);
  const isBlankDocument = menu.length === 0 && !arrived.bills?.length && !arrived.kots?.length;
  if (isBlankDocument) return { menu: [] };
  const newest = menu.reduce((time, dish) => later(time, dish.updatedAt) ?? "", "");
  const ids = new Set(menu.map((dish) => dish.id));
  const missing = listOf<MenuDish>(stored.menu).filter(
    (dish) => !ids.has(dish.id) && !(newest && (dish.updatedAt ?? "") > newest),
  );
  const isReordered = !isSame(
    menu.map(({ id }) => id),
    listOf<MenuDish>(stored.menu)
      .map(({ id }) => id)
      .filter((id) => ids.has(id)),
  );
  return {
    menu: isReordered ? menu.map((dish, listRank) => ({ ...dish, listRank })) : menu,
    deletedIds: {
      ...arrived.deletedIds,
      ...Object.fromEntries(missing.map((dish) => [dish.id, { at: now, deleted: true, list: "menu" }])),
    },
  };
}
