/** The events that the site may send, and what each of them tells. */
import type { CookieCategory } from "./cookieCategories.ts";

/**
 * The gateway checks names against this list and not against the catalogue below, so a new event
 * has to be added here before trackEvent lets it pass. An entry in the catalogue alone leaves it
 * rejected as unknown.
 */
export const ALLOWED_ANALYTICS_EVENTS = [
  "page_view",
  "view_item",
  "add_to_cart",
  "begin_checkout",
  "purchase",
  "partner_signup_intent",
  "app_download_click",
  "lead_submitted",
  "campaign_touch",
  "session_init",
  "user_scroll",
  "menu_page_view",
  "partner_click",
  "order_simulation",
  "ad_conversion",
  "pre_consent_view",
  "queued_view",
] as const;

/**
 * Describes an event for readers. The gateway takes the category from the caller of trackEvent and
 * does not look it up here, so a changed category must be changed at the calling place too, for
 * example in the funnel's steps.
 */
export interface AnalyticsCatalogEntry {
  eventName: string;
  category: CookieCategory;
  consentRequired: "ANALYTICS" | "MARKETING" | "NONE";
  standardParameters: readonly string[];
  description: string;
  isEnabled: boolean;
}

/**
 * Builds one entry, so that category and consentRequired cannot disagree: "MARKETING" gives
 * "MARKETING", while "NECESSARY" gives "NONE". PREFERENCES is a cookie category as well, but it is
 * not accepted here, because consentRequired has no value for it.
 */
const entry = (
  eventName: string,
  category: "NECESSARY" | "ANALYTICS" | "MARKETING",
  description: string,
  ...standardParameters: string[]
): AnalyticsCatalogEntry => ({
  eventName,
  category,
  consentRequired: category === "NECESSARY" ? "NONE" : category,
  standardParameters,
  description,
  isEnabled: true,
});

/**
 * Evaluated when the module loads, so the helper above has to stand before it. The strings after
 * the description are gathered into standardParameters, which means that the order of the first
 * three arguments matters.
 */
export const ANALYTICS_EVENT_CATALOG: readonly AnalyticsCatalogEntry[] = [
  entry(
    "page_view",
    "ANALYTICS",
    "Tracks public storefront navigation, routes, and page title views.",
    "page_path",
    "page_title",
    "utm_source",
    "utm_campaign",
  ),
  entry(
    "app_download_click",
    "ANALYTICS",
    "Measures clicks on Android, iOS, and Web app download distribution buttons.",
    "app_id",
    "app_name",
    "platform",
    "placement",
  ),
  entry(
    "view_item",
    "ANALYTICS",
    "Triggers when a customer browses a restaurant menu or catalog item.",
    "restaurant_id",
    "restaurant_name",
    "cuisine",
  ),
  entry(
    "add_to_cart",
    "ANALYTICS",
    "A customer puts a dish into the cart.",
    "item_id",
    "item_name",
    "quantity",
    "price",
  ),
  entry(
    "begin_checkout",
    "ANALYTICS",
    "Customer navigates into checkout flow before payment.",
    "cart_total",
    "item_count",
    "currency",
  ),
  entry(
    "purchase",
    "MARKETING",
    "Successful order finalization and digital commerce conversion.",
    "order_id",
    "value",
    "tax",
    "currency",
    "campaign_id",
  ),
  entry(
    "partner_signup_intent",
    "MARKETING",
    "A restaurant or a rider wants to become a partner.",
    "partner_track",
    "utm_source",
    "referral_code",
  ),
  entry(
    "campaign_touch",
    "MARKETING",
    "Marketing attribution touchpoint capturing UTM campaign parameters.",
    "source",
    "medium",
    "campaign",
    "has_gclid",
  ),
  entry(
    "session_init",
    "NECESSARY",
    "Critical CSRF and multi-tenant session initialization.",
    "session_id",
    "timestamp",
  ),
];
