import type { AreaViews } from "../../ui/page/view.ts";

export const restaurantViews: AreaViews = {
  "sales-pos": {
    load: () => import("./RestaurantTouchPos.tsx"),
    drawsPageBar: true,
    saysGuestOrders: true,
    when: ({ industry }) => industry === "RESTAURANT_CAFE_KESTRAVA",
  },
  "restaurant-kot": { load: () => import("./KitchenView.tsx"), drawsPageBar: true, saysGuestOrders: true },
};
