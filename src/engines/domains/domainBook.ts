/** Each business's domains and branding. A hostname belongs to one of them, so all of this device's are looked through. */
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { sampleBusinesses, samplesOf } from "./samples.ts";
import type { CustomDomain, WhiteLabelConfig } from "./types.ts";

export const DOMAINS_UPDATED_EVENT = "tolvenu:domains-updated";

export interface DomainState {
  domains: readonly CustomDomain[];
  brandings: readonly WhiteLabelConfig[];
}

const area = "custom_domains";

export const domainBook = defineBackOfficeBook<DomainState>({
  area,
  updatedEvent: DOMAINS_UPDATED_EVENT,
  begin: samplesOf,
  backup: "shop",
  reset: "never",
});

/** Sample shops that got a domain since the page was loaded; their records are stored nowhere. */
const further = new Set<string>();
domainBook.subscribe((businessId) => {
  if (isDemonstrationBusiness(businessId)) further.add(businessId);
});

/** The samples first. */
function businesses(): readonly string[] {
  const prefix = `tolvenu_${area}_v1_`;
  const stored: string[] = [];
  for (let at = 0; at < safeStorage.length; at++) {
    const key = safeStorage.key(at);
    if (key?.startsWith(prefix)) stored.push(key.slice(prefix.length));
  }
  return [...new Set([...sampleBusinesses, ...further, ...stored])];
}

export const allDomains = (): CustomDomain[] =>
  businesses().flatMap((businessId) => domainBook.read(businessId).domains);
export const allBrandings = (): WhiteLabelConfig[] =>
  businesses().flatMap((businessId) => domainBook.read(businessId).brandings);

/** Keeps what the sample shops have, and answers the way to put it back. */
export function keepSamples(): () => void {
  const before = businesses()
    .filter(isDemonstrationBusiness)
    .map((businessId) => [businessId, domainBook.read(businessId)] as const);
  return () => {
    const known = new Map(before);
    for (const businessId of businesses().filter(isDemonstrationBusiness))
      domainBook.advance(businessId, known.get(businessId) ?? samplesOf(businessId));
  };
}
