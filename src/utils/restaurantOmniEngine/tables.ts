/** The floor: tables, bookings, waiters, guests, and orders held before they go to the kitchen. */

import { nowMs } from "../../shared/clock.ts";
import { positive, trimmed } from "../../shared/given.ts";
import { Refused } from "../../shared/refused.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { logLoweredOrder } from "./activity.ts";
import { changeRestaurant, loadState, type RestaurantDraft } from "./books.ts";
import { blankSlot, resolveTableFloorZone, TABLE_FLOOR_ZONES } from "./floor.ts";
import { changeRunningLine } from "./kitchenChanges.ts";
import { dishCost, withNote } from "./lines.ts";
import { tablesFirst } from "./merge/lists.ts";
import { isShare } from "./merge/plates.ts";
import { isSame } from "./merge/records.ts";
import { bookingOf, closedWith } from "./merge/runningOrder.ts";
import type { HeldOrder, NewTable, RunningLineUpdates, TableBooking } from "./payloads.ts";
import { changeSlot, closeTicket, correctOrder, noBooking, partsAfterPrint, ticketsOf } from "./slots.ts";
import type { MenuDish, RestaurantTableSlot, TableOrderItem } from "./types.ts";

export const getTables = (businessId: string): RestaurantTableSlot[] => loadState(businessId).tables;

export function addTable(businessId: string, payload: NewTable = {}): RestaurantTableSlot {
  return changeRestaurant(businessId, (books) => {
    const { tables } = books.state;
    let number = tables.filter((slot) => slot.slotType === "TABLE").length + 1;
    while (tables.some((slot) => slot.id === `T${number}`)) number++;

    const label = trimmed(payload.label);
    const slot: RestaurantTableSlot = {
      id: freeId(books, `T${number}_`),
      // By whole characters: no server stores half an emoji, and the table would stay on this device.
      code: label ? Array.from(label).slice(0, 12).join("") : `T${number}`,
      label: label ?? `Table ${number}`,
      slotType: "TABLE",
      orderType: payload.orderType ?? "DINE_IN",
      seats: Math.max(2, Number(payload.seats) || 4),
      ...blankSlot(),
    };
    slot.floorZone = trimmed(payload.floorZone) ?? resolveTableFloorZone(slot);
    const added = books.add("tables", slot, { atEnd: true });
    books.state.tables = tablesFirst(books.state.tables);
    return added;
  });
}

/** The last three characters of the time; the next free ones when a table of this millisecond has them. */
function freeId(books: RestaurantDraft, prefix: string): string {
  for (let ms = nowMs(); ; ms++) {
    const id = `${prefix}${ms.toString(36).slice(-3)}`;
    if (!books.find("tables", id)) return id;
  }
}

/** Works on a slot that exists; for an unknown one the answer is null and nothing is written. */
function onSlot(
  businessId: string,
  tableId: string,
  step: (books: RestaurantDraft, slot: RestaurantTableSlot) => RestaurantTableSlot | null,
): RestaurantTableSlot | null {
  return changeRestaurant(businessId, (books) => {
    const slot = books.find("tables", tableId);
    return slot ? step(books, slot) : null;
  });
}

export const updateTableZone = (businessId: string, tableId: string, floorZone: string): RestaurantTableSlot | null =>
  onSlot(businessId, tableId, (books, slot) =>
    slot.slotType === "TABLE"
      ? changeSlot(books, slot, { floorZone: trimmed(floorZone) ?? TABLE_FLOOR_ZONES[0] })
      : null,
  );

export function reserveTable(businessId: string, tableId: string, booking: TableBooking): RestaurantTableSlot {
  const reserved = onSlot(businessId, tableId, (books, slot) => {
    if (slot.status === "OCCUPIED" || slot.status === "BILL_PRINTED") {
      throw new Refused("INVALID", `${slot.label} is currently Busy. Settle or clear its running order first.`);
    }
    return changeSlot(books, slot, {
      status: "BOOKED",
      bookedGuestName: trimmed(booking.guestName) ?? "Reserved Guest",
      bookedTimeSlot: trimmed(booking.timeSlot) ?? "Upcoming Slot",
      bookedPhone: trimmed(booking.phone),
      assignedWaiter: trimmed(booking.waiter) ?? slot.assignedWaiter,
      ...nobody,
    });
  });
  if (!reserved) throw new Refused("NOT_FOUND", "Table not found");
  return reserved;
}

