/**
 * What the page would tell Google Analytics 4: the events that the gateway lets through, and which consent stands. The tag
 * itself is loaded by nobody here; where a deployment brings one, it is handed everything, else it is only written down.
 */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memoryOf } from "../../utils/memory.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { CookieConsentEngine as consent } from "./cookieConsent.ts";
import { MEASUREMENT_UPDATED_EVENT } from "./events.ts";
import { type AnalyticsEvent, AnalyticsEventGateway as gateway } from "./gateway.ts";

export interface ConsentModeState {
  ad_storage: "granted" | "denied";
  ad_user_data: "granted" | "denied";
  ad_personalization: "granted" | "denied";
  analytics_storage: "granted" | "denied";
  personalization_storage: "granted" | "denied";
  functionality_storage: "granted" | "denied";
  security_storage: "granted" | "denied";
}

export interface GoogleAnalyticsConfig {
  measurementId: string;
  isEnabled: boolean;
  enableDebugMode: boolean;
  anonymizeIp: boolean;
  defaultConsentMode: ConsentModeState;
  sendPageViewOnLoad: boolean;
}

export interface GtagCallRecord {
  id: string;
  timestamp: string;
  command: string;
  action: string;
  params: Record<string, unknown>;
}

declare global {
  interface Window {
    gtag?: (command: string, action: string, params: Record<string, unknown>) => void;
  }
}

export const GA_CONFIG_KEY = "festiqo_ga_config";
/** Whether somebody has put a stream of his own in the place of the sample. */
export const isMeasuring = ({ measurementId }: Pick<GoogleAnalyticsConfig, "measurementId">): boolean =>
  !!measurementId && !measurementId.includes("XXXXX");

export const GA_CONSENT_DEFAULTS: Readonly<ConsentModeState> = {
  ad_storage: "denied",
  ad_user_data: "denied",
  ad_personalization: "denied",
  analytics_storage: "denied",
  personalization_storage: "denied",
  functionality_storage: "granted",
  security_storage: "granted",
};
export const GA_DEFAULT_CONFIG: Readonly<GoogleAnalyticsConfig> = {
  measurementId: "G-XXXXXXXXXX",
  isEnabled: true,
  enableDebugMode: false,
  anonymizeIp: true,
  defaultConsentMode: GA_CONSENT_DEFAULTS,
  sendPageViewOnLoad: true,
};

const maxCalls = 100;

const memory = memoryOf(() => ({
  config: storedConfig(),
  consentMode: { ...GA_CONSENT_DEFAULTS } as ConsentModeState,
  calls: [] as readonly GtagCallRecord[],
}));

/** While a suite tries everything out, the real tag hears nothing. */
let isTagResting = false;

export const GoogleAnalyticsIntegration = {
  loadConfig(): void {
    memory.now.config = storedConfig();
  },
  getConfig: (): GoogleAnalyticsConfig => ({ ...memory.now.config }),
  updateConfig,
  syncConsentStateFromEngine,
  getConsentModeState: (): ConsentModeState => ({ ...memory.now.consentMode }),
  isConsentModeV2Active: (): boolean => !!memory.now.consentMode && memory.now.config.isEnabled,
  dispatchGtag,
  handleGatewayEvent,
  trackPageView,
  getDispatchedGtagCalls: (): GtagCallRecord[] => [...memory.now.calls],
  resetToInitialState(): void {
    Object.assign(memory.now, { calls: [], config: { ...GA_DEFAULT_CONFIG } });
    syncConsentStateFromEngine();
  },
  keepState: memory.keepState,
  /** Answers the way to let the page's tag hear again. */
  restTag(): () => void {
    const before = isTagResting;
    isTagResting = true;
    return () => {
      isTagResting = before;
    };
  },
};

syncConsentStateFromEngine();
// After the gateway, which hears of a decision first: what waited for it goes out before the new consent is told.
consent.subscribe(syncConsentStateFromEngine);
gateway.subscribe(handleGatewayEvent);

function storedConfig(): GoogleAnalyticsConfig {
  try {
    return { ...GA_DEFAULT_CONFIG, ...JSON.parse(safeStorage.getItem(GA_CONFIG_KEY) ?? "null") };
  } catch {
    return { ...GA_DEFAULT_CONFIG };
  }
}

function updateConfig(changes: Partial<GoogleAnalyticsConfig>): GoogleAnalyticsConfig {
  memory.now.config = { ...memory.now.config, ...changes };
  safeStorage.setItem(GA_CONFIG_KEY, JSON.stringify(memory.now.config));
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
  return { ...memory.now.config };
}

function syncConsentStateFromEngine(): ConsentModeState {
  const of = (category: string) => (consent.isCategoryAllowed(category) ? "granted" : "denied");
  const marketing = of("MARKETING");
  memory.now.consentMode = {
    ad_storage: marketing,
    ad_user_data: marketing,
    ad_personalization: marketing,
    analytics_storage: of("ANALYTICS"),
    personalization_storage: of("PREFERENCES"),
    functionality_storage: "granted",
    security_storage: "granted",
  };
  dispatchGtag("consent", "update", { ...memory.now.consentMode });
  return { ...memory.now.consentMode };
}

function dispatchGtag(command: string, action: string, params: Record<string, unknown>): void {
  const call = { id: newId("gtag", 4), timestamp: nowIso(), command, action, params };
  memory.now.calls = withNewest(call, memory.now.calls, maxCalls);
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
  if (isTagResting || typeof window === "undefined") return;
  try {
    window.gtag?.(command, action, params);
  } catch (error) {
    console.error("Error in window.gtag invocation:", error);
  }
}

function handleGatewayEvent({ eventName, category, parameters, url, path, title }: AnalyticsEvent): void {
  // What the site needs for itself is no business of Google's, unless the visitor has agreed to be measured.
  const isAllowed = consent.isCategoryAllowed(category === "NECESSARY" ? "ANALYTICS" : category);
  if (!memory.now.config.isEnabled || !isAllowed) return;
  dispatchGtag("event", eventName, {
    ...parameters,
    anonymize_ip: memory.now.config.anonymizeIp,
    page_location: url,
    page_path: path,
    page_title: title,
  });
}

function trackPageView(pagePath: string, pageTitle?: string): void {
  const title = pageTitle || globalThis.document?.title || pagePath;
  const parameters = { page_path: pagePath, page_title: title };
  gateway.trackEvent("page_view", "ANALYTICS", parameters, { path: pagePath, title });
}
