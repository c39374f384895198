/*
 * Maps the view id "android-mobile" to a dynamic import, so that its screen loads on demand.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const companionViews: AreaViews = {
  "android-mobile": { load: () => import("./AndroidMobileAppScreen.tsx") },
};
