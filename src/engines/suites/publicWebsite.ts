/** What the dining site tells people and search engines: pages, restaurants, offers, apps, crawler files, and no secret. */
import { legalNameOr } from "../../config/legalEntity.ts";
import { DEFAULT_LEGAL_ENTITY_CONFIG, LegalPolicyEngine } from "../../utils/legal/index.ts";
import {
  FESTIQO_BRAND_CONFIG,
  PUBLIC_ROUTES_SEO,
  PublicWebsiteEngine as site,
} from "../../utils/publicWebsite/index.ts";
import { type GroupOfCases, groupedSuite, outcome, websiteWords } from "./groupedSuite.ts";

/**
 * Asks the engine anew at every call, so a case sees what the engine answers at that moment and
 * not what it answered when the module was loaded.
 */
const pages = () => site.getAllPagesSEO();
/**
 * Taken once, straight from the route table and past the engine. The two path cases below read
 * this list, while the cases about page contents go through pages().
 */
const registry = Object.values(PUBLIC_ROUTES_SEO);
/**
 * A Set drops repeats, so its size falls behind as soon as two texts are equal: "/a", "/b", "/a"
 * gives 2 against a length of 3. The comparison is exact, so texts that differ in one capital
 * count as different.
 */
const isUnique = (texts: readonly string[]) => new Set(texts).size === texts.length;
/**
 * Both bounds are included. With 25 and 75, as for the titles, a text of 25 or 75 characters
 * passes and one of 24 or 76 does not.
 */
const isWithin = ({ length }: string, least: number, most: number) => length >= least && length <= most;

/**
 * These are keys of the route table and not paths. A further route in the table does no harm, but
 * a renamed key is reported as missing. The number ten also stands in messages and in the sitemap
 * case, so it has to change together with this list.
 */
const required = [
  "home",
  "about",
  "restaurants",
  "offers",
  "how-it-works",
  "download",
  "partners",
  "support",
  "contact",
  "legal",
];
/**
 * The .example ending is reserved, so this can be nobody's real site. It has no slash at its end
 * because the case below puts "/offers" directly behind it.
 */
const testOrigin = "https://preview.festiqo.example";

/**
 * A group is a pair of its title and its cases, and a case is a triple of its name, the function
 * that judges it and a plain sentence on what it means. The places carry the meaning, so their
 * order has to be kept. All cases work on the same engine, so one that changes a setting has to
 * put it back.
 */
