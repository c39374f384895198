import type { AreaViews } from "../../ui/page/view.ts";

export const suiteViews: AreaViews = {
  "phase4b-tester": { load: () => import("./Phase4bTester.tsx") },
  "phase5a-tester": { load: () => import("./Phase5aTester.tsx") },
  "phase5b-tester": { load: () => import("./Phase5bTester.tsx") },
  "phase6a-tester": { load: () => import("./Phase6aTester.tsx") },
  "phase6b-tester": { load: () => import("./Phase6bTester.tsx") },
  "phase7a-tester": { load: () => import("./Phase7aTester.tsx") },
  "phase8a-tester": { load: () => import("./Phase8aTester.tsx") },
  "phase9a-tester": { load: () => import("./Phase9aTester.tsx") },
  "phase9c3-tester": { load: () => import("./Phase9c3Tester.tsx") },
  "phase12-tester": { load: () => import("./Phase12Tester.tsx") },
  "phase14-tester": { load: () => import("./Phase14Tester.tsx") },
  "phase15-tester": { load: () => import("./Phase15Tester.tsx") },
  "phase16-tester": { load: () => import("./Phase16Tester.tsx") },
  "phase18-tester": { load: () => import("./Phase18Tester.tsx") },
  "phase25-legal-tester": { load: () => import("./Phase25LegalTester.tsx") },
  "phase26-trust-tester": { load: () => import("./Phase26TrustTester.tsx") },
  "phase33-observability-tester": { load: () => import("./Phase33ObservabilityTester.tsx") },
  "phase34-resilience-tester": { load: () => import("./Phase34ResilienceTester.tsx") },
  "phase19-tester": { load: () => import("./Phase19Tester.tsx") },
  "phase24-commerce-tester": { load: () => import("./Phase24CommerceTester.tsx") },
};
