/** What search engines and app stores are told, and what is wrong with it. */
import { nowIso } from "../../../shared/clock.ts";
import { isSafeLinkUrl } from "../../../shared/safeLink.ts";
import { PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";

/**
 * Takes every route of the website engine and marks each as public without a test, so a route that
 * should stay hidden has to be kept out of the engine's list.
 */
export const getPublicPagesList = () =>
  PublicWebsiteEngine.getAllRoutes().map(({ routeId, title, path, canonicalUrl }) => ({
    routeId,
    title,
    path,
    canonicalUrl,
    isPublic: true as const,
  }));

/**
 * The three flags cover title, description and canonical address. A bad preview image has no flag
 * and appears in `warnings` alone, so test that list to learn whether a page is clean.
 */
export interface SeoAuditEntry {
  routeId: string;
  title: string;
  metaDescription: string;
  canonicalUrl: string;
  robotsDirective: string;
  ogTitle: string;
  ogDescription: string;
  ogImage: string;
  hasTitleWarning: boolean;
  hasDescWarning: boolean;
  hasCanonicalWarning: boolean;
  warnings: string[];
}

export function getSeoAuditList(): SeoAuditEntry[] {
  // Made anew for each audit; kept between calls, it would report every page as a duplicate from
  // the second audit on.
  const met = new Set<string>();
  return PublicWebsiteEngine.getAllRoutes().map((page) => {
    const { routeId, title, metaDescription, canonicalUrl, robotsDirective, ogTitle, ogDescription, ogImage } = page;
    const ofTitle = titleWarning(title);
    const ofDescription = descriptionWarning(metaDescription);
    const ofAddress = [
      !isSafeLinkUrl(canonicalUrl) && "CRITICAL: Canonical URL is invalid or uses an insecure protocol.",
      met.has(canonicalUrl) && `Duplicate canonical URL detected: ${canonicalUrl}`,
    ].filter((warning) => warning !== false);
    // Added after the test above, or each page would be a duplicate of itself. Of two pages with
    // the same address only the later one is warned about. Addresses are compared as exact text,
    // so a trailing slash makes a different one.
    met.add(canonicalUrl);
    return {
      routeId,
      title,
      metaDescription,
      canonicalUrl,
      robotsDirective,
      ogTitle,
      ogDescription,
      ogImage,
      hasTitleWarning: !!ofTitle,
      hasDescWarning: !!ofDescription,
      hasCanonicalWarning: ofAddress.length > 0,
      warnings: [
        ofTitle,
        ofDescription,
        ...ofAddress,
        isSafeLinkUrl(ogImage) ? "" : "OpenGraph preview image URL is invalid.",
      ].filter(Boolean),
    };
  });
}

/**
 * An empty answer means that nothing is wrong; the audit turns it into a false flag and filters it
 * out of the warnings. A title of 70 characters passes, one of 71 does not.
 */
function titleWarning(title: string): string {
  if (!title?.trim()) return "CRITICAL: Page title is completely missing.";
  return title.length > 70 ? "Title exceeds recommended 70 characters (potential SERP truncation)." : "";
}

/**
 * Lengths from 50 to 165 pass, both ends included. Blank text is caught first, so it is reported
 * as missing and not as too short.
 */
function descriptionWarning(text: string): string {
  if (!text?.trim()) return "CRITICAL: Meta description is missing.";
  if (text.length < 50) return "Meta description too short (< 50 chars).";
  return text.length > 165 ? "Meta description exceeds 165 characters." : "";
}

const healthOf = (isGood: boolean) => (isGood ? "HEALTHY" : "WARNING");

export function getSitemapRobotsHealth() {
  const items = PublicWebsiteEngine.getSitemapItems();
  const { allow, disallow, sitemapUrl } = PublicWebsiteEngine.getRobotsConfig();
  // Robots rules need at least one allowed and one disallowed path to be HEALTHY. The date is that
  // of this call, cut to its first ten characters, not that of a stored sitemap.
  return {
    sitemapStatus: healthOf(items.length > 0),
    robotsStatus: healthOf(allow.length > 0 && disallow.length > 0),
    sitemapItemCount: items.length,
    disallowedRoutesCount: disallow.length,
    sitemapUrl,
    lastGeneratedAt: nowIso().slice(0, 10),
  };
}
