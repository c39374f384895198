/** What the Windows desktop shell does for printing. Older shells lack some of it, so every use is guarded. */
import type { PaperWidth } from "../types.ts";

export interface DetectedPrinter {
  id: string;
  name: string;
  displayName: string;
  deviceClass: string;
  status: string;
  paired: boolean;
  connected: boolean;
  transport: "WIN_SPOOLER" | "BT_COM_PORT" | "BT_CLASSIC" | "USB";
  /** A COM port such as "COM5". */
  port?: string;
  vendor?: string;
  isLikelyPrinter: boolean;
  paperWidth?: PaperWidth;
}

export interface PrintQueue {
  name: string;
  displayName?: string;
  isDefault?: boolean;
  status?: number;
  vendor?: string;
  paperWidth?: PaperWidth;
}

export interface DriverInstallRequest {
  printerType: string;
  portName?: string;
  vendorHint?: string;
}

export interface DriverInstallResult {
  success: boolean;
  message?: string;
  installedQueueName?: string;
  paperWidth?: PaperWidth;
  error?: string;
}

interface Outcome {
  success?: boolean;
  error?: string;
  /** A part of the slip may lie on the paper. */
  partlyPrinted?: boolean;
}

export interface PrintingBridge {
  isDesktop?: boolean;
  networkPrint?(job: {
    host: string;
    port: number;
    rawBase64: string;
    paperWidth: PaperWidth;
  }): Promise<Outcome & { bytesSent?: number }>;
  bluetoothRawPrint?(job: {
    deviceName: string;
    port?: string;
    transport: string;
    rawBase64: string;
    html: string;
    paperWidth: PaperWidth;
  }): Promise<Outcome & { via?: string }>;
  systemSilentPrint?(job: { deviceName: string; html: string; paperWidth: PaperWidth }): Promise<Outcome>;
  listPrinters?(): Promise<PrintQueue[]>;
  scanBluetoothPrinters?(): Promise<DetectedPrinter[]>;
  autoDetectAllPrinters?(): Promise<DetectedPrinter[]>;
  connectBluetoothPrinter?(device: { id: string; name: string; port?: string; transport: string }): Promise<Outcome>;
  installThermalDriver?(request: DriverInstallRequest): Promise<DriverInstallResult>;
}

export const printingBridge = (): PrintingBridge | undefined =>
  typeof window === "undefined" ? undefined : (window as { quenvoDesktop?: PrintingBridge }).quenvoDesktop;
