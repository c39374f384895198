/** What the update centre knows: which version runs, what is newer, how an update goes on, and the PC's backups. */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { APP_VERSION } from "../../config/appVersion.ts";
import { detectRuntimePlatform } from "../../utils/platform.ts";
import { compareSemver } from "./releases.ts";
import { askProgram, type UpdateStatusPayload, updateBridge } from "./updateBridge.ts";
import { usePcBackups } from "./usePcBackups.ts";
import { useReleaseNews } from "./useReleaseNews.ts";
import { useUpdateSteps } from "./useUpdateSteps.ts";
import { useUpdateWindows } from "./useUpdateWindows.ts";

const RELEASE_CHECK_INTERVAL_MS = 30 * 60 * 1000;

export type UpdateCentre = ReturnType<typeof useUpdateCentre>;

interface CentreOptions {
  /** The shop's trade; "ALL" when it has none. */
  category: string;
  /** With its windows that open by themselves. */
  isCompact: boolean;
  autoCheckTrigger: number;
}

export function useUpdateCentre({ category, isCompact, autoCheckTrigger }: CentreOptions) {
  // Worked out at the first drawing only, so the platform stays the same for as long as the centre
  // is mounted.
  const [runtime] = useState(whereItRuns);
  const { isDesktop, updatesInApp, isAndroid } = runtime;
  const news = useReleaseNews(category, isAndroid);
  const backups = usePcBackups(isDesktop);
  const [installedVersion, setInstalledVersion] = useState(APP_VERSION);
  const [status, setStatus] = useState<UpdateStatusPayload>({ status: "idle", currentVersion: APP_VERSION });
  const [justUpdated, setJustUpdated] = useState<string>();

  // Known before the screen is drawn again: what is asked right after compares with it.
  const installed = useRef(installedVersion);
  // Strictly newer: with 1.0.6 installed, 1.0.6 gives false and 1.0.7 true. A missing version is
  // never newer.
  const isNewer = (version?: string) => !!version && compareSemver(version, installed.current) > 0;
  // The catalogue may name a version whose installer has not been uploaded; the program knows what it can get.
  const isRefuted = updatesInApp && status.status === "up-to-date";
  // With 1.0.6 running and 1.0.7 in the catalogue this is true, until a program that fetches its
  // own updates reports "up-to-date". Where the installer comes by link, that status does not
  // overrule the catalogue.
  const isAvailable = ["available", "downloaded"].includes(status.status) || (news.forShop.some(isNewer) && !isRefuted);
  const windows = useUpdateWindows({ opensAlone: isCompact, isAvailable, latest: news.latest });

  const loadReleases = async () => {
    const release = await news.loadReleases();
    if (!release) return;
    const isNewForShop = news.isForShop(release) && isNewer(release.version);
    // A release newer than the installed one is marked unseen again at each load, even if it was
    // looked at before; one that is not newer is marked only until somebody has looked.
    windows.setUnseen(isNewForShop || !windows.isSeen(release));
    // A mandatory release comes up even after its window was closed; another stays away once
    // dismissed in this session.
    if (isDesktop && isNewForShop && (release.isMandatory || !windows.isDismissed(release))) windows.comeUp();
  };

  const refreshDesktopFacts = async () => {
    const [running] = await Promise.all([askProgram((program) => program.getAppVersion?.()), backups.refresh()]);
    if (!running) return;
    installed.current = running;
    setInstalledVersion(running);
  };

  // The running version has to be known before the look around, or releases would be compared with
  // the version built into the page. `isOver` is a function because it must be read after the
  // waiting: a centre removed meanwhile leaves the marker uncleared, for a later one to announce.
  const begin = async (isOver: () => boolean) => {
    if (isDesktop) {
      await refreshDesktopFacts();
      const marker = isCompact ? await askProgram((program) => program.getJustUpdatedInfo?.()) : undefined;
      if (isOver()) return;
      if (marker?.version) {
        setJustUpdated(marker.version);
        void askProgram((program) => program.clearJustUpdatedInfo?.());
      }
    }
    await lookAround();
  };
  // Settled one by one, so a failing request neither stops the others nor rejects. Off the desktop
  // the third entry is just `false`.
  const lookAround = () =>
    // What the program answers comes as a status event as well.
    Promise.allSettled([loadReleases(), news.loadVersion(), isDesktop && updateBridge()?.checkForUpdates?.()]);

  // These three see the state of the latest drawing, while the effect below keeps one timer and
  // one subscription and need not start again.
  const onBegin = useEffectEvent(begin);
  const onInterval = useEffectEvent(lookAround);
  const onHeard = useEffectEvent((heard: UpdateStatusPayload) => {
    setStatus(heard);
    if (heard.status === "available" || heard.status === "downloaded") windows.announce();
  });
  useEffect(() => {
    let isOver = false;
    void onBegin(() => isOver);
    const timer = setInterval(() => void onInterval(), RELEASE_CHECK_INTERVAL_MS);
    const stop = isDesktop ? updateBridge()?.onUpdateStatus?.((heard) => onHeard(heard)) : undefined;
    return () => {
      isOver = true;
      clearInterval(timer);
      stop?.();
    };
  }, [isDesktop]);

  // The check where no program can be asked. It uses the answer in hand, since the state set by
  // `loadVersion` shows only at the next drawing. A version meant for another trade counts as up
  // to date, however new it is.
  const checkVersion = async () => {
    setStatus((now) => ({ ...now, status: "checking", message: "Checking for Quenvo updates..." }));
    const found = await news.loadVersion();
    if (!found.success) return setStatus((now) => ({ ...now, status: "error", message: found.message }));
    const version = news.versionIn(found);
    const isNew = news.isForShop(found) && isNewer(version);
    const running = installed.current;
    setStatus({
      status: isNew ? "available" : "up-to-date",
      currentVersion: running,
      version: version ?? running,
      releaseNotes: found.releaseNotes,
      message: isNew ? `Naya update v${version} uplabdh hai!` : `Aapka Quenvo latest version (v${running}) par hai.`,
    });
  };

  // What the status names goes first, then the news, then the installed version. With 1.0.5
  // installed, 1.0.6 in the news and no version in the status yet, this is 1.0.6.
  const targetVersion = status.version ?? news.newest ?? installedVersion;
  const { downloadLink } = news;
  const steps = useUpdateSteps({
    ...runtime,
    status,
    setStatus,
    installedVersion,
    targetVersion,
    downloadLink,
    backups,
  });

  const check = async () => {
    steps.clearNotice();
    await loadReleases();
    if (!isDesktop) return checkVersion();
    setStatus((now) => ({ ...now, status: "checking" }));
    try {
      // A program that answers nothing here leaves the status to its events.
      const answer = await updateBridge()?.checkForUpdates?.();
      if (answer) setStatus(answer);
    } catch (error) {
      setStatus((now) => ({ ...now, status: "error", message: (error as Error).message || "Release check failed." }));
    }
  };
  const onTrigger = useEffectEvent(check);
  useEffect(() => {
    // Zero means that nobody has asked yet; each change to another positive number checks again.
    if (autoCheckTrigger > 0) void onTrigger();
  }, [autoCheckTrigger]);

  /** The badge leads to what is next: the restart, the update, or the state of things. */
  const openBadge = () => {
    // Has to be tested first: "downloaded" also counts as available and would otherwise open the
    // update window instead of restarting.
    if (isDesktop && status.status === "downloaded") {
      windows.markSeen();
      void steps.install();
    } else if (isAvailable) windows.openUpdate();
    else windows.openDetails("STATUS");
  };

  return {
    ...runtime,
    ...steps,
    ...windows,
    installedVersion,
    status,
    latest: news.latest,
    history: news.history,
    isAvailable,
    targetVersion,
    downloadLink,
    backupDir: backups.backupDir,
    backups: backups.backups,
    justUpdated,
    check,
    openBadge,
    closeJustUpdated: () => setJustUpdated(undefined),
  };
}

/**
 * A desktop program whose bridge lacks `downloadUpdate` gets its installer by link, like the
 * platforms without a program.
 */
function whereItRuns() {
  const platform = detectRuntimePlatform();
  const isDesktop = platform === "DESKTOP_SHELL";
  return {
    isDesktop,
    updatesInApp: isDesktop && !!updateBridge()?.downloadUpdate,
    isAndroid: platform === "ANDROID_SHELL",
    isBrowser: platform === "WEB_BROWSER",
  };
}
