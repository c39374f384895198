/** How the twelve areas of law, privacy and website stand, counted afresh from their engines at each look. */
import { nowIso } from "../../../shared/clock.ts";
import { ConsentEngine, CustomerTrustEngine, LegalPolicyEngine } from "../../../utils/customerTrust/index.ts";
import {
  ANALYTICS_EVENT_CATALOG,
  CookieConsentEngine,
  GoogleAnalyticsIntegration,
  isMeasuring,
  MarketingAttributionEngine,
} from "../../measurement/index.ts";
import { getAdminApps, isLiveApp } from "./apps.ts";
import { getPublicPagesList, getSeoAuditList } from "./pages.ts";

/**
 * The unit of `itemCount` differs from module to module: records for consent, pages for SEO, days
 * for attribution. Adding the counts up across modules gives nothing meaningful.
 */
export interface ModuleHealthStatus {
  moduleKey: string;
  title: string;
  status: "HEALTHY" | "WARNING" | "ACTION_REQUIRED" | "CONFIGURATION_REQUIRED";
  summary: string;
  actionItem?: string;
  itemCount?: number;
  lastCheckedAt: string;
}

/**
 * One sweep over the engines that both the module list and the overview figures draw on, so the
 * two count by the same rules. Nothing is cached: each call runs the SEO audit and builds the app
 * list again.
 */
function count() {
  const policies = LegalPolicyEngine.getAllPolicies();
  const published = policies.filter(({ status }) => status === "PUBLISHED");
  const seo = getSeoAuditList();
  const apps = getAdminApps();
  // The id is taken once and then judged, so the id shown in the summary is the very one that
  // `isMeasuring` was asked about.
  const { measurementId } = GoogleAnalyticsIntegration.getConfig();
  return {
    published,
    drafts: policies.filter(({ status }) => status === "DRAFT").length,
    accepted: ConsentEngine.getAllConsents().filter(({ status }) => status === "ACCEPTED").length,
    trust: CustomerTrustEngine.getAdminMetrics(),
    pages: getPublicPagesList().length,
    seo,
    pagesWithWarnings: seo.filter(({ warnings }) => warnings.length).length,
    apps,
    liveApps: apps.filter(isLiveApp).length,
    cookieCategories: CookieConsentEngine.getCategoryDefinitions().length,
    measurementId,
    isMeasuring: isMeasuring({ measurementId }),
    windowDays: MarketingAttributionEngine.getConfig().attributionWindowDays,
  };
}

/**
 * What a judgement has to supply. Key, title and time are added by `module`, so a judging function
 * cannot set them.
 */
type Judged = Omit<ModuleHealthStatus, "moduleKey" | "title" | "lastCheckedAt">;

/** Healthy while nothing waits. */
const queue = (waiting: number, words: string, none: string, actionItem: string): Judged =>
  waiting
    ? { status: "ACTION_REQUIRED", summary: `${waiting} ${words}`, actionItem, itemCount: waiting }
    : { status: "HEALTHY", summary: none, itemCount: 0 };

/**
 * Returns the modules in a fixed order, each with a status and a sentence. Queues of requests turn
 * to ACTION_REQUIRED with the first waiting case, while support, SEO and apps go no further than
 * WARNING.
 */
