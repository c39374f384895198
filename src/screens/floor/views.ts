import type { AreaViews } from "../../ui/view.ts";

export const floorViews: AreaViews = {
  "restaurant-tables": { load: () => import("./tables/TableManagement.tsx") },
};
