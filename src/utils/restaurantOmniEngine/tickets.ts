/** Kitchen order tickets: sent from a table, cooked, served. */

import { isSameDay } from "../../shared/days.ts";
import { trimmed } from "../../shared/given.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { listOf } from "../../shared/lists.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../actor.ts";
import { logTicket } from "./activity.ts";
import { changeRestaurant, loadState, type RestaurantDraft, shopNowMs } from "./books.ts";
import { isSameLine, withNote } from "./lines.ts";
import { findById } from "./merge/records.ts";
import { addPart, changeSlot, heldOrderName, seated, ticketsOf, unsentLines, withNothingUnsent } from "./slots.ts";
import { toKotLine } from "./ticketLines.ts";
import type { KotOrderSource, OrderPart, RestaurantKot, RestaurantTableSlot, TableOrderItem } from "./types.ts";

/** Whoever still waits for food: in the kitchen, at the pass, at the waiter's phone. */
export function getActiveKots(businessId: string): RestaurantKot[] {
  const state = loadState(businessId);
  const now = shopNowMs(state);
  return recentKots(state.kots, now).filter((kot) => isWaitedFor(kot, now));
}

/** What a year's tickets came down to at the last look: asked after every tap, which leaves them as they are. */
let lastLook = {
  kots: undefined as readonly RestaurantKot[] | undefined,
  at: 0,
  recent: [] as readonly RestaurantKot[],
};

/** Oldest first. As time goes on fewer of them are waited for, never more; only a clock that was set back asks anew. */
function recentKots(kots: readonly RestaurantKot[], at: number): readonly RestaurantKot[] {
  if (lastLook.kots !== kots || at < lastLook.at) {
    const longAgo = new Date(at - 48 * 60 * minuteMs).toISOString();
    const recent = kots
      .filter(({ createdAt }) => !(createdAt < longAgo))
      .sort((a, b) => (a.createdAt < b.createdAt ? -1 : Number(a.createdAt > b.createdAt)));
    lastLook = { kots, at, recent };
  }
  return lastLook.recent;
}

const minuteMs = 60_000;
/** The longest that a kitchen which goes on past midnight still cooks for yesterday's guests. */
const overnightMs = 240 * minuteMs;
/** Guests who have paid do not look at cooked food for half an hour, nor wait so long for one that nobody begins. */
const patienceMs = { cooked: 30 * minuteMs, begun: overnightMs, sent: 90 * minuteMs };

/** In a busy hall nobody marks what he has carried out, and a kitchen that has paper marks nothing at all. */
function isWaitedFor(kot: RestaurantKot, now: number): boolean {
  if (kot.status === "SERVED") return false;
  const since = (time: string | undefined) => now - Date.parse(time ?? kot.createdAt);
  if (since(kot.createdAt) > overnightMs && !isSameDay(kot.createdAt, now)) return false;
  if (!kot.isPaid || kot.orderType !== "DINE_IN") return true;
  if (kot.status === "READY") return since(kot.readyAt) <= patienceMs.cooked;
  return since(kot.createdAt) <= (kot.status === "PREPARING" ? patienceMs.begun : patienceMs.sent);
}

/** The tickets of the order that is on a table now, oldest first. */
export function getTicketsOfTable(businessId: string, tableId: string): RestaurantKot[] {
  const { tables, kots } = loadState(businessId);
  return ticketsOf((id) => findById(kots, id), findById(tables, tableId)?.orderParts);
}

