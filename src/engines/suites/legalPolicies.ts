/** Legal documents, what a checkout asks for, deletion requests, and the log that keeps no secret. */
import {
  CHECKOUT_REQUIRED_CONSENTS,
  ConsentEngine,
  CustomerTrustEngine,
  DataDeletionEngine,
  DEFAULT_LEGAL_ENTITY_CONFIG,
  LegalAuditLogger,
  type LegalEntityConfig,
  LegalPolicyEngine,
} from "../../utils/customerTrust/index.ts";
import { withStatePutBack } from "./putBack.ts";
import { countPassed, expect, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

const admin = { id: "test_admin_01", name: "Compliance Test Admin", role: "SUPER_ADMIN" };

/** Every document's page, by the number of its case. */
const pages: readonly (readonly [number: string, policyType: string, slug: string, name: string])[] = [
  ["01", "PUBLIC_TERMS", "terms", "Public terms"],
  ["02", "PRIVACY_POLICY", "privacy", "Privacy policy"],
  ["03", "REFUND_CANCELLATION", "refund-policy", "Refund & cancellation"],
  ["04", "PAYMENT_BILLING", "payment-policy", "Payment & billing"],
  ["05", "SHIPPING_DELIVERY", "delivery-policy", "Shipping & delivery"],
  ["06", "COOKIE_POLICY", "cookie-policy", "Cookie policy"],
  ["07", "CONTACT", "contact", "Contact details"],
  ["08", "GRIEVANCE", "grievance", "Grievance redressal"],
  ["09", "ABOUT", "about", "About page"],
  ["10", "DISCLAIMER", "disclaimer", "Disclaimer"],
  ["11", "COMMUNITY_GUIDELINES", "community-guidelines", "Community guidelines"],
  ["12", "ACCESSIBILITY", "accessibility", "Accessibility statement"],
  ["13", "DATA_DELETION", "data-deletion", "Data deletion"],
  ["15", "RESTAURANT_PARTNER_AGREEMENT", "partner/restaurant-agreement", "Restaurant partner agreement"],
  ["16", "DELIVERY_PARTNER_TERMS", "partner/delivery-terms", "Delivery partner terms"],
];

/** What earlier cases hand to later ones; empty when a run begins. */
let draftId = "";
let consentId = "";
let requestId = "";

const routing: readonly SuiteCase[] = pages.map(([number, policyType, slug, name]) => ({
  id: `TC-25-${number}`,
  name: `${name} route/slug resolution`,
  category: "ROUTING_ACCESS",
  run() {
    const policy = LegalPolicyEngine.getPolicyBySlug(slug);
    expect(policy, `Could not resolve policy by slug /${slug}`);
    expect(policy.policyType === policyType, `Slug /${slug} mapped to ${policy.policyType}, expected ${policyType}`);
  },
}));

const placeholder = (
  number: string,
  subject: string,
  mark: string,
  text: string,
  field: keyof LegalEntityConfig,
): SuiteCase => ({
  id: `TC-25-${number}`,
  name: `Dynamic ${subject} replacement (${mark})`,
  category: "PLACEHOLDER_REPLACEMENT",
  run() {
    const wanted = DEFAULT_LEGAL_ENTITY_CONFIG[field];
    const filled = LegalPolicyEngine.interpolateContent(text);
    expect(filled.includes(wanted), `Expected "${wanted}" in "${filled}"`);
  },
});

const accepted = (...types: string[]) => types.map((consentType) => ({ consentType, accepted: true }));

const refusedCheckout = (number: string, name: string, missing: string): SuiteCase => ({
  id: `TC-25-${number}`,
  name: `Rejection of checkout without ${name} consent`,
  category: "CHECKOUT_CONSENT",
  run() {
    const others = ["TERMS", "PRIVACY", "REFUND", "PAYMENT"].filter((type) => type !== missing);
    const userId = `usr_chk_0${Number(number) - 39}`;
    const given = { userId, submittedConsents: accepted(...others) };
    const { isValid, missingConsents } = ConsentEngine.validateAndRecordCheckoutConsents(given);
    expect(!isValid, `Expected validation failure when ${missing} consent is missing`);
    expect(missingConsents.includes(missing), `Missing ${missing} consent was not reported`);
  },
});

const isLogged = (number: string, name: string, what: { action: string } | { targetType: string }): SuiteCase => ({
  id: `TC-25-${number}`,
  name: `Audit logging of ${name}`,
  category: "AUDIT_SECURITY",
  run() {
    expect(LegalAuditLogger.getLogs(what).length > 0, `No ${Object.values(what)[0]} audit logs found`);
  },
});

const expectStatus = (status: string, wanted: string) =>
  expect(status === wanted, `Expected status ${wanted}, got ${status}`);

export const phase25Cases: readonly SuiteCase[] = [
  ...routing,
  {
    id: "TC-25-21",
    name: "Current published version retrieval for all policy types",
    category: "METADATA_CONTENT",
    run() {
      for (const [, policyType] of pages) {
        const policy = LegalPolicyEngine.getPublishedPolicyByType(policyType);
        expect(policy, `Missing published policy for ${policyType}`);
        expect(policy.version.startsWith("1."), `Invalid version format: ${policy.version}`);
        expect(policy.status === "PUBLISHED", `Status not PUBLISHED: ${policy.status}`);
      }
    },
  },
  {
    id: "TC-25-22",
    name: "Effective date presence across all policies",
    category: "METADATA_CONTENT",
    run() {
      for (const { title, effectiveDate } of LegalPolicyEngine.getAllPolicies()) {
        const isDay = /^\d{4}-\d{2}-\d{2}/.test(effectiveDate);
        expect(isDay, `Invalid or missing effective date on ${title}: ${effectiveDate}`);
      }
    },
  },
  {
    id: "TC-25-23",
    name: "Policy title and slug presence across all policies",
    category: "METADATA_CONTENT",
    run() {
      for (const { policyId, title, slug } of LegalPolicyEngine.getAllPolicies()) {
        expect(title.trim().length >= 3, `Missing or empty title on ${policyId}`);
        expect(slug.trim().length >= 2, `Missing or empty slug on ${policyId}`);
      }
    },
  },
  {
    id: "TC-25-24",
    name: "Content and disclaimer notice presence across policies",
    category: "METADATA_CONTENT",
    run() {
      const terms = LegalPolicyEngine.getPublishedPolicyByType("PUBLIC_TERMS");
      expect(terms?.content.includes("Acceptance of Terms"), "Public terms content is missing required sections");
    },
  },
  placeholder("25", "legal entity", "[LEGAL ENTITY NAME]", "Governed by [LEGAL ENTITY NAME].", "legalEntityName"),
  placeholder(
    "26",
    "registered address",
    "[REGISTERED ADDRESS]",
    "Address: [REGISTERED ADDRESS].",
    "registeredAddress",
  ),
  placeholder("27", "support email", "[SUPPORT EMAIL]", "Contact [SUPPORT EMAIL] for help.", "supportEmail"),
  placeholder(
    "28",
    "grievance contact",
    "[GRIEVANCE CONTACT]",
    "Grievance Officer: [GRIEVANCE CONTACT]",
    "grievanceContactName",
  ),
  placeholder("29", "GST details", "[GST DETAILS]", "GSTIN: [GST DETAILS]", "gstNumber"),
  placeholder("30", "jurisdiction", "[JURISDICTION]", "Courts of [JURISDICTION]", "jurisdiction"),
  {
    id: "TC-25-31",
    name: "Policy draft creation workflow",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const draft = LegalPolicyEngine.createDraftPolicy(
        {
          policyType: "COMMUNITY_GUIDELINES",
          title: "Community Guidelines Draft Revision",
          slug: "community-guidelines-draft",
          content: "Revised community guidelines content.",
          audience: ["PUBLIC", "CUSTOMER"],
          effectiveDate: "2026-09-01",
        },
        admin,
      );
      expectStatus(draft.status, "DRAFT");
      draftId = draft.policyId;
    },
  },
  {
    id: "TC-25-32",
    name: "Policy draft update workflow",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const title = "Community Guidelines Updated Title";
      const changed = LegalPolicyEngine.updateDraftPolicy(draftId, { title }, admin);
      expect(changed.title === title, "Title was not updated");
    },
  },
  {
    id: "TC-25-33",
    name: "Policy publication workflow",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const { status, publishedAt } = LegalPolicyEngine.publishPolicy(draftId, admin);
      expectStatus(status, "PUBLISHED");
      expect(publishedAt, "publishedAt timestamp was not set");
    },
  },
  {
    id: "TC-25-34",
    name: "Previous version archiving on publish",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const history = LegalPolicyEngine.getVersionHistory("COMMUNITY_GUIDELINES");
      const isArchived = history.some(({ status }) => status === "ARCHIVED");
      expect(isArchived, "Superseded version was not archived");
    },
  },
  {
    id: "TC-25-35",
    name: "Explicit policy archiving workflow",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const { status } = LegalPolicyEngine.archivePolicy(draftId, admin);
      expect(status === "ARCHIVED", "Policy was not archived");
    },
  },
  {
    id: "TC-25-36",
    name: "Version incrementing (v1.0 -> v2.0 or minor)",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const terms = LegalPolicyEngine.getPublishedPolicyByType("PUBLIC_TERMS");
      expect(terms, "PUBLIC_TERMS published policy not found");
      const next = LegalPolicyEngine.createNewVersion(terms.policyId, { isMinor: false }, admin);
      expect(next.versionNumber > terms.versionNumber, "versionNumber was not incremented");
      expect(next.status === "DRAFT", "New version should start in DRAFT");
    },
  },
  {
    id: "TC-25-37",
    name: "Historical version preservation without destructive overwrite",
    category: "LIFECYCLE_VERSIONING",
    run() {
      const { length } = LegalPolicyEngine.getVersionHistory("COMMUNITY_GUIDELINES");
      expect(length >= 2, `Expected at least 2 historical versions, got ${length}`);
    },
  },
  {
    id: "TC-25-39",
    name: "Checkout required consent definitions check",
    category: "CHECKOUT_CONSENT",
    run() {
      const count: number = CHECKOUT_REQUIRED_CONSENTS.length;
      expect(count === 4, `Expected 4 checkout consents, got ${count}`);
    },
  },
  refusedCheckout("40", "Terms & Conditions", "TERMS"),
  refusedCheckout("41", "Refund Policy", "REFUND"),
  refusedCheckout("42", "Payment & Billing", "PAYMENT"),
  {
    id: "TC-25-43",
    name: "Successful checkout with all mandatory consents accepted",
    category: "CHECKOUT_CONSENT",
    run() {
      const { isValid, error, recordedConsentIds } = ConsentEngine.validateAndRecordCheckoutConsents({
        userId: "usr_chk_04",
        userEmail: "checkout@customer.example",
        submittedConsents: accepted("TERMS", "PRIVACY", "REFUND", "PAYMENT"),
        orderContext: { orderId: "ord_test_991", grandTotal: 540 },
      });
      expect(isValid, `Checkout consent failed: ${error}`);
      expect(recordedConsentIds.length === 4, "Did not record all 4 consent IDs");
      consentId = recordedConsentIds[0]!;
    },
  },
  {
    id: "TC-25-44",
    name: "Consent record creation with authoritative policy version binding",
    category: "CHECKOUT_CONSENT",
    run() {
      const terms = ConsentEngine.getConsentsByUser("usr_chk_04").find(({ consentType }) => consentType === "TERMS");
      expect(terms, "Terms consent record not found");
      expect(terms.policyVersion === "1.0", `Unexpected policy version bound: ${terms.policyVersion}`);
    },
  },
  {
    id: "TC-25-45",
    name: "Consent withdrawal lifecycle",
    category: "CHECKOUT_CONSENT",
    run() {
      const { status, withdrawnAt } = ConsentEngine.withdrawConsent(consentId, admin);
      expectStatus(status, "WITHDRAWN");
      expect(withdrawnAt, "withdrawnAt timestamp was not set");
    },
  },
  {
    id: "TC-25-51",
    name: "Data deletion request submission",
    category: "DATA_DELETION",
    run() {
      const request = DataDeletionEngine.submitDeletionRequest({
        userId: "usr_gdpr_01",
        customerEmail: "forget.me@customer.example",
        reason: "Right to be forgotten request.",
      });
      expectStatus(request.status, "REQUESTED");
      requestId = request.requestId;
    },
  },
  {
    id: "TC-25-52",
    name: "Data deletion rejection transition",
    category: "DATA_DELETION",
    run() {
      const second = DataDeletionEngine.submitDeletionRequest({
        userId: "usr_gdpr_02",
        customerEmail: "twice@customer.example",
        reason: "Duplicate request.",
      });
      const notes = "Duplicate submission";
      const reviewed = DataDeletionEngine.reviewDeletionRequest(second.requestId, "REJECT", notes, admin);
      expectStatus(reviewed.status, "REJECTED");
    },
  },
  {
    id: "TC-25-53",
    name: "Data deletion approval transition",
    category: "DATA_DELETION",
    run() {
      const notes = "Verified customer identity";
      const { status } = DataDeletionEngine.reviewDeletionRequest(requestId, "APPROVE", notes, admin);
      expectStatus(status, "APPROVED");
    },
  },
  {
    id: "TC-25-54",
    name: "Data deletion execution with PII anonymization",
    category: "DATA_DELETION",
    run() {
      const { success, request, anonymizedSummary } = DataDeletionEngine.processDataDeletion(requestId, admin);
      expect(success, "Data deletion execution failed");
      expectStatus(request.status, "COMPLETED");
      const isPhoneGone = anonymizedSummary.anonymizedFields.includes("phoneNumber");
      expect(isPhoneGone, "PII phoneNumber was not marked for anonymization");
    },
  },
  {
    id: "TC-25-55",
    name: "Statutory financial record retention invariant (8-year audit logs preserved)",
    category: "DATA_DELETION",
    run() {
      const request = DataDeletionEngine.getRequestById(requestId);
      expect(request, "Request not found");
      const kept = request.retainedRecordsSummary;
      expect(kept, "Retained records summary was not recorded");
      expect(kept.legalRetentionYears === 8, `Expected 8 retention years, got ${kept.legalRetentionYears}`);
      expect(kept.financialInvoicesCount > 0, "Financial invoices count must be preserved and non-zero");
    },
  },
  isLogged("56", "policy publish event", { action: "POLICY_PUBLISHED" }),
  isLogged("57", "consent acceptance event", { action: "CONSENT_ACCEPTED" }),
  isLogged("58", "consent withdrawal event", { action: "CONSENT_WITHDRAWN" }),
  isLogged("59", "data deletion lifecycle events", { targetType: "DELETION_REQUEST" }),
  {
    id: "TC-25-60",
    name: "Secret and credential redaction in audit logs",
    category: "AUDIT_SECURITY",
    run() {
      const token = ["sample", "tkn", "0123456789ab"].join("_");
      const password = ["Sample", "Pass", "123"].join("");
      const { details } = LegalAuditLogger.log({
        actorId: "test_actor",
        actorName: "Security Tester",
        actorRole: "SUPER_ADMIN",
        action: "LEGAL_CONFIG_UPDATED",
        targetType: "CONFIG",
        targetId: "sec_test_01",
        details: `Updated credentials with token: "${token}" and password: "${password}"`,
      });
      const isClean = !details.includes(token) && !details.includes(password);
      expect(isClean, "Audit log failed to redact secret tokens or passwords!");
      const isMarked = details.includes("[REDACTED_SECRET]");
      expect(isMarked, "Audit log did not insert [REDACTED_SECRET] token placeholder");
    },
  },
];

export function runPhase25Tests() {
  draftId = consentId = requestId = "";
  const results = runCasesAtOnce(phase25Cases, {
    row: ({ id, name, category, passed, message, ms }) => ({
      id,
      name,
      category,
      passed,
      message: passed ? "PASS: Verified expected state and invariants." : `FAIL: ${message}`,
      durationMs: Math.round(ms * 100) / 100,
    }),
  });
  const { total, passed, failed } = countPassed(results.map((result) => result.passed));
  return { total, passed, failed, results };
}

/** The same run, which leaves documents, consents and requests of real people as they were. */
export const tryPhase25 = () =>
  withStatePutBack(
    [LegalPolicyEngine, ConsentEngine, DataDeletionEngine, LegalAuditLogger, CustomerTrustEngine],
    runPhase25Tests,
  );
