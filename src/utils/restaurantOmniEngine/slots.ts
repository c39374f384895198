/** Steps that the operations on tables share: find the slot, change its order, write it back. */

import { withoutBlanks } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { stampAfter } from "../../shared/stamps.ts";
import type { RestaurantDraft } from "./books.ts";
import { isSameLine } from "./lines.ts";
import { isSame } from "./merge/records.ts";
import { bookingOf, freedSlot, isOnTable, linesOfParts, withRunningOrder } from "./merge/runningOrder.ts";
import { ticketOfPart } from "./merge/takes.ts";
import type { OrderPart, OrderTake, RestaurantKot, RestaurantTableSlot, TableOrderItem } from "./types.ts";

type SlotFields = Partial<RestaurantTableSlot>;

export const noBooking: SlotFields = {
  bookedGuestName: undefined,
  bookedTimeSlot: undefined,
  bookedPhone: undefined,
  bookingBefore: undefined,
};

/** The booking has come true: whoever made it sits there, until somebody writes another name. */
export function seated(slot: RestaurantTableSlot): SlotFields {
  const { bookedGuestName, bookedPhone } = bookingOf(slot) ?? {};
  return {
    ...noBooking,
    customerName: slot.customerName || bookedGuestName,
    customerPhone: slot.customerPhone || bookedPhone,
  };
}

export function changeSlot(books: RestaurantDraft, slot: RestaurantTableSlot, fields: SlotFields): RestaurantTableSlot {
  const next = withoutBlanks({ ...slot, ...fields });
  const touches = (...names: (keyof SlotFields)[]) => names.some((name) => Object.hasOwn(fields, name));
  // Not for the hold mark alone: leaving a table must not look newer than dishes picked for it on another device.
  if (touches("heldDraftItems", "draftNote")) {
    const { deviceId } = books.device();
    if (slot.heldBy !== deviceId) {
      const { heldChangedAt: at = "", heldBy: by, heldDraftItems: lines = [] } = slot;
      next.heldOver = { at, by, lines };
    }
    next.heldBy = deviceId;
    next.heldChangedAt = stampAfter(books.now, slot.heldChangedAt, slot.freedAt);
  }
  // A screen saves its guest with every dish: a name that it doesn't know is no change.
  if (next.customerName !== slot.customerName || next.customerPhone !== slot.customerPhone) {
    next.guestChangedAt = stampAfter(books.now, slot.guestChangedAt);
  }
  if (touches("label", "seats", "floorZone")) next.placeChangedAt = stampAfter(books.now, slot.placeChangedAt);
  return books.put("tables", next);
}

/** The ticket's id that every device gives to what the counter holds for the table, when these lines are that order. */
export const heldOrderName = (
  { id, heldDraftItems, heldChangedAt, heldBy = "" }: RestaurantTableSlot,
  lines: readonly TableOrderItem[],
): string | undefined =>
  heldChangedAt && isSame(lines, heldDraftItems) ? `kot_held_${id}_${heldChangedAt}_${heldBy}` : undefined;

/** Adds to (or, with negative quantities, takes from) the running order without a kitchen ticket. */
export function correctOrder(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  lines: readonly TableOrderItem[],
  { from, unsent = [] }: { from?: OrderTake[]; unsent?: TableOrderItem[] } = {},
): RestaurantTableSlot {
  if (lines.length === 0) return withRunningOrder(slot, slot.orderParts ?? []);
  return addPart(books, slot, {
    id: newId("part"),
    lines: [...lines],
    since: slot.freedAt,
    ...(from && { from }),
    ...(unsent.length > 0 && { unsent }),
  });
}

export function addPart(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  part: Omit<OrderPart, "at">,
): RestaurantTableSlot {
  const there = slot.orderParts ?? [];
  const at = stampAfter(books.now, ...there.map((known) => known.at));
  return withRunningOrder(slot, [...there, { ...part, at }]);
}

