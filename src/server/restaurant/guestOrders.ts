/** A guest's order from the table: prices from the menu, five minutes to change it, then it is the kitchen's. */

import { randomBytes } from "node:crypto";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { blankSlot } from "../../utils/restaurantOmniEngine/floor.ts";
import { dishCost, dishPrice, sellsHalf } from "../../utils/restaurantOmniEngine/lines.ts";
import { afterClearings } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { isShare } from "../../utils/restaurantOmniEngine/merge/plates.ts";
import { withRunningOrder } from "../../utils/restaurantOmniEngine/merge/runningOrder.ts";
import { sessionsOf, ticketOfSession, withSession } from "../../utils/restaurantOmniEngine/merge/session.ts";
import type {
  MenuDish,
  OrderPart,
  PublicOrderLine,
  QrOrderSession,
  RestaurantKot,
  RestaurantOmniState,
  RestaurantTableSlot,
} from "../../utils/restaurantOmniEngine/types.ts";
import { refuse } from "../http/route.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import { ticketOfOrder, ticketsOn } from "./books/touched.ts";
import { sessionFor } from "./guestView.ts";
import { changeServerCopy } from "./snapshots.ts";

export const QR_EDIT_WINDOW_MS = 5 * 60_000;

/** More than a family orders at once, and far less than would fill the tills' stores. */
const mostLines = 60;
const mostGuestTables = 10;
/** What a large table has open at the end of a long evening, and less than a prank needs to bury the kitchen. */
const mostOpenOrders = 60;
const mostOpenLines = 400;

export interface OrderRequest {
  items: unknown;
  customerName?: string;
  customerPhone?: string;
  note?: string;
  sessionId?: string;
  /** Made by the phone for this order: the same key again means the same order, whose answer was lost. */
  orderKey?: string;
}

export function readOrder(body: Record<string, unknown>): OrderRequest {
  const text = (field: string, most: number) => {
    if (!["string", "number"].includes(typeof body[field])) return undefined;
    // By whole characters: no database stores half an emoji.
    const written = Array.from(String(body[field]).trim()).slice(0, most).join("");
    // Screens look words up by it, and "constructor" is a name that every object has.
    return written in {} ? undefined : written;
  };
  const orderKey = text("orderKey", 100);
  // Cut or guessed, a key could stand for somebody else's order.
  if (orderKey && (orderKey.length < 12 || orderKey.length > 64)) {
    refuse(400, "INVALID_ORDER_KEY", "The key of an order has 12 to 64 characters.");
  }
  return {
    items: body.items,
    customerName: text("customerName", 80),
    customerPhone: text("customerPhone", 20),
    note: text("note", 240),
    sessionId: text("sessionId", 40),
    ...(orderKey && { orderKey }),
  };
}

export function findTable(state: RestaurantOmniState | undefined, tableId: string): RestaurantTableSlot | undefined {
  return listOf<RestaurantTableSlot>(state?.tables).find(
    (slot) => slot.id === tableId || String(slot.code ?? "").toLowerCase() === tableId.toLowerCase(),
  );
}

/** For a table that the restaurant's floor does not have. */
export function unknownTable(tableId: string): RestaurantTableSlot {
  return {
    id: tableId,
    code: tableId,
    label: /^t\d+$/i.test(tableId) ? `Table ${tableId.slice(1)}` : tableId,
    slotType: "TABLE",
    orderType: "DINE_IN",
    seats: 4,
    ...blankSlot(),
    isGuestMade: true,
  };
}

interface RequestedItem {
  dishId?: unknown;
  portion?: unknown;
  qty?: unknown;
}

/** Names, prices and costs come from the menu, whatever the guest's page sends. */
export function resolvePublicOrderLines(
  menu: readonly MenuDish[],
  requested: unknown,
): { lines: PublicOrderLine[]; outOfStockName?: string } {
  const dishes = new Map(listOf<MenuDish>(menu).map((dish) => [dish.id, dish]));
  const lines: PublicOrderLine[] = [];
  for (const item of listOf<RequestedItem>(requested).slice(0, mostLines)) {
    const dish = dishes.get(String(item?.dishId ?? ""));
    if (!dish) continue;
    if (dish.isAvailable === false) return { lines: [], outOfStockName: dish.name };
    const portion = item.portion === "HALF" && sellsHalf(dish) ? "HALF" : "FULL";
    lines.push({
      dishId: dish.id,
      name: dish.name,
      portion,
      unitPrice: dishPrice(dish, portion),
      unitMakingCost: dishCost(dish, portion),
      qty: Math.min(50, Math.max(1, Math.round(Number(item.qty)) || 1)),
      isVeg: !!dish.isVeg,
    });
  }
  return { lines };
}