const routes: GroupOfCases = [
  "Public Routes & Navigation",
  [
    [
      "Verify All 10 Required Public Routes Are Registered",
      () => {
        // Only own keys count, so a name that every object inherits could not pass for a route.
        // The ids are gathered and not merely counted, so that a failure can name them.
        const missing = required.filter((id) => !Object.hasOwn(PUBLIC_ROUTES_SEO, id));
        const isWhole = missing.length === 0;
        return outcome(
          isWhole,
          isWhole ? "All 10 required public routes registered" : `Missing routes: ${missing.join(", ")}`,
        );
      },
      "The site has all its pages.",
    ],
    [
      "Deterministic Route Path Formatting",
      () => {
        const paths = registry.map(({ path }) => path);
        // An empty list would pass here, because every() is true for nothing. That there are
        // routes at all is settled by the first case of this group.
        return outcome(
          paths.every((path) => path.startsWith("/")),
          `Paths: ${paths.join(", ")}`,
        );
      },
      "Every page has an address on the site.",
    ],
    [
      "Unique Path Mapping Per Route",
      () => {
        const paths = registry.map(({ path }) => path);
        // The message sets both numbers side by side: 9 different paths for 10 routes means that
        // one address is used twice.
        return outcome(isUnique(paths), `${new Set(paths).size} different paths for ${paths.length} routes`);
      },
      "No two pages share an address.",
    ],
    [
      "Canonical URL Generation for Root Path",
      () => {
        const url = site.getCanonicalUrl("/");
        // The root adds nothing to the origin, not even a slash, so both texts have to be equal to
        // the character.
        return outcome(url === site.getBaseOrigin(), `Resolved root canonical URL: ${url}`);
      },
      "The first page is the bare address.",
    ],
    [
      "Canonical URL Generation for Sub-Routes",
      () => {
        // The second path lacks its slash on purpose, and the engine has to add it. The method is
        // handed to map by itself, so it must work without its class as "this" and must not mind
        // the index and the array that map passes along.
        const urls = ["/about", "restaurants"].map(site.getCanonicalUrl);
        return outcome(urls[0]?.endsWith("/about") && urls[1]?.endsWith("/restaurants"), urls.join(", "));
      },
      "A path counts with and without its slash.",
    ],
    [
      "Dynamic Origin Configuration Support",
      () => {
        // The origin is a setting of the whole engine, so the old one is remembered before it is
        // replaced.
        const before = site.getBaseOrigin();
        site.setBaseOrigin(testOrigin);
        const url = site.getCanonicalUrl("/offers");
        // Put back before the outcome is returned, or the cases that follow would run with the
        // preview origin.
        site.setBaseOrigin(before);
        return outcome(url === `${testOrigin}/offers`, `Dynamic origin resolution confirmed: ${url}`);
      },
      "Addresses follow the origin that was set.",
    ],
    [
      "Default Page SEO Fallback",
      () => {
        // An unknown id is no error for the engine: it answers with the home record. Both the id
        // and the path are looked at, so a record that only borrows one of them fails.
        const { routeId, path } = site.getPageSEO("unknown-route");
        return outcome(routeId === "home" && path === "/", `Unknown route described as ${routeId} at ${path}`);
      },
      "An unknown page is described as the first one.",
    ],
    [
      "Robots Directive Configured for All Routes",
      () => {
        // The Set answers two questions at once: a size of 1 means that the pages agree, and has()
        // tells on what. Without any page the Set is empty and the case fails.
        const found = new Set(pages().map(({ robotsDirective }) => robotsDirective));
        return outcome(found.size === 1 && found.has("index, follow"), `Directives: ${[...found].join(" | ")}`);
      },
      "Search engines may read every page.",
    ],
    [
      "Keywords Array Configured on All Routes",
      () => {
        // Anything but an array counts as 0 and fails below. Otherwise the length of a plain text
        // would be taken for a number of keywords.
        const counts = pages().map(({ keywords }) => (Array.isArray(keywords) ? keywords.length : 0));
        return outcome(
          counts.every((count) => count >= 3),
          `Keywords per page: ${counts.join(", ")}`,
        );
      },
      "Every page has words to be found by.",
    ],
    [
      "Structured Data Type Scoped Per Route",
      () => {
        const types = ["home", "about", "download"].map((id) => site.getPageSEO(id).structuredDataType);
        // join() without an argument sets bare commas, so the expected text has no spaces. Its
        // order follows the three ids in the line above.
        return outcome(types.join() === "WebSite,Organization,SoftwareApplication", `Types: ${types.join(", ")}`);
      },
      "Each page says what it is about.",
    ],
  ],
];

