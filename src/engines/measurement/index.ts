/**
 * What is measured of the dining site's visitors, and what they allow. The engines begin in this order, because each listens
 * to those before it; they are fetched by the first screen that needs them, never at a counter's start.
 */

export {
  GA_CONFIG_KEY,
  GA_CONSENT_DEFAULTS,
  type GoogleAnalyticsConfig,
  GoogleAnalyticsIntegration,
  isMeasuring,
} from "./analyticsTag.ts";
export { ATTRIBUTION_KEY, type AttributionTouch, MarketingAttributionEngine } from "./attribution.ts";
export { ANALYTICS_EVENT_CATALOG, type AnalyticsCatalogEntry } from "./catalogue.ts";
export {
  COOKIE_CATEGORY_DEFINITIONS,
  type CookieCategory,
  type CookieCategoryDefinition,
} from "./cookieCategories.ts";
export {
  COOKIE_CONSENT_KEY,
  type CookieChoices,
  CookieConsentEngine,
  type CookieConsentRecord,
} from "./cookieConsent.ts";
export { MEASUREMENT_UPDATED_EVENT } from "./events.ts";
export { type AppDownloadClick, ConversionFunnelTracker } from "./funnel.ts";
export { type AnalyticsAuditEntry, AnalyticsEventGateway, type AnalyticsGateStatus } from "./gateway.ts";
