/** What the update centre knows: which version runs, what is newer, how an update goes on, and the PC's backups. */
import { useEffect, useRef, useState } from "react";
import { APP_VERSION } from "../../config/appVersion.ts";
import { nowMs } from "../../shared/clock.ts";
import { callServer } from "../../utils/callServer.ts";
import { detectRuntimePlatform } from "../../utils/platform.ts";
import { downloadJson } from "../page/download.ts";
import { compareSemver, DEFAULT_INSTALLER_URL, type ReleaseRecord, releaseMatchesCategory } from "./releases.ts";
import { type BackupFile, type UpdateStatusPayload, updateBridge } from "./updateBridge.ts";
import { whenAtRest } from "./whenAtRest.ts";

const RELEASE_CHECK_INTERVAL_MS = 30 * 60 * 1000;
/** The last release that somebody here has looked at. */
const SEEN_RELEASE_VERSION_KEY = "zr_seen_release_version_v1";
/** The release whose window was closed; until this window of the program is. */
const DISMISSED_UPDATE_POPUP_KEY = "zr_dismissed_update_popup_v1";

interface AppVersionInfo {
  latestDesktopVersion?: string;
  latestAndroidVersion?: string;
  targetCategory?: string;
  releaseNotes?: string;
  downloadUrl?: string;
  androidDownloadUrl?: string;
  desktopDownloadUrl?: string;
}

export type CentreWindow = "update" | "details";
export type DetailsTab = "STATUS" | "CHANGELOG";
export type UpdateCentre = ReturnType<typeof useUpdateCentre>;

interface CentreOptions {
  /** The shop's trade; "ALL" when it has none. */
  category: string;
  /** With its windows that open by themselves. */
  isCompact: boolean;
  autoCheckTrigger: number;
}