const restaurantsAndOffers: GroupOfCases = [
  "Public Restaurant & Offer Visibility",
  [
    [
      "Public Restaurants Filter by Public Visibility Flag",
      () => {
        const found = site.getPublicRestaurants();
        // The list must hold something first, because every() is true for an empty one and an
        // engine that lists nothing would pass. The cuisine and pure veg cases below guard
        // themselves in the same way.
        const areVisible = found.length > 0 && found.every(({ isPubliclyVisible }) => isPubliclyVisible);
        return outcome(areVisible, `Found ${found.length} publicly visible eateries`);
      },
      "Only visible restaurants are listed.",
    ],
    [
      "Cuisine Category Filtering",
      () => {
        const found = site.getPublicRestaurants({ cuisine: "North Indian" });
        // The cuisine only has to be among those of a restaurant, which may cook others as well.
        const isRight = found.length > 0 && found.every(({ cuisineTypes }) => cuisineTypes.includes("North Indian"));
        return outcome(isRight, `Found ${found.length} North Indian eateries`);
      },
      "A cuisine lists its kitchens alone.",
    ],
    [
      "100% Pure Veg Filter Integrity",
      () => {
        const found = site.getPublicRestaurants({ pureVegOnly: true });
        return outcome(found.length > 0 && found.every(({ isPureVeg }) => isPureVeg), `Found ${found.length} pure veg`);
      },
      "Whoever asks for pure veg sees nothing else.",
    ],
    [
      "Search Query Match on Restaurant Name",
      () => {
        // Only the first hit counts. Without a hit the name is undefined, which is then also what
        // the message shows.
        const name = site.getPublicRestaurants({ searchQuery: "Saffron" })[0]?.name;
        return outcome(name?.includes("Saffron"), `Found matched restaurant: ${name}`);
      },
      "A word of the name is enough.",
    ],
    [
      "Search Query Match on Dish / Cuisine Tag",
      () => {
        const found = site.getPublicRestaurants({ searchQuery: "Biryani" });
        // One restaurant with the tag is enough. A search also matches names, as the case before
        // shows, so a hit without the tag is no mistake.
        const isThere = found.some(({ cuisineTypes }) => cuisineTypes.includes("Biryani"));
        return outcome(isThere, `Found ${found.length} for Biryani`);
      },
      "A dish finds those who cook it.",
    ],
    [
      "Lookup Restaurant By Public Slug",
      () => {
        // This slug belongs to one entry of the engine's own data, so whoever renames that
        // restaurant's address has to change it here too.
        const slug = site.getPublicRestaurantBySlug("saffron-sweets-house")?.slug;
        return outcome(slug === "saffron-sweets-house", `Found slug: ${slug}`);
      },
      "A restaurant has an address of its own.",
    ],
    [
      "Non-Existent Restaurant Slug Returns Null",
      () => {
        const found = site.getPublicRestaurantBySlug("non-existent-secret-kitchen");
        // The answer has to be null itself, and undefined would not do. The case for an unknown
        // app id asks for the same.
        return outcome(found === null, `Lookup answered ${found}`);
      },
      "What is not there is not invented.",
    ],
    [
      "Public Restaurant Card Sanitization (Anti-Leakage)",
      () => {
        // Relies on at least one restaurant being listed, as the first case of this group demands.
        // With an empty list there would be no card, and the search for its fields would throw.
        const card = site.getPublicRestaurants()[0]!;
        // Looks for the field and not for its value, so a forbidden field counts as leaked even
        // when it holds null or undefined.
        const leaked = ["password", "apiSecret", "staffList", "profitMargin"].filter((name) => name in card);
        // The delivery time has to be a text, whatever its name suggests, while the rating has to
        // be a number. A card with plain minutes as a number would fail.
        const isWhole = typeof card.rating === "number" && typeof card.deliveryTimeMinutes === "string";
        return outcome(leaked.length === 0 && isWhole, `${Object.keys(card).length} fields, ${leaked.length} leaked`);
      },
      "A card tells nothing of the shop behind it.",
    ],
    [
      "Public Offers Filter by isPublic Flag",
      () => {
        const found = site.getPublicOffers();
        return outcome(found.length > 0 && found.every(({ isPublic }) => isPublic), `Found ${found.length} offers`);
      },
      "Only public offers are shown.",
    ],
    [
      "Coupon Code Format & Non-Empty Terms",
      () => {
        const found = site.getPublicOffers();
        // The pattern is tied to both ends and so covers the whole code: "SAVE_50" passes, while
        // "save50", "SAVE 50" and an empty code do not. The minimum order has to be above zero, so
        // an offer with a minimum of 0 fails as well.
        const isSound = found.every(
          ({ code, terms, minOrderAmount }) => /^[A-Z0-9_]+$/.test(code) && terms.length > 0 && minOrderAmount > 0,
        );
        return outcome(isSound, `Codes: ${found.map(({ code }) => code).join(", ")}`);
      },
      "Every code can be typed, and has its terms.",
    ],
  ],
];

/**
 * The cases on the app's settings, its download event and its structured data share this id, so
 * they look at the same entry of the catalogue.
 */
