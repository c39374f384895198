/*
 * Carries out what a person presses in the update centre and keeps the notice and busy mark that
 * the screen shows. An update takes one of four ways: a browser reloads, a downloaded package is
 * installed by a restart, a program that can fetch its own update backs up and downloads, and
 * otherwise the installer's link is opened. Progress goes into the status that the caller owns;
 * the download itself reports through that caller's subscription.
 */
import { type Dispatch, type SetStateAction, useState } from "react";
import { reloadWithNewVersion, restartIntoUpdate } from "./restartIntoUpdate.ts";
import { type UpdateStatusPayload, updateBridge } from "./updateBridge.ts";
import type { usePcBackups } from "./usePcBackups.ts";

interface StepsOptions {
  isDesktop: boolean;
  isBrowser: boolean;
  /** Whether the program fetches its updates by itself; else the installer is downloaded. */
  updatesInApp: boolean;
  status: UpdateStatusPayload;
  setStatus: Dispatch<SetStateAction<UpdateStatusPayload>>;
  installedVersion: string;
  targetVersion: string;
  downloadLink: string;
  backups: ReturnType<typeof usePcBackups>;
}

/** What a person starts here: the update, the restart that installs it, a backup. One at a time; each says how it went. */
export function useUpdateSteps(options: StepsOptions) {
  const { isDesktop, isBrowser, updatesInApp, status, setStatus, backups } = options;
  const { installedVersion, targetVersion, downloadLink } = options;
  const [notice, setNotice] = useState<string>();
  const [busy, setBusy] = useState<"update" | "backup">();

  // One mark serves both names, so a backup cannot start during an update either; the second press
  // is dropped without a word. The mark is cleared even when the action throws, or the buttons
  // would stay blocked.
  const during = async (name: "update" | "backup", act: () => Promise<void>) => {
    if (busy) return;
    setBusy(name);
    setNotice(undefined);
    try {
      await act();
    } finally {
      setBusy(undefined);
    }
  };

  // The copy is finished before the download is asked for, but a failed copy does not hold the
  // update up. `upToDate` is looked at before `started`, because a program with nothing to fetch
  // has not started either and must not lead to the link.
  const downloadInProgram = async () => {
    const copied = await backups.takeBeforeUpdate();
    if (copied) setNotice(copied);
    const answer = await updateBridge()?.downloadUpdate?.();
    // The program has said so in words as well, which stay.
    if (answer?.upToDate) setStatus((now) => ({ ...now, status: "up-to-date", version: answer.version }));
    else if (!answer?.started) openDownload(downloadLink);
  };

  const startUpdate = () =>
    during("update", async () => {
      if (isBrowser) return reloadWithNewVersion();
      if (isDesktop && status.status === "downloaded") return restartIntoUpdate();
      const beginning = { currentVersion: installedVersion, version: targetVersion };
      setStatus({ ...beginning, status: "checking", percent: 0, message: "Connecting to Quenvo Update Server..." });
      try {
        // The `await` matters: a bare `return` would let a rejected download slip past the
        // `catch`, and the link would not be opened.
        if (updatesInApp) return await downloadInProgram();
        openDownload(downloadLink);
        setStatus({ ...beginning, status: "available", message: "Installer download started from Quenvo server." });
      } catch (error) {
        openDownload(downloadLink);
        const usual = "In-app update failed; opened direct installer download.";
        setStatus((now) => ({ ...now, status: "error", message: (error as Error).message || usual }));
      }
    });

  const takeManualBackup = () =>
    during("backup", async () => {
      try {
        setNotice(await backups.take());
      } catch (error) {
        setNotice((error as Error).message || "Backup could not complete.");
      }
    });

  const openBackupFolder = async () => {
    const answer = await updateBridge()?.openBackupFolder?.();
    if (!answer?.opened) setNotice(answer?.error || "The backup folder could not be opened.");
  };

  return {
    notice,
    busy,
    install: restartIntoUpdate,
    startUpdate,
    takeManualBackup,
    openBackupFolder,
    clearNotice: () => setNotice(undefined),
  };
}

/**
 * The link is never put into the page. The empty `download` asks for saving without choosing a
 * file name, and the new tab keeps the centre from being navigated away.
 */
function openDownload(address: string): void {
  const link = document.createElement("a");
  link.href = address;
  link.download = "";
  link.target = "_blank";
  link.rel = "noopener noreferrer";
  link.click();
}
