import type { AreaViews } from "../../ui/page/view.ts";

export const operationsViews: AreaViews = {
  "operational-governance-center": { load: () => import("./governance/OperationalGovernanceCenter.tsx") },
  "platform-observability-center": { load: () => import("./observability/PlatformObservabilityCenter.tsx") },
};
