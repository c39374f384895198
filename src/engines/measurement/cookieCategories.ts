/** What the site may keep on a visitor's device, in the four kinds that he decides about. */
import { publicDefaultOrigin } from "../../utils/publicWebsite/brand.ts";

/**
 * These strings are also the keys of the stored consent record. After a rename, a choice stored
 * under the old key no longer counts for the new one, which falls back to the default of the
 * consent engine, where everything optional is refused.
 */
export type CookieCategory = "NECESSARY" | "PREFERENCES" | "ANALYTICS" | "MARKETING";

/**
 * One row of the list of cookies. All fields are texts to be read, and no cookie is set or expired
 * from them.
 */
export interface CookieUsage {
  name: string;
  domain: string;
  /**
   * Wording such as "180 days" or "Session", not a number to reckon with. The row for the consent
   * record has to be kept in step with CONSENT_RETENTION_DAYS by hand, since the real expiry is
   * computed from that constant.
   */
  retention: string;
  purpose: string;
}

export interface CookieCategoryDefinition {
  category: CookieCategory;
  name: string;
  badge: "Required" | "Optional";
  /**
   * Tells that the visitor has no choice here. The rule itself is kept by the consent engine,
   * which compares the category with "NECESSARY" and does not read this flag, so changing it alone
   * neither frees nor locks a category.
   */
  isRequired: boolean;
  description: string;
  purpose: string;
  cookiesUsed: readonly CookieUsage[];
}

const domain = publicDefaultOrigin().replace(/^https?:\/\//, "");
/**
 * Turns short rows of name, retention and purpose into full records and gives all of them the same
 * domain. The order within a row is fixed, and as all three are strings, the compiler does not
 * notice two that are swapped.
 */
const cookies = (...rows: readonly (readonly [name: string, retention: string, purpose: string])[]): CookieUsage[] =>
  rows.map(([name, retention, purpose]) => ({ name, domain, retention, purpose }));

/**
 * Has one definition for each CookieCategory. The type does not enforce this, so a category added
 * to the union needs its own definition here as well as a default in the consent engine.
 */
export const COOKIE_CATEGORY_DEFINITIONS: readonly CookieCategoryDefinition[] = [
  {
    category: "NECESSARY",
    name: "Strictly Necessary & Security",
    badge: "Required",
    isRequired: true,
    description:
      "Without them the site cannot work: sign-in, the way to the right shop, checkout security, and remembering this very choice.",
    purpose: "Routing, session validation, fraud and forgery defence, keeping your privacy choice",
    cookiesUsed: cookies(
      ["festiqo_session_token", "Session", "Encrypted authentication context"],
      ["festiqo_cookie_consent_v1", "180 days", "Preserves cookie privacy choices"],
      ["festiqo_tenant_id", "30 days", "Multi-tenant routing context"],
    ),
  },
  {
    category: "PREFERENCES",
    name: "Functionality & Preferences",
    badge: "Optional",
    isRequired: false,
    description: "Remember your display theme, your language, and your city or store.",
    purpose: "Interface customisation and non-sensitive local settings",
    cookiesUsed: cookies(
      ["festiqo_ui_theme", "365 days", "Dark/Light display theme preference"],
      ["festiqo_locale_pref", "365 days", "Language and regional currency format"],
      ["festiqo_recent_location", "30 days", "Remembers delivery pin code search"],
    ),
  },
  {
    category: "ANALYTICS",
    name: "Performance & Product Analytics",
    badge: "Optional",
    isRequired: false,
    description: "Show us how visitors move through the site: popular restaurants, busy pages and slow spots.",
    purpose: "Aggregated usage telemetry, anonymous funnel analysis, performance monitoring",
    cookiesUsed: cookies(
      ["_ga", "730 days", "Google Analytics 4 unique visitor metric"],
      ["_ga_XXXXXXXXXX", "730 days", "Maintains session state in GA4"],
      ["festiqo_perf_metric", "30 days", "Core Web Vitals latency telemetry"],
    ),
  },
  {
    category: "MARKETING",
    name: "Marketing & Attribution",
    badge: "Optional",
    isRequired: false,
    description: "Measure which campaigns and partners brought you here.",
    purpose: "Campaign (UTM) tracking, referral attribution and ad-conversion checks",
    cookiesUsed: cookies(
      ["festiqo_utm_source", "30 days", "Digital marketing campaign attribution"],
      ["festiqo_partner_ref", "30 days", "Partner referral tracking"],
      ["_fbp", "90 days", "Meta conversion measurement"],
      ["_gcl_au", "90 days", "Google Ads conversion tracking"],
    ),
  },
];
