/**
 * What people have agreed to, each consent bound to the version of the text that was published at that moment.
 * A consent once given or withdrawn never changes its time: it proves whether a message or an order was lawful.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, groupedBy, oncePerVersion, replaced } from "../../shared/lists.ts";
import { memoryOf } from "../memory.ts";
import { LegalAuditLogger, logChange, tellOfLegalChange } from "./auditLog.ts";
import { latestFirst } from "./latestFirst.ts";
import { LegalPolicyEngine } from "./policies.ts";
import { isAdministrator, refuse, type TrustActor } from "./rights.ts";
import { sampleCustomer, sampleShopId } from "./sampleCustomer.ts";

export interface ConsentRecord {
  consentId: string;
  /** As the caller names the person: a customer id, an e-mail address, a guest's or visitor's id. */
  userId: string;
  userEmail?: string | undefined;
  /** The shop whose checkout took it. */
  businessId?: string | undefined;
  tenantId?: string | undefined;
  policyId: string;
  policyType: string;
  policyVersion: string;
  /** Such as "TERMS" or "MARKETING". */
  consentType: string;
  status: "ACCEPTED" | "WITHDRAWN";
  acceptedAt: string;
  withdrawnAt?: string;
  /** Where it was given: "CHECKOUT", "COOKIE_BANNER", "ACCOUNT_SETTINGS". */
  source: string;
  context?: Record<string, unknown> | undefined;
  ipAddress?: string | undefined;
  userAgent?: string | undefined;
}

export type NewConsent = Pick<ConsentRecord, "userId" | "consentType" | "source"> &
  Partial<Pick<ConsentRecord, "userEmail" | "businessId" | "tenantId" | "context" | "ipAddress" | "userAgent">>;

/** What a checkout asks for; nothing is ordered without all four. */
export const CHECKOUT_REQUIRED_CONSENTS = [
  {
    consentType: "TERMS",
    policyType: "PUBLIC_TERMS",
    label: "I agree to Terms & Conditions",
    policySlug: "terms",
    isRequired: true,
  },
  {
    consentType: "PRIVACY",
    policyType: "PRIVACY_POLICY",
    label: "I acknowledge Privacy Policy",
    policySlug: "privacy",
    isRequired: true,
  },
  {
    consentType: "REFUND",
    policyType: "REFUND_CANCELLATION",
    label: "I accept Refund & Cancellation Policy",
    policySlug: "refund-policy",
    isRequired: true,
  },
  {
    consentType: "PAYMENT",
    policyType: "PAYMENT_BILLING",
    label: "I acknowledge Payment & Billing Policy",
    policySlug: "payment-policy",
    isRequired: true,
  },
] as const;

/** Anything else is agreed to under the public terms. Marketing has no policy of its own. */
const policyTypes = new Map([
  ["PRIVACY", "PRIVACY_POLICY"],
  ["REFUND", "REFUND_CANCELLATION"],
  ["PAYMENT", "PAYMENT_BILLING"],
  ["DELIVERY", "SHIPPING_DELIVERY"],
  ["COOKIE", "COOKIE_POLICY"],
  ["MARKETING", "COMMUNITY_GUIDELINES"],
  ["RESTAURANT_AGREEMENT", "RESTAURANT_PARTNER_AGREEMENT"],
  ["DELIVERY_AGREEMENT", "DELIVERY_PARTNER_TERMS"],
]);
const mapConsentToPolicyType = (consentType: string): string => policyTypes.get(consentType) ?? "PUBLIC_TERMS";

const sample = (name: string, consentType: string, policyId: string, businessId?: string): ConsentRecord => ({
  consentId: `cst_${name}_demo_01`,
  userId: sampleCustomer.id,
  userEmail: sampleCustomer.email,
  businessId,
  policyId,
  policyType: mapConsentToPolicyType(consentType),
  policyVersion: "1.0",
  consentType,
  status: "ACCEPTED",
  acceptedAt: "2026-01-15T10:00:00Z",
  source: businessId ? "CHECKOUT" : "PREFERENCE_MODAL",
});

const memory = memoryOf(() => ({
  consents: [
    sample("terms", "TERMS", "pol_public_terms_v1", sampleShopId),
    sample("privacy", "PRIVACY", "pol_privacy_v1", sampleShopId),
    sample("marketing", "MARKETING", "pol_community_v1"),
  ] as readonly ConsentRecord[],
}));

export const ConsentEngine = {
  resetToInitialState(): void {
    memory.beginAnew();
    tellOfLegalChange();
  },
  verifyConsent,
  recordExplicitConsent,
  withdrawConsent,
  validateAndRecordCheckoutConsents,
  hasAcceptedCurrentVersion,
  getConsentsByUser,
  getConsentsByTenant: (businessId: string): ConsentRecord[] =>
    memory.now.consents.filter((consent) => consent.businessId === businessId),
  /** Newest first. */
  getAllConsents: (): ConsentRecord[] => latestFirst(memory.now.consents, ({ acceptedAt }) => acceptedAt),
  getConsentsOfType: (type: string): ConsentRecord[] =>
    memory.now.consents.filter(({ consentType }) => consentType === type),
  getConsentStats,
  mapConsentToPolicyType,
  keepState: memory.keepState,
};

const byUser = oncePerVersion((consents: readonly ConsentRecord[]) => groupedBy(consents, ({ userId }) => userId));

function getConsentsByUser(userId: string): readonly ConsentRecord[] {
  return byUser(memory.now.consents).get(userId) ?? [];
}

const acceptedBy = (userId: string): ConsentRecord[] =>
  getConsentsByUser(userId).filter(({ status }) => status === "ACCEPTED");

