/*
 * Maps the landing page to a loader that imports it on demand.
 */
import type { AreaPages } from "../../ui/page/view.ts";

export const welcomePages: AreaPages = {
  landing: { load: () => import("./WelcomePage.tsx") },
};
