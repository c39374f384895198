/** What was done with connections, by whom; credentials that somebody wrote into a sentence are taken out first. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import { memory } from "./memory.ts";
import { redactIntegrationSecrets } from "./redact.ts";
import type { IntegrationActor, IntegrationAuditEntry } from "./types.ts";

/**
 * Entries of all businesses share one list in memory.now, newest first. log is where they enter
 * it, and the two readers cut their answer from its front.
 */
export const IntegrationAuditLogger = {
  log(
    entry: IntegrationActor &
      Pick<IntegrationAuditEntry, "businessId" | "action" | "status" | "details"> & {
        providerId?: string | undefined;
        ipAddress?: string;
      },
  ): IntegrationAuditEntry {
    const { providerId, ipAddress = "127.0.0.1", businessId, actorId, actorName, actorRole, action, status } = entry;
    // The details are cleaned while the entry is built, so the raw sentence never reaches the list
    // or the caller. Without a providerId the key is left out altogether and is not stored as
    // undefined.
    const logged: IntegrationAuditEntry = {
      id: newId("aud_int", 5),
      businessId,
      ...(providerId && { providerId }),
      actorId,
      actorName,
      actorRole,
      action,
      status,
      details: redactIntegrationSecrets(entry.details ?? "").redactedText,
      ipAddress,
      timestamp: nowIso(),
      sensitiveDataRedacted: true,
    };
    // The new entry goes to the front because the readers take the first entries as the latest.
    memory.now.auditLog = prepend(logged, memory.now.auditLog);
    return logged;
  },

  // Filters before it cuts, so the limit counts entries of this business and busy neighbours do
  // not use it up.
  getLogsForBusiness: (businessId: string, limit = 50): IntegrationAuditEntry[] =>
    memory.now.auditLog.filter((entry) => entry.businessId === businessId).slice(0, limit),
  getAllLogsForAdmin: (limit = 100): IntegrationAuditEntry[] => memory.now.auditLog.slice(0, limit),
  clearAll(): void {
    memory.now.auditLog = [];
  },
};

/** For what engines do by themselves. */
export const byEngine = (actorId: string, actorName: string): IntegrationActor => ({
  actorId,
  actorName,
  actorRole: "SYSTEM",
});