/**
 * A screen's unsent lines join the order when it is billed. Among them may be the lines of tickets that came after
 * the print: those tickets count as on the bill, and their lines are not added a second time.
 */
export function takePendingLines(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  pending: readonly TableOrderItem[] = [],
): RestaurantTableSlot {
  const left = pending.map((line) => ({ ...line }));
  const billed = partsAfterPrint(slot).filter((part) => {
    const lines = linesLeftOf(slot, [part]);
    const matches = lines.map((line) => left.find((there) => isSameLine(there, line) && there.qty >= line.qty));
    if (!matches.every(Boolean)) return false;
    lines.forEach((line, at) => {
      matches[at]!.qty -= line.qty;
    });
    return true;
  });
  const printedParts = slot.printedParts && [...slot.printedParts, ...billed.map((part) => part.id)];
  const unsent = left.filter((line) => line.qty > 0);
  return correctOrder(books, printedParts ? { ...slot, printedParts } : slot, unsent, { unsent });
}

/**
 * Billed, or cancelled with its last dish: the ticket leaves the table for good, whatever other devices still hold. The
 * kitchen keeps it until the food is out, for many guests pay before they eat.
 */
export function closeTicket(books: RestaurantDraft, kot: RestaurantKot, isPaid: boolean): void {
  if (!kot.offTableAt) books.put("kots", { ...kot, offTableAt: books.now, ...(isPaid && { isPaid }) });
}

/** Oldest first. */
export const ticketsOf = (
  find: (id: string) => RestaurantKot | undefined,
  parts: readonly OrderPart[] = [],
): RestaurantKot[] => [...new Set(parts.flatMap((part) => ticketOfPart(part) ?? []))].flatMap((id) => find(id) ?? []);

/** Plates on the bill of which the kitchen has not heard. */
export const unsentLines = (slot: RestaurantTableSlot, parts = slot.orderParts ?? []): TableOrderItem[] =>
  linesLeftOf(
    slot,
    parts.flatMap((part) => (part.unsent ? { ...part, lines: part.unsent } : [])),
  );

/** The kitchen has heard of them now, or need not. */
export const withNothingUnsent = (slot: RestaurantTableSlot, now: string, sentAs?: string): RestaurantTableSlot => ({
  ...slot,
  orderParts: (slot.orderParts ?? []).map((part) => {
    if (!part.unsent) return part;
    const { unsent: _, ...told } = part;
    return { ...told, ...(sentAs && { sentAs }), updatedAt: stampAfter(now, part.at, part.updatedAt) };
  }),
});

/** Tickets that arrived after the bill was printed: on the table, and not on the paper in the guest's hand. */
export const partsAfterPrint = (slot: RestaurantTableSlot): OrderPart[] =>
  (slot.orderParts ?? []).filter((part) => !isOnTable(slot, part));

/** Their lines, for the screen that settles the printed bill: it passes them as pending lines. */
export const linesAfterPrint = (slot: RestaurantTableSlot): TableOrderItem[] =>
  linesLeftOf(slot, partsAfterPrint(slot));

/** What these parts of the order have left, after all that was changed, taken off or paid. */
const linesLeftOf = ({ orderParts = [] }: RestaurantTableSlot, parts: readonly OrderPart[]): TableOrderItem[] =>
  linesOfParts([...parts, ...orderParts.filter(({ from }) => from)]);

/** The table free again; what it still has to serve and bill stays on it. */
export function resetTableToVacant(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  unbilled: OrderPart[] = [],
): RestaurantTableSlot {
  const closed = (slot.orderParts ?? []).filter((part) => !unbilled.includes(part));
  const freed = freedSlot({ ...slot, orderParts: closed }, books.now);
  if (unbilled.length === 0) return books.put("tables", freed);
  return books.put("tables", withRunningOrder({ ...freed, status: "OCCUPIED", startedAt: books.now }, unbilled));
}