export function sendKotToKitchen(
  businessId: string,
  tableId: string,
  newItems: TableOrderItem[],
  note?: string,
  waiterName?: string,
  orderSource: KotOrderSource = "ADMIN",
  // On his phone a waiter sends what he has picked himself, and what the counter holds for the table stays held.
  isHeldOrder = orderSource !== "WAITER",
): { kot: RestaurantKot; table: RestaurantTableSlot } {
  const sent = changeRestaurant(businessId, (books) => {
    const slot = books.find("tables", tableId);
    if (!slot) throw new Refused("NOT_FOUND", `Table slot '${tableId}' not found.`);
    if (!newItems?.length) throw new Refused("INVALID", "Add at least 1 dish before sending KOT to kitchen.");

    const lines = newItems.map((line) => withNote(line, line.itemNote));
    const id = isHeldOrder ? unsentHeldName(books, slot, lines) : undefined;
    const fields = { note, waiterName, orderSource, ...(id && { id }) };
    const { kot, slot: ordered } = sendLines(books, { ...slot, status: "OCCUPIED" }, lines, fields);
    const table = changeSlot(books, ordered, {
      ...(isHeldOrder && heldAfterSending(slot, lines)),
      startedAt: slot.startedAt ?? books.now,
      ...seated(slot),
      assignedWaiter: trimmed(waiterName) ?? slot.assignedWaiter,
    });
    return { kot, table };
  });

  logSent(businessId, sent.kot);
  return sent;
}

/** Two tills that send or bill what the counter holds for the table make one ticket; nothing where there is one already. */
export function unsentHeldName(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  lines: readonly TableOrderItem[],
): string | undefined {
  const id = heldOrderName(slot, lines);
  return id && !books.find("kots", id) ? id : undefined;
}

/** A new ticket, and its lines on the table. */
export function sendLines(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  lines: TableOrderItem[],
  fields: TicketFields,
): { kot: RestaurantKot; slot: RestaurantTableSlot } {
  const kot = newTicket(books, slot, lines, fields);
  const { id, kotNumber } = kot;
  return { kot, slot: addPart(books, { ...slot, printedParts: undefined }, { id, kotNumber, lines }) };
}

export function logSent(businessId: string, kot: RestaurantKot): void {
  const waiter = kot.waiterName ? ` · Waiter: ${kot.waiterName}` : "";
  const summary = `Sent KOT #${kot.kotNumber} (${kot.tableLabel}) with ${kot.items.length} item(s)${waiter}`;
  logTicket(businessId, "KOT_SENT", kot, summary);
}

/** Dishes that came to the bill without a ticket, when it was printed or settled. */
export function sendUnsentToKitchen(businessId: string, tableId: string): RestaurantKot | undefined {
  const kot = changeRestaurant(businessId, (books) => {
    const slot = books.find("tables", tableId);
    const sent = slot && sendUnsent(books, slot);
    if (sent) changeSlot(books, sent.slot, {});
    return sent?.kot;
  });
  if (kot) logSent(businessId, kot);
  return kot;
}

/**
 * Its lines are on the bill already, so the ticket brings none to the table. Two tills that send them at once make one
 * ticket, which has of each part of the order what was billed first.
 */
export function sendUnsent(
  books: RestaurantDraft,
  slot: RestaurantTableSlot,
  nameOf: (part: OrderPart) => string = ({ id }) => id,
): { kot: RestaurantKot; slot: RestaurantTableSlot } | undefined {
  const lines = unsentLines(slot);
  const first = slot.orderParts?.find(({ unsent }) => unsent);
  if (!first || lines.length === 0) return undefined;
  const name = nameOf(first);
  const id = name === first.id ? `kot_${name}` : name;
  const there = books.find("kots", id);
  const unsent = listOf<OrderPart>(slot.orderParts).filter((part) => part.unsent);
  const billedParts = Object.fromEntries(
    unsent.map((part) => [nameOf(part), unsentLines(slot, [part]).map(toKotLine)]),
  );
  const kot =
    there ??
    newTicket(books, slot, lines, { id, note: slot.draftNote, isPaid: true, offTableAt: books.now, billedParts });
  return { kot, slot: withNothingUnsent(slot, books.now, kot.id) };
}

interface TicketFields extends Partial<Pick<RestaurantKot, "id" | "offTableAt" | "isPaid" | "billedParts">> {
  note?: string | undefined;
  waiterName?: string | undefined;
  orderSource?: KotOrderSource;
}

