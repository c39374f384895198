/*
 * Reports on the public routes, the sitemap and robots files, the app releases and the canonical
 * host as one domain. Routes and base URL come from the website engine, the rest from the control
 * center. Each of the four checks can fail, but none of them blocks production.
 */
import { DEFAULT_LEGAL_ENTITY_CONFIG } from "../../../../config/legalEntity.ts";
import { PublicWebsiteEngine } from "../../../../utils/publicWebsite/index.ts";
import { AdminControlCenterEngine, isLiveApp } from "../../controlCenter/index.ts";
import { defineDomain } from "../checks.ts";

/**
 * Even with all four failing, the points are 70 + 50 + 70 + 50 = 240, so the score is 60 and the
 * status CONFIGURATION_REQUIRED, not ACTION_REQUIRED.
 */
export const evaluateWebsiteSeoHealth = defineDomain(
  "WEBSITE_SEO",
  "Website, SEO & App Distribution",
  "Public landing routes, sitemap.xml, crawler directives, and mobile app distribution",
  () => {
    // At least eight are wanted, each with a path and a title. The count has to be tested as well,
    // because `every` holds for an empty list. The "(8/8)" in the title is fixed text and does not
    // follow the number found.
    const routes = PublicWebsiteEngine.getAllRoutes();
    // Sitemap and robots must both be HEALTHY; one of them failing is enough for the fault.
    const crawlers = AdminControlCenterEngine.getSitemapRobotsHealth();
    const apps = AdminControlCenterEngine.getAdminApps();
    // What counts as live is decided by the control center's isLiveApp. Four live apps satisfy the
    // check however many exist, so 4 of 6 holds and 3 of 3 does not.
    const liveApps = apps.filter(isLiveApp).length;
    const canonicalBaseUrl = PublicWebsiteEngine.getCanonicalBaseUrl();
    return [
      {
        id: "web_public_routes",
        component: "PublicWebsiteEngine",
        title: "Public Web Application Routes (8/8)",
        state: `${routes.length} public web routes published and responsive`,
        reason: "All Festiqo marketing and partner landing pages active",
        holds: routes.length >= 8 && routes.every(({ path, title }) => path && title),
        otherwise: {
          status: "WARNING",
          severity: "MEDIUM",
          reason: "One or more routes disabled",
          action: "Check route definitions in PublicWebsiteEngine",
        },
        details: { totalRoutes: routes.length },
      },
      {
        id: "web_sitemap_robots",
        component: "AdminControlCenterEngine",
        title: "Sitemap.xml & Robots.txt Directives",
        state: `Sitemap: ${crawlers.sitemapItemCount} entries | Robots Disallow: ${crawlers.disallowedRoutesCount} paths`,
        reason: "Search crawlers directed properly with canonical URL reference",
        holds: crawlers.sitemapStatus === "HEALTHY" && crawlers.robotsStatus === "HEALTHY",
        otherwise: {
          status: "CONFIGURATION_REQUIRED",
          severity: "LOW",
          reason: "Sitemap or robots config needs review",
          action: "Regenerate sitemap entries",
          configures: true,
        },
        details: { sitemapUrl: crawlers.sitemapUrl, itemsCount: crawlers.sitemapItemCount },
      },
      {
        id: "web_app_distribution",
        component: "AdminControlCenterEngine",
        title: "Multi-App Distribution Ecosystem",
        state: `${liveApps} of ${apps.length} apps live across Android, iOS & Web`,
        reason: "Consumer, Restaurant, Delivery, and Admin applications distributed",
        holds: liveApps >= 4,
        otherwise: {
          status: "WARNING",
          severity: "LOW",
          reason: "Some application distribution links pending",
          action: "Complete Play Store / App Store release links in Control Center",
          configures: true,
        },
        details: { totalApps: apps.length, liveApps },
      },
      {
        id: "web_production_domain",
        component: "PublicWebsiteEngine",
        title: "Production Domain & Canonical Host",
        state: `Canonical Base URL: ${canonicalBaseUrl}`,
        reason: "Production domain canonical URL active",
        holds: !/localhost|127\.0\.0\.1/.test(canonicalBaseUrl),
        otherwise: {
          status: "CONFIGURATION_REQUIRED",
          severity: "MEDIUM",
          reason: "Using development localhost host. Configure production domain for public release.",
          action: `Update canonical production domain (e.g., ${DEFAULT_LEGAL_ENTITY_CONFIG.website})`,
          configures: true,
        },
        details: { canonicalBaseUrl },
      },
    ];
  },
);