function linesOf(state: RestaurantOmniState | undefined, requested: unknown): PublicOrderLine[] {
  if (listOf(requested).length > mostLines) {
    refuse(400, "TOO_MANY_ITEMS", `An order can have up to ${mostLines} lines. Please place a second one.`);
  }
  const { lines, outOfStockName } = resolvePublicOrderLines(state?.menu ?? [], requested);
  if (outOfStockName) refuse(409, "DISH_OUT_OF_STOCK", `${outOfStockName} is currently out of stock.`);
  return lines;
}

const waiterOf = (name: string | undefined): string => (name ? `QR: ${name}` : "QR Self-Order");
const noteOf = ({ note, customerPhone }: OrderRequest): string | undefined =>
  [note, customerPhone && `Ph: ${customerPhone}`].filter(Boolean).join(" · ") || undefined;

const toKotLine = ({ dishId, name, portion, qty, isVeg }: PublicOrderLine) => ({ dishId, name, portion, qty, isVeg });

export interface Placed {
  kot: RestaurantKot;
  table: RestaurantTableSlot;
  /** Gone once the order is billed. */
  session: QrOrderSession | undefined;
}

/** Reads, changes and stores the books in one step, so that two guests at once get tickets of their own. */
export const placeOrder = (tenantId: string, tableId: string, order: OrderRequest): Promise<Placed> =>
  changeServerCopy(tenantId, "qr_customer", (books) => place(books, tableId, order), askFor(order));

/** The floor and the dishes that the guest names. */
function askFor({ items, orderKey }: OrderRequest) {
  const dishes = listOf<RequestedItem | null>(items).slice(0, mostLines + 1);
  const keys = dishes.map((item) => `menu/${String(item?.dishId ?? "").slice(0, 200)}`);
  return { lists: ["tables"], keys: orderKey ? [...keys, `${ticketOfOrder}/${orderKey}`] : keys };
}

async function place(books: OpenBooks, tableId: string, order: OrderRequest): Promise<Placed> {
  const known = order.orderKey && (await placedBefore(books, order.orderKey));
  if (known) return known;
  const { state } = books;
  const lines = linesOf(state, order.items);
  if (!books.head || lines.length === 0) {
    return refuse(400, "INVALID_ITEMS", "No valid dishes matched the restaurant menu.");
  }
  const slot = findTable(state, tableId) ?? newGuestTable(state, tableId);
  const parts = slot.orderParts ?? [];
  if (parts.length >= mostOpenOrders || sumOf(parts, (part) => part.lines.length) >= mostOpenLines) {
    refuse(429, "TOO_MANY_ORDERS", "This table has a lot on order already. Please ask the waiter.");
  }
  const placedMs = nowMs();
  const now = new Date(placedMs).toISOString();
  const orderedAt = stampAfter(now, ...parts.map(({ at }) => at));
  const kotNumber = Math.max(1, Number(state.nextKotNumber) || 1);
  const { customerName, customerPhone, note } = order;
  const kot: RestaurantKot = {
    id: `kot_qr_${placedMs}_${kotNumber}`,
    kotNumber,
    tableId: slot.id,
    tableLabel: slot.label,
    orderType: slot.orderType || "DINE_IN",
    waiterName: waiterOf(customerName),
    orderSource: "QR_CUSTOMER",
    qrConfirmed: false,
    items: lines.map(toKotLine),
    ...(noteOf(order) && { note: noteOf(order) }),
    createdAt: now,
    ...afterClearings(state, now),
    status: "NEW",
    updatedAt: now,
    itemsChangedAt: now,
    ...(order.orderKey && { orderKey: order.orderKey }),
  };
  const session: QrOrderSession = {
    sessionId: `qrs_${randomBytes(6).toString("hex")}`,
    startedAt: orderedAt,
    editExpiresAt: new Date(placedMs + QR_EDIT_WINDOW_MS).toISOString(),
    status: "EDITABLE",
    kotNumber,
    kotId: kot.id,
    ...(customerName && { customerName }),
    ...(customerPhone && { customerPhone }),
    ...(note && { note }),
    items: lines,
    updatedAt: now,
  };
  const part: OrderPart = { id: kot.id, at: orderedAt, kotNumber, lines };
  const { bookedGuestName: _, bookedTimeSlot: __, bookedPhone: ___, ...rest } = slot;
  const table = withRunningOrder(
    {
      ...withSession(rest, session),
      status: slot.status === "BILL_PRINTED" ? slot.status : "OCCUPIED",
      startedAt: slot.startedAt ?? now,
      ...(customerName && { customerName }),
      ...(customerPhone && { customerPhone }),
      ...((customerName || customerPhone) && { guestChangedAt: stampAfter(now, slot.guestChangedAt) }),
      assignedWaiter: slot.assignedWaiter || kot.waiterName,
      // What is ordered after the print is shown to the cashier, who prints again.
      ...(slot.printedParts && { printedParts: [...slot.printedParts, kot.id] }),
    },
    [...parts, part],
  );
  return save(books, { kots: [kot], tables: [table], nextKotNumber: kotNumber + 1 }, kot.id, table.id, session);
}

