import { useState } from "react";
import { nowMs } from "../../shared/clock.ts";
import { downloadJson } from "../page/download.ts";
import { askProgram, type BackupFile, updateBridge } from "./updateBridge.ts";

/** The copies of the books that the Windows program keeps in a folder; elsewhere a copy is a downloaded file. */
export function usePcBackups(isDesktop: boolean) {
  const [backupDir, setBackupDir] = useState("QuenvoData/backups");
  const [backups, setBackups] = useState<readonly BackupFile[]>([]);

  const refresh = async () => {
    const folder = await askProgram((program) => program.getBackupPath?.());
    if (!folder) return;
    setBackupDir(folder.backupDir);
    setBackups(folder.backups);
  };

  return {
    backupDir,
    backups,
    refresh,
    /** Answers in a sentence how it went. */
    take: async (): Promise<string> => {
      const books = await exportBooks();
      if (!isDesktop) {
        const name = `quenvo-backup-${new Date(nowMs()).toISOString().slice(0, 16).replace(/[T:]/g, "-")}.json`;
        downloadJson(name, books);
        return `Local JSON backup downloaded: ${name}`;
      }
      const answer = await updateBridge()?.triggerManualBackup?.(books);
      if (!answer?.success) return answer?.error || "Backup could not complete.";
      await refresh();
      return `Safe snapshot saved: ${answer.backupFile} (${answer.totalSnapshots ?? 1}/10 stored)`;
    },
    takeBeforeUpdate: async (): Promise<string | undefined> => {
      try {
        const answer = await updateBridge()?.triggerManualBackup?.(await exportBooks());
        if (!answer?.success) return undefined;
        await refresh();
        return `Zero-Data-Loss backup created (${answer.backupFile}) before installing update.`;
      } catch {
        // The program makes one of its own; the update goes on.
        return undefined;
      }
    },
  };
}

const exportBooks = async () => (await import("../../engines/backup/clientSnapshot.ts")).copyOfBooks();
