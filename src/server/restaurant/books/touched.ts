/** Which pieces of the books a join reads, so that nothing else has to be. */
import { listOf } from "../../../shared/lists.ts";
import { billEntryId, billOfEntry, isBillEntry } from "../../../utils/restaurantOmniEngine/merge/khata.ts";
import { recordLists } from "../../../utils/restaurantOmniEngine/merge/listRules.ts";
import { own } from "../../../utils/restaurantOmniEngine/merge/marks.ts";
import { fieldsWithOwnTime, metaFieldsOf } from "../../../utils/restaurantOmniEngine/merge/meta.ts";
import { hasRecords, mirrorOf, mirrors } from "../../../utils/restaurantOmniEngine/merge/mirrors.ts";
import { findById, type Rec } from "../../../utils/restaurantOmniEngine/merge/records.ts";
import { sessionsOf } from "../../../utils/restaurantOmniEngine/merge/session.ts";
import { partsOfBill, takesOf } from "../../../utils/restaurantOmniEngine/merge/takes.ts";
import type {
  KotChange,
  OrderPart,
  RestaurantBill,
  RestaurantKhataCustomer,
  RestaurantKot,
  RestaurantTableSlot,
} from "../../../utils/restaurantOmniEngine/types.ts";
import type { Books, Piece } from "./pieces.ts";
import type { Ask, Head } from "./types.ts";

/**
 * The server's own notes, of which no device hears: under the id of an order's part the bills that closed it, under the
 * key of a guest's order its ticket.
 */
export const billsOfPart = "billsOfPart";
export const ticketOfOrder = "ticketOfOrder";
export const isNote = (list: string): boolean => list === billsOfPart || list === ticketOfOrder;

/** Where a record is noted, by the key of the note. */
export function notesFor({ list, doc }: Piece): string[] {
  if (list === "bills") return partsOfBill(doc as RestaurantBill).map((part) => `${billsOfPart}/${part}`);
  const { orderKey } = list === "kots" ? (doc as RestaurantKot) : {};
  return orderKey ? [`${ticketOfOrder}/${orderKey}`] : [];
}

/** Header fields that a join compares whatever arrives. */
const comparedFields = [...fieldsWithOwnTime, "requireAdminApprovalForStaffBills", "slug"];

/** What can be named from the message alone. */
export function keysFor(arrived: Books): string[] {
  const keys = new Set<string>();
  const add = (list: string, id: unknown) => typeof id === "string" && id && keys.add(`${list}/${id}`);
  for (const list of recordLists) {
    for (const record of listOf<Rec | null>(arrived[list])) {
      add(list, record?.id);
      add("deletedIds", record?.id);
    }
  }
  for (const kot of listOf<RestaurantKot | null>(arrived.kots)) {
    add("tables", kot?.tableId);
    add(ticketOfOrder, kot?.orderKey);
    if (kot?.isPaid) add(billsOfPart, kot.id);
    // Plates that somebody has paid for can't be taken off any more.
    for (const change of listOf<KotChange | null>(kot?.changes)) add(billsOfPart, change?.part ?? kot?.id);
  }
  for (const slot of listOf<RestaurantTableSlot | null>(arrived.tables)) {
    for (const key of ticketsOn(slot)) keys.add(key);
    for (const { id, kotNumber } of listOf<OrderPart>(slot?.orderParts)) {
      if (kotNumber === undefined) add(billsOfPart, id);
    }
  }
  for (const bill of listOf<RestaurantBill | null>(arrived.bills)) {
    if (bill?.id) add("khataEntries", billEntryId(bill.id));
    for (const part of bill ? partsOfBill(bill) : []) {
      add(billsOfPart, part);
      add("kots", part);
    }
    for (const take of bill ? takesOf(bill) : []) add("kots", take?.ticket);
  }
  for (const entry of listOf<Rec | null>(arrived.khataEntries)) {
    if (!isBillEntry(String(entry?.id))) continue;
    add("bills", billOfEntry(entry!.id));
    add("deletedIds", billOfEntry(entry!.id));
  }
  for (const dish of listOf<Rec | null>(arrived.menu)) if (dish?.imageUrl !== undefined) add("photos", dish?.id);
  for (const id of Object.keys(arrived.deletedIds ?? {})) {
    add("deletedIds", id);
    add("khataEntries", billEntryId(id));
  }
  for (const field of [...comparedFields, ...metaFieldsOf(arrived.restaurantMeta)]) add("restaurantMeta", field);
  for (const name of mirrors) {
    for (const [field, value] of Object.entries(arrived[name] ?? {})) {
      add(name, field);
      for (const record of hasRecords(value) ? value : []) {
        add(`${name}.${field}`, record.id);
        add("deletedIds", record.id);
      }
    }
  }
  keys.add("categories/");
  for (const field of Object.keys(arrived)) keys.add(`${field}/`);
  return [...keys];
}

