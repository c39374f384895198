import type { AreaViews } from "../../ui/page/view.ts";

export const inventoryViews: AreaViews = {
  products: { load: () => import("./products/ProductCatalogScreen.tsx") },
  inventory: { load: () => import("./stock/StockView.tsx") },
};
