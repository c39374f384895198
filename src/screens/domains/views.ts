import type { AreaViews } from "../../ui/page/view.ts";

export const domainViews: AreaViews = {
  "custom-domain-branding": { load: () => import("./CustomDomainBrandingScreen.tsx") },
};