function verifyConsent(userId: string, consentType: string): boolean {
  const isMeant = (given: string) => given === consentType || (consentType === "TERMS_OF_SERVICE" && given === "TERMS");
  return acceptedBy(userId).some((consent) => isMeant(consent.consentType));
}

/** By the version itself, not by its label: two versions may both be called "1.2". */
function hasAcceptedCurrentVersion(userId: string, policyType: string): boolean {
  const current = LegalPolicyEngine.getPublishedPolicyByType(policyType);
  return !!current && acceptedBy(userId).some(({ policyId }) => policyId === current.policyId);
}

function getConsentStats() {
  const { consents } = memory.now;
  const byType: Record<string, number> = {};
  for (const { consentType } of consents) byType[consentType] = (byType[consentType] ?? 0) + 1;
  const activeAccepted = consents.filter(({ status }) => status === "ACCEPTED").length;
  return { totalConsents: consents.length, activeAccepted, withdrawn: consents.length - activeAccepted, byType };
}

function recordExplicitConsent(given: NewConsent): ConsentRecord {
  assertNamed(given.userId);
  const policy = publishedFor(given.consentType);
  const consent: ConsentRecord = {
    ...given,
    consentId: newId(`cst_${given.consentType.toLowerCase()}`, 4),
    policyId: policy.policyId,
    policyType: policy.policyType,
    policyVersion: policy.version,
    status: "ACCEPTED",
    acceptedAt: nowIso(),
  };
  memory.now.consents = append(memory.now.consents, [consent]);
  LegalAuditLogger.log({
    actorId: given.userId,
    actorName: given.userEmail || given.userId,
    actorRole: "CUSTOMER",
    action: "CONSENT_ACCEPTED",
    targetType: "CONSENT",
    targetId: consent.consentId,
    businessId: given.businessId,
    tenantId: given.tenantId,
    details: `Explicitly accepted ${given.consentType} under policy ${policy.title} (v${policy.version}) from source ${given.source}.`,
  });
  return consent;
}

function assertNamed(userId: string): void {
  if (!userId?.trim()) refuse("INVALID_CONSENT_REQUEST", "userId is required to record legal consent.");
}

function publishedFor(consentType: string) {
  const policyType = mapConsentToPolicyType(consentType);
  return (
    LegalPolicyEngine.getPublishedPolicyByType(policyType) ??
    refuse("NO_ACTIVE_POLICY_FOR_CONSENT", `No published policy found for type ${policyType}.`)
  );
}

function withdrawConsent(consentId: string, actor: TrustActor): ConsentRecord {
  const consent = memory.now.consents.find((known) => known.consentId === consentId);
  if (!consent) refuse("CONSENT_NOT_FOUND", `Consent ${consentId} does not exist.`);
  if (!isAdministrator(actor) && actor.id !== consent.userId) {
    refuse("UNAUTHORIZED_CONSENT_WITHDRAWAL", "Cannot withdraw another user's consent.");
  }
  if (consent.status === "WITHDRAWN") return consent;
  const withdrawn: ConsentRecord = { ...consent, status: "WITHDRAWN", withdrawnAt: nowIso() };
  memory.now.consents = replaced(memory.now.consents, consent, withdrawn);
  logChange(actor, {
    action: "CONSENT_WITHDRAWN",
    targetType: "CONSENT",
    targetId: consentId,
    businessId: consent.businessId,
    tenantId: consent.tenantId,
    details: `Withdrawn consent ${consent.consentType} (v${consent.policyVersion}) by ${actor.name}.`,
  });
  return withdrawn;
}

// The checkout

export interface SubmittedConsent {
  consentType: string;
  accepted: boolean;
}

export interface CheckoutConsents
  extends Pick<NewConsent, "userId" | "userEmail" | "businessId" | "ipAddress" | "userAgent"> {
  submittedConsents: readonly SubmittedConsent[];
  source?: string;
  orderContext?: Record<string, unknown>;
}

export interface CheckoutConsentResult {
  isValid: boolean;
  /** The types that were not accepted. */
  missingConsents: string[];
  recordedConsentIds: string[];
  validationTimestamp: string;
  error?: string;
}

function validateAndRecordCheckoutConsents(given: CheckoutConsents): CheckoutConsentResult {
  const validationTimestamp = nowIso();
  const isAccepted = (type: string) =>
    given.submittedConsents.find(({ consentType }) => consentType === type)?.accepted === true;
  const missing = CHECKOUT_REQUIRED_CONSENTS.map(({ consentType }) => consentType).filter((type) => !isAccepted(type));
  if (missing.length > 0) {
    const error = `MISSING_MANDATORY_CONSENTS: The following required legal policies were not accepted: ${missing.join(", ")}`;
    return { isValid: false, missingConsents: missing, recordedConsentIds: [], validationTimestamp, error };
  }
  // All that could refuse is asked before the first record is made: half a checkout's consents prove nothing.
  assertNamed(given.userId);
  for (const { consentType } of CHECKOUT_REQUIRED_CONSENTS) publishedFor(consentType);
  const { submittedConsents, orderContext, source = "CHECKOUT", ...person } = given;
  const recordedConsentIds = submittedConsents
    .filter(({ consentType, accepted }) => accepted && hasPolicy(consentType))
    .map(({ consentType }) => {
      const consent = recordExplicitConsent({ ...person, consentType, source, context: orderContext });
      return consent.consentId;
    });
  return { isValid: true, missingConsents: [], recordedConsentIds, validationTimestamp };
}

/** A wish for offers must not stop an order because nobody has published the rules for it. */
const hasPolicy = (consentType: string): boolean =>
  !!LegalPolicyEngine.getPublishedPolicyByType(mapConsentToPolicyType(consentType));
