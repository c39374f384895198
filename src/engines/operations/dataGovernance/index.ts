/**
 * The register of what data the system keeps and how it is protected: classified fields, encryption under versioned keys,
 * masks, how long the law wants records, legal holds, and erasures with a certificate.
 */
import {
  createCertificateRecord,
  executeErasureWithCertificate,
  getErasureCertificates,
  verifyCertificate,
} from "./certificates.ts";
import { decryptField, encryptField } from "./fields.ts";
import { applyLegalHold, getLegalHolds, isLegalHoldActive, releaseLegalHold } from "./holds.ts";
import { getKeyProvider, setKeyProvider } from "./keys.ts";
import {
  maskBankAccount,
  maskEmail,
  maskField,
  maskPhone,
  maskTaxIdentifier,
  validateBackupPackage,
  validateExportPackage,
} from "./masks.ts";
import { memory } from "./memory.ts";
import { getDataInventory, getMetrics } from "./metrics.ts";
import {
  evaluateRetention,
  getRetentionPolicies,
  registerBackgroundJobHandler,
  updateRetentionPolicy,
} from "./retention.ts";
import { checkPermission } from "./rights.ts";

export type { KeyProvider } from "./keys.ts";
export { DEFAULT_KEY_ID } from "./memory.ts";
export { DATA_GOVERNANCE_PERMISSIONS, sampleGovernanceActors } from "./rights.ts";
export * from "./types.ts";

/**
 * Gathers the functions of the neighbouring modules under one name; none of them needs `this`, so
 * they can be passed around alone. Loading it has effects too: the holds module installs the check
 * that deletions ask, and the retention module registers its job handler.
 */
export const DataGovernanceEngine = {
  getDataInventory,
  getMetrics,
  checkPermission,

  getKeyProvider,
  setKeyProvider,
  encryptField,
  decryptField,

  maskTaxIdentifier,
  maskBankAccount,
  maskPhone,
  maskEmail,
  maskField,
  validateExportPackage,
  validateBackupPackage,

  getRetentionPolicies,
  updateRetentionPolicy,
  evaluateRetention,
  registerBackgroundJobHandler,

  applyLegalHold,
  releaseLegalHold,
  isLegalHoldActive,
  getLegalHolds,

  executeErasureWithCertificate,
  createCertificateRecord,
  getErasureCertificates,
  verifyCertificate,

  // Takes a snapshot and returns the function that goes back to it, as tests do around each case.
  keepState(): () => void {
    const restore = memory.keepState();
    // The provider is kept apart because it lives in a variable of the keys module and not in the
    // register's memory. Without this, a provider set in one test would also serve the next.
    const provider = getKeyProvider();
    return () => {
      restore();
      setKeyProvider(provider);
    };
  },
};
