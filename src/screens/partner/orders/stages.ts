/** The way of an order as the board shows it: each stage with the one step that leads on. */
import {
  restaurantOrderEngine as engine,
  type OrderPermission,
  type RestaurantOrder,
  type RestaurantOrderStatus,
} from "../../../engines/partnerOrders/index.ts";
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";

/**
 * Names no target status: which status follows is the engine's business, behind take.
 */
export interface OrderStep {
  /** On the board's cards, and at the foot of the opened order. */
  label: string;
  fullLabel: string;
  permission: OrderPermission;
  /**
   * Typed after one engine method, so the others have to fit its signature. Called as
   * step.take(...), it gets the step as "this", so a method put here must not count on "this"
   * being the engine.
   */
  take: typeof engine.acceptRestaurantOrder;
  /** Said when the engine gives no reason. */
  failed: string;
}

export interface Stage {
  status: RestaurantOrderStatus;
  title: string;
  step?: OrderStep;
}

/**
 * Listed in the order in which an order moves. Drafts, cancelled and rejected orders have no stage
 * here.
 */
export const stages: readonly Stage[] = [
  {
    status: "PLACED",
    title: "New Placed",
    step: {
      label: "Accept",
      fullLabel: "Accept Order",
      permission: "orders.accept",
      take: engine.acceptRestaurantOrder,
      failed: "Failed to accept order",
    },
  },
  {
    status: "CONFIRMED",
    title: "Confirmed",
    step: {
      label: "Start Cooking",
      fullLabel: "Start Preparing",
      permission: "orders.prepare",
      take: engine.startPreparingRestaurantOrder,
      failed: "Failed to advance order to preparing",
    },
  },
  {
    status: "PREPARING",
    title: "In Kitchen",
    step: {
      label: "Mark Ready",
      fullLabel: "Mark Food Ready",
      permission: "orders.ready",
      take: engine.markRestaurantOrderReady,
      failed: "Failed to mark order as ready",
    },
  },
  {
    status: "READY",
    title: "Ready for Pickup",
    step: {
      label: "Complete",
      fullLabel: "Complete Fulfillment",
      permission: "orders.complete",
      take: engine.completeRestaurantOrder,
      failed: "Failed to complete order",
    },
  },
  { status: "COMPLETED", title: "Fulfilled Today" },
];

/**
 * A placed order gives "Accept". A completed one has a stage without a step and a cancelled one
 * has no stage; both give undefined, which callers must handle.
 */
export const stepOf = ({ orderStatus }: RestaurantOrder): OrderStep | undefined =>
  stages.find(({ status }) => status === orderStatus)?.step;

/**
 * Covers statuses without a stage too; the Record type makes the compiler ask for a tone when a
 * status is added.
 */
export const statusTones: Record<RestaurantOrderStatus, BadgeTone> = {
  DRAFT: "gray",
  PLACED: "yellow",
  CONFIRMED: "blue",
  PREPARING: "purple",
  READY: "green",
  COMPLETED: "gray",
  CANCELLED: "red",
  REJECTED: "red",
};
