import { type BackupPackage, type BackupSummary, backupStorage, createBackup } from "../../../engines/backup/index.ts";
import { noteCopyFile, openRollback, summarizeBackupPackage } from "../../../engines/workbook/index.ts";
import { sumOf } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { downloadJson } from "../../../ui/page/download.ts";
import type { BackupDesk } from "./useBackups.ts";

/** The copies in this browser: made, downloaded, looked into, thrown away. */
export function copyDeeds({ businessId, userEmail, actorRole, may, say, during, reload, show }: BackupDesk) {
  const saveCopy = (copy: BackupPackage) => {
    const { backupId, createdAt } = copy.metadata;
    downloadJson(`tolvenu-backup-${businessId}-${backupId}.json`, copy);
    noteCopyFile(businessId, createdAt);
  };

  const create = () => {
    if (!may.create) return say("error", "You do not have permission to create business backups.");
    return during("Backing up the books", "Backup creation failed: ", async (onProgress) => {
      const copy = await createBackup({
        businessId,
        actorEmail: userEmail,
        actorRole,
        backupType: "FULL",
        onProgress,
        description: `Manual Full Business Snapshot by ${userEmail}`,
      });
      const { metadata } = copy;
      // A copy in this browser alone would be lost along with it.
      saveCopy(copy);
      const records = sumOf(Object.values(metadata.recordCounts), Number);
      say("success", `Successfully created Full Business Backup (${metadata.backupId}) with ${records} records.`);
      await reload();
    });
  };

  const download = ({ backupId }: BackupSummary) =>
    during("Preparing the file", "Download failed: ", async () => {
      const backup = await backupStorage.getBackup(backupId, businessId);
      if (!backup) return say("error", "Backup payload not found in storage.");
      saveCopy(backup);
    });

  const inspect = ({ backupId }: BackupSummary) =>
    during("Opening the copy", "", async () => {
      const backup = await backupStorage.getBackup(backupId, businessId);
      if (!backup) return say("error", "Backup payload not found.");
      show(summarizeBackupPackage(backup, `Snapshot ${backupId}`));
      say("info", `Loaded snapshot ${backupId} into In-App Backup Explorer.`);
    });

  /** What stood there before a restore, for whoever wants it back. */
  const inspectRollback = (restoreId: string) =>
    during("Opening the copy", "", async () => {
      const before = await openRollback(restoreId, businessId);
      if (!before) return say("error", "Backup payload not found.");
      show(before);
    });

  const remove = async ({ backupId }: BackupSummary) => {
    try {
      await backupStorage.deleteBackup(backupId, businessId);
      say("info", `Deleted backup ${backupId}.`);
      await reload();
    } catch (error) {
      say("error", `Deletion failed: ${sentenceOf(error, "Unknown error")}`);
    }
  };

  return { create, download, inspect, inspectRollback, remove };
}
