/** What the banner says of an update. */
import { speedText } from "../../../ui/updates/releases.ts";
import type { UpdateStatusPayload } from "../../../ui/updates/updateBridge.ts";

/** Nothing to say for "up-to-date" and whatever else the updater may report. */
export function updateText({ status, message, version, percent, bytesPerSecond }: UpdateStatusPayload): string | null {
  switch (status) {
    case "checking":
      return message || "Connecting to GitHub Release...";
    case "available":
      return `New Quenvo Rezu v${version} update is available! Your shop data & backups remain 100% preserved.`;
    case "downloading": {
      const speed = speedText(bytesPerSecond);
      return `Downloading update inside app... ${percent ?? 0}%${speed && ` (${speed})`}`;
    }
    case "downloaded":
      return `Update v${version} downloaded & verified! Restart to install it.`;
    case "error":
      return `Update Error: ${message || "Unable to download update inside app."}`;
    default:
      return null;
  }
}

/**
 * What stands in the banner once the program has spoken. It looks for updates by itself all day: that it does, or that it
 * found no internet, is no news, and would push the counter down under somebody's finger.
 */
export function afterHearing(
  shown: UpdateStatusPayload | undefined,
  heard: UpdateStatusPayload,
): UpdateStatusPayload | undefined {
  const isAwaited = shown?.status === "checking" || shown?.status === "downloading";
  return isAwaited || !["checking", "error"].includes(heard.status) ? heard : shown;
}

export const barPercent = (percent = 0): number => Math.min(100, Math.max(2, percent));
