/** Puts a package's books in the place of a business's own: all of them, or none. */

import { nowIso } from "../../shared/clock.ts";
import { sumOf } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { canPerformBackupAction, logBackupAudit, SYSTEM_ACTOR_EMAIL } from "./audit.ts";
import type { OnProgress } from "./breathe.ts";
import { type Counted, countRecords, drawnId, readBody } from "./createBackup.ts";
import { asSnapshot, keepBeforeRestore, restoredOrNothing } from "./rollbackSnapshot.ts";
import { type Section, sections } from "./sections.ts";
import type { BackupPackage, SectionName } from "./types.ts";
import { validateInSteps } from "./validate.ts";

export interface RestoreOptions {
  backupPackage: BackupPackage;
  targetBusinessId: string;
  mode?: string;
  targetType?: string;
  conflictStrategy?: string;
  actorEmail?: string;
  actorRole?: string;
  /** The id of the business that is overwritten, as whoever asks for it has typed it. */
  confirmationToken?: string;
  onProgress?: OnProgress;
}

export interface RestoreResult {
  restoreId: string;
  backupId: string;
  targetBusinessId: string;
  status: "COMPLETED" | "FAILED" | "ROLLED_BACK";
  startedAt: string;
  completedAt: string;
  mode: string;
  recordsRestored: Readonly<Record<string, number>>;
  recordsSkipped: Readonly<Record<string, number>>;
  warnings: readonly string[];
  errors: readonly string[];
  rollbackSnapshotId?: string;
  isRolledBack: boolean;
}

export async function executeRestore(options: RestoreOptions): Promise<RestoreResult> {
  const { backupPackage, targetBusinessId, mode = "FULL_RESTORE", onProgress } = options;
  const { actorEmail = SYSTEM_ACTOR_EMAIL, actorRole = "CLIENT_ADMIN" } = options;
  const startedAt = nowIso();
  const restoreId = drawnId("RST");
  if (!canPerformBackupAction(actorRole, "restore")) {
    throw new Refused(
      "INVALID",
      `SECURITY_ERROR: Role "${actorRole}" does not have authorization to perform business restore.`,
    );
  }
  if (!options.confirmationToken || options.confirmationToken !== targetBusinessId) {
    throw new Refused("INVALID", "CONFIRMATION_REQUIRED: Explicit target business confirmation token mismatch.");
  }

  const backupId = backupPackage?.metadata?.backupId ?? "UNKNOWN";
  const about = { businessId: targetBusinessId, actorEmail, actorRole, backupId, restoreId };
  const answer = (status: RestoreResult["status"], more: Partial<RestoreResult>): RestoreResult => ({
    restoreId,
    backupId,
    targetBusinessId,
    status,
    startedAt,
    completedAt: nowIso(),
    mode,
    recordsRestored: {},
    recordsSkipped: {},
    warnings: [],
    errors: [],
    isRolledBack: false,
    ...more,
  });

  const { isValid, errors, warnings } = await validateInSteps(backupPackage, (share) => onProgress?.(share / 2));
  if (!isValid) {
    logBackupAudit({ ...about, action: "RESTORE_FAILED", details: `Restore failed validation: ${errors.join("; ")}` });
    return answer("FAILED", { errors, warnings });
  }

  const rollbackSnapshotId = `ROLLBACK-${restoreId}`;
  await keepBeforeRestore(rollbackSnapshotId, () => asSnapshot(readBody(targetBusinessId)));
  onProgress?.(0.75);
  logBackupAudit({
    ...about,
    action: "RESTORE_STARTED",
    details: `Initiated ${mode} restore into ${targetBusinessId}. Rollback savepoint created: ${rollbackSnapshotId}`,
  });

  const recordsRestored = restoredCounts(backupPackage);
  const total = sumOf(Object.values(recordsRestored), Number);
  try {
    // All books change in one go and are saved in one transaction, with the entry that leads back from there: whoever
    // reloads meanwhile finds the old ones or the new ones.
    await restoredOrNothing(() => {
      overwrite(targetBusinessId, backupPackage);
      logBackupAudit({
        ...about,
        action: "RESTORE_COMPLETED",
        metadata: { recordsRestored },
        details: `Successfully completed ${mode} restore into ${targetBusinessId}. Total records restored: ${total}`,
      });
    });
  } catch (error) {
    console.error("RESTORE_FAILURE: Rolling back transaction due to error:", error);
    const message = (error instanceof Error && error.message) || "Fatal restore execution error.";
    logBackupAudit({
      ...about,
      action: "RESTORE_ROLLED_BACK",
      details: `Restore encountered fatal error: ${message}. System successfully rolled back to pre-restore state.`,
    });
    return answer("ROLLED_BACK", {
      warnings: ["Restore failed and was automatically rolled back."],
      errors: [message],
      rollbackSnapshotId,
      isRolledBack: true,
    });
  }
  // What stands in small texts of its own, such as the profile, follows once the books are safe.
  for (const name of sectionsIn(backupPackage)) sectionOf(name).settle?.(targetBusinessId, backupPackage[name]!);
  onProgress?.(1);
  return answer("COMPLETED", { recordsRestored, rollbackSnapshotId });
}

const sectionOf = (name: SectionName) => sections[name] as Section<unknown>;
const sectionsIn = (backup: BackupPackage): SectionName[] =>
  (Object.keys(sections) as SectionName[]).filter((name) => backup[name] !== undefined);

function overwrite(businessId: string, backup: BackupPackage): void {
  const source = backup.metadata.businessId;
  for (const name of sectionsIn(backup)) {
    assertRecords(name, backup[name]!);
    const own = source === businessId ? backup[name]! : handedOver(backup[name]!, source, businessId);
    sectionOf(name).restore?.(businessId, own);
  }
}

/** A checksum says that a file is as it was written, not that it was written well. */
function assertRecords(name: SectionName, saved: object): void {
  for (const [list, records] of Object.entries(saved)) {
    if (!Array.isArray(records) || name === "businessProfile") continue;
    const isRecord = (record: unknown) => typeof record === "object" && record !== null;
    if (!records.every(isRecord)) throw new Refused("INVALID", `The list ${name}.${list} of this backup is damaged.`);
  }
}

/** With the new shop's id wherever a record, or one inside it, named the old one. */
function handedOver<T>(value: T, from: string, to: string): T {
  if (Array.isArray(value)) return value.map((part) => handedOver(part, from, to)) as T;
  if (typeof value !== "object" || value === null) return value;
  const fields = Object.entries(value).map(([name, part]) => [
    name,
    name === "businessId" && part === from ? to : handedOver(part, from, to),
  ]);
  return Object.fromEntries(fields);
}

const toldOf: Partial<Record<SectionName, readonly Counted[]>> = {
  catalog: ["products", "categories"],
  customers: ["customers", "customerLedgers"],
  suppliers: ["suppliers", "supplierLedgers"],
  purchases: ["purchases"],
  expenses: ["expenses"],
  inventory: ["stockBalances", "stockMovements"],
  sales: ["sales", "salesInvoices"],
  financial: ["financialMovements", "revenueEntries", "cogsEntries"],
  receivables: ["receivables"],
};

function restoredCounts(backup: Partial<BackupPackage>): Record<string, number> {
  const counts = countRecords(backup);
  const kinds = Object.entries(toldOf).flatMap(([name, kinds]) => (backup[name as SectionName] ? kinds : []));
  return {
    ...(backup.businessProfile && { profile: 1 }),
    ...Object.fromEntries(kinds.map((kind) => [kind, counts[kind]])),
  };
}
