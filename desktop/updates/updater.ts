/** The platform's updater, what the page hears of it, and the checks that run by themselves. */
import { compareVersions } from "../../src/shared/releaseRules.ts";
import { createPreUpdateBackup } from "../backups.ts";
import type { Updater } from "../host.ts";
import { updateFeedBaseUrl } from "../settings.ts";
import { desktop } from "../state.ts";
import { writeJustUpdatedMarker } from "./marker.ts";
import { downloadedText, messageOf, tellStatus, unreachable } from "./status.ts";

export const AUTO_UPDATE_INTERVAL_MS = 30 * 60 * 1000;
const firstCheckMs = 3500;

/** Strictly newer, counting every part of the version. */
export const isNewerSemver = (remote: unknown, current: unknown): boolean => compareVersions(remote, current) > 0;

/** A build that was not installed has nothing that the updater could replace. */
export const installedUpdater = (): Updater | undefined =>
  desktop().host.isInstalled ? desktop().autoUpdaterInstance : undefined;

/** Without an updater every request goes the direct way. */
export async function initAutoUpdater(): Promise<void> {
  const state = desktop();
  const running = state.host.version;
  try {
    const updater = await state.host.loadUpdater();
    updater.begin(updateFeedBaseUrl(), {
      checking: () => tellStatus("checking", { message: "Checking for Quenvo updates..." }),
      available: ({ version, releaseNotes }) =>
        tellStatus("available", {
          version: version || running,
          releaseNotes:
            typeof releaseNotes === "string" ? releaseNotes : "New Quenvo stability & billing improvements available.",
        }),
      notAvailable: ({ version }) =>
        tellStatus("up-to-date", {
          version: version || running,
          message: "Aapka Quenvo Desktop latest version par hai.",
        }),
      progress: ({ percent = 0, bytesPerSecond = 0, transferred = 0, total = 0 }) =>
        tellStatus("downloading", { percent: Math.round(percent), bytesPerSecond, transferred, total }),
      downloaded: ({ version, releaseNotes }) => {
        noteDownload(version || running);
        if (typeof releaseNotes === "string") tellDownloaded(releaseNotes);
        else tellDownloaded();
      },
      error: (error) => {
        if (state.suppressUpdaterErrorEvent) return;
        tellStatus("error", { message: updaterMessage(error, "Update check or download failed.") });
      },
    });
    state.autoUpdaterInstance = updater;
  } catch {
    state.autoUpdaterInstance = undefined;
  }
}

function keepDownload(version: string, installerPath: string, sha512: string): void {
  const state = desktop();
  state.lastDownloadedVersion = version;
  state.lastDownloadedInstallerPath = installerPath;
  state.lastDownloadedSha512 = sha512;
}

/** What can't be installed any more is on offer again. */
export const forgetDownload = (): void => keepDownload("", "", "");

/** Without a path the updater itself holds the installer. */
export function noteDownload(version: string, installerPath = "", sha512 = ""): void {
  keepDownload(version, installerPath, sha512);
  try {
    createPreUpdateBackup("pre-update");
  } catch {
    // One more is made before the installation, which does not begin without it.
  }
  writeJustUpdatedMarker(version);
}

/** The program goes on: nobody is sent away in the middle of a bill. */
export function tellDownloaded(releaseNotes?: string): void {
  const version = desktop().lastDownloadedVersion;
  tellStatus("downloaded", {
    version,
    percent: 100,
    ...(releaseNotes !== undefined && { releaseNotes }),
    message: downloadedText(version),
  });
}

/** The platform's own words for a lost network mean nothing at a counter. */
export function updaterMessage(error: unknown, usual: string): string {
  const message = messageOf(error, usual);
  return /net::ERR_|ENOTFOUND|ECONN|EAI_AGAIN|ETIMEDOUT|timed out/i.test(message) ? unreachable : message;
}

/** They only report; nothing is downloaded unasked. */
export function startBackgroundChecks(): void {
  const state = desktop();
  const check = () => {
    if (!state.pendingDownloadPromise)
      installedUpdater()
        ?.check()
        .catch(() => undefined);
  };
  clearInterval(state.backgroundUpdateTimer);
  if (!installedUpdater()) return;
  setTimeout(check, firstCheckMs);
  state.backgroundUpdateTimer = setInterval(check, AUTO_UPDATE_INTERVAL_MS);
}