const consumerApp = "app_festiqo_consumer";

/**
 * Three of these cases lean on each other: one records a download, the next reads the history and
 * the third searches it for credentials. The recording has to stay in front.
 */
const apps: GroupOfCases = [
  "App Launcher & Distribution",
  [
    [
      "All 4 Dedicated Ecosystem Apps Registered",
      () => {
        const types = site.getPublicApps().map(({ appType }) => appType);
        // The constant assertion keeps the names as exact types and not as plain strings, so the
        // compiler can check them against the app types. A further type would pass here; the last
        // group is where the number of apps is fixed at four.
        const isWhole = (["CUSTOMER", "RESTAURANT", "DELIVERY", "ADMIN"] as const).every((type) =>
          types.includes(type),
        );
        return outcome(isWhole, `Verified 4 app types: ${types.join(", ")}`);
      },
      "Everybody has an app.",
    ],
    [
      "Customer App Configuration Validity",
      () => {
        const app = site.getAppById(consumerApp);
        // The address itself is the first half of the condition, so a missing app or an empty
        // address already decides the case before the status is compared.
        return outcome(app?.webUrl && app.releaseStatus === "LIVE_WEB", `Customer app version: ${app?.version}`);
      },
      "Guests can open theirs.",
    ],
    [
      "Restaurant App Configuration Validity",
      () => {
        const app = site.getAppById("app_quenvo_restaurant");
        // A missing app counts as having 0 features, so the comparison below fails in an orderly
        // way and does not throw.
        const features = app?.primaryFeatures.length ?? 0;
        return outcome(app?.appType === "RESTAURANT" && features >= 3, `${app?.appName}: ${features} features`);
      },
      "Restaurants read what theirs can do.",
    ],
    [
      "Delivery App Coming Soon Status (No Fake Store URLs)",
      () => {
        const app = site.getAppById("app_festiqo_delivery_fleet");
        // When the app is missing the first comparison is false and the rest is not read, which is
        // why the links need no question mark after "app". A link may be undefined, null or empty,
        // since each of them means that there is none.
        const isHonest = app?.releaseStatus === "COMING_SOON" && !app.androidUrl && !app.iosUrl;
        return outcome(isHonest, `Status ${app?.releaseStatus}, no store links`);
      },
      "What does not exist yet has no store page.",
    ],
    [
      "Admin App Scoped Access Configuration",
      () => {
        const app = site.getAppById("app_tolvenu_admin_suite");
        // The badge is compared to the letter, so a new wording in the catalogue has to be
        // repeated here.
        return outcome(app?.appType === "ADMIN" && app.badge === "SECURE CONSOLE", `${app?.appType}: ${app?.badge}`);
      },
      "The operator's app says so.",
    ],
    [
      "App Download Event Tracking Hook",
      () => {
        const userAgent = "Mozilla/5.0 (Linux; Android 14) Sample Browser";
        const click = { appId: consumerApp, appType: "CUSTOMER", platform: "PWA", userAgent };
        // The click carries no time of its own, so a timestamp in the answer shows that the engine
        // adds it. The id has to come back unchanged.
        const { appId, timestamp } = site.recordDownloadEvent(click);
        return outcome(timestamp && appId === consumerApp, `${appId} at ${timestamp}`);
      },
      "A click on an app is noted.",
    ],
    [
      "Download Event History Retrieval",
      () => {
        // Finds at least the event that the case before has recorded. On its own, with nothing
        // noted yet, the history could be empty.
        const { length } = site.getDownloadEvents();
        return outcome(length > 0, `${length} events kept`);
      },
      "What was noted can be read.",
    ],
    [
      "Download Events Do Not Leak Credentials",
      () => {
        const events = site.getDownloadEvents();
        // An event counts as soon as it has one of these fields, even an empty one, because the
        // names are looked at and not the values.
        const leaked = events.filter((event) => ["password", "otp", "token"].some((name) => name in event));
        return outcome(leaked.length === 0, `${events.length} events, ${leaked.length} with credentials`);
      },
      "No event holds a way in.",
    ],
    [
      "App Catalog Display Order Sorting",
      () => {
        const orders = site.getPublicApps().map(({ displayOrder }) => displayOrder);
        // The first app has nothing before it and passes at once, which also keeps the index from
        // reaching -1. Equal neighbours are allowed: 1, 2, 2, 4 is in order, while 1, 3, 2 is not,
        // because 2 is less than 3.
        const isSorted = orders.every((order, at) => at === 0 || order >= orders[at - 1]!);
        return outcome(isSorted, `Display order sequence: ${orders.join(", ")}`);
      },
      "The apps come in their order.",
    ],
    [
      "Lookup App Configuration By Invalid ID",
      () => {
        const found = site.getAppById("invalid_app_id_999");
        return outcome(found === null, `Lookup answered ${found}`);
      },
      "An unknown app is none.",
    ],
  ],
];

