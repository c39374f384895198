/** The desktop program's updater as the shell hears of it, and what the banner says. */

export interface UpdateStatusPayload {
  status: string;
  currentVersion?: string;
  version?: string;
  percent?: number;
  bytesPerSecond?: number;
  message?: string;
}

export interface UpdateBridge {
  onUpdateStatus?(listener: (status: UpdateStatusPayload) => void): (() => void) | undefined;
  triggerManualBackup?(snapshot: object): Promise<unknown>;
  downloadUpdate?(): Promise<{ started?: boolean; upToDate?: boolean } | undefined>;
  quitAndInstall?(): unknown;
  installUpdate?(): unknown;
}

export const updateBridge = (): UpdateBridge | undefined => (window as { quenvoDesktop?: UpdateBridge }).quenvoDesktop;

/** Nothing to say for "up-to-date" and whatever else the updater may report. */
export function updateText({ status, message, version, percent, bytesPerSecond }: UpdateStatusPayload): string | null {
  switch (status) {
    case "checking":
      return message || "Connecting to GitHub Release...";
    case "available":
      return `New Quenvo Rezu v${version} update is available! Your shop data & backups remain 100% preserved.`;
    case "downloading": {
      const speed = bytesPerSecond ? ` (${speedText(bytesPerSecond)})` : "";
      return `Downloading update inside app... ${percent ?? 0}%${speed}`;
    }
    case "downloaded":
      return `Update v${version} downloaded & verified! Restart to install it.`;
    case "error":
      return `Update Error: ${message || "Unable to download update inside app."}`;
    default:
      return null;
  }
}

const speedText = (bytesPerSecond: number): string =>
  bytesPerSecond >= 1_048_576
    ? `${(bytesPerSecond / 1_048_576).toFixed(2)} MB/s`
    : `${Math.round(bytesPerSecond / 1024)} KB/s`;

export const barPercent = (percent = 0): number => Math.min(100, Math.max(2, percent));
