/**
 * All that the public dining site tells people, search engines and installers. Page and server each have a copy of it; what
 * is set or recorded in one is unknown to the other, and ends with it.
 */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { only } from "../../shared/given.ts";
import { withNewest } from "../../shared/recentList.ts";
import { LegalPolicyEngine } from "../legal/policies.ts";
import type { LegalPolicy } from "../legal/policyTypes.ts";
import { memoryOf } from "../memory.ts";
import { publicDefaultOrigin } from "./brand.ts";
import {
  type PartnerTrack,
  PUBLIC_APPS_CATALOG,
  PUBLIC_FEATURED_RESTAURANTS,
  PUBLIC_OFFERS_CATALOG,
  PUBLIC_PARTNER_TRACKS,
  type PublicApp,
  type PublicOffer,
  type PublicRestaurant,
} from "./catalogues.ts";
import {
  type RobotsConfig,
  restaurantPlace,
  robotsRules,
  robotsTxt,
  type SitemapItem,
  sitemapPlaces,
  sitemapXml,
  webManifest,
} from "./crawlers.ts";
import { PUBLIC_ROUTES_SEO, type PublicRouteId, type PublicRouteSeo } from "./pages.ts";
import { organization, softwareApplication, webPage, website } from "./structuredData.ts";

export { FESTIQO_BRAND_CONFIG, publicDefaultOrigin } from "./brand.ts";
export type { OfferCategory, PartnerTrack, PublicApp, PublicOffer, PublicRestaurant } from "./catalogues.ts";
export type { RobotsConfig, SitemapItem } from "./crawlers.ts";
export { PUBLIC_ROUTES_SEO, type PublicRouteId, type PublicRouteSeo } from "./pages.ts";

/** Raised when the operator has corrected an app's entry. */
export const PUBLIC_WEBSITE_UPDATED_EVENT = "tolvenu:public-website-updated";

/**
 * The filters are combined with "and". One that is left out or empty does not narrow the list.
 */
export interface RestaurantFilters {
  cuisine?: string | undefined;
  city?: string | undefined;
  pureVegOnly?: boolean | undefined;
  searchQuery?: string | undefined;
}

/**
 * The caller gives everything but the timestamp, which recordDownloadEvent sets itself.
 */
export interface AppDownloadEvent {
  appId: string;
  appType: string;
  platform: string;
  userAgent?: string | undefined;
  timestamp: string;
}

/** What the operator may correct of an app; an empty text leaves the catalogue's. */
export type AppCorrection = Partial<Pick<PublicApp, "appName" | "description" | "webUrl" | "androidUrl" | "iosUrl">>;

/** What everybody may know of a document before he opens it. */
const aboutPolicy = only(
  "policyType",
  "title",
  "version",
  "versionNumber",
  "status",
  "effectiveDate",
  "lastUpdatedAt",
  "slug",
  "summary",
);
/**
 * Derived from the picker above, so a field added to its list appears in this type as well.
 */
export type PublicLegalPolicy = ReturnType<typeof aboutPolicy<LegalPolicy>>;

/**
 * When the list is full, each further click pushes out the oldest one.
 */
const maxDownloadEvents = 500;

/**
 * Downloads and corrections are typed as read-only, so a change replaces the whole value instead
 * of altering it in place. Code that holds an earlier list or record does not see it change.
 */
const memory = memoryOf(() => ({
  /** Empty: the deployment's own. */
  baseOrigin: "",
  downloads: [] as readonly AppDownloadEvent[],
  corrections: {} as Readonly<Record<string, AppCorrection>>,
}));

/**
 * The functions named here are declared further down; that works because function declarations are
 * hoisted. A function turned into a const arrow below this object could no longer be named
 * directly like this, since it would not be initialised yet.
 */
