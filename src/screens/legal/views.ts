/*
 * Maps four legal view names to loaders; a screen's module is imported only when its load function
 * is called.
 */
import type { AreaViews } from "../../ui/page/view.ts";

export const legalViews: AreaViews = {
  "customer-legal-center": { load: () => import("./CustomerLegalCenter.tsx") },
  "customer-privacy-center": { load: () => import("./privacy/CustomerPrivacyCenter.tsx") },
  "admin-legal-management": { load: () => import("./management/AdminLegalManagement.tsx") },
  "admin-trust-console": { load: () => import("./trust/AdminTrustConsole.tsx") },
};
