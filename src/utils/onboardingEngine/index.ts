/** The business profile: who the shop is, its logo, and how far its set-up has come. */
export { auditLogsStore } from "./audit.ts";
export { DEFAULT_BUSINESS_PROFILE, DEMO_BUSINESS_ID, DEMO_OWNER_EMAIL } from "./demoShops.ts";
export { BUSINESS_TYPES, completeOnboarding, ONBOARDING_STEPS, saveOnboardingStep } from "./onboarding.ts";
export {
  assertTenantIsolation,
  BUSINESS_PROFILE_UPDATED_EVENT,
  buildFallbackProfile,
  businessProfilesStore,
  getBusinessProfile,
  getBusinessProfileCopy,
  listBusinessMemberships,
  loadSavedProfileOverride,
  PROFILE_OVERRIDES_STORAGE_KEY,
  putBusinessProfile,
  removeBusinessLogo,
  saveProfileOverride,
  updateBusinessProfile,
  uploadBusinessLogo,
} from "./profiles.ts";
export type {
  BusinessMembership,
  BusinessProfile,
  InvoiceSettings,
  LogoUploadRequest,
  OnboardingCompletionResult,
  PostalAddress,
  ProfileAuditEntry,
  TaxSettings,
} from "./types.ts";