export const releaseTableBooking = (businessId: string, tableId: string): RestaurantTableSlot | null =>
  onSlot(businessId, tableId, (books, slot) => {
    if (slot.activeItems.length > 0) return changeSlot(books, slot, noBooking);
    return freeSlot(books, { ...slot, ...noBooking, assignedWaiter: undefined });
  });

/** Without a running order the slot is vacant; held lines, guest and waiter stay as given. */
function freeSlot(books: RestaurantDraft, slot: RestaurantTableSlot): RestaurantTableSlot {
  if (partsAfterPrint(slot).length > 0) {
    // Of the printed bill nothing is left; what guests ordered after it is cooked and has to be billed.
    return changeSlot(books, correctOrder(books, { ...slot, status: "OCCUPIED", printedParts: undefined }, []), {});
  }
  const isPaid = !!slot.orderParts?.some(isShare);
  for (const kot of ticketsOf((id) => books.find("kots", id), slot.orderParts)) closeTicket(books, kot, isPaid);
  return changeSlot(books, slot, {
    ...noBooking,
    status: "VACANT",
    startedAt: null,
    activeItems: [],
    activeKotNumbers: [],
    orderParts: [],
    printedParts: undefined,
    lastBillNumber: undefined,
    printedTerms: undefined,
    freedAt: stampAfter(books.now, slot.freedAt),
    closedParts: closedWith(slot),
  });
}

export const assignTableWaiter = (businessId: string, tableId: string, waiter: string): RestaurantTableSlot | null =>
  onSlot(businessId, tableId, (books, slot) => changeSlot(books, slot, { assignedWaiter: trimmed(waiter) }));

export const setTableCustomer = (
  businessId: string,
  tableId: string,
  customerName: string,
  customerPhone: string,
): RestaurantTableSlot | null =>
  onSlot(businessId, tableId, (books, slot) =>
    changeSlot(books, slot, { customerName: trimmed(customerName), customerPhone: trimmed(customerPhone) }),
  );

export const saveTableHeldOrder = (businessId: string, tableId: string, held: HeldOrder): RestaurantTableSlot | null =>
  onSlot(businessId, tableId, (books, slot) => {
    const heldDraftItems = held.draftItems
      .filter((line) => Number(line.qty) > 0)
      .map((line) => withNote(line, line.itemNote));
    const fields: Partial<RestaurantTableSlot> = {};
    if (!isSame(heldDraftItems, slot.heldDraftItems ?? [])) fields.heldDraftItems = heldDraftItems;
    if (held.draftNote !== undefined && held.draftNote !== slot.draftNote) fields.draftNote = held.draftNote;
    if (held.customerName !== undefined) fields.customerName = trimmed(held.customerName);
    if (held.customerPhone !== undefined) fields.customerPhone = trimmed(held.customerPhone);
    if (held.waiterName !== undefined) fields.assignedWaiter = trimmed(held.waiterName);

    const isEmpty = heldDraftItems.length === 0 && slot.activeItems.length === 0;
    if (!isEmpty) {
      Object.assign(fields, busy(books, slot), holdOf(books, slot, held.explicitHold, heldDraftItems.length > 0));
    } else {
      Object.assign(fields, { isOnHold: false, heldUpdatedAt: undefined });
      if (slot.status === "OCCUPIED") Object.assign(fields, givenUp(slot));
    }
    const changed = changeSlot(books, slot, fields);
    // What was sent or printed had been taken off before this last dish.
    return isEmpty && changed.orderParts?.length ? freeSlot(books, changed) : changed;
  });

