/** What the program answers to each request of the page. */

import { listBackupSnapshots, takeManualBackup } from "./backups.ts";
import { type BridgeRequest, clampZoom } from "./bridge.ts";
import { ensureStorageDirs, getBackupDir } from "./files.ts";
import { bluetoothRawPrint, connectBluetoothPrinter, scanBluetoothPrinters } from "./printing/bluetooth.ts";
import { autoDetectAllPrinters } from "./printing/detection.ts";
import { installThermalDriver } from "./printing/driver.ts";
import { networkPrint } from "./printing/network.ts";
import { listPrinters, systemSilentPrint } from "./printing/queues.ts";
import { clearAuthSession, getAuthSession, saveAuthSession } from "./session.ts";
import { desktop, openMainWindow } from "./state.ts";
import { handleCheckForUpdatesIpc } from "./updates/check.ts";
import { handleDownloadUpdateIpc } from "./updates/download.ts";
import { performBackupAndQuitInstall } from "./updates/install.ts";
import { clearJustUpdatedInfo, getJustUpdatedInfo } from "./updates/marker.ts";

// biome-ignore lint/suspicious/noExplicitAny: each handler reads the fields it needs from what the page sent.
type Handler = (argument: any) => unknown;

/**
 * The Record type makes the compiler refuse this table when a BridgeRequest name has no handler or
 * a name is added that isn't one. Two names, installUpdate and quitAndInstall, lead to the same
 * function, so the restart behaves alike whichever one the page sends.
 */
const handlers: Record<BridgeRequest, Handler> = {
  getAppVersion: () => desktop().host.version,
  setZoomFactor: (factor) => {
    const zoom = clampZoom(factor);
    openMainWindow()?.setZoom(zoom);
    // The page gets the clamped factor back, not the one it sent, and gets it even when no window
    // is open to apply it.
    return zoom;
  },
  // The folders are ensured first, because the spread is evaluated before the backups are listed.
  getBackupPath: () => ({ ...ensureStorageDirs(), backups: listBackupSnapshots() }),
  openBackupFolder,
  triggerManualBackup: takeManualBackup,
  checkForUpdates: handleCheckForUpdatesIpc,
  downloadUpdate: handleDownloadUpdateIpc,
  getJustUpdatedInfo,
  clearJustUpdatedInfo,
  getAuthSession,
  saveAuthSession,
  clearAuthSession,
  installUpdate: performBackupAndQuitInstall,
  quitAndInstall: performBackupAndQuitInstall,
  networkPrint,
  listPrinters,
  autoDetectAllPrinters,
  installThermalDriver,
  scanBluetoothPrinters,
  connectBluetoothPrinter,
  bluetoothRawPrint,
  systemSilentPrint,
};

export async function answerRequest(request: BridgeRequest, argument: unknown): Promise<unknown> {
  // The type of request holds only at compile time. An own-property test also refuses inherited
  // names such as "toString", which a plain lookup would find on the object's prototype. As the
  // function is async, the caller sees a rejected promise.
  if (!Object.hasOwn(handlers, request)) throw new Error(`Unknown request: ${request}`);
  // Handlers may answer plainly or with a promise; both reach the caller as one promise, and a
  // handler's failure rejects it.
  return handlers[request](argument);
}

async function openBackupFolder() {
  ensureStorageDirs();
  const path = getBackupDir();
  const error = await desktop().host.openFolder(path);
  // The host answers with an error text or nothing. With "denied" the page gets opened false, the
  // path and that error; without a text the error field is left out altogether.
  return { opened: !error, path, ...(error && { error }) };
}
