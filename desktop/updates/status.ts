/** What the page hears of an update, from the first check to the restart. */
import type { BridgeEvent } from "../bridge.ts";
import { desktop, openMainWindow } from "../state.ts";

export interface UpdateStatusPayload {
  status: "checking" | "available" | "up-to-date" | "downloading" | "downloaded" | "error";
  currentVersion: string;
  version?: string;
  message?: string;
  releaseNotes?: string;
  percent?: number;
  bytesPerSecond?: number;
  transferred?: number;
  total?: number;
}

const furtherEvents: Partial<Record<UpdateStatusPayload["status"], BridgeEvent>> = {
  downloading: "update-progress",
  downloaded: "update-downloaded",
  error: "update-error",
};

export function emitUpdateStatus(payload: UpdateStatusPayload): void {
  const window = openMainWindow();
  if (!window) return;
  window.tell("update-status", payload);
  const further = furtherEvents[payload.status];
  if (further) window.tell(further, payload);
}

type MoreOfStatus = Omit<Partial<UpdateStatusPayload>, "status">;

/** Tells the page and answers what it was told. */
export function tellStatus(status: UpdateStatusPayload["status"], more: MoreOfStatus = {}): UpdateStatusPayload {
  const payload = statusOf(status, more);
  emitUpdateStatus(payload);
  return payload;
}

/** A version that waits for its restart is not on offer once more: the page would download it again. */
export function statusOf(status: UpdateStatusPayload["status"], more: MoreOfStatus = {}): UpdateStatusPayload {
  const { host, lastDownloadedVersion } = desktop();
  const isWaiting = status === "available" && !!more.version && more.version === lastDownloadedVersion;
  return {
    status: isWaiting ? "downloaded" : status,
    currentVersion: host.version,
    ...more,
    ...(isWaiting && { percent: 100, message: downloadedText(more.version) }),
  };
}

export const downloadedText = (version?: string): string =>
  `v${version} downloaded & verified! Click "Restart & Install Update" to finish setup with zero data loss.`;

export const unreachable = "Update server unreachable.";
export const messageOf = (error: unknown, usual: string): string => (error as Error)?.message || usual;
