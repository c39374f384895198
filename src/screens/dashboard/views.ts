import type { AreaViews } from "../../ui/page/view.ts";

const shopsDay = () => import("./shop/ShopDashboard.tsx");

export const shopDashboard: AreaViews = {
  dashboard: { load: shopsDay, opensEarly: true },
  // The cashier's own screen counts tables and kitchen expenses. A shop's cashier begins with the shop's day.
  "cashier-dashboard": {
    load: shopsDay,
    opensEarly: true,
    when: ({ industry }) => industry !== "RESTAURANT_CAFE_KESTRAVA",
  },
};

export const restaurantDashboard: AreaViews = {
  dashboard: {
    load: () => import("./restaurant/RestaurantDashboard.tsx"),
    when: ({ industry }) => industry === "RESTAURANT_CAFE_KESTRAVA",
  },
};
