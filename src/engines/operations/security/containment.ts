/**
 * What keeps a threat from spreading. Blocked addresses, locked accounts and quarantined tenants are written down here
 * and can be asked for; nothing outside this engine acts on them.
 */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import type { PlatformActor } from "../actors.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { captureForensicEvidence } from "./evidence.ts";
import { memory } from "./memory.ts";
import { checkPermission, isPlatformAdmin } from "./rights.ts";
import type { ContainmentAction, ContainmentRecord } from "./types.ts";

/**
 * `targetId` is what the action is aimed at, while `tenantId` says whose record it is; left out,
 * it is stored as null.
 */
interface ContainmentInput {
  actionType: ContainmentAction;
  targetId: string;
  reason: string;
  findingId?: string;
  tenantId?: string | null;
}

/**
 * Both permission checks come before the first write, so a refused call leaves no trace in memory.
 * After them the record is stored, linked to its finding, sealed as evidence and counted.
 */
export function executeContainmentAction(input: ContainmentInput, actor: PlatformActor): ContainmentRecord {
  const { actionType, targetId, reason, findingId, tenantId = null } = input;
  // Needs its own check, because `checkPermission` below is told only "contain" and not which
  // action is meant.
  if (actor.role === "TENANT_ADMIN" && actionType === "QUARANTINE_TENANT_MUTATIONS") {
    const needed = "TENANT_ADMIN cannot execute tenant quarantine without platform supervisor authorization.";
    throw new Refused("FORBIDDEN", needed);
  }
  const access = checkPermission(actor, "contain");
  if (!access.allowed) throw new Refused("FORBIDDEN", access.reason);

  const record: ContainmentRecord = {
    id: newId("contain", 4),
    actionType,
    executedAt: nowIso(),
    executedBy: actor.name,
    targetId,
    tenantId,
    status: "ACTIVE",
    reason,
  };
  const { containments, findings } = memory.now;
  // Newest first. The same object also goes into the finding's history, so a later revert shows in
  // both places.
  containments.unshift(record);
  // An id that matches no finding is no error: the action is still recorded, just without a
  // finding to update.
  const finding = findingId ? findings.find(({ id }) => id === findingId) : undefined;
  finding?.containmentHistory.push(record);
  // A finding in another status keeps it and gains just the history entry.
  if (finding?.status === "OPEN") {
    finding.status = "CONTAINED";
    finding.updatedAt = record.executedAt;
  }
  // The evidence holds its own copy, so it goes on showing the action as "ACTIVE" after a revert.
  captureForensicEvidence({
    evidenceType: "CONTAINMENT_AUDIT",
    findingId,
    tenantId,
    summary: `Containment action ${actionType} executed against ${targetId}`,
    rawPayload: record,
  });
  ObservabilityEngine.incrementCounter("security_containment_actions_total", 1, { actionType });
  return record;
}

/**
 * Changes the stored record in place and keeps it in the list, so the history shows who ended the
 * action, when and why. From then on `isInForce` no longer matches it. The status of a linked
 * finding is left as it is.
 */
export function revertContainmentAction(recordId: string, actor: PlatformActor, reason: string): ContainmentRecord {
  const record = memory.now.containments.find(({ id }) => id === recordId);
  if (!record) throw new Refused("NOT_FOUND", `Containment action ${recordId} not found.`);
  if (!isPlatformAdmin(actor)) {
    throw new Refused("FORBIDDEN", "Only Platform Security Admins can revert containment actions.");
  }
  record.status = "REVERTED";
  record.revertedAt = nowIso();
  record.revertedBy = actor.name;
  record.revertReason = reason;
  return record;
}

/**
 * The array is a copy that callers may sort or cut, but the records in it are the live ones.
 */
export const getContainmentRecords = (): ContainmentRecord[] => [...memory.now.containments];

/** A tenant also sees what was done for the whole platform. */
export const getContainmentHistory = (tenantId?: string): ContainmentRecord[] =>
  getContainmentRecords().filter((record) => !tenantId || [tenantId, "platform"].includes(record.tenantId ?? ""));

/**
 * Builds a test for `some` or `filter`. Without a `targetId` it accepts actions of that type
 * against whatever target; an empty string is still compared as a target.
 */
export const isInForce =
  (actionType: ContainmentAction, targetId?: string) =>
  (record: ContainmentRecord): boolean =>
    record.status === "ACTIVE" &&
    record.actionType === actionType &&
    (targetId === undefined || record.targetId === targetId);

/** As long as one of the actions against it is in force. */
const isHeldBack = (actionType: ContainmentAction) => (targetId: string) =>
  memory.now.containments.some(isInForce(actionType, targetId));

/**
 * Built once at load, yet it reads `memory.now` on each call and so sees later blocks and reverts.
 * If an address was blocked twice and one block is reverted, it stays blocked.
 */
export const isIpBlocked = isHeldBack("BLOCK_IP");
export const isAccountLocked = isHeldBack("LOCK_ACCOUNT");
/**
 * The tenant is looked up as the record's `targetId`, so a quarantine must name it there and not
 * just in `tenantId`.
 */
export const isTenantQuarantined = isHeldBack("QUARANTINE_TENANT_MUTATIONS");
