/** Whether the shops' books could be brought back after a loss: how old the copies are, whether they hold, and how long it takes. */
import type { PlatformActor } from "../actors.ts";
import { getFleetHealth, verifyBackupIntegrity } from "./backups.ts";
import { executeRecoveryDrill, getDrills, scheduleAutomatedDrillJob } from "./drills.ts";
import { isSeenFrom, memory, recordAudit } from "./memory.ts";
import {
  assessRPO,
  assessRTO,
  calculateResilienceReadinessScore,
  getTarget,
  notifyRPOBreach,
  setTarget,
} from "./objectives.ts";
import { assertMay, checkResiliencePermission } from "./rights.ts";
import { getRunbookById, getRunbooks } from "./runbooks.ts";
import type { ResilienceAuditEntry } from "./types.ts";

export type { FleetHealth, IntegrityVerification } from "./backups.ts";
export type { DrillRequest } from "./drills.ts";
export { sampleDrills } from "./memory.ts";
export type { ReadinessScore, RpoAssessment, RtoAssessment } from "./objectives.ts";
export { RESILIENCE_DIRECTOR, SAMPLE_BUSINESS_OWNER } from "./rights.ts";
export type { RecoveryScenario, ResilienceRunbook } from "./runbooks.ts";
export type { DrillType, ProtectionTarget, RecoveryDrill, ResilienceAuditEntry } from "./types.ts";

/**
 * The right is checked when an actor is given, and the filter applies either way: a tenant gets
 * its own entries and the platform's, and without a tenantId the whole trail is returned. The
 * filter makes a new array, so a caller who sorts it doesn't disturb the stored order.
 */
function getAuditLogs(tenantId?: string, actor?: PlatformActor): ResilienceAuditEntry[] {
  if (actor) assertMay(actor, "view", tenantId);
  return memory.now.trail.filter(isSeenFrom(tenantId));
}

/**
 * The one object through which callers reach the functions of the neighbouring modules. They share
 * a single memory, so the reset and keepState at its end concern targets, drills, trail and damage
 * marks together, and not one of them alone.
 */
export const ResilienceEngine = {
  checkResiliencePermission,

  getFleetHealth,
  verifyBackupIntegrity,

  getTarget,
  setTarget,
  assessRPO,
  assessRTO,
  calculateResilienceReadinessScore,
  notifyRPOBreach,

  getRunbooks,
  getRunbookById,

  executeRecoveryDrill,
  getDrills,
  scheduleAutomatedDrillJob,

  recordAudit,
  getAuditLogs,

  /** Loading the engine has done it already. */
  ensureInitialized: (): void => undefined,
  resetResilienceState: memory.beginAnew,
  keepState: memory.keepState,
};
