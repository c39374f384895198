/** `quenvoDesktop`, the one object through which the page reaches the program. */

/** The page can send these requests and no others. */
export type BridgeRequest =
  | "getAppVersion"
  | "setZoomFactor"
  | "getBackupPath"
  | "openBackupFolder"
  | "triggerManualBackup"
  | "checkForUpdates"
  | "downloadUpdate"
  | "getJustUpdatedInfo"
  | "clearJustUpdatedInfo"
  | "getAuthSession"
  | "saveAuthSession"
  | "clearAuthSession"
  | "installUpdate"
  | "quitAndInstall"
  | "networkPrint"
  | "listPrinters"
  | "autoDetectAllPrinters"
  | "installThermalDriver"
  | "scanBluetoothPrinters"
  | "connectBluetoothPrinter"
  | "bluetoothRawPrint"
  | "systemSilentPrint";

export type BridgeEvent = "update-status" | "update-progress" | "update-downloaded" | "update-error";

/** How a platform carries requests and events between page and program. */
export interface BridgeRoad {
  platform: string;
  request(name: BridgeRequest, argument?: unknown): Promise<unknown>;
  /** Answers the way to stop listening. */
  listen(event: BridgeEvent, listener: (payload: unknown) => void): () => void;
  getZoom(): number;
  setZoom(factor: number): void;
}

/**
 * Whatever gives no number, and 0 too, falls to 1 before the limits apply: "large" becomes 1,
 * "1.1" becomes 1.1, 2 becomes 1.3 and 0.5 becomes 0.75.
 */
export const clampZoom = (factor: unknown): number => Math.min(1.3, Math.max(0.75, Number(factor) || 1));

export function buildBridge({ platform, request, listen, getZoom, setZoom }: BridgeRoad) {
  // Drops whatever the page passes, such as the event of a click, so it never travels with the
  // request.
  const ask = (name: BridgeRequest) => () => request(name);
  // Carries one argument on as it came; further ones are dropped.
  const send = (name: BridgeRequest) => (argument?: unknown) => request(name, argument);
  const subscribe = (event: BridgeEvent) => (callback?: unknown) => {
    // The page gets a function to call in either case and needs no check before it stops
    // listening.
    if (typeof callback !== "function") return () => undefined;
    // The wrapper hands on the payload alone and is new for each subscription, so one callback may
    // be subscribed twice.
    return listen(event, (payload) => callback(payload));
  };
  // None of these functions uses `this`, so the page may pass them around on their own. The test
  // counts the members: a new one changes the number there.
  return {
    isDesktop: true,
    isDesktopApp: true,
    platform,
    getAppVersion: ask("getAppVersion"),
    checkForUpdates: ask("checkForUpdates"),
    downloadUpdate: ask("downloadUpdate"),
    getJustUpdatedInfo: ask("getJustUpdatedInfo"),
    clearJustUpdatedInfo: ask("clearJustUpdatedInfo"),
    installUpdate: ask("installUpdate"),
    quitAndInstall: ask("quitAndInstall"),
    onUpdateStatus: subscribe("update-status"),
    onUpdateProgress: subscribe("update-progress"),
    onUpdateDownloaded: subscribe("update-downloaded"),
    onUpdateError: subscribe("update-error"),
    getBackupPath: ask("getBackupPath"),
    openBackupFolder: ask("openBackupFolder"),
    triggerManualBackup: send("triggerManualBackup"),
    getAuthSession: ask("getAuthSession"),
    saveAuthSession: send("saveAuthSession"),
    clearAuthSession: ask("clearAuthSession"),
    networkPrint: send("networkPrint"),
    listPrinters: ask("listPrinters"),
    systemSilentPrint: send("systemSilentPrint"),
    scanBluetoothPrinters: ask("scanBluetoothPrinters"),
    autoDetectAllPrinters: ask("autoDetectAllPrinters"),
    installThermalDriver: send("installThermalDriver"),
    connectBluetoothPrinter: send("connectBluetoothPrinter"),
    bluetoothRawPrint: send("bluetoothRawPrint"),
    /** At once in the page, so that the screen does not wait for the program. */
    setZoomFactor: (factor?: unknown) => {
      // The limited number goes to both sides, so that page and program can't end up with
      // different factors.
      const zoom = clampZoom(factor);
      try {
        setZoom(zoom);
      } catch {
        // The program sets it as well.
      }
      // The promise tells when the program has answered; the page has been zoomed before that.
      return request("setZoomFactor", zoom);
    },
    getZoomFactor: () => {
      try {
        return getZoom();
      } catch {
        // The unzoomed size, for a platform that can't tell its factor.
        return 1;
      }
    },
  };
}
