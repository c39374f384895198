/** What the backup screen holds, and everything that can be done on it. */
import { useCallback, useEffect, useState } from "react";
import {
  type BackupPackage,
  type BackupSummary,
  backupStorage,
  canPerformBackupAction,
  createBackup,
  type OnProgress,
  SYSTEM_ACTOR_EMAIL,
} from "../../../engines/backup/index.ts";
import {
  type BusinessDataset,
  buildBusinessDataset,
  copyOutside,
  type ExportedWorkbook,
  exportBusinessExcelBackup,
  noteBillsFile,
  noteCopyFile,
  openRollback,
  parseBusinessBackupFile,
  restoreBusinessBackup,
  summarizeBackupPackage,
  workbookType,
} from "../../../engines/workbook/index.ts";
import { sumOf } from "../../../shared/money.ts";
import { chatLinkTo, nameKey } from "../../../shared/phones.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { downloadFile, downloadJson } from "../../../ui/page/download.ts";
import { plainAmount, summaryText } from "./words.ts";

export type BackupTab = "explorer" | "inside" | "csv" | "history";
export type ShareChannel = "WEB_SHARE" | "WHATSAPP" | "EMAIL";

/** What is being done, and how far it has come. */
export interface Work {
  name: string;
  share: number;
}

export interface BackupScreenProps {
  businessId: string;
  shopName: string;
  userRole?: string;
  userEmail?: string;
  onOpenTestRunner(): void;
}

const sayOf = (error: unknown, otherwise: string): string => sentenceOf(error, otherwise);