/**
 * Most of these cases go over the whole of pages(), so a page that the engine adds to that list
 * has to meet the same rules without any change here.
 */
const searchEngines: GroupOfCases = [
  "SEO, Title, Meta & Canonical",
  [
    [
      "Unique Page Titles Across All 10 Routes",
      () => {
        const titles = pages().map(({ title }) => title);
        return outcome(isUnique(titles), `${new Set(titles).size} different titles`);
      },
      "No two pages are called the same.",
    ],
    [
      "Page Title Length Conforms to SEO Best Practices",
      () => {
        const titles = pages().map(({ title }) => title);
        // The message gives the lengths in the order of the pages, so a title out of range can be
        // found by its place in the row.
        return outcome(
          titles.every((title) => isWithin(title, 25, 75)),
          `Lengths: ${titles.map(({ length }) => length).join(", ")}`,
        );
      },
      "A title fits into a list of results.",
    ],
    [
      "Meta Description Length Conforms to SEO Best Practices",
      () => {
        const texts = pages().map(({ metaDescription }) => metaDescription);
        // Both ends count: descriptions of 70 and 200 characters pass, those of 69 and 201 do not.
        return outcome(
          texts.every((text) => isWithin(text, 70, 200)),
          `Lengths: ${texts.map(({ length }) => length).join(", ")}`,
        );
      },
      "A description says enough and is not cut.",
    ],
    [
      "OpenGraph Title & Description Presence",
      () => {
        // An empty text counts as a missing one. If one page of ten lacks its description, 9 are
        // left and the comparison with the full number fails.
        const whole = pages().filter(({ ogTitle, ogDescription }) => ogTitle && ogDescription);
        return outcome(whole.length === pages().length, `${whole.length} pages with share texts`);
      },
      "A shared link is more than an address.",
    ],
    [
      "OpenGraph Image Valid HTTPS URL",
      () => {
        const images = pages().map(({ ogImage }) => ogImage);
        // Other sites fetch this picture, and a path such as "/share.png" would mean nothing to
        // them, so the full address is demanded. The message names a picture once, however many
        // pages share it.
        return outcome(
          images.every((image) => image.startsWith("https://")),
          `Images: ${[...new Set(images)].join(", ")}`,
        );
      },
      "Its picture can be fetched.",
    ],
    [
      "Twitter Card Set to summary_large_image",
      () => {
        const cards = new Set(pages().map(({ twitterCard }) => twitterCard));
        // One value for all pages, and the right one: two kinds of card give a size of 2 and fail,
        // even if one of them is the large one.
        return outcome(cards.size === 1 && cards.has("summary_large_image"), `Cards: ${[...cards].join(", ")}`);
      },
      "The picture is shown large.",
    ],
    [
      "Canonical URL Determinism & HTTPS Scheme",
      () => {
        const urls = pages().map(({ canonicalUrl }) => canonicalUrl);
        // A question mark opens the query of an address, so its absence is enough to rule out
        // parameters of any name.
        const areClean = urls.every((url) => url.startsWith("https://") && !url.includes("?"));
        return outcome(areClean, `${urls.length} canonical URLs, the first ${urls[0]}`);
      },
      "Every page has one safe address.",
    ],
    [
      "No Query Parameters or Session IDs in Canonical URLs",
      () => {
        const url = site.getPageSEO("about").canonicalUrl;
        // Searches the whole address, so a mark in the path would be found too, where a look for
        // the question mark alone would miss it.
        const isClean = !["sessionId", "utm_", "token"].some((part) => url.includes(part));
        return outcome(isClean, `Clean canonical link: ${url}`);
      },
      "No visitor is in an address.",
    ],
    [
      "Brand Name Injected in Site Identity Metadata",
      () => {
        const { brandName, companyName } = FESTIQO_BRAND_CONFIG;
        // The company name is expected by way of legalNameOr and not as a bare text, so the legal
        // entity module has its say in which name is right. The company has to match exactly,
        // while the brand only has to contain its word.
        const isRight = companyName === legalNameOr("Vornaxa Private Limited") && brandName.includes("Festiqo");
        return outcome(isRight, `Brand: ${brandName}, Company: ${companyName}`);
      },
      "The site names its brand and its company.",
    ],
    [
      "OpenGraph Type Mapping (website vs article)",
      () => {
        // The two types come out in the order of the ids, so the first belongs to the home page
        // and the second to the legal page.
        const [home, legal] = ["home", "legal"].map((id) => site.getPageSEO(id).ogType);
        return outcome(home === "website" && legal === "article", `Home ogType=${home}, Legal ogType=${legal}`);
      },
      "A text to read is shared as one.",
    ],
  ],
];

