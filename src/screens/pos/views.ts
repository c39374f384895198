/*
 * Offers the counter screen, imported on demand, to industries other than
 * RESTAURANT_CAFE_KESTRAVA.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const posViews: AreaViews = {
  "sales-pos": {
    load: () => import("./SalesPos.tsx"),
    drawsPageBar: true,
    when: ({ industry }) => industry !== "RESTAURANT_CAFE_KESTRAVA",
  },
};
