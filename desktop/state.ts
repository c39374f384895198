/** What the running program holds; there is one program in a process, and one main window. */
import type { Server } from "node:http";
import type { Host, HostWindow, Updater } from "./host.ts";

export interface DesktopState {
  host: Host;
  mainWindow?: HostWindow;
  staticServer?: Server;
  /** A part of the name of the Bluetooth printer that was chosen last. */
  preferredBlePrinterName: string;
  backgroundUpdateTimer?: NodeJS.Timeout;

  autoUpdaterInstance?: Updater;
  /** While the updater downloads, its failure leads to the direct download and is no news for the page. */
  suppressUpdaterErrorEvent: boolean;
  pendingDownloadPromise?: Promise<unknown>;
  lastDownloadedVersion: string;
  lastDownloadedInstallerPath: string;
  /** The digest that the installer must still have when it is started, perhaps hours later. */
  lastDownloadedSha512: string;
  /** The restart that is about to begin. */
  installing?: { installing: boolean; backupFile: string };
}

let current: DesktopState | undefined;

export function beginWith(host: Host): DesktopState {
  current = {
    host,
    preferredBlePrinterName: "",
    suppressUpdaterErrorEvent: false,
    lastDownloadedVersion: "",
    lastDownloadedInstallerPath: "",
    lastDownloadedSha512: "",
  };
  return current;
}

export function desktop(): DesktopState {
  if (!current) throw new Error("The desktop program has not been started.");
  return current;
}

/** The window as long as a page can be reached in it. */
export function openMainWindow(): HostWindow | undefined {
  const { mainWindow } = desktop();
  return mainWindow?.isOpen() ? mainWindow : undefined;
}