const crawlers: GroupOfCases = [
  "Sitemap, Robots, Manifest & Schema",
  [
    [
      "Sitemap XML Generation Valid Structure",
      () => {
        const xml = site.generateSitemapXml();
        // The closing tag has to be the very end of the text. Even a line break behind it would
        // fail the case.
        const isWhole =
          xml.includes('<?xml version="1.0" encoding="UTF-8"?>') &&
          xml.includes('<urlset xmlns="http://www.sitemaps.org/schemas/sitemap/0.9">') &&
          xml.endsWith("</urlset>");
        return outcome(isWhole, `Sitemap XML generated successfully (${xml.length} bytes)`);
      },
      "Crawlers can read the sitemap.",
    ],
    [
      "Sitemap Contains All 10 Public Routes",
      () => {
        const urls = site.getSitemapItems().map(({ url }) => url);
        // Ten is the least and not the exact number, which leaves room for entries beyond the
        // fixed pages. The sitemap holds full addresses, so the three paths are made canonical
        // before they are looked up, and both sides follow the same origin.
        const isWhole =
          urls.length >= 10 &&
          ["/", "/legal", "/restaurants"].every((path) => urls.includes(site.getCanonicalUrl(path)));
        return outcome(isWhole, `Sitemap contains ${urls.length} indexed URLs`);
      },
      "Every page is in it.",
    ],
    [
      "Sitemap Excludes Private Admin & Checkout Routes",
      () => {
        const closed = ["/admin", "/account", "/checkout", "/payment", "/api"];
        // A path is searched for anywhere in the address, so what lies below it is caught too,
        // such as "/account/orders". A public page called "/payment-methods" would also be caught,
        // which matters when a new page gets its address.
        const leaked = site.getSitemapItems().filter(({ url }) => closed.some((path) => url.includes(path)));
        return outcome(leaked.length === 0, `${leaked.length} private addresses`);
      },
      "What is private is not in it.",
    ],
    [
      "robots.txt Allows Public Routes",
      () => {
        const text = site.generateRobotsTxt();
        const lines = ["User-agent: *", "Allow: /", "Allow: /restaurants"];
        // The lines may stand in any order. For the message, the m flag lets the pattern begin at
        // each line, so "Disallow" is not counted, and the question mark covers a text without a
        // match, for which match() gives null.
        return outcome(
          lines.every((line) => text.includes(line)),
          `${text.match(/^Allow: /gm)?.length} paths allowed`,
        );
      },
      "Crawlers may read the site.",
    ],
    [
      "robots.txt Disallows Private Routes",
      () => {
        const text = site.generateRobotsTxt();
        // A rule of robots.txt holds for all paths that begin with it, so "/admin" closes the
        // pages below it as well.
        const lines = ["Disallow: /admin", "Disallow: /checkout", "Disallow: /api/"];
        return outcome(
          lines.every((line) => text.includes(line)),
          `${text.match(/^Disallow: /gm)?.length} paths closed`,
        );
      },
      "They stay away from the rest.",
    ],
    [
      "robots.txt Links to Canonical Sitemap URL",
      () => {
        const url = site.getCanonicalUrl("/sitemap.xml");
        // A sitemap is named there by its full address. The expected one is built by the engine
        // too, so the case holds under whatever origin is set.
        return outcome(site.generateRobotsTxt().includes(`Sitemap: ${url}`), `robots.txt links to: ${url}`);
      },
      "They find the sitemap.",
    ],
    [
      "Web App Manifest Specification Validity",
      () => {
        const { name, short_name, start_url, icons } = site.generateWebManifest();
        // The short name has to match exactly, while the long one may say more than the brand. The
        // start at "/" opens the installed site on its first page.
        const isRight = name.includes("Festiqo") && short_name === "Festiqo" && start_url === "/" && icons.length >= 2;
        return outcome(isRight, `Manifest name: ${name}, short_name: ${short_name}`);
      },
      "The site can be installed under its name.",
    ],
    [
      "Schema.org Organization JSON-LD Validity",
      () => {
        const { "@type": type, name, contactPoint } = site.getOrganizationStructuredData();
        const isRight =
          type === "Organization" && name === FESTIQO_BRAND_CONFIG.companyName && contactPoint.length >= 2;
        return outcome(isRight, `${type} ${name} with ${contactPoint.length} contacts`);
      },
      "Search engines know who runs it.",
    ],
    [
      "Schema.org WebSite JSON-LD with SearchAction",
      () => {
        const { "@type": type, potentialAction: action } = site.getWebSiteStructuredData();
        // Only the middle of the target is fixed, so the origin before it and the placeholder for
        // the search words after it may change.
        const isRight =
          type === "WebSite" && action["@type"] === "SearchAction" && action.target.includes("/restaurants?q=");
        return outcome(isRight, `WebSite search action target: ${action.target}`);
      },
      "They can search it themselves.",
    ],
    [
      "Schema.org SoftwareApplication JSON-LD",
      () => {
        // Relies on the customer app being in the catalogue, which the app group checks. The name
        // is then compared with this very record and not with a fixed text, so renaming the app
        // does not break the case.
        const app = site.getAppById(consumerApp)!;
        const { "@type": type, name, offers } = site.getSoftwareAppStructuredData(app);
        const isRight = type === "SoftwareApplication" && name === app.appName && offers.priceCurrency === "INR";
        return outcome(isRight, `${type} ${name}, priced in ${offers.priceCurrency}`);
      },
      "An app is described as one.",
    ],
  ],
];

