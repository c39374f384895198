import type { AreaPages } from "../../ui/page/view.ts";

export const signInPages: AreaPages = {
  "sign-in": { load: () => import("./AuthScreen.tsx") },
  "staff-login": { load: () => import("./StaffLoginPortal.tsx") },
  "shop-setup": { load: () => import("./ShopSetupScreen.tsx") },
};
