/** The page asks for the newer version: by the platform's updater, or directly where that one can't. */
import { join } from "node:path";
import { desktop } from "../state.ts";
import { fetchRemoteLatestYml, installerAddress, type UpdateFeedManifest } from "./feed.ts";
import { downloadFileWithProgress } from "./installerFile.ts";
import { messageOf, tellStatus, unreachable } from "./status.ts";
import { installedUpdater, isNewerSemver, noteDownload, tellDownloaded } from "./updater.ts";

export interface DownloadAnswer {
  started: boolean;
  version?: string;
  alreadyDownloading?: boolean;
  upToDate?: boolean;
}

/** Answers when the download has begun; how it goes on arrives as status events. */
export async function handleDownloadUpdateIpc(): Promise<DownloadAnswer> {
  if (desktop().pendingDownloadPromise) return { started: true, alreadyDownloading: true };
  return keepPending(beginDownload());
}

/** One at a time, from the first request to the last byte; a later part takes the mark over without a gap. */
function keepPending<T>(work: Promise<T>): Promise<T> {
  const state = desktop();
  const watched = work.finally(() => {
    if (state.pendingDownloadPromise === watched) state.pendingDownloadPromise = undefined;
  });
  state.pendingDownloadPromise = watched;
  return watched;
}

async function beginDownload(): Promise<DownloadAnswer> {
  const state = desktop();
  tellStatus("checking", { message: "Connecting to Quenvo Update Server..." });
  const updater = installedUpdater();
  const found = await updater?.check().catch(() => undefined);
  if (!updater || !isNewerSemver(found?.version, state.host.version)) return runDirectFallbackInAppUpdate();

  const version = found?.version;
  tellBeginning(version);
  state.suppressUpdaterErrorEvent = true;
  const download = updater.download().then(
    () => {
      state.suppressUpdaterErrorEvent = false;
    },
    async () => {
      state.suppressUpdaterErrorEvent = false;
      await runDirectFallbackInAppUpdate();
    },
  );
  keepPending(download).catch(() => undefined);
  return { started: true, version };
}

const tellBeginning = (version?: string) =>
  tellStatus("downloading", {
    version,
    percent: 1,
    bytesPerSecond: 0,
    message: `Downloading Quenvo Rezu v${version} inside app...`,
  });

export async function runDirectFallbackInAppUpdate(): Promise<DownloadAnswer> {
  const running = desktop().host.version;
  let feed: UpdateFeedManifest;
  try {
    feed = await fetchRemoteLatestYml();
  } catch (error) {
    // Without the feed no installer could be checked, so none is fetched. The page hears it as every failed download.
    tellStatus("error", { message: messageOf(error, unreachable) });
    return { started: true, version: running };
  }
  if (!isNewerSemver(feed.version, running)) {
    tellStatus("up-to-date", {
      version: running,
      message: `Aapka Quenvo Desktop latest version (v${running}) par hai.`,
    });
    return { started: false, upToDate: true, version: running };
  }
  tellBeginning(feed.version);
  keepPending(downloadInstaller(feed)).catch(() => undefined);
  return { started: true, version: feed.version };
}

async function downloadInstaller({ version, sha512, fileName }: UpdateFeedManifest): Promise<void> {
  const installerPath = join(desktop().host.tempFolder, `Quenvo-Rezu-Setup-${version.replace(/[^\w.+-]/g, "_")}.exe`);
  try {
    const received = await downloadFileWithProgress(installerAddress(fileName), installerPath, (progress) =>
      tellStatus("downloading", { version, ...progress }),
    );
    if (!sha512 || received.sha512 !== sha512)
      throw new Error("Downloaded installer checksum verification failed. Please retry.");
    noteDownload(version, installerPath, sha512);
    tellDownloaded();
  } catch (error) {
    const usual = "In-app update download failed. Please check internet and retry.";
    tellStatus("error", { message: messageOf(error, usual) });
  }
}