/** The order of this key as it stands now. */
async function placedBefore(books: OpenBooks, orderKey: string): Promise<Placed | undefined> {
  await books.load({ keys: books.noted(`${ticketOfOrder}/${orderKey}`).map((id) => `kots/${id}`) });
  const { state } = books;
  const kot = listOf<RestaurantKot>(state.kots).findLast((ticket) => ticket.orderKey === orderKey);
  const table = kot && findTable(state, kot.tableId);
  return kot && { kot, table: table ?? unknownTable(kot.tableId), session: table && sessionOfTicket(table, kot) };
}

const sessionOfTicket = (table: RestaurantTableSlot, kot: RestaurantKot) =>
  sessionsOf(table).find(({ kotId }) => kotId === kot.id);

function newGuestTable(state: RestaurantOmniState, tableId: string): RestaurantTableSlot {
  const made = listOf<RestaurantTableSlot>(state.tables).filter((slot) => slot.isGuestMade).length;
  if (made >= mostGuestTables) refuse(404, "TABLE_NOT_FOUND", "Table not found.");
  return unknownTable(tableId);
}

async function save(
  books: OpenBooks,
  changes: Partial<RestaurantOmniState>,
  kotId: string | undefined,
  tableId: string,
  { sessionId }: QrOrderSession,
): Promise<Placed> {
  await books.join(changes);
  const { kots, tables } = books.state;
  const kot = kots.findLast(({ id }) => id === kotId);
  const table = tables.find(({ id }) => id === tableId)!;
  return { kot: kot!, table, session: sessionsOf(table).find((session) => session.sessionId === sessionId) };
}

interface OpenOrder {
  state: RestaurantOmniState;
  slot: RestaurantTableSlot;
  session: QrOrderSession | undefined;
  kot: RestaurantKot | undefined;
}

/** The phone's own order, else the table's latest. */
export const sessionAt = (table: RestaurantTableSlot, sessionId: string | undefined): QrOrderSession | undefined =>
  sessionsOf(table).find((session) => session.sessionId === sessionId) ?? table.qrSession ?? undefined;

async function openOrder(
  books: OpenBooks,
  tableId: string,
  sessionId: string | undefined,
  notFound: string,
): Promise<OpenOrder | undefined> {
  if (!books.head?.lists.tables) return refuse(404, "ORDER_NOT_FOUND", notFound);
  const slot = findTable(books.state, tableId);
  if (!slot) return undefined;
  await books.load({ keys: ticketsOn(slot) });
  const { state } = books;
  const session = sessionAt(slot, sessionId);
  return { state, slot, session, kot: session && ticketOfSession(state, slot, session) };
}

/** The guest's change: within the window, with the session he was given, and as long as nobody cooks it yet. */
export const editOrder = (tenantId: string, tableId: string, order: OrderRequest): Promise<Placed> =>
  changeServerCopy(tenantId, "qr_customer", (books) => edit(books, tableId, order), askFor(order));

