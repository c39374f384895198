/** The desk for everything that the platform's visitors, customers and partners read: documents, pages, apps, cookies. */
import { dropAppChanges, getAdminApps, memory, updateAppDistribution } from "./apps.ts";
import {
  getComplianceActivityLog,
  getLegalEntityConfig,
  publishPolicyWithAudit,
  updateLegalEntityConfig,
} from "./changes.ts";
import {
  getAnalyticsCatalog,
  getCookieStorageInventory,
  getModuleHealthStatuses,
  getOverviewMetrics,
  getPartnerAgreementsOverview,
} from "./modules.ts";
import { getPublicPagesList, getSeoAuditList, getSitemapRobotsHealth } from "./pages.ts";
import { authorizeAction } from "./rights.ts";

export { type AdminAppEntry, type AppChanges, isLiveApp } from "./apps.ts";
export type { ModuleHealthStatus } from "./modules.ts";
export type { SeoAuditEntry } from "./pages.ts";
export {
  CONTROL_CENTER_ADMIN,
  CONTROL_CENTER_PERMISSIONS,
  SAMPLE_TENANT_ADMIN,
  SAMPLE_TENANT_STAFF,
} from "./rights.ts";

/**
 * One object through which the desk is read and changed. The reset is narrower than its name: it
 * drops app statuses, texts and links, but leaves published policies and the legal entity record
 * as they are, although they are changed through the same object. Code that needs a full fresh
 * start has to reset the legal engine separately. `keepState` likewise belongs to the memory of
 * app statuses alone.
 */
export const AdminControlCenterEngine = {
  getModuleHealthStatuses,
  getOverviewMetrics,

  authorizeAction,
  publishPolicyWithAudit,
  updateLegalEntityConfig,
  getLegalEntityConfig,
  updateAppDistribution,

  getPublicPagesList,
  getSeoAuditList,
  getSitemapRobotsHealth,
  getAdminApps,
  getCookieStorageInventory,
  getAnalyticsCatalog,
  getPartnerAgreementsOverview,
  getComplianceActivityLog,

  resetToInitialState: dropAppChanges,
  keepState: memory.keepState,
};
