import type { AreaViews } from "../../ui/page/view.ts";

export const storeViews: AreaViews = {
  "online-storefront": { load: () => import("./OnlineStorefrontScreen.tsx") },
  "online-store-admin": { load: () => import("./admin/OnlineStoreAdminScreen.tsx") },
};