/** Whatever may be meant by the ids that a message deletes. */
export const deletedBy = (arrived: Books, head: Head): string[] =>
  Object.keys(arrived.deletedIds ?? {}).flatMap((id) =>
    Object.keys(head.lists).flatMap((list) => (isNote(list) ? [] : [`${list}/${id}`])),
  );

/** What follows from the pieces that were read so far; asked again until nothing new comes. */
export function askAfter(state: Books, arrived: Books, head: Head): Ask {
  const keys: string[] = [];
  const lists: string[] = [];
  for (const slot of listOf<RestaurantTableSlot>(state.tables)) {
    keys.push(...ticketsOn(slot));
    // A bill of the table is compared with everything that others have billed of its order.
    if (arrived.bills) for (const { id } of listOf<{ id: string }>(slot.orderParts)) keys.push(`${billsOfPart}/${id}`);
  }
  for (const { id } of listOf<Rec | null>(arrived.kots).filter((kot) => kot !== null)) {
    const tableId = findById(listOf<Rec>(state.kots), id)?.tableId;
    if (tableId) keys.push(`tables/${tableId}`);
  }
  keys.push(...deletedBy(arrived, head));
  const clearings = Object.entries(arrived.clearedLists ?? {});
  if (clearings.some(([list, at]) => at > (own(head.fields.clearedLists, list) ?? ""))) {
    const isMirror = (list: string) => clearings.some(([name]) => name === mirrorOf(list)?.name);
    lists.push("tables", "khataCustomers", ...Object.keys(head.lists).filter(isMirror));
    // One that came out of the recycle bin since stays.
    for (const { id } of listOf<Rec>(state.khataCustomers)) keys.push(`deletedIds/${id}`);
  }
  return { keys, lists };
}

export const ticketsOn = (slot: RestaurantTableSlot | null): string[] => {
  if (!slot) return [];
  const parts = listOf<{ id: string; kotNumber?: number }>(slot.orderParts).filter(
    (part) => part?.kotNumber !== undefined,
  );
  const ids = [...parts.map(({ id }) => id), ...sessionsOf(slot).map(({ kotId }) => kotId)];
  return ids.flatMap((id) => (id ? [`kots/${id}`, `deletedIds/${id}`] : []));
};

/** Two tills may have billed one order: the other bill is compared, and its plates go back on the stock. */
export function askForSharedOrders(notes: readonly Piece[], arrived: Books): string[] {
  const ids = notes.flatMap(({ doc }) => listOf<string>(doc));
  const sent = new Set(listOf<RestaurantBill | null>(arrived.bills).map((bill) => bill?.id));
  return ids.filter((id) => !sent.has(id)).map((id) => `bills/${id}`);
}

export const dishesOn = (bills: readonly (RestaurantBill | null)[]): string[] =>
  bills.flatMap((bill) => listOf<{ dishId?: string }>(bill?.items).map(({ dishId }) => `menu/${dishId}`));

/**
 * For a caller who sends back a whole document that he has changed: what he may have seen of the lists that he sends, so
 * that his changes can be told from what he has not heard.
 */
export function askForDocument(arrived: Books): Ask {
  const lists: string[] = [];
  if (Array.isArray(arrived.tables)) lists.push("tables");
  if (Array.isArray(arrived.menu)) lists.push("menu", "photos");
  const accounts = listOf<RestaurantKhataCustomer | null>(arrived.khataCustomers);
  if (accounts.length === 0) return { lists };
  const times = accounts.flatMap((account) => listOf<{ dateIso: string }>(account?.billHistory));
  const at = [...new Set(times.map(({ dateIso }) => Date.parse(dateIso)).filter(Number.isFinite))];
  return { lists: [...lists, "khataEntries"], ...(at.length > 0 && { places: { list: "bills", at } }) };
}
