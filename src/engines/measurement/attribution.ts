/** Which campaign or partner brought a visitor, from the first touch to the last, for as long as the window is open. */
import { dayMs, nowIso, nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { Refused } from "../../shared/refused.ts";
import { memoryOf } from "../../utils/memory.ts";
import { publicDefaultOrigin } from "../../utils/publicWebsite/brand.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { CookieConsentEngine as consent } from "./cookieConsent.ts";
import { MEASUREMENT_UPDATED_EVENT } from "./events.ts";
import { AnalyticsEventGateway as gateway } from "./gateway.ts";
import { scrubAddress } from "./scrub.ts";

const utmNames = ["utm_source", "utm_medium", "utm_campaign", "utm_term", "utm_content", "gclid", "fbclid"] as const;
const referralNames = ["ref", "partnerId", "referralCode"] as const;

/** A name without a value takes the earlier one away. */
export type UtmValues = Partial<Record<(typeof utmNames)[number], string | undefined>>;
export type ReferralValues = Partial<Record<(typeof referralNames)[number] | "couponCode", string | undefined>>;

export interface AttributionTouch {
  attributionId: string;
  utm: UtmValues;
  referral: ReferralValues;
  firstTouchTimestamp: string;
  lastTouchTimestamp: string;
  /** Of the last touch. */
  landingPage: string;
  referrer: string;
  expiresAt: string;
  isExpired: boolean;
}

export interface AttributionConfig {
  attributionWindowDays: number;
  allowCrossDomain: boolean;
  enableCookieStorage: boolean;
  cookieName: string;
}

export const ATTRIBUTION_KEY = "festiqo_marketing_attribution_v1";
export const ATTRIBUTION_DEFAULT_CONFIG: Readonly<AttributionConfig> = {
  attributionWindowDays: 30,
  allowCrossDomain: true,
  enableCookieStorage: true,
  cookieName: ATTRIBUTION_KEY,
};
const inDays = (days: number): string => new Date(nowMs() + days * dayMs).toISOString();

const memory = memoryOf(() => ({
  touch: storedTouch(),
  config: { ...ATTRIBUTION_DEFAULT_CONFIG } as AttributionConfig,
}));

export const MarketingAttributionEngine = {
  loadState(): void {
    memory.now.touch = storedTouch();
  },
  saveState(touch: AttributionTouch): void {
    hold(touch);
    store(touch);
  },
  parseUrlParameters,
  parseAndCaptureAttribution,
  getCurrentAttribution,
  getAttribution,
  setAttributionWindowDays,
  getConfig: (): AttributionConfig => ({ ...memory.now.config }),
  clearAttribution,
  resetToInitialState(): void {
    clearAttribution();
    memory.now.config = { ...ATTRIBUTION_DEFAULT_CONFIG };
  },
  keepState: memory.keepState,
};

/** What was only held until the visitor had decided is written down then, or leaves the device. */
consent.subscribe(({ status }) => {
  if (status === "UNDECIDED") return;
  if (!consent.isCategoryAllowed("MARKETING")) safeStorage.removeItem(ATTRIBUTION_KEY);
  else if (memory.now.touch) store(memory.now.touch);
});

function storedTouch(): AttributionTouch | undefined {
  try {
    const found = JSON.parse(safeStorage.getItem(ATTRIBUTION_KEY) ?? "null") as AttributionTouch | null;
    return found && Date.parse(found.expiresAt) > nowMs() ? { ...found, isExpired: false } : undefined;
  } catch {
    return undefined;
  }
}

const store = (touch: AttributionTouch): void => safeStorage.setItem(ATTRIBUTION_KEY, JSON.stringify(touch));

function hold(touch: AttributionTouch | undefined): void {
  memory.now.touch = touch;
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
}

function clearAttribution(): void {
  safeStorage.removeItem(ATTRIBUTION_KEY);
  hold(undefined);
}

/** Only these names count; an address cannot bring a role or a tenant along. */
function parseUrlParameters(address: string): { utm: UtmValues; referral: ReferralValues } {
  const utm: UtmValues = {};
  const referral: ReferralValues = {};
  try {
    const query = new URL(address, publicDefaultOrigin()).searchParams;
    const take = <Name extends string>(
      into: Partial<Record<Name, string | undefined>>,
      name: Name,
      from: string = name,
    ) => {
      const raw = query.get(from);
      if (raw) into[name] = raw.replace(/[<>"';(){}[\]]/g, "").trim() || undefined;
    };
    for (const name of utmNames) take(utm, name);
    for (const name of referralNames) take(referral, name);
    for (const name of ["promo", "coupon"]) take(referral, "couponCode", name);
  } catch (error) {
    console.error("Failed to parse attribution URL:", error);
  }
  return { utm, referral };
}

function parseAndCaptureAttribution(address: string, referrer?: string): AttributionTouch | undefined {
  const { utm, referral } = parseUrlParameters(address);
  const before = memory.now.touch;
  if (Object.keys(utm).length + Object.keys(referral).length === 0) return before;
  const now = nowIso();
  const touch: AttributionTouch = {
    attributionId: before?.attributionId ?? newId("attr", 4),
    utm: { ...before?.utm, ...utm },
    referral: { ...before?.referral, ...referral },
    firstTouchTimestamp: before?.firstTouchTimestamp ?? now,
    lastTouchTimestamp: now,
    // A link in a mail may carry more than the campaign.
    landingPage: scrubAddress(address),
    referrer: scrubAddress(referrer ?? globalThis.document?.referrer ?? ""),
    expiresAt: inDays(memory.now.config.attributionWindowDays),
    isExpired: false,
  };
  hold(touch);
  if (consent.isCategoryAllowed("MARKETING")) store(touch);
  const parameters = {
    source: utm.utm_source,
    medium: utm.utm_medium,
    campaign: utm.utm_campaign,
    partner_id: referral.partnerId ?? referral.ref,
    has_gclid: !!utm.gclid,
    has_fbclid: !!utm.fbclid,
  };
  gateway.trackEvent("campaign_touch", "MARKETING", parameters, { url: address, referrer });
  return touch;
}

function getCurrentAttribution(): AttributionTouch | undefined {
  const { touch } = memory.now;
  if (!touch) return undefined;
  if (Date.parse(touch.expiresAt) > nowMs()) return { ...touch };
  if (!touch.isExpired) memory.now.touch = { ...touch, isExpired: true };
  return undefined;
}

function getAttribution(): AttributionTouch {
  const now = nowIso();
  return (
    getCurrentAttribution() ?? {
      attributionId: "attr_initial",
      utm: {},
      referral: {},
      firstTouchTimestamp: now,
      lastTouchTimestamp: now,
      landingPage: publicDefaultOrigin(),
      referrer: "",
      expiresAt: inDays(ATTRIBUTION_DEFAULT_CONFIG.attributionWindowDays),
      isExpired: false,
    }
  );
}

/** From the next touch on. */
function setAttributionWindowDays(days: number): void {
  if (typeof days !== "number" || !(days >= 1 && days <= 90)) {
    const code = "INVALID_ATTRIBUTION_WINDOW";
    throw new Refused(code, `${code}: Must be between 1 and 90 days.`);
  }
  memory.now.config = { ...memory.now.config, attributionWindowDays: days };
  raiseEvent(MEASUREMENT_UPDATED_EVENT);
}
