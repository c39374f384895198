/** Who asked what, and what was done about it. Secrets that somebody typed or pasted are not kept. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { auditLog } from "./books.ts";
import { redactAiSecrets } from "./guardRails.ts";
import type { AiAuditEntry } from "./types.ts";

const keptEntries = 200;

type Optional = "userRole" | "sanitizedResponseLength" | "hasConfirmation" | "isBlocked";
export type AiAuditInput = Omit<AiAuditEntry, "id" | "timestamp" | Optional> & Partial<Pick<AiAuditEntry, Optional>>;

export function recordAiAuditLog(input: AiAuditInput): AiAuditEntry {
  const { businessId, queryText, userRole = "CLIENT_ADMIN", ...more } = input;
  const { sanitizedResponseLength = 0, hasConfirmation = false, isBlocked = false } = more;
  const entry: AiAuditEntry = {
    id: newId(`ai_log_${businessId}`, 4),
    businessId,
    userId: more.userId,
    userRole,
    branchId: more.branchId,
    intent: more.intent,
    queryText: redactAiSecrets(queryText),
    actionType: more.actionType,
    actionStatus: more.actionStatus,
    sourceDataRef: more.sourceDataRef,
    sanitizedResponseLength,
    hasConfirmation,
    isBlocked,
    blockReason: more.blockReason,
    timestamp: nowIso(),
  };
  auditLog.advance(businessId, withNewest(entry, getAIAuditLogs(businessId), keptEntries));
  return entry;
}

export const getAIAuditLogs = (businessId: string): readonly AiAuditEntry[] => auditLog.read(businessId);
export const saveAiAuditLogs = (businessId: string, entries: readonly AiAuditEntry[]): void =>
  void auditLog.replace(businessId, entries);
export const clearAiAuditLogs = (businessId: string): void => saveAiAuditLogs(businessId, []);
