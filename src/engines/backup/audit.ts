/** Who may do what with a shop's backups, and what was done. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { prepend } from "../../shared/lists.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";

/** Stands in the books where nobody is named. */
export const SYSTEM_ACTOR_EMAIL = "system@quenvo.example";

export type BackupAction = "create" | "export" | "import" | "restore" | "delete" | "view";

const owners = ["OWNER", "CLIENT_ADMIN", "SUPER_ADMIN"];
const allowed: Readonly<Record<BackupAction, readonly string[]>> = {
  restore: owners,
  delete: owners,
  create: [...owners, "MANAGER"],
  export: [...owners, "MANAGER"],
  import: [...owners, "MANAGER"],
  view: [...owners, "MANAGER", "ACCOUNTANT"],
};

/**
 * The role is compared in capitals, so "manager" may create a backup but not restore one. A
 * missing role becomes an empty text, which is in no list. Asking for an own key keeps a name such
 * as "toString" from reaching what each object inherits.
 */
export const canPerformBackupAction = (role: string | undefined, action: BackupAction): boolean =>
  Object.hasOwn(allowed, action) && allowed[action].includes(String(role ?? "").toUpperCase());

export interface BackupAuditEntry {
  id: string;
  businessId: string;
  actorId: string;
  actorEmail: string;
  actorRole: string;
  action: "BACKUP_CREATED" | "RESTORE_STARTED" | "RESTORE_COMPLETED" | "RESTORE_FAILED" | "RESTORE_ROLLED_BACK";
  timestamp: string;
  backupId?: string | undefined;
  restoreId?: string | undefined;
  importId?: string | undefined;
  details: string;
  metadata?: Readonly<Record<string, unknown>> | undefined;
}

const backupAudit = defineRecordList<BackupAuditEntry>({
  prefix: "tolvenu_backup_audit_v1_",
  backup: { staysHere: "it tells what became of the copies on this device" },
  reset: "never",
});
const mostEntries = 500;

/**
 * A whole number from 0 to one less than the limit: for 10,000 that is 0 to 9,999.
 */
export const drawn = (below: number): number => Math.floor(Math.random() * below);

/**
 * An actor field that is absent or empty gets the system's value. What else the caller gives is
 * spread after the id and the time, so an id or timestamp of its own replaces the one made here.
 */
export function logBackupAudit(
  entry: Pick<BackupAuditEntry, "businessId" | "action" | "details"> & Partial<BackupAuditEntry>,
): BackupAuditEntry {
  const { businessId, actorId, actorEmail, actorRole, action, details, ...about } = entry;
  const logged: BackupAuditEntry = {
    id: `BAUD-${nowMs()}-${drawn(10_000)}`,
    businessId,
    actorId: actorId || "system",
    actorEmail: actorEmail || SYSTEM_ACTOR_EMAIL,
    actorRole: actorRole || "SYSTEM",
    action,
    timestamp: nowIso(),
    ...about,
    details,
  };
  // The new entry goes to the front before the cut, so with 500 entries already kept it is the
  // oldest that falls out.
  backupAudit.advance(businessId, prepend(logged, backupAudit.read(businessId)).slice(0, mostEntries));
  return logged;
}

/** Newest first. */
export const getBackupAuditLogs = (businessId: string): readonly BackupAuditEntry[] => backupAudit.read(businessId);
