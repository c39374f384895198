/** The steps from the first page to an order, a partner or an app: each sent through the gateway and counted here. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memoryOf } from "../../utils/memory.ts";
import { MarketingAttributionEngine as attribution } from "./attribution.ts";
import { type EventParameters, AnalyticsEventGateway as gateway } from "./gateway.ts";

/**
 * One step as it was counted in this page, with the parameters that the tracker passed. Its id is
 * made here and is not the eventId that the gateway answers.
 */
export interface FunnelStepRecord {
  id: string;
  step: string;
  timestamp: string;
  parameters: EventParameters;
}

export interface AppDownloadClick {
  appId: string;
  appName: string;
  /** "ANDROID", "IOS", "WEB". */
  platform: string;
  sourcePlacement: string;
  targetUrl: string;
  /**
   * If campaign or partner is left out, trackAppDownloadClick fills it from the visitor's current
   * attribution.
   */
  campaignId?: string;
  partnerId?: string;
}

const maxHistory = 100;
/**
 * These steps are listed with 0 even when nothing has happened yet, so a reader of the counts
 * finds each of them.
 */
const stages = [
  "page_view",
  "view_item",
  "add_to_cart",
  "begin_checkout",
  "purchase",
  "partner_signup_intent",
  "app_download_click",
  "lead_submitted",
];

const memory = memoryOf(() => ({ history: [] as readonly FunnelStepRecord[] }));

export const ConversionFunnelTracker = {
  trackPageView(routeId: string, pageTitle: string): void {
    // Read at the moment of the step, so a campaign that is captured later does not change steps
    // already recorded.
    const { utm, partner } = campaign();
    step("page_view", "ANALYTICS", {
      route_id: routeId,
      page_title: pageTitle,
      utm_source: utm.utm_source,
      utm_campaign: utm.utm_campaign,
      partner_id: partner,
    });
  },

  trackViewRestaurant(restaurantId: string, name: string, cuisines: readonly string[] = []): void {
    // An empty list joins to an empty text, which gives way to the fallback. ["Thai", "Indian"]
    // becomes "Thai, Indian".
    const cuisine = cuisines.join(", ") || "Mixed Cuisine";
    step("view_item", "ANALYTICS", { restaurant_id: restaurantId, restaurant_name: name, cuisine });
  },

  trackBeginCheckout(cartTotal: number, itemCount: number): void {
    step("begin_checkout", "ANALYTICS", { cart_total: cartTotal, item_count: itemCount, currency: "INR" });
  },

  trackPurchaseSuccess(orderId: string, value: number, tax: number): void {
    const { utm, partner } = campaign();
    // Filed under MARKETING, so a visitor who allows only ANALYTICS has his purchase blocked by
    // the gateway, yet it still counts in the local funnel.
    step("purchase", "MARKETING", {
      order_id: orderId,
      value,
      tax,
      currency: "INR",
      campaign_id: utm.utm_campaign,
      partner_id: partner,
    });
  },

  trackPartnerSignupIntent(partnerTrack: string): void {
    const { utm, referral } = campaign();
    step("partner_signup_intent", "MARKETING", {
      partner_track: partnerTrack,
      utm_source: utm.utm_source,
      utm_campaign: utm.utm_campaign,
      referral_code: referral.referralCode ?? referral.ref,
    });
  },

  trackAppDownloadClick(click: AppDownloadClick): void {
    const { utm, partner } = campaign();
    step("app_download_click", "ANALYTICS", {
      app_id: click.appId,
      app_name: click.appName,
      platform: click.platform,
      placement: click.sourcePlacement,
      target_url: click.targetUrl,
      campaign_id: click.campaignId ?? utm.utm_campaign,
      partner_id: click.partnerId ?? partner,
    });
  },

  recordLocalFunnel,
  getFunnelHistory: (): FunnelStepRecord[] => [...memory.now.history],
  getFunnelCounts,
  resetToInitialState: memory.beginAnew,
  keepState: memory.keepState,
};

/**
 * Without any attribution both parts become empty objects, so the trackers can read their fields
 * and get undefined instead of failing.
 */
function campaign() {
  const { utm = {}, referral = {} } = attribution.getCurrentAttribution() ?? {};
  return { utm, referral, partner: referral.partnerId ?? referral.ref };
}

/** Counted whatever the gateway decides: the history stays within this page. */
function step(name: string, category: string, parameters: EventParameters): void {
  // The gateway's answer is not looked at: a step that is blocked, or waits for consent, is
  // recorded below all the same.
  gateway.trackEvent(name, category, parameters);
  recordLocalFunnel(name, parameters);
}

function recordLocalFunnel(name: string, parameters: EventParameters): void {
  // Takes any name, not only the stages above. Used directly, it counts a step without sending it
  // through the gateway.
  const record = { id: newId("fnl", 4), step: name, timestamp: nowIso(), parameters };
  memory.now.history = withNewest(record, memory.now.history, maxHistory);
}

/**
 * Counts what the history still holds, not all that ever happened, since the history is given a
 * limit of 100. Two page views and one purchase give page_view 2, purchase 1 and 0 for the other
 * stages. A name outside the stages gets its own key from its first record on.
 */
function getFunnelCounts(): Record<string, number> {
  const counts: Record<string, number> = Object.fromEntries(stages.map((stage) => [stage, 0]));
  for (const { step: name } of memory.now.history) counts[name] = (counts[name] ?? 0) + 1;
  return counts;
}
