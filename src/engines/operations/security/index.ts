/**
 * The platform's security desk: signals that callers report become events, suspicious ones become findings, and people
 * contain, look into and close them on sealed evidence.
 */
import {
  executeContainmentAction,
  getContainmentHistory,
  getContainmentRecords,
  isAccountLocked,
  isIpBlocked,
  isTenantQuarantined,
  revertContainmentAction,
} from "./containment.ts";
import { evaluateRulesForEvent, getEvents, ingestEvent } from "./events.ts";
import {
  captureForensicEvidence,
  computeSha256,
  getEvidenceVault,
  getForensicEvidence,
  verifyEvidenceIntegrity,
} from "./evidence.ts";
import { addInvestigationNote, createOrUpdateFinding, getFindings, resolveFinding } from "./findings.ts";
import { memory } from "./memory.ts";
import { calculateSecurityPosture } from "./posture.ts";
import { checkPermission } from "./rights.ts";
import { scheduleSecurityScanJob } from "./scan.ts";

export { isActiveFinding } from "./findings.ts";
export { SECURITY_ANALYST_ACTOR, SECURITY_OFFICER_ACTOR, TENANT_SECURITY_ADMIN_ACTOR } from "./rights.ts";
export { DEFAULT_SECURITY_RULES } from "./rules.ts";
export * from "./types.ts";

/**
 * Holds no state of its own: its functions work on the one shared `memory`, so a caller that needs
 * a fresh start, such as a test, calls `keepState` and later runs the function it returns.
 * `getSecurityPosture` is a second name for `calculateSecurityPosture` and so writes the gauge
 * too.
 */
export const SecurityOperationsEngine = {
  ingestEvent,
  evaluateRulesForEvent,
  getEvents,
  // The list is a copy that callers may sort or cut, but the rules in it are the stored objects:
  // changing a field of one changes the rule in memory.
  getRules: () => [...memory.now.rules],

  createOrUpdateFinding,
  addInvestigationNote,
  resolveFinding,
  getFindings,

  executeContainmentAction,
  revertContainmentAction,
  getContainmentRecords,
  getContainmentHistory,
  isIpBlocked,
  isAccountLocked,
  isTenantQuarantined,

  captureForensicEvidence,
  verifyEvidenceIntegrity,
  getEvidenceVault,
  getForensicEvidence,
  computeSha256,

  calculateSecurityPosture,
  getSecurityPosture: calculateSecurityPosture,
  scheduleSecurityScanJob,
  checkPermission,

  keepState: memory.keepState,
};
