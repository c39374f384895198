import type { AreaViews } from "../../ui/page/view.ts";

export const purchaseViews: AreaViews = {
  purchases: { load: () => import("./PurchaseManagerScreen.tsx"), drawsPageBar: true },
  "raw-materials": { load: () => import("./vendors/SupplierKhataScreen.tsx") },
};
