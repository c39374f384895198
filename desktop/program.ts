/** The program from its first moment to its last: one copy, one order of steps. */
import { createPreUpdateBackup } from "./backups.ts";
import { ensureStorageDirs } from "./files.ts";
import type { Host } from "./host.ts";
import { beginWith, desktop, openMainWindow } from "./state.ts";
import { initAutoUpdater, startBackgroundChecks } from "./updates/updater.ts";
import { closeStaticServerSafely, createMainWindow } from "./window.ts";

/** Completes when the page stands in the window, or at once in a second copy, which answers false. */
export async function startDesktop(host: Host): Promise<boolean> {
  beginWith(host);
  // Before the single-instance lock too, which lies in that folder.
  host.keepDataIn(ensureStorageDirs().userDataDir);
  const isOnlyCopy = await host.claimSingleInstance(() => openMainWindow()?.focus());
  if (!isOnlyCopy) {
    host.quit();
    return false;
  }
  host.onQuitting(() => {
    clearInterval(desktop().backgroundUpdateTimer);
    desktop().backgroundUpdateTimer = undefined;
    void closeStaticServerSafely();
  });
  host.onAllWindowsClosed(() => {
    void closeStaticServerSafely();
    // On macOS a program without windows goes on until it is told to quit.
    if (host.platform !== "darwin") host.quit();
  });

  await host.whenReady();
  try {
    createPreUpdateBackup("startup");
  } catch {
    // A full disk keeps nobody from billing; the page says itself when it can't store.
  }
  await initAutoUpdater();
  await createMainWindow();
  startBackgroundChecks();
  host.onActivate(() => {
    if (!openMainWindow()) void createMainWindow();
  });
  return true;
}
