/** What a step makes of a ticket. Who may take it, and from where, is asked before. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { allBusinesses } from "../partner/books.ts";
import { isOpenOrder, restaurantOrderEngine as orderEngine } from "../partnerOrders/index.ts";
import { tickets } from "./books.ts";
import { isActiveTicket, ticketsOf } from "./queries.ts";
import type { KitchenActor, KitchenOrderTicket, KitchenTicketItem, KotTimelineEntry } from "./types.ts";

/** A ticket as it is after a step, at a moment. */
type Change = (kot: KitchenOrderTicket, now: string) => Partial<KitchenOrderTicket>;

export const started: Change = ({ items, startedAt }, now) => ({
  status: "PREPARING",
  items: items.map((item) => (item.status === "PENDING" ? { ...item, status: "PREPARING" } : item)),
  startedAt: startedAt ?? now,
});

export const readied: Change = ({ items, startedAt }, now) => ({
  status: "READY",
  items: items.map((item) => readyItem(item, now)),
  startedAt: startedAt ?? now,
  readyAt: now,
});

export const readyItem = (item: KitchenTicketItem, now: string): KitchenTicketItem => ({
  ...item,
  status: "READY",
  preparedQuantity: item.quantity,
  preparedAt: now,
});

export const completed: Change = (_, now) => ({ status: "COMPLETED", completedAt: now });

export const cancelled =
  (cancelReason: string): Change =>
  (_, now) => ({ status: "CANCELLED", cancelledAt: now, cancelReason });

/** Takes the step, with a line in the ticket's own story when there is something to tell. */
export function take(kot: KitchenOrderTicket, change: Change, actor: KitchenActor, note?: string): KitchenOrderTicket {
  const now = nowIso();
  const after = { ...kot, ...change(kot, now) };
  const previousStatus = after.status === kot.status ? undefined : kot.status;
  if (note) after.timeline = [...kot.timeline, storyLine(after, now, actor, note, previousStatus)];
  const all = replaced(tickets.read(allBusinesses), kot, after);
  tickets.advance(allBusinesses, isActiveTicket(after) ? all : withoutOldest(all, after));
  return after;
}

export const storyLine = (
  { status }: Pick<KitchenOrderTicket, "status">,
  timestamp: string,
  { id, role, name, email }: KitchenActor,
  note: string,
  previousStatus?: KitchenOrderTicket["status"],
): KotTimelineEntry => ({
  entryId: newId("ktl", 4),
  status,
  ...(previousStatus && { previousStatus }),
  timestamp,
  actorId: id,
  actorRole: role,
  actorName: name || email,
  note,
});

/** Of each outlet. */
const mostFinished = 500;

/**
 * Finished tickets would grow for ever. One whose order is still open stays: without it the kitchen would take the order
 * for a new one and cook it again.
 */
function withoutOldest(
  all: readonly KitchenOrderTicket[],
  { businessId, restaurantId }: KitchenOrderTicket,
): readonly KitchenOrderTicket[] {
  const finished = all.filter(
    (kot) => !isActiveTicket(kot) && kot.businessId === businessId && kot.restaurantId === restaurantId,
  );
  if (finished.length <= mostFinished) return all;
  const outdated = new Set(
    finished.slice(mostFinished).filter(({ orderId }) => {
      const order = orderEngine.getRestaurantOrderById(orderId, businessId, restaurantId);
      return !order || !isOpenOrder(order);
    }),
  );
  return outdated.size ? all.filter((kot) => !outdated.has(kot)) : all;
}

/**
 * Kitchen and orders are one thing seen twice: an accepted order is in preparation once its ticket is, and ready with the
 * last dish. An order that nobody has accepted yet waits for that.
 */
export function moveOrderAlong({ orderId, businessId, restaurantId }: KitchenOrderTicket, actor: KitchenActor): void {
  const order = orderEngine.getRestaurantOrderById(orderId, businessId, restaurantId);
  if (order?.orderStatus !== "CONFIRMED" && order?.orderStatus !== "PREPARING") return;
  const ofOrder = ticketsOf(businessId, restaurantId).filter(
    (kot) => kot.orderId === orderId && kot.status !== "CANCELLED",
  );
  const cook = { ...actor, name: actor.name ?? actor.email, businessId, restaurantId };
  const where = [orderId, businessId, restaurantId, cook] as const;
  if (order.orderStatus === "CONFIRMED" && ofOrder.some(({ status }) => status !== "QUEUED")) {
    orderEngine.startPreparingRestaurantOrder(...where, "Kitchen station started food preparation");
  }
  if (ofOrder.length && ofOrder.every(({ status }) => status === "READY" || status === "COMPLETED")) {
    // Refused, and rightly so, while the order is not in preparation.
    const note = "Kitchen tickets completed - order ready for pickup/dispatch";
    orderEngine.markRestaurantOrderReady(...where, note);
  }
}
