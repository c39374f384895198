/**
 * Which hostname belongs to which business, and how the business looks there. The registry writes down what was proved;
 * certificates, and pages under these names, come from whoever serves them.
 */
import { platformDomains, sampleDomains } from "../../config/platformDomains.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { newId, randomBase36 } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { Refused } from "../../shared/refused.ts";
import { callServer } from "../../utils/callServer.ts";
import { auditMemory, CommerceAuditLog } from "./auditLog.ts";
import { allBrandings, allDomains, domainBook, keepSamples } from "./domainBook.ts";
import type { BrandingInput, CustomDomain, DomainRoute, NewDomain, WhiteLabelConfig } from "./types.ts";

export { CommerceAuditLog } from "./auditLog.ts";
export { DOMAINS_UPDATED_EVENT } from "./domainBook.ts";
export type * from "./types.ts";

/** The platform's own names, which only a sample shop has without a setting. */
export const domainsFor = (businessId: string) =>
  isDemonstrationBusiness(businessId) ? sampleDomains : platformDomains;

/** "HTTPS://Shop.Example.in./menu " is shop.example.in. */
const asHostname = (typed: string): string =>
  typed
    .toLowerCase()
    .trim()
    .replace(/^https?:\/\//, "")
    .replace(/\/.*$/s, "")
    .replace(/\.+$/, "");

function getDomainByHostname(hostname: string): CustomDomain | undefined {
  const sought = asHostname(hostname);
  const found = allDomains().filter(({ domain }) => domain.toLowerCase().trim() === sought);
  // Who has given a name up stands behind its new owner.
  return found.find(({ verificationStatus }) => verificationStatus !== "REMOVED") ?? found[0];
}

const getWhiteLabelConfigForTenant = (canonicalTenantId: string): WhiteLabelConfig | undefined =>
  allBrandings().find((config) => config.enabled && config.canonicalTenantId === canonicalTenantId);

function registerDomain(input: NewDomain): CustomDomain {
  const { canonicalTenantId, businessId, partnerId, isPrimary = false, actorId } = input;
  const domain = asHostname(input.domain);
  const holder = getDomainByHostname(domain);
  if (holder && holder.verificationStatus !== "REMOVED")
    throw new Refused("TAKEN", `Domain "${domain}" is already registered by another tenant in the system.`);

  const platform = domainsFor(businessId);
  const isSubdomain = platform.parents.some((parent) => domain.endsWith(`.${parent}`));
  const now = nowIso();
  const record: CustomDomain = {
    id: newId("dom", 4),
    domain,
    canonicalTenantId,
    businessId,
    ...(partnerId && { partnerId }),
    isSubdomainOfTolvenu: isSubdomain,
    verificationStatus: isSubdomain ? "ACTIVE" : "VERIFICATION_REQUIRED",
    txtVerificationToken: `xq-verify=${isSubdomain ? "auto_subdomain" : randomBase36(26)}`,
    cnameTarget: isSubdomain ? platform.subdomainTarget : platform.customTarget,
    sslStatus: isSubdomain ? "ISSUED" : "PENDING",
    isPrimary,
    ...(isSubdomain && { lastVerifiedAt: now }),
    createdAt: now,
    updatedAt: now,
  };
  const state = domainBook.read(businessId);
  domainBook.advance(businessId, { ...state, domains: append(state.domains, [record]) });
  CommerceAuditLog.log({
    ...ownerOf(record),
    actorId,
    actorName: "Domain Registrar",
    actorRole: "TENANT_ADMIN",
    action: "DOMAIN_REGISTERED",
    details: `Custom Domain registered: ${domain} for Tenant ${canonicalTenantId}. Status: ${record.verificationStatus}`,
  });
  return record;
}

const ownerOf = ({ businessId, canonicalTenantId, partnerId }: CustomDomain | WhiteLabelConfig) => ({
  businessId,
  canonicalTenantId,
  ...(partnerId && { partnerId }),
});

const findDomain = (domainId: string): CustomDomain => {
  const record = allDomains().find(({ id }) => id === domainId);
  if (!record) throw new Refused("NOT_FOUND", `Domain record not found: ${domainId}`);
  return record;
};

async function verifyDomain(domainId: string, actorId: string): Promise<CustomDomain> {
  const asked = findDomain(domainId);
  if (!asked.isSubdomainOfTolvenu) await checkDnsRecord(asked);

  // Something else may have changed it while the network answered.
  const record = findDomain(domainId);
  const now = nowIso();
  const verified: CustomDomain = {
    ...record,
    verificationStatus: "ACTIVE",
    sslStatus: "ISSUED",
    lastVerifiedAt: now,
    updatedAt: now,
  };
  const state = domainBook.read(record.businessId);
  domainBook.advance(record.businessId, { ...state, domains: replaced(state.domains, record, verified) });
  CommerceAuditLog.log({
    ...ownerOf(verified),
    actorId,
    actorName: "Domain Verification Engine",
    actorRole: "SYSTEM",
    action: "DOMAIN_VERIFIED",
    details: `DNS Verification and SSL certificate issued for domain: ${verified.domain}`,
  });
  return verified;
}

/** A page can't read DNS; the server does. Only its word that the record is missing says so. */
async function checkDnsRecord({ domain, txtVerificationToken }: CustomDomain): Promise<void> {
  const query = new URLSearchParams({ hostname: domain, token: txtVerificationToken });
  const answer = await callServer<{ isFound: boolean }>(`/api/domains/txt-record?${query}`);
  if (!answer.success) throw new Refused("NOT_CHECKED", `The DNS record could not be checked. ${answer.message}`);
  if (!answer.isFound)
    throw new Refused("NO_RECORD", `TXT record "${txtVerificationToken}" was not found for ${domain}.`);
}

function resolveDomainRoute(hostname: string): DomainRoute {
  const domainRecord = getDomainByHostname(hostname);
  if (domainRecord?.verificationStatus !== "ACTIVE")
    return { authorized: false, reason: "Domain not registered or DNS verification pending." };
  const whiteLabelConfig = getWhiteLabelConfigForTenant(domainRecord.canonicalTenantId);
  return { authorized: true, domainRecord, ...(whiteLabelConfig && { whiteLabelConfig }) };
}

function saveWhiteLabelConfig(input: BrandingInput, actorId: string): WhiteLabelConfig {
  const { businessId } = input;
  const state = domainBook.read(businessId);
  const now = nowIso();
  const config = { ...input, id: input.id || `wl_cfg_${nowMs()}`, createdAt: now, updatedAt: now };
  const before = state.brandings.find(({ id }) => id === config.id);
  const brandings = before ? replaced(state.brandings, before, config) : append(state.brandings, [config]);
  domainBook.advance(businessId, { ...state, brandings });
  CommerceAuditLog.log({
    ...ownerOf(config),
    actorId,
    actorName: "Branding Manager",
    actorRole: "TENANT_ADMIN",
    action: "WHITELABEL_UPDATED",
    details: `White-label branding settings updated for brand: ${config.brandName}`,
  });
  return config;
}

export const CustomDomainRegistry = {
  getAllDomains: allDomains,
  getDomainsForTenant: (canonicalTenantId: string) =>
    allDomains().filter((record) => record.canonicalTenantId === canonicalTenantId),
  getDomainsForBusiness: (businessId: string) => domainBook.read(businessId).domains,
  getDomainByHostname,

  getWhiteLabelConfigForTenant,
  getWhiteLabelConfigForBusiness: (businessId: string) =>
    domainBook.read(businessId).brandings.find(({ enabled }) => enabled),
  getWhiteLabelConfigForPartner: (partnerId: string) =>
    allBrandings().find((config) => config.enabled && config.partnerId === partnerId),

  registerDomain,
  verifyDomain,
  resolveDomainRoute,
  saveWhiteLabelConfig,

  /** For suites that try it out: only sample shops take part in them. */
  keepState: () => {
    const putBack = [keepSamples(), auditMemory.keepState()];
    return () => {
      for (const restore of putBack) restore();
    };
  },
};
