import {
  type ExportedWorkbook,
  exportBusinessExcelBackup,
  noteBillsFile,
  parseBusinessBackupFile,
  restoreBusinessBackup,
  workbookType,
} from "../../../engines/workbook/index.ts";
import { chatLinkTo, nameKey } from "../../../shared/phones.ts";
import { downloadFile } from "../../../ui/page/download.ts";
import type { BackupDesk } from "./useBackups.ts";
import { plainAmount, summaryText } from "./words.ts";

/** A window that closes in the middle of a restore leaves the books as they were, and nobody is told. */
const askBeforeClosing = (event: BeforeUnloadEvent) => event.preventDefault();

export type ShareChannel = "WEB_SHARE" | "WHATSAPP" | "EMAIL";

/** The books as an Excel file: written, shared, and read again. */
export function workbookDeeds(desk: BackupDesk) {
  const { businessId, shopName, userEmail, actorRole, may, say, during, opened, show, close } = desk;
  const save = ({ blob, filename, data }: ExportedWorkbook) => {
    downloadFile(filename, blob, workbookType);
    noteBillsFile(businessId, data);
  };
  const noExport = () => say("error", "You do not have permission to export business backups.");

  const exportWorkbook = () => {
    if (!may.create) return noExport();
    return during("Writing the Excel file", "Excel export failed: ", async (onProgress) => {
      const file = await exportBusinessExcelBackup(businessId, shopName, onProgress);
      save(file);
      close();
      const { totalBills, billedSales } = file.data.kpis;
      say(
        "success",
        `Downloaded 6-sheet Excel Backup "${file.filename}" with native Excel Bar/Line charts (${totalBills} bills, ₹${plainAmount(billedSales)} sales).`,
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
          noteBillsFile(businessId, file.data);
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
      // Whoever sees that this one can't be read must not restore the one before in its place.
      close();
      const found = await parseBusinessBackupFile(file, businessId, onProgress);
      show(found);
      const { totalBills, billedSales } = found.kpis;
      say(
        "success",
        `Loaded "${file.name}" (${found.fileKind}) — ${totalBills} bills, ${found.dailyPnl.length} date(s), ₹${plainAmount(billedSales)} sales. Preview graphs & tables below or restore.`,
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
      window.addEventListener("beforeunload", askBeforeClosing);
      const { message } = await restoreBusinessBackup(request).finally(() =>
        window.removeEventListener("beforeunload", askBeforeClosing),
      );
      // On a new PC, too, the bills that came out of a file are safe in it: they are the counter's now.
      if (opened.fileKind === "XLSX") noteBillsFile(businessId, { ...opened, dukanSnapshot: null });
      close();
      say("success", message);
    });
  };

  return { exportWorkbook, share, openFile, restore };
}
