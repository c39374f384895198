import type { AreaViews } from "../../ui/view.ts";

export const industryViews: AreaViews = {
  "industry-manager": { load: () => import("./IndustryModuleManager.tsx") },
};
