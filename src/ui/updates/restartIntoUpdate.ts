import { isPageOutdated, whenSaved } from "../../utils/documents/index.ts";
import { showToast } from "../kit/hooks/useToast.ts";
import { isAnythingUnfinished } from "../page/unfinished.ts";
import { updateBridge } from "./updateBridge.ts";

/** The program ends and comes back as the new version, unless that would cost the shop a bill; then it says why not. */
export const restartIntoUpdate = (): Promise<void> => unlessBillIsLost(installInProgram);

/** A browser has nothing to install: its new version is the newest page that the server has, or the one that is here already. */
export const reloadWithNewVersion = (): Promise<void> => unlessBillIsLost(loadNewPage);

async function unlessBillIsLost(leave: () => Promise<string | undefined>): Promise<void> {
  const reason = (await reasonToStay()) ?? (await leave());
  if (reason) showToast(reason, "warning", 10_000);
}

async function reasonToStay(): Promise<string | undefined> {
  if (isAnythingUnfinished()) return "A bill is begun. Save or clear it, then restart for the update.";
  const saving = await whenSaved();
  return saving.saved || isPageOutdated() ? undefined : saving.reason;
}

async function installInProgram(): Promise<string | undefined> {
  const bridge = updateBridge();
  try {
    const answer = await (bridge?.quitAndInstall ?? bridge?.installUpdate)?.();
    return answer?.installing === false ? "The downloaded update is gone. Please download it again." : undefined;
  } catch (error) {
    return `The update was not installed, since no backup could be made before it: ${(error as Error).message}`;
  }
}

async function loadNewPage(): Promise<undefined> {
  const registration = await navigator.serviceWorker?.getRegistration().catch(() => undefined);
  await registration?.update().catch(() => undefined);
  const coming = registration?.installing ?? registration?.waiting;
  if (coming && coming.state !== "activated") {
    await new Promise<void>((resolve) => {
      coming.addEventListener("statechange", () => {
        if (coming.state === "activated" || coming.state === "redundant") resolve();
      });
    });
  }
  location.reload();
}