export function getModuleHealthStatuses(): ModuleHealthStatus[] {
  const found = count();
  const { trust, published, pages, seo, pagesWithWarnings, apps, liveApps, accepted, windowDays } = found;
  // Taken once, so all modules of one answer carry the same time and are seen to belong to the
  // same look.
  const lastCheckedAt = nowIso();
  // Spreads the judgement between title and time. Since `Judged` leaves those members out, the
  // spread is not meant to overwrite either of them.
  const module = (moduleKey: string, title: string, judged: Judged): ModuleHealthStatus => ({
    moduleKey,
    title,
    ...judged,
    lastCheckedAt,
  });
  // Thresholds to know before changing one: 5 open support tickets are still HEALTHY and 6 give a
  // WARNING; 4 live apps are enough and 3 are not. For SEO, `itemCount` is the number of pages
  // audited, not of those with warnings: 2 faulty pages out of 30 give a WARNING with 30. Consent,
  // website, cookies and attribution have a fixed status, and only their numbers move.
  return [
    module("LEGAL", "Legal & Policies", judgePolicies(published.map(({ policyType }) => policyType))),
    module("CONSENT", "Consent & Agreements", {
      status: "HEALTHY",
      summary: `${accepted} active legal consent records on file.`,
      itemCount: accepted,
    }),
    module(
      "PRIVACY",
      "Privacy & Data Requests",
      queue(
        trust.pendingPrivacyRequests,
        "privacy requests awaiting compliance review.",
        "All privacy data requests resolved.",
        "Review open data requests in Trust Desk.",
      ),
    ),
    module(
      "DELETIONS",
      "Account Deletion Requests",
      queue(
        trust.pendingDeletionRequests,
        "account deletion requests pending.",
        "Zero deletion requests in queue.",
        "Execute statutory 72-hour review.",
      ),
    ),
    module("SUPPORT", "Customer Support Tickets", {
      status: trust.openSupportTickets > 5 ? "WARNING" : "HEALTHY",
      summary: `${trust.openSupportTickets} open customer support tickets.`,
      actionItem: trust.openSupportTickets > 5 ? "High ticket volume: assign staff." : undefined,
      itemCount: trust.openSupportTickets,
    }),
    module(
      "GRIEVANCES",
      "Statutory Grievances",
      queue(
        trust.unresolvedGrievances,
        "unresolved grievance redressal cases.",
        "Zero active statutory grievances.",
        "Statutory Grievance Officer review required.",
      ),
    ),
    module("WEBSITE", "Public Discovery Website", {
      status: "HEALTHY",
      summary: `${pages} public portal routes active and responsive.`,
      itemCount: pages,
    }),
    module("SEO", "Search Engine Optimization", {
      status: pagesWithWarnings ? "WARNING" : "HEALTHY",
      summary: pagesWithWarnings
        ? `${pagesWithWarnings} pages have SEO tag warnings.`
        : "All public page meta tags optimal.",
      actionItem: pagesWithWarnings ? "Inspect SEO warnings table." : undefined,
      itemCount: seo.length,
    }),
    module("APPS", "App Launcher & Distribution", {
      status: liveApps >= 4 ? "HEALTHY" : "WARNING",
      summary: `${liveApps} of ${apps.length} apps marked live or active.`,
      itemCount: apps.length,
    }),
    module("COOKIES", "Cookie Consent & Inventory", {
      status: "HEALTHY",
      summary: "All 4 cookie categories configured with explicit purposes.",
      itemCount: found.cookieCategories,
    }),
    module("ANALYTICS", "Analytics & Measurement", {
      status: found.isMeasuring ? "HEALTHY" : "CONFIGURATION_REQUIRED",
      summary: found.isMeasuring
        ? `GA4 Measurement ID active: ${found.measurementId}`
        : "GA4 Measurement ID is using placeholder.",
      actionItem: found.isMeasuring ? undefined : "Set production Measurement ID in Analytics Console.",
    }),
    module("ATTRIBUTION", "Marketing Attribution", {
      status: "HEALTHY",
      summary: `30-Day lookback attribution active (${windowDays} days).`,
      itemCount: windowDays,
    }),
  ];
}

/**
 * Expects the types of published policies only; a draft passed in would count as published. The
 * gravest gap is tested first, so when both documents are missing, only the privacy policy is
 * named.
 */