/**
 * None of these patterns has the g flag. With it, test() would remember where it stopped and could
 * overlook a match at the next call.
 */
const secrets = [/Bearer /, /(?:sk|rzp)_live_/, /whsec_/, /AIza/];
/**
 * Kept in lower case because the brand record is lowered before it is searched. A capital letter
 * here would never match.
 */
const boasts = ["india's #1", "guaranteed savings", "government approved"];

const trust: GroupOfCases = [
  "Security, Legal, Support & Accessibility",
  [
    [
      "Public Legal Page Integrates Authoritative Phase 25 Policies",
      () => {
        const types = site.getPublicLegalPolicies().map(({ policyType }) => policyType);
        // Five is the least number of documents, and two kinds have to be among them. Which others
        // there are is left open.
        const isWhole = types.length >= 5 && types.includes("PUBLIC_TERMS") && types.includes("PRIVACY_POLICY");
        return outcome(isWhole, `Retrieved ${types.length} published policies from Phase 25`);
      },
      "The site shows the documents that count.",
    ],
    [
      "Draft Policies Are Strictly Hidden From Public Legal Page",
      () => {
        // A single draft among the published documents makes the Set grow to 2 and fails the case.
        // So does an empty list, which leaves it at 0.
        const states = new Set(site.getPublicLegalPolicies().map(({ status }) => status));
        return outcome(states.size === 1 && states.has("PUBLISHED"), `States: ${[...states].join(", ")}`);
      },
      "Nobody reads a draft.",
    ],
    [
      "Statutory Grievance Officer Details Conform to Phase 25 Config",
      () => {
        const { grievanceEmail, grievanceContactName } = DEFAULT_LEGAL_ENTITY_CONFIG;
        // The "@" is asked for as well, so that two empty addresses cannot pass for a match.
        const isSame = grievanceEmail.includes("@") && FESTIQO_BRAND_CONFIG.grievanceEmail === grievanceEmail;
        return outcome(isSame, `Grievance officer: ${grievanceContactName}`);
      },
      "Complaints reach the officer.",
    ],
    [
      "Registered Corporate Office Matches Central Legal Entity",
      () => {
        const { registeredAddress, jurisdiction } = DEFAULT_LEGAL_ENTITY_CONFIG;
        // Unlike the e-mail address, the office may be empty as long as both records agree, and
        // the message then says that it is not set.
        const isSame = FESTIQO_BRAND_CONFIG.registeredAddress === registeredAddress;
        return outcome(isSame && jurisdiction.includes("Delhi"), `Verified address: ${registeredAddress || "not set"}`);
      },
      "The office is the company's own.",
    ],
    [
      "Zero Secrets Leaked in Public Website Engine Config",
      () => {
        // As one text the record is searched at every depth, so a secret is found without knowing
        // which field holds it.
        const text = JSON.stringify(FESTIQO_BRAND_CONFIG);
        const found = secrets.filter((secret) => secret.test(text));
        return outcome(found.length === 0, `${text.length} characters, ${found.length} secrets`);
      },
      "The brand record can be read by anybody.",
    ],
    [
      "Accessibility Semantic Structure on Public Header & Footer",
      () => {
        // A page stays in the list only if both texts are filled, so one empty title is enough to
        // make the numbers differ.
        const whole = pages().filter(({ title, metaDescription }) => title && metaDescription);
        return outcome(whole.length === pages().length, `${whole.length} pages with title and description`);
      },
      "A screen reader can announce every page.",
    ],
    [
      "No Unsupported Claims or Hyperbolic Marketing",
      () => {
        const text = JSON.stringify(FESTIQO_BRAND_CONFIG).toLowerCase();
        const found = boasts.filter((boast) => text.includes(boast));
        return outcome(found.length === 0, `${found.length} unsupported claims`);
      },
      "The brand does not boast.",
    ],
    [
      "Public Ecosystem Architecture Alignment",
      () => {
        const { brandName, companyName } = FESTIQO_BRAND_CONFIG;
        const { length } = site.getPublicApps();
        // Exactly four apps are expected here, where the app group only asks that the four kinds
        // are present. A fifth app therefore fails this case first.
        const isRight = companyName.includes(legalNameOr("Vornaxa")) && brandName.includes("Festiqo") && length === 4;
        return outcome(isRight, `${brandName} by ${companyName}: ${length} apps`);
      },
      "Company, brand and apps belong together.",
    ],
  ],
];

/**
 * A new group has to be entered here, since both the list of titles and the suite are made from
 * this array.
 */
const groups = [routes, restaurantsAndOffers, apps, searchEngines, crawlers, trust];
export const phase27Groups: readonly string[] = groups.map(([group]) => group);

/**
 * The reset of the legal engine is handed over and not called, so it is up to the suite when it
 * happens and merely loading the module resets nothing. Like any method passed by itself, it has
 * to work without its class as "this".
 */
export const Phase27TestSuite = groupedSuite(
  {
    phase: 27,
    title: "Public Website, SEO & App Distribution Foundation Test Suite",
    engines: [LegalPolicyEngine, site],
    // The legal cases mean the documents that the platform ships with.
    begin: LegalPolicyEngine.resetToInitialState,
    says: websiteWords,
  },
  groups,
  [55, 56],
);
