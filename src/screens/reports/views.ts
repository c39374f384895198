import type { AreaViews } from "../../ui/page/view.ts";

export const reportViews: AreaViews = {
  "phase13a-tester": { load: () => import("./Phase13aTester.tsx") },
};