export function useBackups({ businessId, shopName, userRole, userEmail = SYSTEM_ACTOR_EMAIL }: BackupScreenProps) {
  const [tab, setTab] = useState<BackupTab>("explorer");
  const [backups, setBackups] = useState<readonly BackupSummary[]>([]);
  /** Stays until the next action; what went well passes by as a toast. */
  const [failure, setFailure] = useState<string>();
  const toast = useToast(5000, "backup");
  const [work, setWork] = useState<Work>();
  /** The copy or file that is shown in place of the live business, and that a restore would put back. */
  const [opened, setOpened] = useState<BusinessDataset>();
  const actorRole = userRole ?? "";
  const may = {
    create: canPerformBackupAction(userRole, "create"),
    export: canPerformBackupAction(userRole, "export"),
    delete: canPerformBackupAction(userRole, "delete"),
    restore: canPerformBackupAction(userRole, "restore"),
  };

  const say = (kind: "error" | "success" | "info", text: string) => {
    setFailure(kind === "error" ? text : undefined);
    if (kind !== "error") toast[kind](text);
  };

  const reload = useCallback(async () => {
    try {
      setBackups(await backupStorage.listBackups(businessId));
    } catch (error) {
      setFailure(`Failed to load backup list: ${sayOf(error, "Unknown error")}`);
    }
  }, [businessId]);
  useEffect(() => {
    // A file of the shop before must never be restored into this one.
    setOpened(undefined);
    void reload();
  }, [reload]);

  /** Does something that takes a while; its failure is told in a sentence. */
  async function during(name: string, failure: string, act: (onProgress: OnProgress) => Promise<void>): Promise<void> {
    if (work) return;
    setFailure(undefined);
    setWork({ name, share: 0 });
    try {
      await act((share) => setWork({ name, share }));
    } catch (error) {
      const isCancelled = error instanceof DOMException && error.name === "AbortError";
      if (!isCancelled) say("error", `${failure}${sayOf(error, "Unknown error")}`);
    } finally {
      setWork(undefined);
    }
  }

  const saveCopy = (copy: BackupPackage) => {
    const { backupId, createdAt } = copy.metadata;
    downloadJson(`tolvenu-backup-${businessId}-${backupId}.json`, copy);
    if (createdAt > copyOutside(businessId)) noteCopyFile(businessId, createdAt);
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
      setOpened(summarizeBackupPackage(backup, `Snapshot ${backupId}`));
      setTab("explorer");
      say("info", `Loaded snapshot ${backupId} into In-App Backup Explorer.`);
    });

  /** What stood there before a restore, for whoever wants it back. */
  const inspectRollback = (restoreId: string) =>
    during("Opening the copy", "", async () => {
      const before = await openRollback(restoreId, businessId);
      if (!before) return say("error", "Backup payload not found.");
      setOpened(before);
      setTab("explorer");
    });

  const remove = async ({ backupId }: BackupSummary) => {
    try {
      await backupStorage.deleteBackup(backupId, businessId);
      say("info", `Deleted backup ${backupId}.`);
      await reload();
    } catch (error) {
      say("error", `Deletion failed: ${sayOf(error, "Unknown error")}`);
    }
  };

  const save = ({ blob, filename, data }: ExportedWorkbook) => {
    downloadFile(filename, blob, workbookType);
    noteBillsFile(businessId, data.exportedAt);
  };
  const noExport = () => say("error", "You do not have permission to export business backups.");

  const exportWorkbook = () => {
    if (!may.create) return noExport();
    return during("Writing the Excel file", "Excel export failed: ", async (onProgress) => {
      const file = await exportBusinessExcelBackup(businessId, shopName, onProgress);
      save(file);
      setOpened(undefined);
      const { totalBills, totalSales } = file.data.kpis;
      say(
        "success",
        `Downloaded 6-sheet Excel Backup "${file.filename}" with native Excel Bar/Line charts (${totalBills} bills, ₹${plainAmount(totalSales)} sales).`,
      );
    });
  };

  const share = (channel: ShareChannel) => {
    if (!may.create) return noExport();
    return during("Writing the Excel file", "Share failed: ", async (onProgress) => {
      const file = await exportBusinessExcelBackup(businessId, shopName, onProgress);
      const { filename } = file;
      const text = summaryText(shopName, file.data.kpis);
      const title = `${shopName} — Quenvo Excel Backup`;
      if (channel === "WEB_SHARE") {
        const files = [new File([file.blob], filename, { type: workbookType })];
        if (navigator.share && (navigator.canShare?.({ files }) ?? true)) {
          await navigator.share({ title, text, files });
          noteBillsFile(businessId, file.data.exportedAt);
          return say("success", `Shared "${filename}" successfully.`);
        }
        save(file);
        return say(
          "info",
          `Downloaded "${filename}" (Web Share file attachment not supported in this browser — attach the downloaded .xlsx file directly).`,
        );
      }
      save(file);
      if (channel === "WHATSAPP") {
        window.open(chatLinkTo("", text), "_blank", "noopener,noreferrer");
        say(
          "success",
          `Downloaded "${filename}" and opened WhatsApp summary. Attach the downloaded .xlsx file in chat!`,
        );
      } else {
        const body = `${text}\n\nPlease attach the downloaded file: ${filename}`;
        const subject = `${title} (${filename})`;
        window.location.href = `mailto:?subject=${encodeURIComponent(subject)}&body=${encodeURIComponent(body)}`;
        say("success", `Downloaded "${filename}" and opened Email draft.`);
      }
    });
  };

  const openFile = (file: File) =>
    during("Reading the file", "Backup file read error: ", async (onProgress) => {
      const found = await parseBusinessBackupFile(file, businessId, onProgress);
      setOpened(found);
      setTab("explorer");
      const { totalBills, totalSales } = found.kpis;
      say(
        "success",
        `Loaded "${file.name}" (${found.fileKind}) — ${totalBills} bills, ${found.dailyPnl.length} date(s), ₹${plainAmount(totalSales)} sales. Preview graphs & tables below or restore.`,
      );
    });

  const restore = async (confirmation: string): Promise<void> => {
    if (!opened || !may.restore) return;
    const isMeant = [shopName, businessId].some((name) => nameKey(name) === nameKey(confirmation));
    if (!confirmation.trim() || !isMeant) {
      return say("error", `Confirmation token must exactly match "${shopName}"`);
    }
    await during("Putting the books back", "Restore execution error: ", async (onProgress) => {
      const request = { parsed: opened, targetBusinessId: businessId, actorEmail: userEmail, actorRole, onProgress };
      const { message } = await restoreBusinessBackup(request);
      // On a new PC, too, the bills that came out of a file are safe in it.
      if (opened.fileKind === "XLSX") noteBillsFile(businessId, opened.exportedAt);
      setOpened(undefined);
      say("success", message);
    });
  };

  return {
    tab,
    setTab,
    backups,
    failure,
    work,
    may,
    opened,
    create,
    download,
    inspect,
    inspectRollback,
    remove,
    exportWorkbook,
    share,
    openFile,
    restore,
    say,
    close: () => setOpened(undefined),
    /** The live business, unless a copy is opened. Built only when somebody looks: a year takes a moment. */
    dataset: () => opened ?? buildBusinessDataset(businessId, shopName),
  };
}

export type Backups = ReturnType<typeof useBackups>;
