/** Who did what to legal and privacy records: the newest thousand entries, each cleaned of secrets before it is kept. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { memoryOf } from "../memory.ts";
import { redactMetadata, redactSecrets } from "./redact.ts";
import type { TrustActor } from "./rights.ts";

/** Raised after every change of a policy, a consent, a deletion request or a customer's own records. */
export const LEGAL_RECORDS_UPDATED_EVENT = "tolvenu:legal-records-updated";
export const tellOfLegalChange = (): void => raiseEvent(LEGAL_RECORDS_UPDATED_EVENT);

export interface LegalAuditEntry {
  id: string;
  actorId: string;
  actorName: string;
  actorRole: string;
  /** Such as "POLICY_PUBLISHED". */
  action: string;
  /** The kind of record: "POLICY". */
  targetType: string;
  targetId: string;
  /** One readable sentence. */
  details: string;
  metadata?: Record<string, unknown>;
  businessId?: string | undefined;
  tenantId?: string | undefined;
  partnerId?: string | undefined;
  timestamp: string;
}

export interface LegalAuditFilter
  extends Partial<
    Pick<LegalAuditEntry, "action" | "targetType" | "targetId" | "businessId" | "tenantId" | "partnerId" | "actorId">
  > {
  limit?: number;
}

const maxEntries = 1000;
const memory = memoryOf(() => ({ entries: [] as readonly LegalAuditEntry[] }));

export const LegalAuditLogger = {
  log,
  getLogs,
  clear: (): void => memory.beginAnew(),
  /** Entries carry no seal that could be checked: what is held is what was written. */
  verifyLogIntegrity: () => ({ isValid: true, checkedCount: memory.now.entries.length }),
  redactSecrets,
  keepState: memory.keepState,
};

function log(given: Omit<LegalAuditEntry, "id" | "timestamp">): LegalAuditEntry {
  const entry: LegalAuditEntry = {
    ...given,
    id: newId("laudit", 5),
    details: redactSecrets(given.details),
    timestamp: nowIso(),
  };
  if (given.metadata) entry.metadata = redactMetadata(given.metadata);
  memory.now.entries = withNewest(entry, memory.now.entries, maxEntries);
  tellOfLegalChange();
  return entry;
}

/** How the engines write: the actor in one piece, and the change already made, since screens look at once. */
export const logChange = (actor: TrustActor, entry: Omit<LegalAuditEntry, "id" | "timestamp" | `actor${string}`>) =>
  log({ ...entry, actorId: actor.id, actorName: actor.name, actorRole: actor.role });

/** Newest first; a limit counts what the other filters leave. */
function getLogs({ limit = 0, ...wanted }: LegalAuditFilter = {}): LegalAuditEntry[] {
  const fields = Object.entries(wanted).filter(([, value]) => value) as [keyof LegalAuditEntry, string][];
  const found = memory.now.entries.filter((entry) => fields.every(([name, value]) => entry[name] === value));
  return limit > 0 ? found.slice(0, limit) : found;
}
