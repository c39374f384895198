/** What crawlers and installers ask for by name: the sitemap, the robots rules and the web app's manifest. */
import { FESTIQO_BRAND_CONFIG as brand, pictureUrl } from "./brand.ts";
import { PUBLIC_ROUTES_SEO } from "./pages.ts";

export interface SitemapItem {
  url: string;
  /** YYYY-MM-DD */
  lastmod: string;
  changefreq: "hourly" | "daily" | "weekly" | "monthly";
  /** 0 to 1 */
  priority: number;
}

/**
 * The path is relative to the site and starts with a slash; getSitemapItems in index.ts puts the
 * origin in front of it.
 */
type Place = readonly [path: string, changefreq: SitemapItem["changefreq"], priority: number];

/**
 * These are the fixed pages only. getSitemapItems appends one entry from restaurantPlace for each
 * visible restaurant, so no restaurant is listed here by hand.
 */
export const sitemapPlaces: readonly Place[] = [
  ["/", "daily", 1],
  ["/restaurants", "hourly", 0.9],
  ["/offers", "daily", 0.8],
  ["/how-it-works", "weekly", 0.7],
  ["/download", "weekly", 0.8],
  ["/partners", "weekly", 0.7],
  ["/about", "monthly", 0.6],
  ["/support", "monthly", 0.6],
  ["/contact", "monthly", 0.5],
  ["/legal", "monthly", 0.5],
];

/**
 * The slug enters the path as it stands, so it must already be fit for a URL.
 */
export const restaurantPlace = ({ slug }: { slug: string }): Place => [`/restaurants/${slug}`, "weekly", 0.7];

/**
 * The ampersand has to go first. Replaced later, it would hit the entities just written and turn
 * "&lt;" into "&amp;lt;".
 */
const escaped = (text: string): string =>
  text.replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;").replace(/"/g, "&quot;");

/**
 * Only the address is escaped; the date, the frequency and the priority go in as they are. The
 * priority always shows one decimal, so 1 becomes "1.0" and 0.75 would be rounded. An empty list
 * still gives a complete, empty urlset.
 */
export function sitemapXml(items: readonly SitemapItem[]): string {
  const lines = items.flatMap(({ url, lastmod, changefreq, priority }) => [
    "  <url>",
    `    <loc>${escaped(url)}</loc>`,
    `    <lastmod>${lastmod}</lastmod>`,
    `    <changefreq>${changefreq}</changefreq>`,
    `    <priority>${priority.toFixed(1)}</priority>`,
    "  </url>",
  ]);
  return [
    '<?xml version="1.0" encoding="UTF-8"?>',
    '<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">',
    ...lines,
    "</urlset>",
  ].join("\n");
}

export interface RobotsConfig {
  userAgent: string;
  allow: string[];
  disallow: string[];
  sitemapUrl: string;
}

/**
 * The allowed paths are read from PUBLIC_ROUTES_SEO, so a page added there is allowed here without
 * further work. The sitemap list above is separate and has to be extended by hand.
 */
export const robotsRules = (sitemapUrl: string): RobotsConfig => ({
  userAgent: "*",
  allow: [...Object.values(PUBLIC_ROUTES_SEO).map(({ path }) => path), "/assets/", "/*.css", "/*.js"],
  disallow: [
    "/admin",
    "/admin/*",
    "/account",
    "/account/*",
    "/checkout",
    "/checkout/*",
    "/payment",
    "/payment/*",
    "/api/",
    "/internal/",
    "/test/",
    "/private/",
  ],
  sitemapUrl,
});

/**
 * The empty strings matter to the joined text: the first sets the sitemap line apart from the
 * rules, the last ends the text with a line break.
 */
export const robotsTxt = ({ userAgent, allow, disallow, sitemapUrl }: RobotsConfig): string =>
  [
    `User-agent: ${userAgent}`,
    ...allow.map((path) => `Allow: ${path}`),
    ...disallow.map((path) => `Disallow: ${path}`),
    "",
    `Sitemap: ${sitemapUrl}`,
    "",
  ].join("\n");

/**
 * One text serves as both the file name and the declared size: "192x192" asks for pwa-192x192.png.
 * A new size therefore needs a picture of exactly that name.
 */
const icon = (size: string) => ({
  src: pictureUrl(`pwa-${size}.png`),
  sizes: size,
  type: "image/png",
  purpose: "any maskable",
});

/** Of the dining site. The shop's counter has a manifest of its own, or an installed counter would open this one. */
export const webManifest = () => ({
  name: "Festiqo — Food Discovery & Dining Platform",
  short_name: "Festiqo",
  description: brand.shortDescription,
  start_url: "/",
  scope: "/",
  display: "standalone",
  background_color: "#0f172a",
  theme_color: "#4f46e5",
  orientation: "portrait",
  icons: [icon("192x192"), icon("512x512")],
  categories: ["food", "shopping", "lifestyle"],
});
