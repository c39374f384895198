import type { AreaViews } from "../../ui/page/view.ts";

export const integrationViews: AreaViews = {
  integrations: { load: () => import("./IntegrationHubScreen.tsx") },
  "integration-tester": { load: () => import("./IntegrationTester.tsx") },
};
