/** What a court or an audit wants to see is not deleted, whoever asks. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { deletionNeeds, LegalAuditLogger } from "../../../utils/legal/index.ts";
import { refuse } from "../../../utils/legal/rights.ts";
import type { PlatformActor } from "../actors.ts";
import { memory, ofTenant } from "./memory.ts";
import { demand } from "./rights.ts";
import type { DataDomain, LegalHold } from "./types.ts";

/**
 * The audit entry's target is the held record and not the hold, whose id appears only in the
 * details.
 */
function note(actor: PlatformActor, action: string, { recordId, tenantId }: LegalHold, details: string): void {
  const { id: actorId, name: actorName, role: actorRole } = actor;
  const targetType = "DATA_DOMAIN";
  LegalAuditLogger.log({ actorId, actorName, actorRole, action, targetId: recordId, targetType, tenantId, details });
}

/**
 * Makes a new hold on each call, even if the record already has one. Two active holds on a record
 * therefore need two releases before it counts as free.
 */
export function applyLegalHold(
  tenantId: string,
  targetDomain: DataDomain,
  recordId: string,
  reason: string,
  actor: PlatformActor,
): LegalHold {
  demand(actor, "retention_manage", "Applying a legal hold requires retention.manage permission.");
  const hold: LegalHold = {
    id: newId("hold", 4),
    tenantId,
    targetDomain,
    recordId,
    reason,
    appliedBy: actor.name,
    appliedAt: nowIso(),
    status: "ACTIVE",
  };
  memory.now.holds.set(hold.id, hold);
  const done = `Applied legal hold ${hold.id} on record '${recordId}'. Reason: ${reason}`;
  note(actor, "LEGAL_HOLD_APPLIED", hold, done);
  // This is the register's own object, not a copy: a later release shows in it, and a change made
  // to it changes the register.
  return hold;
}

/**
 * Marks the hold as released and leaves it in the register, so that who held the record and why
 * can still be listed. The default reason goes into the audit entry; the hold keeps the reason it
 * was applied for.
 */
export function releaseLegalHold(
  holdId: string,
  actor: PlatformActor,
  reason = "Administrative hold release",
): LegalHold {
  demand(actor, "retention_manage", "Releasing a legal hold requires retention.manage permission.");
  const hold = memory.now.holds.get(holdId);
  if (!hold) return refuse("LEGAL_HOLD_NOT_FOUND", `Legal hold record '${holdId}' does not exist.`);
  hold.status = "RELEASED";
  hold.releasedBy = actor.name;
  hold.releasedAt = nowIso();
  note(actor, "LEGAL_HOLD_RELEASED", hold, `Released legal hold ${holdId}. Reason: ${reason}`);
  return hold;
}

/**
 * Goes by the record's id alone, in any tenant. The hold's domain plays no part, so a hold under
 * one domain covers the id in all of them.
 */
const activeHoldsOn = (recordId: string): LegalHold[] =>
  [...memory.now.holds.values()].filter((hold) => hold.recordId === recordId && hold.status === "ACTIVE");

/**
 * A hold of another tenant on the same id does not count here. Where the shop is unknown, the
 * check at the end of the file uses the wider search instead.
 */
export const isLegalHoldActive = (tenantId: string, recordId: string): boolean =>
  activeHoldsOn(recordId).some((hold) => hold.tenantId === tenantId);

/**
 * Includes released holds; callers who want the active ones have to look at the status.
 */
export const getLegalHolds = (tenantId?: string): LegalHold[] => ofTenant(memory.now.holds.values(), tenantId);

// Whoever deletes a customer asks here first. A wish that names no shop would take the records of all.
deletionNeeds.isOnLegalHold = (shopId, personId) =>
  shopId ? isLegalHoldActive(shopId, personId) : activeHoldsOn(personId).length > 0;