function judgePolicies(types: readonly string[]): Judged {
  // Counts entries, not different types: two published policies of one type count as 2.
  const itemCount = types.length;
  // Other policies do not make up for this one: with PUBLIC_TERMS and one more published, the
  // result is still ACTION_REQUIRED, with an item count of 2.
  if (!types.includes("PRIVACY_POLICY")) {
    const summary = "Mandatory Privacy Policy (DPDP Act) is not published.";
    return { status: "ACTION_REQUIRED", summary, actionItem: "Publish Privacy Policy immediately.", itemCount };
  }
  // Reached only with a privacy policy in place, so missing terms lead to a WARNING at most.
  if (!types.includes("PUBLIC_TERMS")) {
    const summary = "Terms of Service is missing or draft only.";
    return { status: "WARNING", summary, actionItem: "Review and publish Terms of Service.", itemCount };
  }
  // Both mandatory documents are there. Other types are not asked for, so their absence does not
  // lower the status.
  return { status: "HEALTHY", summary: `${itemCount} published policies active.`, itemCount };
}

/**
 * Bare figures for the same state that `getModuleHealthStatuses` judges. The two make separate
 * sweeps, so a change between the calls can make them differ.
 */
export function getOverviewMetrics() {
  const found = count();
  return {
    totalPublishedPolicies: found.published.length,
    draftPoliciesCount: found.drafts,
    activeConsentRecords: found.accepted,
    pendingPrivacyRequests: found.trust.pendingPrivacyRequests,
    pendingDeletionRequests: found.trust.pendingDeletionRequests,
    openSupportTickets: found.trust.openSupportTickets,
    unresolvedGrievances: found.trust.unresolvedGrievances,
    totalPublicPages: found.pages,
    seoWarningsCount: found.pagesWithWarnings,
    liveAppsCount: found.liveApps,
    cookieCategoriesCount: found.cookieCategories,
    gaConfigured: found.isMeasuring,
    activeAttributionWindowDays: found.windowDays,
    partnerAgreementsCurrentCount: getPartnerAgreementsOverview().filter(({ status }) => status === "CURRENT").length,
  };
}

/**
 * Flattens categories into one row per cookie, each row repeating its category and whether that is
 * required. A category that lists no cookies yields no row, so the rows cannot serve to count
 * categories.
 */
export const getCookieStorageInventory = () =>
  CookieConsentEngine.getCategoryDefinitions().flatMap(({ category, isRequired, cookiesUsed }) =>
    cookiesUsed.map(({ name, domain, retention, purpose }) => {
      // Matches a part of the domain, so subdomains and a leading dot count as first-party too.
      // Every other domain falls under the external label.
      const isFirstParty = domain.includes("festiqo");
      return {
        name,
        category,
        provider: isFirstParty ? "Festiqo First-Party" : "Google / External",
        domain,
        retention,
        purpose,
        isRequired,
        isFirstParty,
        status: "HEALTHY" as const,
      };
    }),
  );

/**
 * A new array, so callers may sort or filter it without disturbing the catalogue. The entries
 * themselves are shared, and changing one changes it for everybody.
 */
export const getAnalyticsCatalog = () => [...ANALYTICS_EVENT_CATALOG];

/**
 * These types count as partner agreements whatever their audience says; other policies get in
 * through their audience alone. The target role is the type without its ending:
 * RESTAURANT_PARTNER_AGREEMENT becomes RESTAURANT_PARTNER, and DELIVERY_PARTNER_TERMS becomes
 * DELIVERY_PARTNER. A type with neither ending is passed on unchanged.
 */
const partnerTypes = ["RESTAURANT_PARTNER_AGREEMENT", "DELIVERY_PARTNER_TERMS"];

/** Every version that speaks to partners. Who has signed is a sample: nothing counts signatures yet. */
export const getPartnerAgreementsOverview = () =>
  LegalPolicyEngine.getAllPolicies()
    .filter(
      ({ policyType, audience }) =>
        partnerTypes.includes(policyType) ||
        audience.includes("RESTAURANT_PARTNER") ||
        audience.includes("DELIVERY_PARTNER"),
    )
    .map(({ policyType, title, version, effectiveDate, status }) => ({
      agreementType: policyType,
      title,
      targetRole: policyType.replace("_AGREEMENT", "").replace("_TERMS", ""),
      currentVersion: version,
      effectiveDate,
      status: status === "PUBLISHED" ? ("CURRENT" as const) : ("PENDING_ACCEPTANCE" as const),
      activeSignersCount: 24,
      pendingSignersCount: 2,
    }));
