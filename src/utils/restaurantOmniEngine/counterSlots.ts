/** The places of the counter: parcels, and orders of the delivery platforms. */
import { changeRestaurant, type RestaurantDraft } from "./books.ts";
import { blankSlot } from "./floor.ts";
import type { RestaurantTableSlot, TableOrderType } from "./types.ts";

type CounterSlotType = "PARCEL" | "ONLINE";

const orderTypes: Record<CounterSlotType, TableOrderType> = { PARCEL: "PARCEL", ONLINE: "ZOMATO_SWIGGY" };
const names: Record<CounterSlotType, string> = { PARCEL: "Parcel", ONLINE: "Online" };

const isFree = (slot: RestaurantTableSlot): boolean => slot.status === "VACANT" && !slot.heldDraftItems?.length;

/** Whether the next customer finds a place without sharing another one's bill. */
export const hasFreeSlot = (tables: readonly RestaurantTableSlot[], type: CounterSlotType): boolean =>
  tables.some((slot) => slot.slotType === type && isFree(slot));

/** Places that a busy hour has left behind are no use to look at: one free one is enough, beside that which is open. */
export function withoutSpareSlots(tables: readonly RestaurantTableSlot[], openId?: string): RestaurantTableSlot[] {
  const isNext = (slot: RestaurantTableSlot) =>
    tables.find((other) => other.slotType === slot.slotType && isFree(other)) === slot;
  return tables.filter((slot) => slot.slotType === "TABLE" || slot.id === openId || !isFree(slot) || isNext(slot));
}

/** For the next customer; the orders of the others stay where they are until they pay. */
export const openCounterSlot = (businessId: string, type: CounterSlotType): RestaurantTableSlot =>
  changeRestaurant(businessId, (books) => freeCounterSlot(books, type));

/** Two customers never share a slot: when all are busy the counter gets another one, which then stays. */
export function freeCounterSlot(books: RestaurantDraft, type: CounterSlotType): RestaurantTableSlot {
  const free = books.state.tables.find((slot) => slot.slotType === type && isFree(slot));
  if (free) return free;
  let number = 2;
  while (books.find("tables", `${type}_${number}`)) number++;
  const label = `${names[type]} ${number}`;
  const place = { id: `${type}_${number}`, code: label, label, slotType: type, orderType: orderTypes[type] };
  return books.add("tables", { ...place, ...blankSlot() }, { atEnd: true });
}
