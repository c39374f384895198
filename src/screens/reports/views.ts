import type { AreaViews } from "../../ui/page/view.ts";

export const reportViews: AreaViews = {
  reports: { load: () => import("./ReportsView.tsx") },
  "phase13a-tester": { load: () => import("./Phase13aTester.tsx") },
};
