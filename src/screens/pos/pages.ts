import type { AreaPages } from "../../ui/view.ts";

export const posPages: AreaPages = {
  "quick-bill": { load: () => import("./quick/QuickBillingPos.tsx") },
};
