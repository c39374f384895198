import type { AreaViews } from "../../ui/page/view.ts";

export const partnerViews: AreaViews = {
  "restaurant-partner": { load: () => import("./PartnerPortal.tsx") },
  "phase11a-tester": { load: () => import("./suites/Phase11aTester.tsx") },
};
