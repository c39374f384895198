/** The domains under which the platform serves shops. They are set when the page is built; without them there are none. */

export interface PlatformDomains {
  /** A hostname under one of these is the platform's own, and needs no proof. */
  parents: readonly string[];
  /** Where the CNAME records of such sub-domains point, and those of a shop's own domain. */
  subdomainTarget: string;
  customTarget: string;
}

const env: Partial<Record<string, string>> = import.meta.env ?? {};

export const platformDomains: PlatformDomains = {
  parents: (env.VITE_PLATFORM_DOMAINS ?? "").split(/[\s,]+/).filter(Boolean),
  subdomainTarget: env.VITE_SUBDOMAIN_TARGET ?? "",
  customTarget: env.VITE_CUSTOM_DOMAIN_TARGET ?? "",
};

/** Names that nobody can own, for the sample shops. */
export const sampleDomains: PlatformDomains = {
  parents: ["shops.example"],
  subdomainTarget: "sites.shops.example",
  customTarget: "domains.shops.example",
};
