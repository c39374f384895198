/** The platform's updater: reads the feed, downloads what changed, checks it and installs it. */
import type { Updater } from "../host.ts";

/**
 * The library is loaded on this call, not together with the module. Call begin before check, since
 * it names the feed; a second begin would add the listeners again.
 */
export async function electronUpdater(): Promise<Updater> {
  const { autoUpdater } = await import("electron-updater");
  return {
    begin: (url, events) => {
      autoUpdater.setFeedURL({ provider: "generic", url });
      // A check just reports; the download waits for its own call.
      autoUpdater.autoDownload = false;
      // A downloaded update is also installed when the program quits in the ordinary way.
      autoUpdater.autoInstallOnAppQuit = true;
      autoUpdater.allowDowngrade = false;
      autoUpdater.on("checking-for-update", events.checking);
      autoUpdater.on("update-available", events.available);
      autoUpdater.on("update-not-available", events.notAvailable);
      autoUpdater.on("download-progress", events.progress);
      autoUpdater.on("update-downloaded", events.downloaded);
      autoUpdater.on("error", events.error);
    },
    check: async () => (await autoUpdater.checkForUpdates())?.updateInfo,
    download: () => autoUpdater.downloadUpdate(),
    // Installs without the installer's windows, then starts the program again.
    quitAndInstall: () => autoUpdater.quitAndInstall(true, true),
  };
}
