/** What an operator changes in the platform's legal documents: allowed, done and written down, or refused in a sentence. */
import { Refused, sentenceOf } from "../../../shared/refused.ts";
import {
  LegalAuditLogger,
  type LegalEntityConfig,
  type LegalPolicy,
  LegalPolicyEngine,
} from "../../../utils/legal/index.ts";
import type { PlatformActor } from "../actors.ts";
import { authorizeAction } from "./rights.ts";

type Denial = { success: false; error: string };

/**
 * Turns a thrown error into the same answer as a failed check, so callers of the two changing
 * functions have one shape to handle.
 */
const refusedWith = (error: unknown): Denial => ({
  success: false,
  error: sentenceOf(error),
});

/**
 * The right is checked before the engine is touched. The log entry follows the publishing, because
 * title and version are taken from the policy that the engine returns; a publication that throws
 * therefore leaves no POLICY_PUBLISHED entry from here.
 */
export function publishPolicyWithAudit(
  policyId: string,
  actor: PlatformActor,
  notes?: string,
): { success: true; policy: LegalPolicy } | Denial {
  const { authorized, reason } = authorizeAction(actor, "LEGAL_POLICY_MANAGE");
  if (!authorized) return { success: false, error: reason };
  try {
    const policy = LegalPolicyEngine.publishPolicy(policyId, actor, notes);
    const { title, version, versionNumber, policyType } = policy;
    write(actor, "POLICY_PUBLISHED", "POLICY", policyId, `Policy '${title}' published to version ${version}.`, {
      policyType,
      version,
      versionNumber,
      notes,
    });
    return { success: true, policy };
  } catch (error) {
    return refusedWith(error);
  }
}

/** The legal pages read the same record: what is changed here is changed for visitors. */
export const getLegalEntityConfig = (): LegalEntityConfig => LegalPolicyEngine.getEntityConfig();

/**
 * Takes only the fields to be changed, and answers with the whole record as it stands afterwards.
 */
export function updateLegalEntityConfig(
  changes: Partial<LegalEntityConfig>,
  actor: PlatformActor,
): { success: true; config: LegalEntityConfig } | Denial {
  const { authorized, reason } = authorizeAction(actor, "LEGAL_POLICY_MANAGE");
  if (!authorized) return { success: false, error: reason };
  // Looks for nothing more than an "@", and only when an address is given, so changes that leave
  // the address out pass through.
  if (changes.supportEmail && !changes.supportEmail.includes("@")) {
    return { success: false, error: "INVALID_SUPPORT_EMAIL: Format is invalid." };
  }
  try {
    const config = LegalPolicyEngine.updateEntityConfig(changes, actor);
    const details = "Platform statutory legal entity information updated.";
    // The log gets the name and tax number from the updated record, not from `changes`, so both
    // are written even when neither was part of the change.
    write(actor, "CONFIG_UPDATED", "CONFIG", "platform_legal_entity", details, {
      legalName: config.legalEntityName,
      gstin: config.gstNumber,
    });
    return { success: true, config };
  } catch (error) {
    return refusedWith(error);
  }
}

/**
 * Stands below its callers, which works because they reach it only when they are called, after the
 * module has loaded. Calling one of them while this module is still loading would fail on the
 * uninitialised constant.
 */
const write = (
  actor: PlatformActor,
  action: string,
  targetType: string,
  targetId: string,
  details: string,
  metadata: Record<string, unknown>,
) =>
  LegalAuditLogger.log({
    actorId: actor.id,
    actorName: actor.name,
    actorRole: actor.role,
    action,
    targetType,
    targetId,
    details,
    metadata,
  });

/** Newest first. Whoever may not read it is refused with an error, since there is nothing to answer. */
export function getComplianceActivityLog(actor: PlatformActor, limit = 50) {
  const { authorized, reason } = authorizeAction(actor, "COMPLIANCE_VIEW");
  if (!authorized) throw new Refused("ACCESS_DENIED", `ACCESS_DENIED: ${reason}`);
  // Cuts from the front, so the limit keeps the newest entries only as long as the logger hands
  // them out newest first.
  return LegalAuditLogger.getLogs().slice(0, limit);
}
