import type { AreaViews } from "../../ui/view.ts";

export const shopDashboard: AreaViews = {
  dashboard: { load: () => import("./shop/ShopDashboard.tsx") },
};

export const restaurantDashboard: AreaViews = {
  dashboard: {
    load: () => import("./restaurant/RestaurantDashboard.tsx"),
    when: ({ industry }) => industry === "RESTAURANT_CAFE_KESTRAVA",
  },
};