export function useUpdateCentre({ category, isCompact, autoCheckTrigger }: CentreOptions) {
  const [{ isDesktop, updatesInApp, isAndroid }] = useState(whereItRuns);
  const [installedVersion, setInstalledVersion] = useState(APP_VERSION);
  const [status, setStatus] = useState<UpdateStatusPayload>({ status: "idle", currentVersion: APP_VERSION });
  const [latest, setLatest] = useState<ReleaseRecord>();
  const [history, setHistory] = useState<readonly ReleaseRecord[]>([]);
  const [info, setInfo] = useState<AppVersionInfo>();
  const [isUnseen, setUnseen] = useState(false);
  const [open, setOpen] = useState<CentreWindow>();
  const [tab, setTab] = useState<DetailsTab>("STATUS");
  const [justUpdated, setJustUpdated] = useState<string>();
  const [backupDir, setBackupDir] = useState("QuenvoData/backups");
  const [backups, setBackups] = useState<readonly BackupFile[]>([]);
  const [notice, setNotice] = useState<string>();
  const [busy, setBusy] = useState<"update" | "backup">();
  const latestRest = useRef<() => void>(undefined);

  const installed = useRef(installedVersion);
  const runs = (version: string) => {
    installed.current = version;
    setInstalledVersion(version);
  };

  const isForShop = (release: { targetCategory?: string }) => releaseMatchesCategory(release.targetCategory, category);
  const isNewer = (version?: string) => !!version && compareSemver(version, installed.current) > 0;

  // Android's package has a version of its own: the catalogue's may never have been uploaded.
  const offered = isAndroid ? androidVersion(info) : info?.latestDesktopVersion;
  const isReleaseKnown =
    (!isAndroid && !!latest && isForShop(latest) && isNewer(latest.version)) ||
    (!!info && isForShop(info) && isNewer(offered));
  // The catalogue may name a version whose installer has not been uploaded; the program knows what it can get.
  const isRefuted = updatesInApp && status.status === "up-to-date";
  const isAvailable = ["available", "downloaded"].includes(status.status) || (isReleaseKnown && !isRefuted);
  const targetVersion = status.version ?? (isAndroid ? offered : (latest?.version ?? offered)) ?? installedVersion;
  const downloadLink =
    (isAndroid ? info?.androidDownloadUrl || info?.downloadUrl : latest?.downloadUrl || info?.desktopDownloadUrl) ||
    DEFAULT_INSTALLER_URL;

  // What timers and events call is the work of the latest drawing.
  const current = useRef({
    begin: async (_isOver: () => boolean): Promise<void> => undefined,
    lookAround: async (): Promise<unknown> => undefined,
    hear: (_heard: UpdateStatusPayload): void => undefined,
    isAvailable,
  });

  /** By itself, so only when nobody is in the middle of a bill. */
  const comeUp = () => {
    if (!isCompact) return;
    latestRest.current?.();
    latestRest.current = whenAtRest(() => current.current.isAvailable && setOpen((now) => now ?? "update"));
  };

  const refreshDesktopFacts = async () => {
    const bridge = updateBridge();
    try {
      const [version, folder] = await Promise.all([bridge?.getAppVersion?.(), bridge?.getBackupPath?.()]);
      if (version) runs(version);
      if (folder) {
        setBackupDir(folder.backupDir);
        setBackups(folder.backups);
      }
    } catch {
      // What was known stays.
    }
  };

  const query = `?businessCategory=${encodeURIComponent(category)}`;

  const loadReleases = async () => {
    const [newest, all] = await Promise.all([
      callServer<{ release?: ReleaseRecord }>(`/api/releases/latest${query}`),
      callServer<{ releases?: ReleaseRecord[] }>(`/api/releases/history${query}`),
    ]);
    // Half of an answer would show a new version without its history.
    if (!newest.httpStatus || !all.httpStatus) return;
    if (all.success && Array.isArray(all.releases)) setHistory(all.releases);
    const release = newest.success ? newest.release : undefined;
    if (!release) return;
    setLatest(release);
    const isNewForShop = isForShop(release) && isNewer(release.version);
    setUnseen(isNewForShop || release.version !== readKey(localStorage, SEEN_RELEASE_VERSION_KEY));
    const isDismissed = readKey(sessionStorage, DISMISSED_UPDATE_POPUP_KEY) === release.version;
    if (isDesktop && isNewForShop && (release.isMandatory || !isDismissed)) comeUp();
  };

  const checkVersion = async (isAsked: boolean) => {
    if (isAsked) setStatus((now) => ({ ...now, status: "checking", message: "Checking for Quenvo updates..." }));
    const found = await callServer<AppVersionInfo>(`/api/system/app-version${query}`, {
      refused: "Version endpoint unavailable",
      lost: "Release check failed.",
    });
    if (found.success) setInfo(found);
    if (!isAsked) return;
    if (!found.success) return setStatus((now) => ({ ...now, status: "error", message: found.message }));
    const version = isAndroid ? androidVersion(found) : found.latestDesktopVersion;
    const isNew = isForShop(found) && isNewer(version);
    const running = installed.current;
    setStatus({
      status: isNew ? "available" : "up-to-date",
      currentVersion: running,
      version: version ?? running,
      releaseNotes: found.releaseNotes,
      message: isNew ? `Naya update v${version} uplabdh hai!` : `Aapka Quenvo latest version (v${running}) par hai.`,
    });
  };

  /** The answer comes as a status event as well. */
  const askDesktop = async () => {
    if (isDesktop) await updateBridge()?.checkForUpdates?.();
  };
  const lookAround = () => Promise.allSettled([loadReleases(), checkVersion(false), askDesktop()]);

  const begin = async (isOver: () => boolean) => {
    if (isDesktop) {
      await refreshDesktopFacts();
      const marker = isCompact
        ? await updateBridge()
            ?.getJustUpdatedInfo?.()
            .catch(() => null)
        : null;
      if (isOver()) return;
      if (marker?.version) {
        setJustUpdated(marker.version);
        void updateBridge()
          ?.clearJustUpdatedInfo?.()
          .catch(() => undefined);
      }
    }
    await lookAround();
  };

  const hear = (heard: UpdateStatusPayload) => {
    setStatus(heard);
    if (heard.status !== "available" && heard.status !== "downloaded") return;
    setUnseen(true);
    comeUp();
  };

  useEffect(() => {
    current.current = { begin, lookAround, hear, isAvailable };
  });
  useEffect(() => {
    let isOver = false;
    void current.current.begin(() => isOver);
    const timer = setInterval(() => void current.current.lookAround(), RELEASE_CHECK_INTERVAL_MS);
    const stop = isDesktop ? updateBridge()?.onUpdateStatus?.((heard) => current.current.hear(heard)) : undefined;
    return () => {
      isOver = true;
      clearInterval(timer);
      stop?.();
      latestRest.current?.();
    };
  }, [isDesktop]);

  const check = async () => {
    setNotice(undefined);
    await loadReleases();
    if (!isDesktop) return checkVersion(true);
    setStatus((now) => ({ ...now, status: "checking" }));
    try {
      const answer = await updateBridge()?.checkForUpdates?.();
      if (answer) setStatus(answer);
    } catch (error) {
      setStatus((now) => ({ ...now, status: "error", message: (error as Error).message || "Release check failed." }));
    }
  };
  const latestCheck = useRef(check);
  useEffect(() => {
    latestCheck.current = check;
  });
  useEffect(() => {
    if (autoCheckTrigger > 0) void latestCheck.current();
  }, [autoCheckTrigger]);

  const install = async () => {
    const bridge = updateBridge();
    try {
      await (bridge?.quitAndInstall ?? bridge?.installUpdate)?.();
    } catch (error) {
      setNotice((error as Error).message || "Backup could not complete.");
    }
  };

  const backUpBeforeUpdate = async () => {
    try {
      const answer = await updateBridge()?.triggerManualBackup?.(await exportBooks());
      if (!answer?.success) return;
      setNotice(`Zero-Data-Loss backup created (${answer.backupFile}) before installing update.`);
      await refreshDesktopFacts();
    } catch {
      // The program makes one of its own; the update goes on.
    }
  };

  const startUpdate = async () => {
    if (busy) return;
    setBusy("update");
    setNotice(undefined);
    try {
      if (isDesktop && status.status === "downloaded") return await install();
      const beginning = { currentVersion: installedVersion, version: targetVersion };
      setStatus({
        ...beginning,
        status: "checking",
        percent: 0,
        message: "Connecting to Quenvo Update Server...",
      });
      if (updatesInApp) {
        await backUpBeforeUpdate();
        const answer = await updateBridge()?.downloadUpdate?.();
        // The program has said so in words as well, which stay.
        if (answer?.upToDate) setStatus((now) => ({ ...now, status: "up-to-date", version: answer.version }));
        else if (!answer?.started) openDownload(downloadLink);
        return;
      }
      openDownload(downloadLink);
      setStatus({ ...beginning, status: "available", message: "Installer download started from Quenvo server." });
    } catch (error) {
      openDownload(downloadLink);
      const usual = "In-app update failed; opened direct installer download.";
      setStatus((now) => ({ ...now, status: "error", message: (error as Error).message || usual }));
    } finally {
      setBusy(undefined);
    }
  };

  const takeManualBackup = async () => {
    if (busy) return;
    setBusy("backup");
    setNotice(undefined);
    try {
      const books = await exportBooks();
      if (!isDesktop) {
        const name = `quenvo-backup-${new Date(nowMs()).toISOString().slice(0, 16).replace(/[T:]/g, "-")}.json`;
        downloadJson(name, books);
        setNotice(`Local JSON backup downloaded: ${name}`);
        return;
      }
      const answer = await updateBridge()?.triggerManualBackup?.(books);
      setNotice(
        answer?.success
          ? `Safe snapshot saved: ${answer.backupFile} (${answer.totalSnapshots ?? 1}/10 stored)`
          : answer?.error || "Backup could not complete.",
      );
      if (answer?.success) await refreshDesktopFacts();
    } catch (error) {
      setNotice((error as Error).message || "Backup could not complete.");
    } finally {
      setBusy(undefined);
    }
  };

  const openBackupFolder = async () => {
    const answer = await updateBridge()?.openBackupFolder?.();
    if (!answer?.opened) setNotice(answer?.error || "The backup folder could not be opened.");
  };

  const markSeen = () => {
    setUnseen(false);
    if (latest) writeKey(localStorage, SEEN_RELEASE_VERSION_KEY, latest.version);
  };

  const closeUpdate = () => {
    setOpen(undefined);
    if (latest && !latest.isMandatory) writeKey(sessionStorage, DISMISSED_UPDATE_POPUP_KEY, latest.version);
  };

  const openDetails = (shown: DetailsTab) => {
    markSeen();
    setTab(shown);
    setOpen("details");
  };

  /** The badge leads to what is next: the restart, the update, or the state of things. */
  const openBadge = () => {
    if (isDesktop && status.status === "downloaded") {
      markSeen();
      void install();
    } else if (isAvailable) {
      markSeen();
      setOpen("update");
    } else openDetails("STATUS");
  };

  return {
    isDesktop,
    isAndroid,
    updatesInApp,
    installedVersion,
    status,
    latest,
    history,
    isUnseen,
    isAvailable,
    targetVersion,
    downloadLink,
    backupDir,
    backups,
    notice,
    busy,
    open,
    tab,
    setTab,
    justUpdated,
    check,
    startUpdate,
    install,
    takeManualBackup,
    openBackupFolder,
    openBadge,
    openDetails,
    closeUpdate,
    close: () => setOpen(undefined),
    closeJustUpdated: () => setJustUpdated(undefined),
  };
}

function whereItRuns() {
  const platform = detectRuntimePlatform();
  const isDesktop = platform === "DESKTOP_SHELL";
  return {
    isDesktop,
    updatesInApp: isDesktop && !!updateBridge()?.downloadUpdate,
    isAndroid: platform === "ANDROID_SHELL",
  };
}

/** "/downloads/Quenvo-v1.0.2.apk" is 1.0.2. */
const androidVersion = (info?: AppVersionInfo): string | undefined =>
  /-v([\d.]+\d)\.apk/i.exec(info?.androidDownloadUrl ?? "")?.[1];

const exportBooks = async () => (await import("../../engines/backup/clientSnapshot.ts")).exportLocalStorageSnapshot();

function openDownload(address: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = "";
  link.target = "_blank";
  link.rel = "noopener noreferrer";
  link.click();
}

/** A store that refuses counts as empty. */
function readKey(store: Storage, key: string): string | null {
  try {
    return store.getItem(key);
  } catch {
    return null;
  }
}
function writeKey(store: Storage, key: string, value: string): void {
  try {
    store.setItem(key, value);
  } catch {
    // The release is then shown as new once more.
  }
}
