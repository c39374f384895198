/*
 * Ties each menu view's id to a loader that imports its screen on demand.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const menuViews: AreaViews = {
  "restaurant-menu": { load: () => import("./RestaurantMenuStock.tsx") },
  "event-catering": { load: () => import("./events/EventCateringOrders.tsx") },
};
