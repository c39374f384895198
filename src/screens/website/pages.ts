import type { AreaPages } from "../../ui/page/view.ts";

export const websitePages: AreaPages = {
  legal: { load: () => import("./legalPages/LegalRegistryPage.tsx") },
};
