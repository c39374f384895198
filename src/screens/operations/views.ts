import type { AreaViews } from "../../ui/page/view.ts";

export const operationsViews: AreaViews = {
  "platform-observability-center": { load: () => import("./observability/PlatformObservabilityCenter.tsx") },
};
