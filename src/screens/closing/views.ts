import type { AreaViews } from "../../ui/page/view.ts";

export const closingViews: AreaViews = {
  "daily-closing": { load: () => import("./DailyClosingScreen.tsx") },
};
