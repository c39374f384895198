import type { AreaPages } from "../../ui/page/view.ts";

/** No view opens it: it belongs to the developer mode. */
export const suitePages: AreaPages = {
  "phase4a-tester": { load: () => import("./Phase4aTester.tsx") },
};
