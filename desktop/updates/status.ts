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

/** Tells the page and answers what it was told. */
export function tellStatus(
  status: UpdateStatusPayload["status"],
  more: Omit<Partial<UpdateStatusPayload>, "status"> = {},
): UpdateStatusPayload {
  const payload = { status, currentVersion: desktop().host.version, ...more };
  emitUpdateStatus(payload);
  return payload;
}

export const unreachable = "Update server unreachable.";
export const messageOf = (error: unknown, usual: string): string => (error as Error)?.message || usual;
