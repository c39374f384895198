/** The copies that could be restored: how many there are, how they are, and whether one of them really holds. */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import { sumOf } from "../../../shared/money.ts";
import { Refused } from "../../../shared/refused.ts";
import { type BackupSummary, backupStorage } from "../../backup/index.ts";
import { validateInSteps } from "../../backup/validate.ts";
import type { PlatformActor } from "../actors.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { memory, recordAudit, scopeOf } from "./memory.ts";
import { assertMay } from "./rights.ts";
import type { Scope } from "./types.ts";

/** A device keeps copies of its own shops only: the platform as a whole has none. */
export async function listBackups(tenantId?: string): Promise<BackupSummary[]> {
  // Without a tenant the storage isn't asked at all.
  const backups = tenantId ? await backupStorage.listBackups(tenantId) : [];
  const { damaged } = memory.now;
  // The mark is laid over a copy of the entry, and the stored one stays as it is. Through this
  // status usableOf passes the backup over and getFleetHealth counts it as corrupt.
  return backups.map((backup) => (damaged.has(backup.backupId) ? { ...backup, status: "INVALID" } : backup));
}

/** Newest first. */
export const usableOf = (backups: readonly BackupSummary[]): BackupSummary[] =>
  backups
    .filter(({ status }) => status === "READY" || status === "RESTORED")
    .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));

/**
 * The three counts need not add up to the total: a backup with a status outside their groups
 * counts only in totalSnapshots.
 */
export interface FleetHealth {
  scope: Scope;
  tenantId?: string;
  totalSnapshots: number;
  validSnapshots: number;
  corruptSnapshots: number;
  archivedSnapshots: number;
  totalSizeBytes: number;
  healthStatus: "HEALTHY" | "WARNING" | "CRITICAL" | "UNPROTECTED";
  oldestSnapshotAt?: string;
  latestSnapshotAt?: string;
  lastIntegrityCheckAt?: string;
  integrityPassPercentage: number;
}

export async function getFleetHealth(tenantId?: string, actor?: PlatformActor): Promise<FleetHealth> {
  if (actor) assertMay(actor, "view", tenantId);
  // A storage that fails is answered like an empty one, so the caller gets "UNPROTECTED" and not
  // an exception.
  const backups = await listBackups(tenantId).catch((): BackupSummary[] => []);
  const countOf = (...statuses: string[]) => backups.filter(({ status }) => statuses.includes(status)).length;
  // "VALIDATING" counts as valid here, although usableOf would not choose such a copy for a
  // recovery.
  const validSnapshots = countOf("READY", "VALIDATING", "RESTORED");
  const corruptSnapshots = countOf("INVALID", "FAILED");
  const counts = {
    scope: scopeOf(tenantId),
    tenantId,
    totalSnapshots: backups.length,
    validSnapshots,
    corruptSnapshots,
    archivedSnapshots: countOf("ARCHIVED"),
    totalSizeBytes: sumOf(backups, ({ sizeBytes }) => sizeBytes || 0),
  };
  // Leaves before the share is worked out, which would be 0 divided by 0.
  if (!backups.length) return { ...counts, healthStatus: "UNPROTECTED", integrityPassPercentage: 0 };
  const share = (validSnapshots / backups.length) * 100;
  const times = backups.map(({ createdAt }) => createdAt).sort((a, b) => Date.parse(a) - Date.parse(b));
  // A single corrupt copy is enough for "CRITICAL", so "WARNING" comes only from copies that are
  // neither valid nor corrupt. Eight ready and two archived give 80 percent and a warning; nine
  // ready and one invalid give 90 percent and are still critical.
  return {
    ...counts,
    healthStatus: share < 50 || corruptSnapshots ? "CRITICAL" : share < 90 ? "WARNING" : "HEALTHY",
    oldestSnapshotAt: times[0],
    latestSnapshotAt: times.at(-1),
    lastIntegrityCheckAt: nowIso(),
    integrityPassPercentage: Math.round(share),
  };
}

/** Reads the whole copy and recomputes its checksum; a year's books take a second, in which the page still answers. */
export async function openBackup(backupId: string, tenantId = "") {
  const { damaged } = memory.now;
  try {
    const opened = await readBackup(backupId, tenantId);
    // The latest opening decides: a copy that proves good loses an earlier mark, and one that
    // doesn't hold is passed over from now on.
    if (opened.isValid) damaged.delete(backupId);
    else damaged.add(backupId);
    return opened;
  } catch (error) {
    // A copy that is missing or can't be read is marked as well, and the caller still learns why.
    damaged.add(backupId);
    throw error;
  }
}

/**
 * Stands apart so that one catch in openBackup covers the missing copy, the failed reading and the
 * failed validation alike.
 */
async function readBackup(backupId: string, tenantId: string) {
  const backup = await backupStorage.getBackup(backupId, tenantId);
  if (!backup) throw new Refused("NOT_FOUND", `Backup package not found with id: ${backupId}`);
  const { isValid, errors, checksumVerified, recordCounts } = await validateInSteps(backup);
  // A count that is not a number adds 0, so one odd entry can't turn the sum into NaN.
  return {
    isValid,
    errors,
    checksumVerified,
    records: sumOf(Object.values(recordCounts), (count) => Number(count) || 0),
  };
}

/**
 * When the copy could not be opened at all, the count is 0 and the issues hold just the message of
 * the failure.
 */
export interface IntegrityVerification {
  isValid: boolean;
  checksumMatched: boolean;
  recordCountTotal: number;
  issues: string[];
  verifiedAt: string;
}

export async function verifyBackupIntegrity(
  backupId: string,
  actor: PlatformActor,
  tenantId?: string,
): Promise<IntegrityVerification> {
  // Stands before the try, so a missing right is thrown to the caller, while later failures come
  // back as an answer with isValid false.
  assertMay(actor, "view", tenantId);
  const correlationId = `corr_integrity_${backupId}_${nowMs()}`;
  const component = "RESILIENCE_INTEGRITY_ENGINE";
  const tags = { backupId };
  const span = ObservabilityEngine.startTrace("INTEGRITY_AUDIT", component, null, tags, tenantId, correlationId);
  try {
    const { isValid, errors, checksumVerified, records } = await openBackup(backupId, tenantId);
    // "OK" says that the check ran to its end, not that the copy is good: a damaged one shows in
    // issuesCount and in the audit details.
    ObservabilityEngine.finishTraceIfKept(span.spanId, "OK", { issuesCount: errors.length });
    // Written only after the copy could be opened and judged; a failure on the way leaves its
    // trace in the span and not in the trail.
    recordAudit({
      id: `audit_integrity_${nowMs()}`,
      timestamp: nowIso(),
      action: "INTEGRITY_VERIFIED",
      actorId: actor.id,
      actorRole: actor.role,
      scope: scopeOf(tenantId),
      tenantId,
      details: { backupId, isValid, totalRecords: records },
      correlationId,
    });
    return {
      isValid,
      checksumMatched: checksumVerified,
      recordCountTotal: records,
      issues: [...errors],
      verifiedAt: nowIso(),
    };
  } catch (failure) {
    const message = (failure as Error | undefined)?.message || "Failed to verify backup integrity";
    const error = { category: "INTERNAL_EXCEPTION", message };
    ObservabilityEngine.finishTraceIfKept(span.spanId, "ERROR", undefined, error);
    // Answers in the same shape as a finished check, so the caller needs no catch of its own for a
    // broken copy.
    return { isValid: false, checksumMatched: false, recordCountTotal: 0, issues: [message], verifiedAt: nowIso() };
  }
}
