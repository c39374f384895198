/** Snapshot files: the program's small files and what the page hands over of its books. */
import { closeSync, existsSync, openSync, readdirSync, readFileSync, readSync, rmSync, statSync } from "node:fs";
import { extname, join } from "node:path";
import { nowMs } from "../src/shared/clock.ts";
import { asJson, BACKUP_DIR_NAME, ensureStorageDirs, replaceFile } from "./files.ts";
import { LEGACY_SESSION_FILE, SESSION_FILE } from "./session.ts";
import { desktop } from "./state.ts";

export const MAX_BACKUPS_TO_KEEP = 10;
const largestFile = 5 * 1024 * 1024;
const textFiles = [".json", ".dat"];
const capturedFiles = [...textFiles, ".db", ".sqlite", ".sqlite3"];

export type BackupReason = "startup" | "pre-update" | "manual";

interface CapturedFile {
  name: string;
  sizeBytes: number;
  modifiedAt: string;
  encoding: "utf8" | "base64";
  data: string;
}

export interface DesktopBackupSnapshot {
  app: "Quenvo";
  appVersion: string;
  reason: BackupReason;
  createdAt: string;
  userDataDir: string;
  capturedFiles: CapturedFile[];
  clientSnapshot: unknown;
}

export interface BackupSnapshotInfo {
  fileName: string;
  filePath: string;
  createdAt: string;
  sizeBytes: number;
  /** Each start adds one without the shop's books. */
  holdsBooks: boolean;
}

export interface TakenBackup {
  fileName: string;
  filePath: string;
  backupDir: string;
  totalSnapshots: number;
}

/** Fails when the file can't be written. */
export function createPreUpdateBackup(reason: BackupReason = "startup", extraClientSnapshot?: unknown): TakenBackup {
  const { userDataDir, backupDir } = ensureStorageDirs();
  const now = new Date(nowMs());
  const fileName = freeName(backupDir, now);
  const filePath = join(backupDir, fileName);
  const snapshot: DesktopBackupSnapshot = {
    app: "Quenvo",
    appVersion: desktop().host.version,
    reason,
    createdAt: now.toISOString(),
    userDataDir,
    capturedFiles: captureFiles(userDataDir),
    clientSnapshot: extraClientSnapshot || null,
  };
  // Half a file would pass for a backup and, in its time, push out a whole one.
  replaceFile(filePath, asJson(snapshot));
  pruneOldBackups();
  return { fileName, filePath, backupDir, totalSnapshots: listBackupSnapshots().length };
}

/** The page's request for a backup with its books in it. */
export function takeManualBackup(snapshotPayload: unknown) {
  try {
    const { fileName, backupDir, totalSnapshots } = createPreUpdateBackup("manual", snapshotPayload);
    return { success: true, backupFile: fileName, backupDir, totalSnapshots };
  } catch (error) {
    return { success: false, error: (error as Error)?.message || "Backup failed." };
  }
}

/** Newest first. */
export function listBackupSnapshots(): BackupSnapshotInfo[] {
  try {
    const { backupDir } = ensureStorageDirs();
    return readdirSync(backupDir)
      .filter((name) => name.startsWith("backup-") && name.endsWith(".json"))
      .map((fileName) => {
        const filePath = join(backupDir, fileName);
        const { mtimeMs, size } = statSync(filePath);
        return { fileName, filePath, sizeBytes: size, mtimeMs };
      })
      .sort((a, b) => b.mtimeMs - a.mtimeMs)
      .map(({ mtimeMs, fileName, filePath, sizeBytes }) => ({
        fileName,
        filePath,
        createdAt: new Date(mtimeMs).toISOString(),
        sizeBytes,
        holdsBooks: holdsBooks(filePath),
      }));
  } catch {
    return [];
  }
}

/**
 * Every start adds a file without the shop's books. Those go first, the oldest before the others, so that ten starts
 * never push out the backup that holds the books. The newest file, the one just written, stays in any case.
 */
export function pruneOldBackups(): void {
  const snapshots = listBackupSnapshots();
  const surplus = snapshots.length - MAX_BACKUPS_TO_KEEP;
  if (surplus <= 0) return;
  const oldestFirst = snapshots.slice(1).reverse();
  const leaving = [...oldestFirst.filter((one) => !one.holdsBooks), ...oldestFirst.filter((one) => one.holdsBooks)];
  for (const { filePath } of leaving.slice(0, surplus)) {
    try {
      rmSync(filePath);
    } catch {
      // Open elsewhere; the next backup tries again.
    }
  }
}

/** The page's part is the last field, so the end of a file of any size says whether there is one. */
function holdsBooks(filePath: string): boolean {
  try {
    const end = Buffer.alloc(64);
    const file = openSync(filePath, "r");
    try {
      const from = Math.max(0, statSync(filePath).size - end.length);
      readSync(file, end, 0, end.length, from);
    } finally {
      closeSync(file);
    }
    return !/"clientSnapshot": null\s*}[\s\0]*$/.test(end.toString("latin1"));
  } catch {
    return true;
  }
}

export function formatBackupTimestamp(date: Date = new Date(nowMs())): string {
  const day = [date.getFullYear(), twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join("-");
  return `${day}-${twoDigits(date.getHours())}${twoDigits(date.getMinutes())}`;
}

const twoDigits = (number: number): string => String(number).padStart(2, "0");

function freeName(backupDir: string, now: Date): string {
  const name = `backup-${formatBackupTimestamp(now)}`;
  return existsSync(join(backupDir, `${name}.json`)) ? `${name}-${twoDigits(now.getSeconds())}.json` : `${name}.json`;
}

/** As far as it gets: a file that can't be read ends the list and not the backup. */
function captureFiles(folder: string): CapturedFile[] {
  const captured: CapturedFile[] = [];
  try {
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const extension = extname(entry.name).toLowerCase();
      if (entry.name === BACKUP_DIR_NAME || !entry.isFile() || !capturedFiles.includes(extension)) continue;
      const path = join(folder, entry.name);
      const { size, mtime } = statSync(path);
      if (size > largestFile) continue;
      const encoding = textFiles.includes(extension) ? "utf8" : "base64";
      const data = withoutToken(entry.name, readFileSync(path).toString(encoding));
      captured.push({ name: entry.name, sizeBytes: size, modifiedAt: mtime.toISOString(), encoding, data });
    }
  } catch {
    // As above.
  }
  return captured;
}

/** A backup may be copied anywhere and outlives the sign-out, so nobody's sign-in travels in it. */
function withoutToken(name: string, text: string): string {
  if (name !== SESSION_FILE && name !== LEGACY_SESSION_FILE) return text;
  try {
    return asJson({ ...JSON.parse(text), token: "" });
  } catch {
    return "";
  }
}