export const PublicWebsiteEngine = {
  setBaseOrigin,
  getBaseOrigin,
  getCanonicalBaseUrl: getBaseOrigin,
  getCanonicalUrl,

  getPageSEO,
  getAllPagesSEO,
  getAllRoutes: getAllPagesSEO,
  getOrganizationStructuredData: organization,
  getWebSiteStructuredData: website,
  // An unknown id yields the home page's data, because getPageSEO falls back to it.
  getWebPageStructuredData: (routeId: string) => webPage(getPageSEO(routeId)),
  getSoftwareAppStructuredData: softwareApplication,

  getPublicApps,
  getAppById,
  correctApp,
  recordDownloadEvent,
  // The list is copied, so a caller may sort or cut it without disturbing the memory. The entries
  // themselves are shared.
  getDownloadEvents: (): AppDownloadEvent[] => [...memory.now.downloads],

  getPublicRestaurants,
  getPublicRestaurantBySlug,
  getPublicOffers: (): PublicOffer[] => PUBLIC_OFFERS_CATALOG.filter(({ isPublic }) => isPublic),
  getPublicPartnerTracks: (): PartnerTrack[] => [...PUBLIC_PARTNER_TRACKS],
  getPublicLegalPolicies,

  getSitemapItems,
  // Built anew on each call, so it follows a changed origin and the current date.
  generateSitemapXml: (): string => sitemapXml(getSitemapItems()),
  getRobotsConfig,
  generateRobotsTxt: (): string => robotsTxt(getRobotsConfig()),
  generateWebManifest: webManifest,

  keepState: memory.keepState,
};

// Addresses

function setBaseOrigin(origin: string): void {
  // Anything that does not begin with "http" is ignored, the empty text included, so this cannot
  // be used to go back to the default. One closing slash is cut off, because getCanonicalUrl adds
  // paths that begin with one.
  if (origin?.startsWith("http")) memory.now.baseOrigin = origin.replace(/\/$/, "");
}

function getBaseOrigin(): string {
  // The empty text means that nothing was set; "??" would let it through and give addresses
  // without an origin.
  return memory.now.baseOrigin || publicDefaultOrigin();
}

/**
 * Accepts a path with or without its leading slash: "offers" and "/offers" give the same address.
 * The root becomes the bare origin, without a closing slash.
 */
function getCanonicalUrl(path: string): string {
  const whole = path.startsWith("/") ? path : `/${path}`;
  return whole === "/" ? getBaseOrigin() : `${getBaseOrigin()}${whole}`;
}

// Pages

/** An unknown page is described as the home page. */
function getPageSEO(routeId: string): PublicRouteSeo & { canonicalUrl: string } {
  // Object.hasOwn keeps out inherited names: with a plain "in" test, "toString" would pass as a
  // known page.
  const known = Object.hasOwn(PUBLIC_ROUTES_SEO, routeId) ? (routeId as PublicRouteId) : "home";
  const page = PUBLIC_ROUTES_SEO[known];
  // The spread reads the ogImage getter now and stores its result as a plain value, so the answer
  // is a snapshot. The canonical address is likewise worked out afresh on each call and follows
  // setBaseOrigin.
  return { ...page, canonicalUrl: getCanonicalUrl(page.path) };
}

function getAllPagesSEO() {
  return Object.keys(PUBLIC_ROUTES_SEO).map(getPageSEO);
}

function getPublicLegalPolicies(): PublicLegalPolicy[] {
  // Each policy is cut down to the fields listed in aboutPolicy.
  return LegalPolicyEngine.getPolicies({ status: "PUBLISHED" }).map(aboutPolicy);
}

// Apps

function corrected(app: PublicApp): PublicApp {
  // Empty and undefined texts are dropped here, at reading time, not when they are stored. With {
  // appName: "Festiqo Food", description: "" } only the name is replaced.
  const given = Object.entries(memory.now.corrections[app.appId] ?? {}).filter(([, text]) => text);
  // Without a usable correction this is the catalogue's own object, not a copy.
  return given.length > 0 ? { ...app, ...Object.fromEntries(given) } : app;
}

