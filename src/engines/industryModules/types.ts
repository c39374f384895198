/** Industry modules: what a kind of business can switch on, and what one business has switched on. */

export type IndustryDomain =
  "RESTAURANT" | "GENERAL_COMMERCE" | "ELECTRONICS" | "AUTOMOTIVE" | "HOSPITALITY" | "HEALTHCARE" | "SPECIALIZED";

/** How finished a module or feature is, the same for everybody. */
export type IndustryReleaseStage = "ACTIVE" | "BETA" | "COMING_SOON";

/** What a module is in one business. */
export type IndustryModuleStatus = "AVAILABLE" | "ENABLED" | "DISABLED" | "SUSPENDED";

export type IndustrySettings = Record<string, boolean | number | string>;

export interface IndustryNavItem {
  id: string;
  label: string;
  iconName: string;
  badge?: string;
  requiredPermission: string;
  group: string;
}

/**
 * One catalogue entry, the same for all businesses; what a business made of it is an
 * InstalledIndustryModule.
 */
export interface IndustryModuleDefinition {
  industryCode: string;
  domain: IndustryDomain;
  businessType: string;
  parentDomain?: IndustryDomain;
  displayName: string;
  description: string;
  status: IndustryReleaseStage;
  version: string;
  iconName: string;
  category: string;
  supportedFeatures: string[];
  defaultNavigation: IndustryNavItem[];
  defaultPermissions: string[];
  defaultSettings: IndustrySettings;
  requiredCoreDependencies: string[];
}

/**
 * A row of the registry: industryCode and status come from the first module in the catalogue that
 * supports the feature.
 */
export interface IndustryFeatureEntry {
  featureId: string;
  name: string;
  industryCode: string;
  description: string;
  status: IndustryReleaseStage;
}

export interface IndustryFeaturePack {
  packId: string;
  name: string;
  domain: IndustryDomain;
  features: string[];
}

/**
 * The state of one module in one business. An entry exists even while the status is AVAILABLE, and
 * enabledFeatures is then empty.
 */
export interface InstalledIndustryModule {
  moduleId: string;
  industryCode: string;
  domain: IndustryDomain;
  businessType: string;
  version: string;
  status: IndustryModuleStatus;
  enabledFeatures: string[];
  settings: IndustrySettings;
  enabledAt?: string;
  disabledAt?: string;
  suspendedAt?: string;
  /**
   * Given at suspension, where it is mandatory, and removed again when the module is reactivated.
   */
  suspendedReason?: string;
  lastConfiguredAt?: string;
  lastConfiguredBy?: string;
}

export interface BusinessIndustryConfig {
  businessId: string;
  primaryIndustry: string;
  primaryDomain: IndustryDomain;
  businessType: string;
  optionalSecondaryIndustries: string[];
  industryModuleVersion: string;
  industryStatus: "ACTIVE";
  /**
   * Keyed by industryCode, such as "HOTEL". Several modules can be ENABLED at once, since a new
   * primary industry leaves the former one running.
   */
  installedModules: Record<string, InstalledIndustryModule>;
  createdAt: string;
  updatedAt: string;
}

export interface IndustryActor {
  actorId: string;
  actorEmail: string;
  actorRole: string;
}

/**
 * There is no failed form of this result: a refused change is thrown. A call that changes nothing,
 * such as enabling an enabled module, still returns it with a message saying so.
 */
export interface IndustryOperationResult {
  success: true;
  config: BusinessIndustryConfig;
  /** For a toast. */
  message: string;
}

/**
 * The actor's fields lie directly in the record, so an entry keeps the role held at the time of
 * the action.
 */
export interface IndustryAuditRecord extends IndustryActor {
  id: string;
  businessId: string;
  action: string;
  industryCode?: string;
  moduleId?: string;
  metadata?: Record<string, unknown>;
  timestamp: string;
}

export interface IndustryOutboxEvent {
  id: string;
  eventType: string;
  businessId: string;
  industryCode: string;
  payload: Record<string, unknown>;
  createdAt: string;
  processed: boolean;
  retryCount: number;
}
