/**
 * Keeps the kitchen and the orders in step, whoever changed one of them and in which window: new orders get their ticket,
 * cancelled ones lose it, and what was finished on one side is finished on the other.
 */
import { groupedBy } from "../../shared/lists.ts";
import { logAs } from "../partner/audit.ts";
import { savePartner } from "../partner/savePartner.ts";
import { restaurantOrderEngine as orderEngine, type RestaurantOrder } from "../partnerOrders/index.ts";
import { isActiveTicket, ticketsOf } from "./queries.ts";
import { cancelled, completed, moveOrderAlong, readied, take } from "./steps.ts";
import { createKitchenOrderTickets, wishOf } from "./tickets.ts";
import type { KitchenActor, KitchenOrderTicket } from "./types.ts";

/** One thing to do, and the order that it is about. */
interface Task {
  orderNumber: string;
  act(): unknown;
}

const toCook = new Set<RestaurantOrder["orderStatus"]>(["PLACED", "CONFIRMED", "PREPARING"]);

/** Nothing is done yet: most times there is nothing to do, and nobody has to wait for a turn. */
function tasksOf(businessId: string, restaurantId: string, actor: KitchenActor): Task[] {
  const byOrder = groupedBy(ticketsOf(businessId, restaurantId), ({ orderId }) => orderId);
  const orders = orderEngine.listOrdersAtWork(businessId, restaurantId);
  const missing = orders
    .filter(({ orderId, orderStatus }) => toCook.has(orderStatus) && !byOrder.has(orderId))
    // The oldest order gets the first number.
    .toReversed()
    .map(({ orderId, orderNumber, createdAt: orderedAt }) => ({
      orderNumber,
      act: () => createKitchenOrderTickets({ businessId, restaurantId, orderId, actor, orderedAt }),
    }));
  const atWork = new Map(orders.map((order) => [order.orderId, order]));
  const apart = [...byOrder].flatMap(([orderId, ofOrder]) => {
    const isOpen = ofOrder.some(isActiveTicket);
    // An order that ended is never looked up again once its tickets have ended, too.
    const order =
      atWork.get(orderId) ?? (isOpen && orderEngine.getRestaurantOrderById(orderId, businessId, restaurantId));
    return order ? ofOrder.flatMap((kot) => taskFor(kot, order, ofOrder, actor) ?? []) : [];
  });
  return [...missing, ...apart];
}

function taskFor(
  kot: KitchenOrderTicket,
  order: RestaurantOrder,
  ofOrder: readonly KitchenOrderTicket[],
  actor: KitchenActor,
): Task | undefined {
  const task = (act: () => unknown): Task => ({ orderNumber: kot.orderNumber, act });
  const { kotId, kotNumber, orderId, status } = kot;
  const { orderStatus } = order;
  if (isActiveTicket(kot)) {
    if (orderStatus === "CANCELLED" || orderStatus === "REJECTED") {
      return task(() => {
        const after = take(kot, cancelled("Order cancelled"), actor, "KOT cancelled: Order cancelled");
        logAs(actor, after, "KOT_CANCELLED", { kotId, kotNumber, orderId, cancelReason: "Order cancelled" });
      });
    }
    if (orderStatus === "READY" && status !== "READY") {
      return task(() => {
        const after = take(kot, readied, actor, "Order marked ready at the order board");
        logAs(actor, after, "KOT_READY", { kotId, kotNumber, orderId });
      });
    }
    if (orderStatus === "COMPLETED") {
      return task(() => {
        const after = take(kot, completed, actor, "Order handed over at the order board");
        logAs(actor, after, "KOT_COMPLETED", { kotId, kotNumber, orderId });
      });
    }
    const specialInstructions = wishOf(order);
    if ((kot.specialInstructions || undefined) !== specialInstructions) {
      return task(() => take(kot, () => ({ specialInstructions }), actor, "Kitchen note changed at the order board"));
    }
  }
  const isBehind =
    (orderStatus === "CONFIRMED" && status !== "QUEUED" && status !== "CANCELLED") ||
    (orderStatus === "PREPARING" &&
      ofOrder.every((each) => each.status === "READY" || each.status === "COMPLETED" || each.status === "CANCELLED") &&
      status !== "CANCELLED");
  return isBehind ? task(() => moveOrderAlong(kot, actor)) : undefined;
}

/** Answers a sentence when an order could not be taken over; the others are, all the same. */
export function catchUpWithOrders(businessId: string, restaurantId: string, actor: KitchenActor): string | undefined {
  const failed: string[] = [];
  for (const { orderNumber, act } of tasksOf(businessId, restaurantId, actor)) {
    try {
      const answer = act() as { success?: boolean; error?: string } | undefined;
      if (answer?.success === false) failed.push(`${orderNumber}: ${answer.error}`);
    } catch (error) {
      failed.push(`${orderNumber}: ${error instanceof Error ? error.message : error}`);
    }
  }
  return failed.length ? `Not in the kitchen yet: ${failed.join(" ")}` : undefined;
}

export const isBehindOrders = (businessId: string, restaurantId: string, actor: KitchenActor): boolean =>
  tasksOf(businessId, restaurantId, actor).length > 0;

/**
 * A step at a kitchen screen. The windows take turns; each first learns what became of the orders, so that nobody cooks
 * what was cancelled a moment ago, and "done" is said only once it is on disk.
 */
export const kitchenAndSave = <Result>(
  businessId: string,
  restaurantId: string,
  actor: KitchenActor,
  step: (failure: string | undefined) => Result,
) => savePartner(() => step(catchUpWithOrders(businessId, restaurantId, actor)));
