/**
 * What the program asks of the machine around it. Electron answers on the shop's Windows PC; on a machine without its
 * binary the installed Chromium does, so that everything in this folder runs and is tested anywhere.
 */
import type { BridgeEvent, BridgeRequest } from "./bridge.ts";

export interface Host {
  readonly platform: NodeJS.Platform;
  readonly version: string;
  /** Whether the program was put here by its installer. */
  readonly isInstalled: boolean;
  /** Holds `dist/`, `public/` and `desktop/drivers/`. */
  readonly applicationFolder: string;
  /** The signed-in user's folder for programs' data. */
  readonly appDataFolder: string;
  readonly tempFolder: string;
  readonly executable: string;

  /** Before anything else: where the page's stores and every other file of the program lie. */
  keepDataIn(folder: string): void;
  /** False when another copy runs; that one hears of it. */
  claimSingleInstance(onSecondStart: () => void): Promise<boolean>;
  whenReady(): Promise<void>;
  onActivate(listener: () => void): void;
  onAllWindowsClosed(listener: () => void): void;
  onQuitting(listener: () => void): void;
  quit(): void;

  openSplash(html: string, size: WindowSize, icon?: string): Promise<Splash>;
  openWindow(options: WindowOptions): HostWindow;
  openInBrowser(url: string): void;
  /** Answers the system's message when it could not. */
  openFolder(path: string): Promise<string>;

  printQueues(): Promise<PrintQueue[]>;
  /** Prints without a dialog and answers why it could not. Gives up its window when `signal` says so. */
  printHtml(job: HtmlPrintJob, signal: AbortSignal): Promise<string | undefined>;

  loadUpdater(): Promise<Updater>;
  /** Runs a program of the system to its end. Never fails: what went wrong stands in the result. */
  run(command: Command): Promise<CommandResult>;
  /** Starts a program that outlives this one. Fails when it could not be started. */
  startDetached(file: string, args: string[]): Promise<void>;
  /** Writes to a device such as a serial port. Fails with a `PrintFailure` once it has taken a part. */
  writeToDevice(path: string, bytes: Uint8Array): Promise<void>;
}

export interface WindowSize {
  width: number;
  height: number;
}

export interface Splash {
  close(): void;
}

export interface WindowOptions extends WindowSize {
  minWidth: number;
  minHeight: number;
  title: string;
  icon?: string;
  backgroundColor: string;
  /** The only origin that gets the bridge and whose requests are answered. */
  trustedOrigin: string;
  answer(request: BridgeRequest, argument: unknown): Promise<unknown>;
  /** Once, when the window has something to show. */
  onReadyToShow(): void;
  /** Whether the window may go to an address by itself. */
  mayOpen(url: string): boolean;
  onNewWindow(url: string): void;
  /** The id of the Bluetooth device to take, nothing while none fits. */
  chooseBluetoothDevice(devices: BluetoothDevice[]): string | undefined;
}

export interface BluetoothDevice {
  deviceId: string;
  deviceName: string;
}

export interface HostWindow {
  isOpen(): boolean;
  /** Fails when the page can't be opened. `port`: where its origin is really answered, when not at its own port. */
  load(url: string, port?: number): Promise<void>;
  /** A page of the program's own, without the bridge. */
  loadHtml(html: string): Promise<void>;
  show(): void;
  /** Also out of the taskbar. */
  focus(): void;
  setZoom(factor: number): void;
  tell(event: BridgeEvent, payload: unknown): void;
}

export interface PrintQueue {
  name: string;
  displayName?: string;
  isDefault?: boolean;
}

export interface HtmlPrintJob extends WindowSize {
  queue: string;
  html: string;
}

export interface Command {
  program: string;
  args: string[];
  timeoutMs: number;
  /** Values for the program, as environment variables: they can't be taken for a part of a command. */
  values?: Record<string, string>;
  folder?: string;
}

export interface CommandResult {
  /** Ended by itself and without an error. */
  isDone: boolean;
  isTimedOut?: boolean;
  output: string;
  errorOutput: string;
  /** The system's message when the program could not be run to its end. */
  error?: string;
}

export interface UpdateInfo {
  version?: string;
  releaseNotes?: unknown;
}

export interface DownloadProgress {
  percent?: number;
  bytesPerSecond?: number;
  transferred?: number;
  total?: number;
}

export interface UpdaterEvents {
  checking(): void;
  available(info: UpdateInfo): void;
  notAvailable(info: UpdateInfo): void;
  progress(progress: DownloadProgress): void;
  downloaded(info: UpdateInfo): void;
  error(error: Error): void;
}

/** The platform's own updater, which checks what it downloads. */
export interface Updater {
  begin(feedUrl: string, events: UpdaterEvents): void;
  check(): Promise<UpdateInfo | undefined>;
  download(): Promise<unknown>;
  quitAndInstall(): void;
}
