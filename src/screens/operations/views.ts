/*
 * Ties the view names of the operations area to their screens. Each import sits inside a `load`
 * function, so a screen's module is fetched when its view is loaded and not together with this
 * list. The import above is of a type alone and brings no code.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const operationsViews: AreaViews = {
  "admin-control-center": { load: () => import("./controlCenter/AdminControlCenter.tsx") },
  "operational-governance-center": { load: () => import("./governance/OperationalGovernanceCenter.tsx") },
  "operational-alerting-center": { load: () => import("./alerting/OperationalAlertingCenter.tsx") },
  "durable-jobs-scheduler-center": { load: () => import("./jobs/DurableJobsSchedulerCenter.tsx") },
  "platform-observability-center": { load: () => import("./observability/PlatformObservabilityCenter.tsx") },
  "security-operations-center": { load: () => import("./security/SecurityOperationsCenter.tsx") },
  "data-governance-center": { load: () => import("./dataGovernance/DataGovernanceCenter.tsx") },
  "resilience-disaster-recovery-center": { load: () => import("./resilience/ResilienceDisasterRecoveryCenter.tsx") },
};
