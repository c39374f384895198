import type { AreaPages } from "../../ui/page/view.ts";

export const posPages: AreaPages = {
  "quick-bill": { load: () => import("./quick/QuickBillingPos.tsx") },
};
