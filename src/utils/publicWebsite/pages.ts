/** The ten pages of the dining site, as search engines and shared links describe them. */
import { pictureUrl } from "./brand.ts";

/**
 * Each id except "home" is also the page's path, so renaming one moves the page's public address.
 * A new id obliges PUBLIC_ROUTES_SEO to have an entry for it, since that record is typed over all
 * ids. The sitemap's list of places is not tied to this type and must be extended separately.
 */
export type PublicRouteId =
  | "home"
  | "about"
  | "restaurants"
  | "offers"
  | "how-it-works"
  | "download"
  | "partners"
  | "support"
  | "contact"
  | "legal";

/**
 * Only the fields picked by Words are written by hand for each page; page() fills in the others.
 */
export interface PublicRouteSeo {
  routeId: PublicRouteId;
  /**
   * Relative to the site, with a leading slash. getPageSEO turns it into the canonical address,
   * and the robots rules list it as allowed.
   */
  path: string;
  /** 25 to 70 characters, no two alike. */
  title: string;
  /** 70 to 165 characters. */
  metaDescription: string;
  keywords: readonly string[];
  robotsDirective: string;
  /**
   * The title and description for shared links are copies of the page's own, so editing the page's
   * words changes both.
   */
  ogTitle: string;
  ogDescription: string;
  ogImage: string;
  /**
   * Only the legal page is an "article"; the other nine are "website".
   */
  ogType: "website" | "article";
  twitterCard: string;
  /** The schema.org type that describes the page. */
  structuredDataType: string;
}

/**
 * What differs from page to page and has to be written. Nothing here overlaps with what page()
 * sets, so the spread there replaces none of the derived fields.
 */
type Words = Pick<PublicRouteSeo, "title" | "metaDescription" | "keywords" | "structuredDataType">;

/**
 * Builds the full entry from the id and the words: "offers" gets the path "/offers", while "home"
 * gets "/" instead of "/home". Every page built here may be indexed; one that should stay out of
 * search results would need its own directive.
 */
function page(routeId: PublicRouteId, words: Words): PublicRouteSeo {
  return {
    routeId,
    path: routeId === "home" ? "/" : `/${routeId}`,
    ...words,
    robotsDirective: "index, follow",
    ogTitle: words.title,
    ogDescription: words.metaDescription,
    // A getter, so the picture's address is worked out when somebody reads it, not while this
    // module loads. A plain property would fix it once for the life of the process. Spreading the
    // entry, as getPageSEO does, runs the getter and leaves an ordinary value in the copy.
    get ogImage() {
      return pictureUrl("pwa-512x512.png");
    },
    ogType: routeId === "legal" ? "article" : "website",
    twitterCard: "summary_large_image",
  };
}

/**
 * Each id is written twice, as the key and as the argument of page(), and the two must agree. The
 * compiler does not compare them: lookups go by the key, whereas the path and routeId come from
 * the argument, so a mismatch would describe one page under another's address. The order of the
 * keys is also the order of getAllPagesSEO and of the page paths in the robots rules.
 */
export const PUBLIC_ROUTES_SEO: Readonly<Record<PublicRouteId, PublicRouteSeo>> = {
  home: page("home", {
    title: "Festiqo: food near you, and the till behind it",
    metaDescription:
      "Find restaurants nearby with their menus and offers. For shop and restaurant owners: the billing counter that keeps working when the internet does not.",
    keywords: ["food near me", "restaurants", "restaurant billing", "shop billing counter"],
    structuredDataType: "WebSite",
  }),
  about: page("about", {
    title: "About Festiqo and the people who run it",
    metaDescription:
      "What Festiqo is, which company runs it, and how it belongs together with the Quenvo counter that shops and restaurants bill on.",
    keywords: ["about Festiqo", "Quenvo", "Vornaxa", "company"],
    structuredDataType: "Organization",
  }),
  restaurants: page("restaurants", {
    title: "Restaurants near you: menus, prices, pure veg | Festiqo",
    metaDescription:
      "Browse restaurants by cuisine, look for pure vegetarian kitchens, and see delivery times and the smallest order before you decide.",
    keywords: ["restaurants", "pure veg restaurants", "biryani", "North Indian food", "South Indian food"],
    structuredDataType: "CollectionPage",
  }),
  offers: page("offers", {
    title: "Food offers and coupon codes | Festiqo",
    metaDescription:
      "Coupon codes for a first order, free delivery and sweets, each with its terms and the last day on which it counts.",
    keywords: ["food offers", "coupon codes", "free delivery"],
    structuredDataType: "OfferCatalog",
  }),
  "how-it-works": page("how-it-works", {
    title: "How Festiqo works for diners, kitchens and riders",
    metaDescription:
      "Four steps for everybody: how a guest orders, how a restaurant bills and cooks, and how a rider brings the food to the door.",
    keywords: ["how Festiqo works", "food ordering", "kitchen order ticket", "food delivery"],
    structuredDataType: "HowTo",
  }),
  download: page("download", {
    title: "Get the apps: Windows till, partner portal | Festiqo",
    metaDescription:
      "The Windows program for the shop counter, and the web apps for guests, restaurants, riders and administrators.",
    keywords: ["billing software Windows", "POS download", "restaurant app", "installable web app"],
    structuredDataType: "SoftwareApplication",
  }),
  partners: page("partners", {
    title: "Partner with Festiqo: restaurants and riders",
    metaDescription:
      "What a restaurant gets with the Quenvo counter and online orders, what riders can expect, and how to begin.",
    keywords: ["restaurant partner", "delivery partner", "restaurant onboarding"],
    structuredDataType: "WebPage",
  }),
  support: page("support", {
    title: "Help with orders, payments and your data | Festiqo",
    metaDescription:
      "Where to turn with an order, a refund or a question about your data, and how to file a formal grievance.",
    keywords: ["customer support", "refund help", "grievance", "privacy request"],
    structuredDataType: "ContactPage",
  }),
  contact: page("contact", {
    title: "Contact Festiqo: support, partnership, grievance",
    metaDescription:
      "Write to the support and partnership desks, and find the grievance officer with the address for statutory notices.",
    keywords: ["contact Festiqo", "grievance officer", "support e-mail"],
    structuredDataType: "ContactPage",
  }),
  legal: page("legal", {
    title: "Terms, privacy, refunds and other policies | Festiqo",
    metaDescription:
      "Every published policy in full: terms of service, privacy, refunds, cookies and partner agreements, with version and date.",
    keywords: ["terms of service", "privacy policy", "refund policy", "grievance redressal"],
    structuredDataType: "WebPage",
  }),
};
