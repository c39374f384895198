/** An order's way from the guest to the table: one step after the other, none skipped, none taken back. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { replaced } from "../../shared/lists.ts";
import { declined } from "../../shared/refused.ts";
import { allBusinesses } from "../partner/books.ts";
import { orders } from "./books.ts";
import { getRestaurantOrderById } from "./queries.ts";
import { belongsTo, checkOrderPermission, logOrderStep } from "./rights.ts";
import type {
  OrderActor,
  OrderNotes,
  OrderPermission,
  RestaurantOrder,
  RestaurantOrderResult,
  RestaurantOrderStatus,
} from "./types.ts";

export const VALID_STATUS_TRANSITIONS: Readonly<Record<RestaurantOrderStatus, readonly RestaurantOrderStatus[]>> = {
  DRAFT: ["PLACED"],
  PLACED: ["CONFIRMED", "REJECTED", "CANCELLED"],
  CONFIRMED: ["PREPARING", "CANCELLED"],
  PREPARING: ["READY", "CANCELLED"],
  READY: ["COMPLETED", "CANCELLED"],
  COMPLETED: [],
  CANCELLED: [],
  REJECTED: [],
};

export interface OrderReasonOption {
  key: string;
  label: string;
}

export const ORDER_REJECTION_REASONS: readonly OrderReasonOption[] = [
  { key: "RESTAURANT_BUSY", label: "Kitchen is at peak capacity / too busy" },
  { key: "ITEM_UNAVAILABLE", label: "Ordered items or ingredients are out of stock" },
  { key: "CLOSED", label: "Restaurant is closing or operational shift ended" },
  { key: "CUSTOMER_REQUEST", label: "Customer requested immediate cancellation" },
  { key: "OUT_OF_DELIVERY_RADIUS", label: "Delivery address is outside service radius" },
  { key: "OTHER", label: "Other operational constraint" },
];

export const ORDER_CANCELLATION_REASONS: readonly OrderReasonOption[] = [
  { key: "CUSTOMER_REQUEST", label: "Customer requested cancellation" },
  { key: "ITEM_UNAVAILABLE", label: "Item became unavailable during preparation" },
  { key: "PREPARATION_DELAY", label: "Excessive kitchen preparation delay" },
  { key: "DUPLICATE_ORDER", label: "Duplicate order placed by mistake" },
  { key: "PAYMENT_ISSUE", label: "Customer payment or authorization issue" },
  { key: "OTHER", label: "Other operational reason" },
];

export function validateStatusTransition(
  current: RestaurantOrderStatus,
  target: RestaurantOrderStatus,
): { isValid: true; error?: undefined } | { isValid: false; error: string } {
  if (VALID_STATUS_TRANSITIONS[current]?.includes(target)) return { isValid: true };
  return { isValid: false, error: `Invalid order status transition from '${current}' to '${target}'.` };
}

interface StepDetails {
  note?: string;
  rejectionReason?: string;
  cancelReason?: string;
}

export function executeStatusTransition(
  orderId: string,
  businessId: string,
  restaurantId: string,
  target: RestaurantOrderStatus,
  actor: OrderActor,
  permission: OrderPermission,
  auditAction: string,
  { note, rejectionReason, cancelReason }: StepDetails = {},
): RestaurantOrderResult {
  if (!checkOrderPermission(actor.role, permission)) {
    return declined(`Unauthorized: User with role '${actor.role}' lacks '${permission}' permission.`);
  }
  const before = ownOrder(orderId, businessId, restaurantId, actor);
  if (!before) return notFound;
  const { orderStatus: fromStatus, timeline, orderNumber } = before;
  const step = validateStatusTransition(fromStatus, target);
  if (!step.isValid) return declined(step.error);

  const now = nowIso();
  const after: RestaurantOrder = {
    ...before,
    orderStatus: target,
    updatedAt: now,
    ...stampOf(target, now),
    timeline: [
      ...timeline,
      {
        entryId: `tl_${nowMs()}_${timeline.length}`,
        status: target,
        previousStatus: fromStatus,
        timestamp: now,
        actorId: actor.id,
        actorRole: actor.role,
        actorName: actor.name || actor.email,
        note,
      },
    ],
  };
  if (target === "REJECTED") after.rejectionReason = rejectionReason || "OTHER";
  if (target === "CANCELLED") after.cancelReason = cancelReason || "OTHER";
  orders.advance(allBusinesses, replaced(orders.read(allBusinesses), before, after));
  const reason = rejectionReason ?? cancelReason;
  logOrderStep(after, actor, auditAction, { orderId, orderNumber, fromStatus, toStatus: target, note, reason });
  return { success: true, order: after };
}

const notFound = declined("Order not found or tenant access denied.");

const ownOrder = (orderId: string, businessId: string, restaurantId: string, actor: OrderActor) =>
  belongsTo(actor, { businessId, restaurantId })
    ? getRestaurantOrderById(orderId, businessId, restaurantId)
    : undefined;

const stamps = {
  CONFIRMED: "acceptedAt",
  PREPARING: "preparingAt",
  READY: "readyAt",
  COMPLETED: "completedAt",
  REJECTED: "rejectedAt",
  CANCELLED: "cancelledAt",
} as const satisfies Partial<Record<RestaurantOrderStatus, keyof RestaurantOrder>>;

const stampOf = (target: RestaurantOrderStatus, now: string): Partial<RestaurantOrder> => {
  const stamp = stamps[target as keyof typeof stamps];
  return stamp ? { [stamp]: now } : {};
};

type ForwardStep = (
  orderId: string,
  businessId: string,
  restaurantId: string,
  actor: OrderActor,
  note?: string,
) => RestaurantOrderResult;

const forwardStep =
  (target: RestaurantOrderStatus, permission: OrderPermission, usualNote: string): ForwardStep =>
  (orderId, businessId, restaurantId, actor, note) =>
    executeStatusTransition(orderId, businessId, restaurantId, target, actor, permission, `ORDER_${target}`, {
      note: note || usualNote,
    });

export const acceptRestaurantOrder = forwardStep("CONFIRMED", "orders.accept", "Order accepted by kitchen");
export const startPreparingRestaurantOrder = forwardStep(
  "PREPARING",
  "orders.prepare",
  "Kitchen started preparing food",
);
export const markRestaurantOrderReady = forwardStep("READY", "orders.ready", "Food is ready for serving/pickup");
export const completeRestaurantOrder = forwardStep("COMPLETED", "orders.complete", "Order fulfilled and completed");

export function rejectRestaurantOrder(
  orderId: string,
  businessId: string,
  restaurantId: string,
  actor: OrderActor,
  reason: string,
  note?: string,
): RestaurantOrderResult {
  if (!reason) return declined("Rejection reason is required to reject an order.");
  const details = { note: note || `Rejected: ${reason}`, rejectionReason: reason };
  return executeStatusTransition(
    orderId,
    businessId,
    restaurantId,
    "REJECTED",
    actor,
    "orders.reject",
    "ORDER_REJECTED",
    details,
  );
}

export function cancelRestaurantOrder(
  orderId: string,
  businessId: string,
  restaurantId: string,
  actor: OrderActor,
  reason: string,
  note?: string,
): RestaurantOrderResult {
  if (!reason) return declined("Cancellation reason is required to cancel an order.");
  const details = { note: note || `Cancelled: ${reason}`, cancelReason: reason };
  return executeStatusTransition(
    orderId,
    businessId,
    restaurantId,
    "CANCELLED",
    actor,
    "orders.cancel",
    "ORDER_CANCELLED",
    details,
  );
}

/** Notes may change in every status; one that is not named stays, an empty text clears it. */
export function updateRestaurantOrderNotes(
  orderId: string,
  businessId: string,
  restaurantId: string,
  actor: OrderActor,
  notes: OrderNotes,
): RestaurantOrderResult {
  if (!checkOrderPermission(actor.role, "orders.update")) {
    return declined("Unauthorized: User lacks permission to update order notes.");
  }
  const before = ownOrder(orderId, businessId, restaurantId, actor);
  if (!before) return notFound;
  const after: RestaurantOrder = {
    ...before,
    notes: {
      customerNote: notes.customerNote ?? before.notes.customerNote,
      restaurantNote: notes.restaurantNote ?? before.notes.restaurantNote,
      kitchenNote: notes.kitchenNote ?? before.notes.kitchenNote,
    },
    updatedAt: nowIso(),
  };
  orders.advance(allBusinesses, replaced(orders.read(allBusinesses), before, after));
  const { orderNumber } = before;
  logOrderStep(after, actor, "ORDER_UPDATED", { orderId, orderNumber, action: "NOTES_UPDATED" });
  return { success: true, order: after };
}
