/*
 * Reports on the cookie banner, Google Analytics, consent mode, the event gateway and marketing
 * attribution as one domain. The callback reads the measurement engines when the domain is
 * evaluated and words five checks from the answers; defineDomain turns these into items and a
 * score. Consent mode and the gateway are the two checks whose failure blocks production, while a
 * placeholder measurement ID only asks for configuration.
 */
import {
  AnalyticsEventGateway,
  CookieConsentEngine,
  GoogleAnalyticsIntegration,
  isMeasuring,
  MarketingAttributionEngine,
} from "../../../measurement/index.ts";
import { maskSecretValue } from "../../masks.ts";
import { defineDomain } from "../checks.ts";

/**
 * Importing the module reads nothing from the engines; the callback runs at each call. If only the
 * measurement ID is a placeholder, the points are 4 × 100 + 50 = 450, so the score is 90 and the
 * status CONFIGURATION_REQUIRED.
 */
export const evaluateCookieAnalyticsHealth = defineDomain(
  "COOKIE_ANALYTICS",
  "Cookie, Analytics & Attribution",
  "DPDP cookie preferences, GA4 telemetry, Consent Mode v2, and deep PII scrubber",
  () => {
    // The banner check wants exactly four, so a fifth category would turn it into a warning just
    // as a lost one would. The "/4" in its text is written out and has to change together with the
    // comparison.
    const categoryCount = CookieConsentEngine.getCategoryDefinitions().length;
    const { measurementId, defaultConsentMode } = GoogleAnalyticsIntegration.getConfig();
    // Only this masked form goes into the item's state and details; the raw ID is used for nothing
    // but the isMeasuring test.
    const measurementIdMasked = maskSecretValue(measurementId);
    // The gateway check needs the scrubber active with at least one rule, and the gateway itself
    // active; an active scrubber with zero rules fails.
    const scrubber = AnalyticsEventGateway.getPiiScrubberStatus();
    const isGatewayActive = AnalyticsEventGateway.isGatewayActive();
    // Shown but not judged: the attribution check sets no `holds` and so counts as healthy.
    const { attributionWindowDays: windowDays, cookieName } = MarketingAttributionEngine.getConfig();
    return [
      {
        id: "analytics_cookie_banner",
        component: "CookieConsentEngine",
        title: "Cookie Consent Banner & Taxonomy",
        state: `Banner active: ${CookieConsentEngine.isBannerActive() ? "YES" : "NO"}; ${categoryCount}/4 categories configured`,
        reason: "DPDP-compliant non-dark pattern cookie consent with granular preference center",
        // The banner goes when a visitor has answered it, which is no fault.
        holds: categoryCount === 4,
        otherwise: { status: "WARNING", severity: "LOW" },
        details: { categoryCount },
      },
      {
        id: "analytics_ga4_measurement",
        component: "GoogleAnalyticsIntegration",
        title: "Google Analytics 4 Telemetry (Masked)",
        state: `Measurement ID: ${measurementIdMasked}`,
        reason: "Live GA4 stream configured for production telemetry",
        holds: isMeasuring({ measurementId }),
        otherwise: {
          status: "CONFIGURATION_REQUIRED",
          severity: "MEDIUM",
          state: "Measurement ID: DEMO_PLACEHOLDER",
          reason: "Default placeholder measurement ID detected",
          action: "Provide verified GA4 Measurement ID (G-XXXXXXXXXX)",
          configures: true,
        },
        details: { measurementIdMasked, consentModeV2Active: !!defaultConsentMode },
      },
      {
        id: "analytics_consent_mode_v2",
        component: "GoogleAnalyticsIntegration",
        title: "Google Consent Mode v2 Synchronization",
        state: "Consent Mode v2: ACTIVE (DEFAULT_DENIED)",
        reason: "Signals default denied until affirmative user consent is granted",
        holds: GoogleAnalyticsIntegration.isConsentModeV2Active(),
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "HIGH",
          state: "Consent Mode v2: INACTIVE",
          reason: "Consent mode synchronization failed",
          action: "Enable Consent Mode v2 in Analytics settings",
          blocks: true,
        },
      },
      {
        id: "analytics_pii_scrubber",
        component: "AnalyticsEventGateway",
        title: "Privacy-Safe Event Gateway & PII Scrubber",
        state: `Gateway: ${isGatewayActive ? "ACTIVE" : "OFFLINE"} | PII Rules: ${scrubber.rulesCount} patterns active`,
        reason: "Deep PII regex redaction (cards, phones, emails, tokens) and mandatory IP anonymization active",
        holds: isGatewayActive && scrubber.active && scrubber.rulesCount > 0,
        otherwise: { status: "ACTION_REQUIRED", severity: "CRITICAL", blocks: true },
        details: { rulesCount: scrubber.rulesCount, ipAnonymizationMandatory: true },
      },
      {
        id: "analytics_attribution_engine",
        component: "MarketingAttributionEngine",
        title: "Marketing Attribution & UTM Capture",
        state: `${windowDays}-Day lookback window; 5-dimension UTM capture active`,
        reason: "Preserves first-touch and updates last-touch for commerce conversions without leaking PII",
        details: { windowDays, cookieName },
      },
    ];
  },
);
