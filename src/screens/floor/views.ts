import type { AreaViews } from "../../ui/view.ts";

export const floorViews: AreaViews = {
  "restaurant-tables": { load: () => import("./tables/TableManagement.tsx") },
  "waiter-app": { load: () => import("./waiter/WaiterApp.tsx") },
};
