/** Which printers this counter could use. */
import {
  type DetectedPrinter,
  type DriverInstallRequest,
  type DriverInstallResult,
  type PrintQueue,
  printingBridge,
} from "./transports/desktopBridge.ts";

/** By the names under which small 58 mm printers are sold. */
export const isLikely58mmPrinter = (name: string): boolean =>
  /rpp02|mtp-?[23]|xp-?58|pos-?58|printer001|bluetooth printer|58mm/i.test(name);

const widthByName = (name: string) => (isLikely58mmPrinter(name) ? ("58mm" as const) : ("80mm" as const));

export const listDesktopPrinters = async (): Promise<PrintQueue[]> => (await printingBridge()?.listPrinters?.()) ?? [];

export const scanDesktopBluetoothPrinters = async (): Promise<DetectedPrinter[]> =>
  (await printingBridge()?.scanBluetoothPrinters?.()) ?? [];

export async function detectAllPrinters(): Promise<DetectedPrinter[]> {
  const bridge = printingBridge();
  if (bridge?.autoDetectAllPrinters) return bridge.autoDetectAllPrinters();

  const [devices, queues] = await Promise.all([
    scanDesktopBluetoothPrinters().catch(() => []),
    listDesktopPrinters().catch(() => []),
  ]);
  const found = [
    ...devices.map((device) => ({
      ...device,
      paperWidth: device.paperWidth ?? widthByName(`${device.displayName} ${device.name}`),
    })),
    ...queues.map(asDetected),
  ];
  const known = new Set<string>();
  return found.filter((printer) => {
    const key = `${printer.transport} ${(printer.displayName || printer.name).toLowerCase()}`;
    return !known.has(key) && known.add(key);
  });
}

function asDetected(queue: PrintQueue): DetectedPrinter {
  const label = queue.displayName || queue.name;
  return {
    id: `spool_${label}`,
    name: queue.name,
    displayName: label,
    deviceClass: "Printer",
    status: queue.status === 0 ? "Ready" : `Status ${queue.status}`,
    paired: true,
    connected: queue.status === 0,
    transport: "WIN_SPOOLER",
    isLikelyPrinter: true,
    paperWidth: widthByName(label),
  };
}

/** The maker's receipt printers are its TM models; its office printers would put a receipt on a whole sheet. */
export const receiptEpson = /\btm[- ]?[a-z]{0,2}\d/i;
const thermalNames =
  /pos-?58|pos-?80|generic\s*\/?\s*text|thermal|rpp02|mtp|xp-?58|printer001|usb|xprinter|tvs|bixolon/i;
const paperlessNames = /pdf|xps|onenote|fax/i;

/** The queue that most likely holds a roll of paper. */
export const likeliestQueue = (queues: readonly PrintQueue[]): PrintQueue | undefined =>
  queues.find(({ name }) => thermalNames.test(name) || receiptEpson.test(name)) ??
  queues.find((queue) => !paperlessNames.test(queue.name)) ??
  queues.find((queue) => queue.isDefault) ??
  queues[0];

export async function requestThermalDriverInstall(request: DriverInstallRequest): Promise<DriverInstallResult> {
  const install = printingBridge()?.installThermalDriver;
  if (install) return install(request);
  return {
    success: false,
    error:
      "One-click Windows ESC/POS driver installation is only available in the Quenvo Windows Desktop (.exe) app. In browser mode, pair your printer in Windows/Android Bluetooth settings and use Web Bluetooth or Web Serial below.",
  };
}
