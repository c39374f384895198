/** What search engines read beside the words of a page: JSON-LD in the vocabulary of schema.org. */
import { DEFAULT_LEGAL_ENTITY_CONFIG as company } from "../../config/legalEntity.ts";
import { FESTIQO_BRAND_CONFIG as brand, pictureUrl } from "./brand.ts";
import type { PublicApp } from "./catalogues.ts";
import type { PublicRouteSeo } from "./pages.ts";

const schemaContext = "https://schema.org";

/**
 * Spreading an empty text adds no key, so the telephone field vanishes altogether when there is no
 * number.
 */
const contact = (contactType: string, telephone: string, email: string) => ({
  "@type": "ContactPoint",
  // Without a number the field would be invalid.
  ...(telephone && { telephone }),
  contactType,
  email,
  availableLanguage: ["English", "Hindi"],
});

export const organization = () => ({
  "@context": schemaContext,
  "@type": "Organization",
  name: brand.companyName,
  alternateName: brand.brandName,
  url: brand.publicPlatformUrl,
  logo: pictureUrl("pwa-512x512.png"),
  contactPoint: [
    contact("customer service", brand.supportPhone, brand.supportEmail),
    contact("grievance officer", company.grievancePhone, brand.grievanceEmail),
  ],
  address: { "@type": "PostalAddress", ...partsOf(company.registeredAddress), addressCountry: "IN" },
});

/** "2nd Floor, 14 Community Centre, Rohini, New Delhi, Delhi 110085": the last two parts are the city and the state. */
function partsOf(address: string) {
  // Six digits standing alone are taken as the postal code, the first such group if there are
  // several. A longer run of digits does not match because of the word boundaries.
  const postalCode = /\b\d{6}\b/.exec(address)?.[0];
  // Once the code is removed, "Delhi 110085" leaves "Delhi " and "Delhi - 110085" leaves a
  // dangling hyphen; both are trimmed. A part that is just "India" is dropped, as the country is
  // given separately and would otherwise be taken for the state.
  const parts = address
    .replace(/\b\d{6}\b/, "")
    .split(",")
    .map((part) => part.replace(/[\s-]+$/, "").trim())
    .filter((part) => part && part !== "India");
  // The state must be taken off before the city, since both come from the end. The length checks
  // keep something for the street: two parts give street and city without a state, a single part
  // gives the street alone.
  const addressRegion = parts.length > 2 ? parts.pop() : undefined;
  const addressLocality = parts.length > 1 ? parts.pop() : undefined;
  const streetAddress = parts.join(", ");
  return {
    ...(streetAddress && { streetAddress }),
    ...(addressLocality && { addressLocality }),
    ...(addressRegion && { addressRegion }),
    ...(postalCode && { postalCode }),
  };
}

/**
 * The braces around search_term_string are literal, a placeholder for the search engine to fill.
 * The name must be the same in the target and in query-input.
 */
export const website = () => ({
  "@context": schemaContext,
  "@type": "WebSite",
  name: brand.brandName,
  url: brand.publicPlatformUrl,
  description: brand.shortDescription,
  potentialAction: {
    "@type": "SearchAction",
    target: `${brand.publicPlatformUrl}/restaurants?q={search_term_string}`,
    "query-input": "required name=search_term_string",
  },
});

/**
 * Only the page's own url comes from the caller's canonical address; the enclosing site is named
 * by the brand's fixed one.
 */
export const webPage = (page: PublicRouteSeo & { canonicalUrl: string }) => ({
  "@context": schemaContext,
  "@type": "WebPage",
  name: page.title,
  description: page.metaDescription,
  url: page.canonicalUrl,
  isPartOf: { "@type": "WebSite", name: brand.brandName, url: brand.publicPlatformUrl },
});

/**
 * The price of "0" declares the app to be free of charge.
 */
export const softwareApplication = (app: PublicApp) => ({
  "@context": schemaContext,
  "@type": "SoftwareApplication",
  name: app.appName,
  operatingSystem: "All Web Browsers, Android PWA",
  applicationCategory: "FoodAndDrinkApplication",
  description: app.description,
  offers: { "@type": "Offer", price: "0", priceCurrency: "INR" },
});
