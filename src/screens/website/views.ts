/*
 * Maps the public website view to a loader that imports its screen on demand.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const websiteViews: AreaViews = {
  "public-website": { load: () => import("./dining/PublicWebsite.tsx") },
};
