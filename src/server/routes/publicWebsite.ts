/** What crawlers, installers and outside clients of the dining site may read, and the app clicks that they report. */
import { PublicWebsiteEngine as site } from "../../utils/publicWebsite/index.ts";
import { type Route, refuse, routesOf } from "../http/route.ts";
import { cutText } from "../platform/forms.ts";

/** A file that is written at each call; both names of a manifest answer the same. */
const file = (path: string, type: string, write: () => string): Route => ({
  method: "GET",
  path,
  guard: "public",
  handle({ response }) {
    response.set("Content-Type", `${type}; charset=utf-8`).send(write());
    return undefined;
  },
});

const route = routesOf("/api/v1/public", "public");

const manifest = (path: string) =>
  file(path, "application/manifest+json", () => JSON.stringify(site.generateWebManifest()));

export const publicWebsiteRoutes: Route[] = [
  file("/robots.txt", "text/plain", site.generateRobotsTxt),
  file("/sitemap.xml", "application/xml", site.generateSitemapXml),
  manifest("/manifest.json"),
  manifest("/site.webmanifest"),
  route("GET /config", "SERVER_ERROR", () => ({
    origin: site.getBaseOrigin(),
    seoPages: site.getAllPagesSEO(),
    organization: site.getOrganizationStructuredData(),
  })),
  route("GET /apps", "SERVER_ERROR", () => ({ apps: site.getPublicApps() })),
  route("GET /restaurants", "SERVER_ERROR", ({ query }) => {
    const { cuisine, city, pureVeg, q: searchQuery } = query;
    const restaurants = site.getPublicRestaurants({ cuisine, city, pureVegOnly: pureVeg === "true", searchQuery });
    return { count: restaurants.length, restaurants };
  }),
  route("GET /offers", "SERVER_ERROR", () => ({ offers: site.getPublicOffers() })),
  route("POST /track-download", "SERVER_ERROR", ({ body, request }) => {
    // The events stay in this process's memory, so only short texts are taken.
    const appId = cutText(body.appId);
    const appType = cutText(body.appType);
    const platform = cutText(body.platform);
    if (!appId || !appType || !platform) {
      refuse(400, "Missing required download tracking fields.", "", { message: undefined });
    }
    const userAgent = cutText(request.get("user-agent")) || undefined;
    return { event: site.recordDownloadEvent({ appId, appType, platform, userAgent }) };
  }),
];
