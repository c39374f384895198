/*
 * Maps the measurement view's name to its lazily imported screen.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const measurementViews: AreaViews = {
  "admin-analytics-measurement": { load: () => import("./AdminAnalyticsMeasurement.tsx") },
};
