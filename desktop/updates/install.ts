/** The page asks for the restart, between two bills. */
import { existsSync } from "node:fs";
import { dirname } from "node:path";
import { createPreUpdateBackup } from "../backups.ts";
import { desktop } from "../state.ts";
import { digestOfFile } from "./installerFile.ts";
import { writeJustUpdatedMarker } from "./marker.ts";
import { messageOf, tellStatus } from "./status.ts";
import { forgetDownload, installedUpdater } from "./updater.ts";

/** Fails, and installs nothing, when no backup can be written. */
export async function performBackupAndQuitInstall(): Promise<{ installing: boolean; backupFile: string }> {
  const state = desktop();
  // A double tap is one restart: two installers at once would write over each other's files.
  if (state.installing) return state.installing;
  const { lastDownloadedInstallerPath, lastDownloadedVersion } = state;
  const { fileName: backupFile } = createPreUpdateBackup("pre-update");
  const hasInstaller = !!lastDownloadedInstallerPath && existsSync(lastDownloadedInstallerPath);
  // Windows clears the folder for temporary files by itself. Else the page would offer this restart for ever.
  if (lastDownloadedInstallerPath && !hasInstaller) forgetDownload();
  const updater = installedUpdater();
  if (!hasInstaller && !updater) return { installing: false, backupFile };

  if (lastDownloadedVersion) writeJustUpdatedMarker(lastDownloadedVersion);
  state.installing = { installing: true, backupFile };
  // The answer reaches the page first.
  if (hasInstaller) setTimeout(() => void startInstaller(lastDownloadedInstallerPath), 300);
  else
    setTimeout(() => {
      state.installing = undefined;
      updater?.quitAndInstall();
    }, 350);
  return state.installing;
}

/** The installer replaces this program's files, so the program makes room as soon as it runs. */
async function startInstaller(installerPath: string): Promise<void> {
  const { host, lastDownloadedSha512 } = desktop();
  try {
    // It may have lain in the folder for temporary files since the morning.
    if ((await digestOfFile(installerPath)) !== lastDownloadedSha512) {
      forgetDownload();
      throw new Error("Downloaded installer checksum verification failed. Please retry.");
    }
    const folder = host.isInstalled ? [`/D=${dirname(host.executable)}`] : [];
    await host.startDetached(installerPath, ["--updated", "/S", "--force-run", ...folder]);
    host.quit();
  } catch (error) {
    desktop().installing = undefined;
    tellStatus("error", { message: messageOf(error, "Unable to launch silent installer.") });
  }
}
