import type { AreaPages } from "../../ui/page/view.ts";

export const websitePages: AreaPages = {
  landing: { load: () => import("./landing/MerchantLandingPage.tsx") },
  legal: { load: () => import("./legalPages/LegalRegistryPage.tsx") },
};
