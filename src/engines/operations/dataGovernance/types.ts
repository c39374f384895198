/**
 * These shapes are linked by ids and not by references. An inventory entry says how a field is
 * classified and masked and names its retention policy; an evaluation applies such policies to
 * records and yields findings. Holds name a tenant and a record, and certificates the request they
 * answer.
 */
export type DataDomain =
  | "CATALOGUE"
  | "BUSINESS_PROFILE"
  | "CUSTOMER_CONTACT"
  | "STAFF_CREDENTIALS"
  | "TAX_IDENTIFIERS"
  | "BANK_PAYOUT"
  | "KHATA_FINANCIAL"
  | "PAYMENT_GATEWAY"
  | "CONSENT_LEGAL"
  | "SECURITY_FORENSICS"
  | "TELEMETRY_LOGS";

/**
 * The list exists at run time and the type is derived from it, so a new class is added here once.
 * The metrics' counts then need it as well, since they are a record over all classes.
 */
export const CLASSIFICATIONS = ["PUBLIC", "INTERNAL", "CONFIDENTIAL", "RESTRICTED"] as const;
export type Classification = (typeof CLASSIFICATIONS)[number];

export type DeletionEligibility = "ELIGIBLE_UPON_REQUEST" | "STATUTORY_HOLD_REQUIRED" | "NEVER_DELETE_IMMUTABLE";

/**
 * The masks find an entry by its field key and leave a field that has none unmasked.
 */
export interface DataInventoryEntry {
  /** An area and a field: `merchant.panGstin`. */
  fieldKey: string;
  domain: DataDomain;
  classification: Classification;
  owner: string;
  tenantScope: "TENANT" | "PLATFORM";
  purpose: string;
  sensitivity: "LOW" | "MEDIUM" | "HIGH" | "CRITICAL";
  storageLocations: string[];
  encryptionStatus: "PLAINTEXT" | "HASHED" | "ENCRYPTED_AES_256_GCM" | "TOKENIZED";
  maskingPolicy: "UNMASKED" | "PARTIAL_MASK" | "FULL_REDACT";
  retentionPolicyId: string;
  deletionEligibility: DeletionEligibility;
  legalHoldSupported: boolean;
  exportRestriction: "ALLOWED" | "RESTRICTED" | "PROHIBITED";
}

export interface RetentionPolicy {
  policyId: string;
  /**
   * Goes up by one with every update, whatever the caller sends.
   */
  version: number;
  dataCategory: DataDomain;
  jurisdiction: "INDIA_GST_INCOMETAX" | "DPDP_2023" | "GENERAL_COMMERCIAL";
  /**
   * A record exactly this old has reached the end of its window.
   */
  retentionDurationYears: number;
  retentionTrigger: "TRANSACTION_DATE" | "ACCOUNT_CLOSURE" | "AUDIT_SEAL_DATE";
  legalHoldActive: boolean;
  deletionEligibility: DeletionEligibility;
  owner: string;
  effectiveDate: string;
  auditRef: string;
}

/**
 * A release fills in the last two fields and changes the status; the entry itself stays.
 */
export interface LegalHold {
  id: string;
  tenantId: string;
  targetDomain: DataDomain;
  /**
   * May be a person's id as well: deletions look for holds under the id of the customer.
   */
  recordId: string;
  reason: string;
  appliedBy: string;
  appliedAt: string;
  status: "ACTIVE" | "RELEASED";
  releasedBy?: string;
  releasedAt?: string;
}

/** What a ciphertext is bound to: under another tenant, purpose, record or field it can't be read. */
export interface FieldCryptoContext {
  tenantId: string;
  purpose: string;
  recordId: string;
  fieldKey: string;
}

/**
 * Holds all that decryption needs except the key, which is named by id and version. The IV,
 * ciphertext and tag are base64 text.
 */
export interface EncryptedFieldEnvelope {
  keyId: string;
  keyVersion: number;
  algorithm: "AES-256-GCM";
  iv: string;
  ciphertext: string;
  authTag: string;
  /**
   * Stored in readable form and covered by the tag, so changing any part of it makes decryption
   * fail.
   */
  aadContext: FieldCryptoContext;
  createdAt: string;
}

export interface RetentionFinding {
  recordId: string;
  domain: DataDomain;
  policyId: string;
  status: "LEGAL_HOLD" | "REVIEW_REQUIRED" | "STATUTORY_RETAIN" | "ELIGIBLE";
  reason: string;
}

/**
 * The four counters share their names with those a judgement may give; renaming one means renaming
 * it there too.
 */
export interface RetentionEvaluation {
  evaluationId: string;
  tenantId: string;
  evaluatedAt: string;
  recordsDiscovered: number;
  eligibleForDeletion: number;
  statutoryRetainRequired: number;
  blockedByLegalHold: number;
  reviewRequired: number;
  /**
   * Reads true when the caller leaves it undefined.
   */
  isDryRun: boolean;
  findings: RetentionFinding[];
}

export interface ErasureCertificate {
  certificateId: string;
  requestId: string;
  tenantId: string;
  status: "COMPLETED" | "BLOCKED_BY_LEGAL_HOLD" | "FAILED";
  erasureType: "RETAINED_WITH_PII_SCRUBBED" | "LOGICAL_DELETION";
  recordReferences: string[];
  policyVersion: string;
  legalHoldVerified: boolean;
  financialRetentionPreserved: boolean;
  /** On completed certificates only. */
  preservedRecordsSummary?: {
    financialInvoicesCount: number;
    taxAuditRecordsCount: number;
    ledgerEntriesCount: number;
    legalRetentionYears: number;
  };
  anonymizedFields: string[];
  executedBy: string;
  executedAt: string;
  auditCorrelationId: string;
  immutableHashSeal: string;
}

export interface DataGovernanceMetrics {
  totalInventoryFields: number;
  classifiedCounts: Record<Classification, number>;
  encryptedFieldCount: number;
  activeRetentionPolicies: number;
  activeLegalHolds: number;
  /**
   * Requests that are asked for, under review or approved but not yet carried out.
   */
  pendingErasureRequests: number;
  completedCertificates: number;
  keyProviderStatus: string;
}
