/** Where the copies of a shop's books are kept, on this device: its backups, and what stood before a restore. */

import { NotSaved } from "../../utils/books/allOrNothing.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { noRoom, readFile, removeFile, writeFile } from "./files.ts";
import {
  BACKUP_APP_VERSION,
  BACKUP_SCHEMA_VERSION,
  type BackupMetadata,
  type BackupPackage,
  type CounterSnapshot,
  type RollbackSnapshot,
} from "./types.ts";

/**
 * One row of a shop's backup list. It repeats the header fields that a summary shows, so that
 * listing backups need not open the package files, which can be large.
 */
interface BackupIndexEntry
  extends Pick<
    BackupMetadata,
    | "backupId"
    | "businessId"
    | "businessName"
    | "backupType"
    | "backupVersion"
    | "createdAt"
    | "createdBy"
    | "status"
    | "sizeBytes"
    | "recordCounts"
    | "checksum"
    | "description"
  > {
  id: string;
  /**
   * The file key under which the package was written. Reading and deleting work the key out again
   * with fileKey, so a change to that pattern would cut them off from files saved before it.
   */
  storageLocation: string;
}

export type BackupSummary = Omit<BackupMetadata, "selectiveCategories">;

export interface BackupStorage {
  saveBackup(backup: BackupPackage): Promise<{ location: string; sizeBytes: number }>;
  getBackup(backupId: string, businessId: string): Promise<BackupPackage | undefined>;
  deleteBackup(backupId: string, businessId: string): Promise<boolean>;
  /** Newest first. */
  listBackups(businessId: string): Promise<BackupSummary[]>;
  saveRollbackSnapshot(rollbackId: string, snapshot: RollbackSnapshot | CounterSnapshot): Promise<void>;
  getRollbackSnapshot(rollbackId: string): Promise<RollbackSnapshot | CounterSnapshot | undefined>;
  deleteRollbackSnapshot(rollbackId: string): Promise<void>;
}

const index = defineRecordList<BackupIndexEntry>({
  prefix: "tolvenu_backups_history_v1_",
  backup: { staysHere: "the copies lie on this device" },
  reset: "never",
});
/**
 * Both ids go into the key, so a backup is found only when asked for with the business it was
 * saved under.
 */
const fileKey = (businessId: string, backupId: string) => `tolvenu_backup_file_${businessId}_${backupId}`;
const rollbackKey = (rollbackId: string) => `tolvenu_rollback_snapshot_v1_${rollbackId}`;

export const backupStorage: BackupStorage = {
  async saveBackup(backup) {
    const { metadata } = backup;
    const { backupId, businessId } = metadata;
    const location = fileKey(businessId, backupId);
    // The file is written before its row, as the row needs the size that writeFile reports. A
    // write that throws here leaves the list untouched.
    const sizeBytes = await writeFile(location, backup);
    const entry: BackupIndexEntry = {
      id: backupId,
      backupId,
      businessId,
      businessName: metadata.businessName,
      backupType: metadata.backupType,
      backupVersion: metadata.backupVersion,
      createdAt: metadata.createdAt,
      createdBy: metadata.createdBy,
      status: metadata.status,
      sizeBytes,
      recordCounts: metadata.recordCounts,
      checksum: metadata.checksum,
      description: metadata.description,
      storageLocation: location,
    };
    // Putting the new row in front is what makes the list newest first; listBackups does not sort.
    index.advance(businessId, [entry, ...index.read(businessId)]);
    const { saved } = await whenSaved();
    if (!saved) {
      // The row is already in the list by now, so a failed save has to take back both the file and
      // the row before it throws. The call goes through `this`, so saveBackup must be called on
      // the object and not as a detached function.
      await this.deleteBackup(backupId, businessId);
      throw new NotSaved(noRoom);
    }
    return { location, sizeBytes };
  },

  getBackup: (backupId, businessId) => readFile<BackupPackage>(fileKey(businessId, backupId)),

  async deleteBackup(backupId, businessId) {
    await removeFile(fileKey(businessId, backupId));
    const entries = index.read(businessId);
    const kept = entries.filter((entry) => entry.backupId !== backupId);
    // The list is written only when a row really went; an unknown id leaves it as it was.
    if (kept.length < entries.length) index.advance(businessId, kept);
    return true;
  },

  // The row's own id and location are dropped. The version, trade and encryption fields are not
  // kept in the row, so they are filled in with the same constants for every backup.
  listBackups: async (businessId) =>
    index.read(businessId).map(({ id: _, storageLocation: _location, ...entry }) => ({
      ...entry,
      schemaVersion: BACKUP_SCHEMA_VERSION,
      applicationVersion: BACKUP_APP_VERSION,
      industryDomain: "RETAIL",
      businessType: "RETAIL",
      isEncrypted: false,
    })),

  // `void` throws away the size that writeFile answers, as callers are promised nothing but the
  // end of the write.
  saveRollbackSnapshot: async (rollbackId, snapshot) => void (await writeFile(rollbackKey(rollbackId), snapshot)),
  // Snapshots have no list of their own: whoever saved one must keep its rollbackId to read or
  // delete it.
  getRollbackSnapshot: (rollbackId) => readFile<RollbackSnapshot | CounterSnapshot>(rollbackKey(rollbackId)),
  deleteRollbackSnapshot: (rollbackId) => removeFile(rollbackKey(rollbackId)),
};
