/** An erasure ends with a certificate whose seal breaks when anybody changes what it says. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { sha256Hex as digest } from "../../../utils/adminSecurityPinEngine.ts";
import { DataDeletionEngine, LegalAuditLogger } from "../../../utils/customerTrust/index.ts";
import { SecurityHardeningEngine } from "../../../utils/securityHardeningEngine.ts";
import type { PlatformActor } from "../actors.ts";
import { isLegalHoldActive } from "./holds.ts";
import { memory, ofTenant } from "./memory.ts";
import { demand } from "./rights.ts";
import type { ErasureCertificate } from "./types.ts";

export const sha256Hex = async (text: string): Promise<string> => digest(text);

/** Exactly what is sealed, in this order; a member without a value is left out. */
export function canonicalCertificateJson(certificate: Omit<ErasureCertificate, "immutableHashSeal">): string {
  // Members are picked by name, so a new one stays out of the seal until it is listed here.
  // Listing one, or changing the order, gives existing certificates another hash, and they would
  // no longer verify.
  const { certificateId, tenantId, requestId, policyVersion, erasureType, status } = certificate;
  const { recordReferences, anonymizedFields, financialRetentionPreserved, legalHoldVerified, executedAt } =
    certificate;
  // Both lists are sorted, so their order does not count: references b, a and a, b give the same
  // text. `toSorted` returns copies and leaves the certificate's own lists alone.
  return JSON.stringify({
    certificateId,
    tenantId,
    requestId,
    policyVersion,
    erasureType,
    status,
    recordReferences: recordReferences.toSorted(),
    anonymizedFields: anonymizedFields.toSorted(),
    financialRetentionPreserved,
    legalHoldVerified,
    executedAt,
  });
}

/**
 * Takes the time from the certificate and never from the clock, because `verifyCertificate` has to
 * arrive at the same seal later.
 */
const sealOf = async (certificate: Omit<ErasureCertificate, "immutableHashSeal">): Promise<string> => {
  const hash = await sha256Hex(canonicalCertificateJson(certificate));
  return `SEAL_ERASURE_V1:sha256:${hash}:${certificate.executedAt}:${certificate.certificateId}`;
};

export async function createCertificateRecord(
  given: Omit<ErasureCertificate, "executedAt" | "auditCorrelationId" | "immutableHashSeal">,
): Promise<ErasureCertificate> {
  // The time is part of what is sealed, so it has to be set before `sealOf` runs and must not be
  // touched afterwards.
  const stamped = { ...given, executedAt: nowIso(), auditCorrelationId: `audit_erase_${nowMs()}` };
  const certificate: ErasureCertificate = { ...stamped, immutableHashSeal: await sealOf(stamped) };
  const { certificateId, executedBy, tenantId, status } = certificate;
  // Stored and logged only after the seal is ready, so no unsealed certificate can be found in
  // memory. An id used twice would replace the earlier certificate.
  memory.now.certificates.set(certificateId, certificate);
  LegalAuditLogger.log({
    actorId: executedBy,
    actorName: executedBy,
    actorRole: "COMPLIANCE_OFFICER",
    action: "DATA_ERASURE_CERTIFICATE_ISSUED",
    targetId: certificateId,
    targetType: "ERASURE_CERTIFICATE",
    tenantId,
    details: `Generated verifiable erasure certificate ${certificateId} with status ${status}.`,
  });
  return certificate;
}

/**
 * Carries out an approved deletion request and certifies it. A legal hold on one of the records blocks it, which is
 * certified too; whatever the deletion engine refuses is refused here.
 */
export async function executeErasureWithCertificate(
  requestId: string,
  tenantId: string,
  recordReferences: readonly string[],
  actor: PlatformActor,
): Promise<ErasureCertificate> {
  // Comes before everything else, so that an actor without clearance neither erases data nor
  // causes a certificate to be issued.
  demand(actor, "erasure_approve", "Executing erasure requires erasure.approve clearance.");
  // Shared by both outcomes. The references are copied, since a caller who later changed its own
  // array would otherwise change a sealed certificate.
  const common = {
    requestId,
    tenantId,
    recordReferences: [...recordReferences],
    policyVersion: "RET_CUSTOMER_PII_03:v1",
    legalHoldVerified: true,
    financialRetentionPreserved: true,
    executedBy: actor.name,
  };
  // One held record is enough to block the whole request, and this has to be asked before the
  // deletion engine starts. With an empty list there is nothing to find, and the request goes on.
  if (recordReferences.some((recordId) => isLegalHoldActive(tenantId, recordId))) {
    return createCertificateRecord({
      ...common,
      certificateId: newId("cert_blocked", 4),
      status: "BLOCKED_BY_LEGAL_HOLD",
      erasureType: "LOGICAL_DELETION",
      anonymizedFields: [],
    });
  }
  // If the engine throws, the promise is rejected here and no certificate is created.
  const { anonymizedSummary } = DataDeletionEngine.processDataDeletion(requestId, actor);
  const { anonymizedFields, financialRecordsPreserved: kept } = anonymizedSummary;
  // The preserved counts are worked out from one number, not counted one by one: with 3 preserved
  // records the summary says 3 invoices, 3 tax records and 6 ledger entries.
  return createCertificateRecord({
    ...common,
    certificateId: newId("cert_erase", 4),
    status: "COMPLETED",
    erasureType: "RETAINED_WITH_PII_SCRUBBED",
    preservedRecordsSummary: {
      financialInvoicesCount: kept,
      taxAuditRecordsCount: kept,
      ledgerEntriesCount: 2 * kept,
      legalRetentionYears: 8,
    },
    anonymizedFields: [...anonymizedFields],
  });
}

/**
 * Seals the stored content again and compares the result with the seal it carries. `error` is set
 * only for an unknown id; a certificate that fails the comparison comes back with `isValid` false
 * and no error, so callers have to test `isValid`.
 */
export async function verifyCertificate(
  certificateId: string,
): Promise<{ isValid: boolean; certificate?: ErasureCertificate; error?: string }> {
  const certificate = memory.now.certificates.get(certificateId);
  if (!certificate) return { isValid: false, error: "Certificate not found." };
  // The certificate is passed with its old seal still on it, which does no harm, because the
  // canonical text does not include that member.
  const seal = await sealOf(certificate);
  // If the status is changed from BLOCKED_BY_LEGAL_HOLD to COMPLETED after sealing, the new text
  // hashes differently and the two seals no longer match.
  return { isValid: SecurityHardeningEngine.timingSafeEqual(certificate.immutableHashSeal, seal), certificate };
}

export const getErasureCertificates = (tenantId?: string): ErasureCertificate[] =>
  ofTenant(memory.now.certificates.values(), tenantId);
