/** Legal documents with their versions, what people agreed to, who asks to be forgotten, and the log of it all. */
export { DEFAULT_LEGAL_ENTITY_CONFIG, type LegalEntityConfig } from "../../config/legalEntity.ts";
export { LEGAL_RECORDS_UPDATED_EVENT, type LegalAuditEntry, LegalAuditLogger } from "./auditLog.ts";
export { INITIAL_LEGAL_POLICIES } from "./catalogue.ts";
export {
  CHECKOUT_REQUIRED_CONSENTS,
  type CheckoutConsentResult,
  ConsentEngine,
  type ConsentRecord,
} from "./consents.ts";
export { DataDeletionEngine, type DeletionRequest, deletionNeeds } from "./deletions.ts";
export { LegalPolicyEngine } from "./policies.ts";
export { type LegalPolicy, POLICY_AUDIENCES, type PolicyAudience, type PolicyVersionSummary } from "./policyTypes.ts";
export type { TrustActor } from "./rights.ts";
