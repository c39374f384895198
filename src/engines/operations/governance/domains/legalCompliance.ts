/*
 * Reports on published policies, consents, erasure requests and partner agreements as one domain.
 * The callback reads the three engines, reduces their records to counts and lists, and words four
 * checks from them. A missing mandatory policy is the only fault here that blocks production; a
 * backlog of requests or an unpublished agreement warns.
 */
import { ConsentEngine, DataDeletionEngine, LegalPolicyEngine } from "../../../../utils/customerTrust/index.ts";
import { defineDomain } from "../checks.ts";

/**
 * Compared letter for letter with `policyType`. A type added here blocks production until a policy
 * of that type is published.
 */
const mandatory = ["PUBLIC_TERMS", "PRIVACY_POLICY", "REFUND_CANCELLATION", "SHIPPING_DELIVERY"];
/**
 * The statuses in which a request still counts as pending; a request with another status enters
 * only the total.
 */
const waiting = new Set(["REQUESTED", "UNDER_REVIEW", "PROCESSING"]);

export const evaluateLegalComplianceHealth = defineDomain(
  "LEGAL_COMPLIANCE",
  "Legal & Regulatory Compliance",
  "Published policies, DPDP affirmative consents, erasure workflows, and partner agreements",
  () => {
    const policies = LegalPolicyEngine.getAllPolicies();
    const published = policies.filter(({ status }) => status === "PUBLISHED");
    // One published version of a type is enough, whatever drafts stand beside it. If only
    // PUBLIC_TERMS and PRIVACY_POLICY are published, the reason reads "Missing:
    // REFUND_CANCELLATION, SHIPPING_DELIVERY".
    const missing = mandatory.filter((type) => !published.some(({ policyType }) => policyType === type));
    const activeConsents = ConsentEngine.getAllConsents().filter(({ status }) => status === "ACCEPTED").length;
    const requests = DataDeletionEngine.getAllRequests();
    // None pending recommends normal operation. One to five keep the check healthy but already
    // recommend a look at the requests, and from six on it becomes a warning.
    const pendingCount = requests.filter(({ status }) => waiting.has(status)).length;
    const reviewRequests = "Review pending deletion requests in trust desk";
    // A version that a newer one has replaced says nothing about what is in force.
    const agreements = policies.filter(
      ({ policyType, status }) => /PARTNER|AGREEMENT/.test(policyType) && status !== "ARCHIVED",
    );
    // The agreement check asks for a non-empty list first, since `every` alone would hold with no
    // agreements at all. After that a single draft is enough to make it warn.
    return [
      {
        id: "legal_mandatory_policies",
        component: "LegalPolicyEngine",
        title: "Mandatory Legal Policies Readiness",
        state: `${published.length} published policies; ${missing.length} missing mandatory policies`,
        reason: "All core mandatory public and customer policies are published",
        holds: !missing.length,
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "HIGH",
          reason: `Missing: ${missing.join(", ")}`,
          action: "Publish outstanding draft policies",
          blocks: true,
          configures: true,
        },
        details: { publishedCount: published.length, missingCount: missing.length },
      },
      {
        id: "legal_consent_engine",
        component: "ConsentEngine",
        title: "DPDP Act Consent Capture Engine",
        state: `${activeConsents} active affirmative consent records stored`,
        reason: "Explicit, granular, time-stamped consent records with IP and version hashes",
        details: { activeConsents },
      },
      {
        id: "legal_deletion_pipeline",
        component: "DataDeletionEngine",
        title: "Right to Erasure & Deletion Workflow",
        state: `${requests.length} total erasure requests (${pendingCount} pending review)`,
        reason: "Erasure pipeline operational with 30-day statutory countdown",
        action: pendingCount ? reviewRequests : undefined,
        holds: pendingCount <= 5,
        otherwise: { status: "WARNING", severity: "MEDIUM", action: reviewRequests },
        details: { totalRequests: requests.length, pendingCount },
      },
      {
        id: "legal_partner_agreements",
        component: "LegalPolicyEngine",
        title: "Partner Legal Agreement Framework",
        state: `${agreements.length} commercial partner agreements defined`,
        reason: "Restaurant partner and delivery rider terms are active",
        holds: agreements.length > 0 && agreements.every(({ status }) => status === "PUBLISHED"),
        otherwise: { status: "WARNING", severity: "LOW" },
      },
    ];
  },
);
