/*
 * Reports on the legal audit log, the integration audit log and the redaction of secrets as one
 * domain. The first is judged by the logger's own integrity result, the second only counted, and
 * the third tried out with a made-up token at each evaluation. A failed integrity result or a
 * failed probe blocks production.
 */
import { LegalAuditLogger } from "../../../../utils/customerTrust/index.ts";
import { IntegrationAuditLogger } from "../../../integrations/index.ts";
import { AnalyticsEventGateway } from "../../../measurement/index.ts";
import { defineDomain } from "../checks.ts";

export const evaluateSecurityAuditHealth = defineDomain(
  "SECURITY_AUDIT",
  "Security, RBAC & Audit Infrastructure",
  "Multi-layer immutable audit logging, cryptographic verification, and credential redaction",
  () => {
    const logCount = LegalAuditLogger.getLogs().length;
    // Read once, so that the text, the verdict and the details of the check agree.
    const integrityValid = LegalAuditLogger.verifyLogIntegrity().isValid;
    // Only shown; a count of zero is no fault.
    const integrationLogs = IntegrationAuditLogger.getAllLogsForAdmin().length;
    return [
      {
        id: "sec_legal_audit_logger",
        component: "LegalAuditLogger",
        title: "Legal & Compliance Audit Logger",
        state: `${logCount} immutable legal audit records; Integrity: ${integrityValid ? "VERIFIED" : "FAILED"}`,
        reason: "Cryptographic chaining and immutable record integrity intact",
        holds: integrityValid,
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "HIGH",
          reason: "Log integrity check failure",
          action: "Investigate audit log integrity alert",
          blocks: true,
        },
        details: { logCount, integrityValid },
      },
      {
        id: "sec_integration_audit_logger",
        component: "IntegrationAuditLogger",
        title: "Integration Security & Sync Audit Logger",
        state: `${integrationLogs} external integration API invocation logs`,
        reason: "Audits OAuth token refreshes, sync invocations, and webhook deliveries",
        details: { logCount: integrationLogs },
      },
      {
        id: "sec_secret_redaction_guard",
        component: "AnalyticsEventGateway",
        title: "Automated Secret Redaction Guard",
        state: "Sanitization probe: PASSED",
        reason: "Sensitive keys, tokens, and PII are redacted before logs or analytics dispatch",
        holds: hidesSecrets(),
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "CRITICAL",
          state: "Sanitization probe: FAILED",
          reason: "Secret leak detected in probe",
          action: "Fix regex redaction patterns",
          blocks: true,
        },
      },
    ];
  },
);

/** Hands the gateway a credential of a real one's form, and looks whether it comes through. */
function hidesSecrets(): boolean {
  // The word looked for afterwards. It must not occur in the replacement text, or a redacted token
  // would look like one that came through.
  const signature = "signature".toUpperCase();
  // Encodes header and empty payload as a JWT carries them, without the "=" padding: `{}` becomes
  // "e30=" and then "e30".
  const parts = [{ alg: "HS256", typ: "JWT" }, {}].map((part) => btoa(JSON.stringify(part)).replace(/=+$/, ""));
  // Serialized as a whole, so the search does not depend on the shape the gateway returns.
  const text = JSON.stringify(
    AnalyticsEventGateway.scrubPayload({ token: `Bearer ${[...parts, signature].join(".")}` }),
  );
  // Either sign is enough: the replacement text is there, or the signature is gone, as when the
  // field is dropped altogether.
  return text.includes("[REDACTED_SENSITIVE_PII]") || !text.includes(signature);
}
