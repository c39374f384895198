import { whenSaved } from "../../utils/documents/index.ts";
import { showToast } from "../kit/hooks/useToast.ts";
import { isAnythingUnfinished } from "../page/unfinished.ts";
import { updateBridge } from "./updateBridge.ts";

/** The program ends and comes back as the new version, unless that would cost the shop a bill; then it says why not. */
export async function restartIntoUpdate(): Promise<void> {
  const reason = await tryToRestart();
  if (reason) showToast(reason, "warning", 10_000);
}

async function tryToRestart(): Promise<string | undefined> {
  if (isAnythingUnfinished()) return "A bill is begun. Save or clear it, then restart for the update.";
  const saving = await whenSaved();
  if (!saving.saved) return saving.reason;
  const bridge = updateBridge();
  try {
    const answer = await (bridge?.quitAndInstall ?? bridge?.installUpdate)?.();
    return answer?.installing === false ? "The downloaded update is gone. Please download it again." : undefined;
  } catch (error) {
    return `The update was not installed, since no backup could be made before it: ${(error as Error).message}`;
  }
}