/** The ticket as the kitchen gets it, last in the list. */
export function newTicket(
  books: RestaurantDraft,
  slot: Pick<RestaurantTableSlot, "id" | "label" | "orderType" | "assignedWaiter">,
  lines: readonly TableOrderItem[],
  { note, waiterName, orderSource = "ADMIN", ...fields }: TicketFields = {},
): RestaurantKot {
  const actor = currentActor();
  const kotNumber = books.take("nextKotNumber");
  return books.add(
    "kots",
    {
      // Two waiters may send in the same millisecond, and then under one number.
      id: `kot_${Date.parse(books.now)}_${kotNumber}_${randomBase36(4)}`,
      kotNumber,
      tableId: slot.id,
      tableLabel: slot.label,
      orderType: slot.orderType,
      waiterName: trimmed(waiterName) ?? slot.assignedWaiter ?? actor.name,
      orderSource,
      createdByName: actor.name,
      createdByRole: actor.role,
      actorLabel: actor.label,
      items: lines.map(toKotLine),
      ...(trimmed(note) && { note: trimmed(note) }),
      createdAt: books.now,
      status: "NEW",
      ...fields,
    },
    { atEnd: true },
  );
}

/** Another person's held lines stay held: only what went to the kitchen leaves the draft. */
function heldAfterSending(slot: RestaurantTableSlot, sent: readonly TableOrderItem[]): Partial<RestaurantTableSlot> {
  const held = slot.heldDraftItems ?? [];
  const left = held.map((line) => ({ ...line }));
  for (const line of sent) {
    const there = left.find((draft) => isSameLine(draft, line) && draft.qty > 0);
    if (there) there.qty -= line.qty;
  }
  const heldDraftItems = left.filter((line) => line.qty > 0);
  const isUntouched = heldDraftItems.length === held.length && held.every((line, at) => line.qty === left[at]?.qty);
  // A draft that this order did not touch may be newer on another device; it must not look changed here.
  if (isUntouched && (held.length > 0 || (!slot.isOnHold && !slot.draftNote))) return {};
  if (heldDraftItems.length > 0) return { heldDraftItems };
  return { heldDraftItems, isOnHold: false, heldUpdatedAt: undefined, draftNote: "" };
}

/** Whether this device prints the ticket on a printer that other tills use, too: the one that the server hears first. */
export const claimTicket = (businessId: string, kotId: string, printer: string): boolean =>
  changeRestaurant(businessId, (books) => {
    const kot = books.find("kots", kotId);
    const { deviceId } = books.device();
    const owner = kot?.printedBy?.[printer];
    if (kot && !owner) books.put("kots", { ...kot, printedBy: { ...kot.printedBy, [printer]: deviceId } });
    return !owner || owner === deviceId;
  });

export const startPreparingKot = (businessId: string, kotId: string): void =>
  void changeTicket(businessId, kotId, (kot, now) => ({
    status: "PREPARING",
    startedPreparingAt: kot.startedPreparingAt ?? now,
  }));

export function bumpKotReady(businessId: string, kotId: string): void {
  const kot = changeTicket(businessId, kotId, (_, now) => ({ status: "READY", readyAt: now }));
  if (kot) {
    logTicket(businessId, "KOT_READY", kot, `Marked KOT #${kot.kotNumber} (${kot.tableLabel}) READY to serve`);
  }
}

export function markKotServed(businessId: string, kotId: string): void {
  const kot = changeTicket(businessId, kotId, (_, now) => ({ status: "SERVED", servedAt: now }));
  if (kot) logTicket(businessId, "KOT_SERVED", kot, `Marked KOT #${kot.kotNumber} (${kot.tableLabel}) SERVED`);
}

function changeTicket(
  businessId: string,
  kotId: string,
  change: (kot: RestaurantKot, now: string) => Partial<RestaurantKot>,
): RestaurantKot | undefined {
  return changeRestaurant(businessId, (books) => {
    const kot = books.find("kots", kotId);
    return kot && books.put("kots", { ...kot, ...change(kot, books.now) });
  });
}
