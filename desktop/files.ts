/** The program's own files: outside the install folder, so that they outlive updates and reinstalls. */
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { nowMs } from "../src/shared/clock.ts";
import { desktop } from "./state.ts";

export const DATA_DIR_NAME = "QuenvoData";
export const BACKUP_DIR_NAME = "backups";

const getDataDir = (): string => join(desktop().host.appDataFolder, DATA_DIR_NAME);
export const getBackupDir = (): string => join(getDataDir(), BACKUP_DIR_NAME);

/** Called before every use of the folder: somebody may delete it while the program runs. */
export function ensureStorageDirs(): { userDataDir: string; backupDir: string } {
  const backupDir = getBackupDir();
  mkdirSync(backupDir, { recursive: true });
  return { userDataDir: getDataDir(), backupDir };
}

export function dataFile(name: string): string {
  return join(ensureStorageDirs().userDataDir, name);
}

/** Nothing when the file is missing or damaged. */
export function readJsonFile(path: string): unknown {
  try {
    return existsSync(path) ? JSON.parse(readFileSync(path, "utf8")) : undefined;
  } catch {
    return undefined;
  }
}

export const asJson = (value: unknown): string => JSON.stringify(value, null, 2);

/** Whoever reads the file, also after a power cut, finds the old text or the new one. */
export function replaceFile(path: string, text: string): void {
  const temporary = `${path}.tmp`;
  try {
    writeFileSync(temporary, text, { flush: true });
    renameSync(temporary, path);
  } catch (error) {
    // Half a file would take the room that a full disk lacks.
    rmSync(temporary, { force: true });
    throw error;
  }
}

/** A new file in the system's temporary folder, named by the moment; two of one moment get two names. */
export function temporaryFile(prefix: string, extension: string, content: string | Uint8Array): string {
  for (let ms = nowMs(); ; ms++) {
    const path = join(desktop().host.tempFolder, `${prefix}_${ms}${extension}`);
    try {
      writeFileSync(path, content, { flag: "wx" });
      return path;
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") throw error;
    }
  }
}
