import type { AreaViews } from "../../ui/page/view.ts";

export const industryViews: AreaViews = {
  "industry-manager": { load: () => import("./IndustryModuleManager.tsx") },
};
