/** What was done to domains and branding, newest first, without the secrets that somebody wrote into it. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memoryOf } from "../../utils/memory.ts";
import { redactIntegrationSecrets } from "../integrations/redact.ts";

export interface CommerceAuditEntry {
  id: string;
  timestamp: string;
  businessId: string;
  canonicalTenantId: string;
  partnerId?: string;
  actorId: string;
  actorName: string;
  actorRole: string;
  action: string;
  details: string;
}

/**
 * The named fields must match exactly, and all those given must match together. The limit is kept
 * apart because it is no field of an entry.
 */
type Filter = Partial<Pick<CommerceAuditEntry, "businessId" | "canonicalTenantId" | "partnerId" | "action">> & {
  limit?: number;
};

const mostEntries = 500;
export const auditMemory = memoryOf<{ entries: readonly CommerceAuditEntry[] }>(() => ({ entries: [] }));

export const CommerceAuditLog = {
  // The id and time are given here, so callers can't pass them under this type. The redacted
  // details come after the spread; put before it, the raw text would overwrite them.
  log(entry: Omit<CommerceAuditEntry, "id" | "timestamp">): CommerceAuditEntry {
    const details = redactIntegrationSecrets(entry.details).redactedText;
    const logged = { id: newId("aud_comm", 5), timestamp: nowIso(), ...entry, details };
    auditMemory.now.entries = withNewest(logged, auditMemory.now.entries, mostEntries);
    return logged;
  },

  // Without arguments it gives the newest 100 entries of all businesses.
  getLogs({ limit = 100, ...wanted }: Filter = {}): CommerceAuditEntry[] {
    // A field passed as undefined counts as not asked for. Left in, it would match just those
    // entries that lack the field.
    const asked = Object.entries(wanted).filter(([, value]) => value !== undefined) as [keyof typeof wanted, string][];
    // The limit is applied after the filter, so limit 1 with a businessId gives that shop's newest
    // entry, even when other shops have logged since.
    return auditMemory.now.entries
      .filter((entry) => asked.every(([field, value]) => entry[field] === value))
      .slice(0, limit);
  },
};
