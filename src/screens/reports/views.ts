import type { AreaViews } from "../../ui/page/view.ts";

export const reportViews: AreaViews = {
  reports: { load: () => import("./ReportsView.tsx") },
  "monthly-profit-margin": { load: () => import("./MonthlyProfitMarginView.tsx") },
  "phase13a-tester": { load: () => import("./Phase13aTester.tsx") },
};
