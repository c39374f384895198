/** The way of an order through the shop, in the words of its keys. */
import type { OnlineOrder, OrderStatus } from "../../../engines/onlineStore/index.ts";
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";

export const statusLooks: Record<OrderStatus, readonly [word: string, tone: BadgeTone]> = {
  CONFIRMED: ["New", "yellow"],
  PROCESSING: ["Packing", "blue"],
  READY: ["Ready", "green"],
  COMPLETED: ["Done", "gray"],
  CANCELLED: ["Cancelled", "gray"],
  REJECTED: ["Rejected", "gray"],
};

export const isWaiting = ({ orderStatus }: OnlineOrder): boolean =>
  orderStatus === "CONFIRMED" || orderStatus === "PROCESSING" || orderStatus === "READY";

export function nextStep(order: OnlineOrder): readonly [status: OrderStatus, label: string] | undefined {
  switch (order.orderStatus) {
    case "CONFIRMED":
      return ["PROCESSING", "Packing shuru"];
    case "PROCESSING":
      return ["READY", "Ready hai"];
    case "READY":
      return ["COMPLETED", order.fulfillmentMode === "DELIVERY" ? "Delivered" : "Customer le gaya"];
    case "REJECTED":
      return ["PROCESSING", "Phir bhi lein"];
    default:
      return undefined;
  }
}