function getPublicApps(): PublicApp[] {
  // Visibility and order come from the catalogue alone; AppCorrection has no field for them, so
  // correcting afterwards cannot change which apps appear or where.
  return PUBLIC_APPS_CATALOG.filter((app) => app.publicVisibility && app.enabled)
    .toSorted((a, b) => a.displayOrder - b.displayOrder)
    .map(corrected);
}

function getAppById(appId: string): PublicApp | null {
  // Unlike getPublicApps, this also finds apps that are hidden or disabled.
  const app = PUBLIC_APPS_CATALOG.find((known) => known.appId === appId);
  return app ? { ...corrected(app) } : null;
}

/** Answers the app as people see it from now on, or null where there is none of this id. */
function correctApp(appId: string, correction: AppCorrection): PublicApp | null {
  // An unknown id leaves before anything is stored or any event is raised.
  if (!getAppById(appId)) return null;
  const { corrections } = memory.now;
  // The new correction is laid over the earlier one, so fields not mentioned keep their last
  // correction. An empty text replaces an earlier one and thereby brings the catalogue's text
  // back.
  memory.now.corrections = { ...corrections, [appId]: { ...corrections[appId], ...correction } };
  // Raised only after the correction is stored, so that a listener who reads the app at once gets
  // the new texts.
  raiseEvent(PUBLIC_WEBSITE_UPDATED_EVENT);
  return getAppById(appId);
}

function recordDownloadEvent(event: Omit<AppDownloadEvent, "timestamp">): AppDownloadEvent {
  const kept = { ...event, timestamp: nowIso() };
  // The newest click stands first in the list.
  memory.now.downloads = withNewest(kept, memory.now.downloads, maxDownloadEvents);
  return kept;
}

// Restaurants

const visible = (): PublicRestaurant[] =>
  PUBLIC_FEATURED_RESTAURANTS.filter(({ isPubliclyVisible }) => isPubliclyVisible);

function getPublicRestaurants(filters: RestaurantFilters = {}): PublicRestaurant[] {
  // A missing part becomes the empty text, which every text includes, so an omitted filter passes
  // as soon as there is one text to look at. Case is ignored and a fragment is enough: "indian"
  // finds "North Indian".
  const holds = (part = "", ...texts: readonly string[]) =>
    texts.some((text) => text.toLowerCase().includes(part.toLowerCase()));
  // The search query needs to be found in just one of the name, the tagline, the cuisines or the
  // address, but the whole query must stand there in one piece; its words are not looked up
  // separately.
  return visible().filter(
    (row) =>
      holds(filters.cuisine, ...row.cuisineTypes) &&
      holds(filters.city, row.city) &&
      (!filters.pureVegOnly || row.isPureVeg) &&
      holds(filters.searchQuery, row.name, row.tagline, ...row.cuisineTypes, row.addressSummary),
  );
}

/**
 * A hidden restaurant answers null, just as an unknown slug does, so the caller cannot tell the
 * two apart.
 */
function getPublicRestaurantBySlug(slug: string): PublicRestaurant | null {
  const row = visible().find((known) => known.slug === slug);
  return row ? { ...row } : null;
}

// Crawlers

function getSitemapItems(): SitemapItem[] {
  // The first ten characters of the ISO time are the date. Every entry carries the day on which
  // the list was built, not the day its page last changed.
  const lastmod = nowIso().slice(0, 10);
  return [...sitemapPlaces, ...visible().map(restaurantPlace)].map(([path, changefreq, priority]) => ({
    url: getCanonicalUrl(path),
    lastmod,
    changefreq,
    priority,
  }));
}

function getRobotsConfig(): RobotsConfig {
  // Sent through getCanonicalUrl so that the robots rules name the sitemap on the same origin as
  // the addresses inside it.
  return robotsRules(getCanonicalUrl("/sitemap.xml"));
}