const busy = (books: RestaurantDraft, slot: RestaurantTableSlot): Partial<RestaurantTableSlot> => ({
  status: slot.status === "BILL_PRINTED" ? slot.status : "OCCUPIED",
  startedAt: slot.startedAt ?? books.now,
  ...noBooking,
  bookingBefore: bookingOf(slot),
});

/** A dish tapped at the wrong table, and taken back, ends no booking. */
const givenUp = ({ bookingBefore }: RestaurantTableSlot): Partial<RestaurantTableSlot> => ({
  status: "VACANT",
  startedAt: null,
  assignedWaiter: undefined,
  bookingBefore: undefined,
  ...(bookingBefore && { ...bookingBefore, ...nobody, status: "BOOKED" }),
});

/** A booked table waits for whoever booked it: those who sat there before are gone. */
const nobody = { customerName: undefined, customerPhone: undefined };

function holdOf(books: RestaurantDraft, slot: RestaurantTableSlot, explicit: boolean | undefined, hasLines: boolean) {
  if (explicit === true) return { isOnHold: true, heldUpdatedAt: books.now };
  if (explicit === false) return { isOnHold: false };
  return hasLines ? { isOnHold: slot.isOnHold ?? false, heldUpdatedAt: slot.heldUpdatedAt ?? books.now } : {};
}

/** Marks a slot busy while a screen holds unsent lines for it, without storing the lines. */
export function syncTableDraftOccupancy(
  businessId: string,
  tableId: string,
  hasDraftItems: boolean,
  waiterName?: string,
): void {
  onSlot(businessId, tableId, (books, slot) => {
    if (hasDraftItems) {
      const assignedWaiter = trimmed(waiterName) ?? slot.assignedWaiter;
      return changeSlot(books, slot, { ...busy(books, slot), assignedWaiter });
    }
    const isEmpty = slot.activeItems.length === 0 && !slot.heldDraftItems?.length;
    if (slot.status !== "OCCUPIED" || !isEmpty) return null;
    return changeSlot(books, slot, { ...givenUp(slot), isOnHold: false, heldUpdatedAt: undefined });
  });
}

/** A dish that was sent, or stands on a printed bill, does not become less without the owner hearing of it. */
export function updateActiveTableItem(
  businessId: string,
  tableId: string,
  itemIndex: number,
  updates: RunningLineUpdates,
): RestaurantTableSlot | null {
  const changed = changeRestaurant(businessId, (books) => {
    const slot = books.find("tables", tableId);
    const was = slot?.activeItems[itemIndex];
    if (!slot || !was) return null;
    const is = changedLine(was, updates, books.find("menu", was.dishId));
    const { slot: next, takenBack } = changeRunningLine(books, slot, was, is);
    return { was, is, takenBack, slot: withChangedOrder(books, next) };
  });
  if (!changed) return null;
  const { was, is, takenBack, slot } = changed;
  if (was.qty * was.unitPrice > is.qty * is.unitPrice) {
    logLoweredOrder(businessId, slot, was, is, takenBack, updates.reason);
  }
  return slot;
}

function withChangedOrder(books: RestaurantDraft, changed: RestaurantTableSlot): RestaurantTableSlot {
  if (changed.activeItems.length > 0 || changed.heldDraftItems?.length) return changeSlot(books, changed, {});
  // Its tickets were cancelled with the last dish; the kitchen still sees them, the table does not.
  return freeSlot(books, { ...changed, isOnHold: false, heldUpdatedAt: undefined });
}

function changedLine(line: TableOrderItem, updates: RunningLineUpdates, dish: MenuDish | undefined): TableOrderItem {
  const qty = Math.max(0, Number(updates.qty ?? line.qty) || 0);
  if (qty === 0) return { ...line, qty };
  const unitPrice = positive(updates.unitPrice ?? line.unitPrice);
  const portion = updates.portion ?? line.portion;
  const unitMakingCost = dish && portion !== line.portion ? dishCost(dish, portion) : line.unitMakingCost;
  return withNote({ ...line, qty, portion, unitPrice, unitMakingCost }, updates.itemNote ?? line.itemNote);
}