async function edit(books: OpenBooks, tableId: string, order: OrderRequest): Promise<Placed> {
  const open = await openOrder(books, tableId, order.sessionId, "No active table order found.");
  if (!open) return refuse(404, "TABLE_NOT_FOUND", "Table not found.");
  const { state, slot, kot } = open;
  // The answer to this very change was lost.
  if (order.orderKey && kot?.changeKey === order.orderKey) return { kot, table: slot, session: open.session };
  const session = requireEditable(open, order.sessionId);
  const lines = linesOf(state, order.items);
  // A clock that was set back must not make this the older order.
  const ofOrder = slot.orderParts?.find(({ id }) => id === kot?.id);
  const now = stampAfter(
    nowIso(),
    session.updatedAt,
    slot.guestChangedAt,
    kot?.updatedAt,
    kot?.itemsChangedAt,
    ofOrder?.updatedAt ?? ofOrder?.at,
  );
  const guest = {
    customerName: order.customerName ?? session.customerName,
    customerPhone: order.customerPhone ?? session.customerPhone,
    note: order.note ?? session.note,
  };
  const { customerName: _, customerPhone: __, note: ___, ...kept } = session;
  const given = Object.fromEntries(Object.entries(guest).filter(([, text]) => text));
  const nextSession: QrOrderSession = { ...kept, ...given, items: lines, updatedAt: now };
  const nextKot = kot && {
    ...kot,
    waiterName: guest.customerName ? waiterOf(guest.customerName) : kot.waiterName,
    note: noteOf({ items: [], ...guest }),
    items: lines.map(toKotLine),
    updatedAt: now,
    itemsChangedAt: now,
    changeKey: order.orderKey,
  };
  const parts = (slot.orderParts ?? []).map((part) =>
    part.id === kot?.id ? { ...part, lines, updatedAt: now } : part,
  );
  const table = withRunningOrder(
    {
      ...withSession(slot, nextSession),
      ...(guest.customerName && { customerName: guest.customerName }),
      ...(guest.customerPhone && { customerPhone: guest.customerPhone }),
      ...((guest.customerName || guest.customerPhone) && { guestChangedAt: now }),
    },
    parts,
  );
  return save(books, { ...(nextKot && { kots: [nextKot] }), tables: [table] }, kot?.id, slot.id, session);
}

function requireEditable({ session, kot, slot }: OpenOrder, sessionId: string | undefined): QrOrderSession {
  const isOpen = session?.status === "EDITABLE" && !(Date.parse(session.editExpiresAt) <= nowMs());
  const touched = slot.orderParts?.find(({ from }) => from?.some(({ part }) => part === kot?.id));
  if (!session || !isOpen || touched || (kot && kot.status !== "NEW")) {
    const reason = !touched
      ? "The kitchen has started on your order"
      : isShare(touched)
        ? "Somebody has already paid for a part of your order"
        : "The restaurant has changed your order";
    const why = isOpen
      ? `${reason}, so it can't be changed any more. Please ask the waiter.`
      : "Your 5-minute edit window has ended. Order is CONFIRMED.";
    return refuse(409, "QR_ORDER_LOCKED", why, {
      qrSession: sessionFor(session, sessionId),
      serverNow: nowIso(),
    });
  }
  requireSession(session, sessionId);
  return session;
}

function requireSession(session: QrOrderSession, sessionId: string | undefined): void {
  if (session.sessionId === sessionId) return;
  refuse(403, "SESSION_MISMATCH", "Active table QR session has changed. Refreshing order status.");
}

export const confirmOrder = (tenantId: string, tableId: string, sessionId: string | undefined): Promise<Placed> =>
  changeServerCopy(tenantId, "qr_customer", (books) => confirm(books, tableId, sessionId), { lists: ["tables"] });

async function confirm(books: OpenBooks, tableId: string, sessionId: string | undefined): Promise<Placed> {
  const { slot, session, kot } = (await openOrder(books, tableId, sessionId, "No active QR order found.")) ?? {};
  if (!slot || !session) return refuse(404, "QR_SESSION_NOT_FOUND", "No active QR order found.");
  // The window that has run out was confirmed by reading the books; anybody at the table may hear that.
  if (session.status === "CONFIRMED") return { kot: kot!, table: slot, session };
  requireSession(session, sessionId);

  const confirmedAt = session.confirmedAt ?? nowIso();
  const nextKot = kot && { ...kot, qrConfirmed: true, qrConfirmedAt: confirmedAt };
  const table = withSession(slot, { ...session, status: "CONFIRMED", confirmedAt, updatedAt: nowIso() });
  return save(books, { ...(nextKot && { kots: [nextKot] }), tables: [table] }, kot?.id, slot.id, session);
}
