/** What the Windows program tells and does about its own version. Older ones lack some of it, so every use is guarded. */

export interface UpdateStatusPayload {
  /** "checking", "available", "up-to-date", "downloading", "downloaded" or "error"; "idle" before the first word. */
  status: string;
  currentVersion?: string;
  version?: string;
  message?: string;
  releaseNotes?: string;
  percent?: number;
  bytesPerSecond?: number;
  transferred?: number;
  total?: number;
}

export interface BackupFile {
  fileName: string;
  filePath: string;
  createdAt: string;
  sizeBytes: number;
  /** Missing in what older programs answer. */
  holdsBooks?: boolean;
}

export interface UpdateBridge {
  getAppVersion?(): Promise<string | undefined>;
  getBackupPath?(): Promise<{ userDataDir: string; backupDir: string; backups: BackupFile[] } | undefined>;
  openBackupFolder?(): Promise<{ opened: boolean; error?: string } | undefined>;
  triggerManualBackup?(
    snapshot: object,
  ): Promise<{ success: boolean; backupFile?: string; totalSnapshots?: number; error?: string } | undefined>;
  getJustUpdatedInfo?(): Promise<{ version: string } | null>;
  clearJustUpdatedInfo?(): Promise<unknown>;
  checkForUpdates?(): Promise<UpdateStatusPayload | undefined>;
  downloadUpdate?(): Promise<{ started?: boolean; upToDate?: boolean; version?: string } | undefined>;
  quitAndInstall?(): Promise<{ installing?: boolean } | undefined>;
  installUpdate?(): Promise<{ installing?: boolean } | undefined>;
  /** Answers the way to stop listening. */
  onUpdateStatus?(listener: (status: UpdateStatusPayload) => void): (() => void) | undefined;
}

export const updateBridge = (): UpdateBridge | undefined => (window as { quenvoDesktop?: UpdateBridge }).quenvoDesktop;

/** What a program that is older, or does not answer, leaves unknown. */
export async function askProgram<Answer>(
  ask: (bridge: UpdateBridge) => Promise<Answer> | undefined,
): Promise<Answer | undefined> {
  try {
    const bridge = updateBridge();
    return bridge && (await ask(bridge));
  } catch {
    return undefined;
  }
}
