/** What the printer panel knows and does. Every action tells in one sentence how it went. */
import { useCallback, useEffect, useState } from "react";
import {
  buildSampleTestReceipt,
  connectWebBluetoothPrinter,
  connectWebSerialPrinter,
  type DetectedPrinter,
  type DriverInstallResult,
  detectAllPrinters,
  getConnectedPrinterLabel,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  isLikely58mmPrinter,
  listDesktopPrinters,
  type PaperWidth,
  PRINTER_PREFS_UPDATED_EVENT,
  type PrintQueue,
  pairBluetoothPrinter,
  printReceiptViaPrinter,
  type ReceiptPayload,
  requestThermalDriverInstall,
  saveThermalPrinterPrefs,
  scanDesktopBluetoothPrinters,
  type ThermalPrinterPrefs,
} from "../../../engines/printing/index.ts";
import { Refused } from "../../../shared/refused.ts";
import { detectRuntimePlatform } from "../../../utils/platform.ts";
import { useIndustry } from "../../page/useIndustry.ts";
import { useFoundPrinters } from "./useFoundPrinters.ts";
import { useSetupTask } from "./useSetupTask.ts";
import { useTestSlip } from "./useTestSlip.ts";

export type PrinterSetup = ReturnType<typeof usePrinterSetup>;

export const isDesktopShell = (): boolean => detectRuntimePlatform() === "DESKTOP_SHELL";

export const isBluetooth = (device: DetectedPrinter) =>
  device.transport === "BT_COM_PORT" || device.transport === "BT_CLASSIC";
export const labelOf = (device: DetectedPrinter): string => device.displayName || device.name;
export const widthOf = (device: DetectedPrinter): PaperWidth =>
  device.paperWidth ?? (isLikely58mmPrinter(device.name) || /58/.test(device.name) ? "58mm" : "80mm");

/** A plugged-in device that Windows has no queue for can't print yet, whatever its name promises. */
const hasQueue = (device: DetectedPrinter, queues: readonly PrintQueue[]): boolean =>
  isBluetooth(device) || queues.length === 0 || queues.some(({ name }) => name === device.name);

export function usePrinterSetup(businessId: string | undefined, shopName: string) {
  const isDesktop = isDesktopShell();
  const [prefs, setPrefs] = useState(() => getThermalPrinterPrefs(businessId));
  const [connectedLabel, setConnectedLabel] = useState(getConnectedPrinterLabel);
  const [pairingId, setPairingId] = useState<string>();
  const { isRestaurant } = useIndustry();

  const refresh = useCallback(() => {
    setPrefs(getThermalPrinterPrefs(businessId));
    setConnectedLabel(getConnectedPrinterLabel());
  }, [businessId]);

  useEffect(() => {
    refresh();
    window.addEventListener(PRINTER_PREFS_UPDATED_EVENT, refresh);
    return () => window.removeEventListener(PRINTER_PREFS_UPDATED_EVENT, refresh);
  }, [refresh]);

  const found = useFoundPrinters(isDesktop, refresh);
  const { setQueues, setBluetoothDevices, detected } = found;
  const { task, message, setMessage, run } = useSetupTask(refresh);

  const change = useCallback(
    (changes: Partial<ThermalPrinterPrefs>) => setPrefs(saveThermalPrinterPrefs(changes, businessId)),
    [businessId],
  );

  /** A device is remembered for this counter; the shop's own record takes the choice over. */
  const keepChosenDevice = (paperWidth?: PaperWidth) => {
    const chosen = getThermalPrinterPrefs();
    change({ ...deviceIn(chosen), paperWidth: paperWidth ?? chosen.paperWidth });
  };

  const pair = async (device: DetectedPrinter, paperWidth?: PaperWidth) => {
    setPairingId(device.id);
    setMessage(undefined);
    try {
      const { deviceName, port } = await pairBluetoothPrinter(device);
      keepChosenDevice(paperWidth);
      setMessage({ kind: "ok", text: `Connected & Paired: ${deviceName}${port ? ` (${port})` : ""}` });
    } catch (error) {
      setMessage({ kind: "error", text: (error as Error)?.message || "Could not connect to Bluetooth printer." });
    }
    setPairingId(undefined);
    refresh();
  };

  const choose = async (device: DetectedPrinter, count?: number, queues = found.queues) => {
    const paperWidth = widthOf(device);
    if (isBluetooth(device)) return pair(device, paperWidth);
    if (!hasQueue(device, queues)) {
      const text = `Windows has no driver for ${labelOf(device)} yet. Tap "Install Printer Driver".`;
      return setMessage({ kind: "error", text });
    }
    change({ mode: "USB", usbTransport: "SYSTEM_DESKTOP", usbDeviceName: device.name, paperWidth });
    const details = count !== undefined && device.vendor ? `${paperWidth} · ${device.vendor}` : paperWidth;
    const counted = count === undefined ? "" : `Detected ${count} device(s). `;
    setMessage({ kind: "ok", text: `${counted}Selected ${labelOf(device)} (${details})` });
  };

  const scanBluetooth = () =>
    run("BT_SCAN", "Bluetooth scan failed.", async () => {
      if (!isDesktop) return `Bluetooth printer connected: ${await connectBluetoothInPage()}`;
      const found = await scanDesktopBluetoothPrinters();
      setBluetoothDevices(found);
      if (found.length > 0)
        return `Found ${found.length} paired/available Bluetooth printer or COM port device(s). Tap "Connect & Pair" on your thermal printer.`;
      throw new Refused(
        "INVALID",
        "No paired Windows Bluetooth printers found. Turn on your RPP02N / MTP-2 / XP-58 printer, pair it in Windows Bluetooth settings, and click Scan again (or use Web Bluetooth below).",
      );
    });

  const keepLanPrinter = () => {
    change({ mode: "WIFI" });
    return `Network LAN Printer configured for ${prefs.wifiIp}:${prefs.wifiPort}. Tap "Print Test Slip" below to test.`;
  };

  const autoDetect = () =>
    run("SCAN", "Printer auto-detect failed.", async () => {
      const { mode } = prefs;
      const devices = isDesktop ? await detectAllPrinters() : [];
      const queues = isDesktop ? await listDesktopPrinters().catch(() => []) : [];
      if (isDesktop) {
        found.setDetected(devices);
        if (devices.some(isBluetooth)) setBluetoothDevices(devices.filter(isBluetooth));
        setQueues(queues);
      }
      if (mode === "WIFI") return keepLanPrinter();

      const ready = devices.filter((device) => hasQueue(device, queues));
      const likely = ready.filter((device) => device.isLikelyPrinter);
      // With a printer of each kind on the counter, the one that the owner asked for.
      const wanted = likely.find((device) => device.transport.startsWith("BT_") === (mode === "BLUETOOTH"));
      const device = wanted ?? likely[0] ?? ready[0] ?? devices[0];
      if (device) {
        await choose(device, devices.length, queues);
        return undefined;
      }
      if (mode === "BLUETOOTH") return `Bluetooth printer paired: ${await connectBluetoothInPage()}`;
      return connectUsbInPage();
    });

  const connectBluetoothInPage = async () => {
    const { deviceName } = await connectWebBluetoothPrinter();
    keepChosenDevice();
    return deviceName;
  };

  const connectUsbInPage = async () => {
    try {
      const { deviceName } = await connectWebSerialPrinter();
      keepChosenDevice();
      return `USB Thermal Printer connected: ${deviceName}`;
    } catch {
      change({ mode: "USB", usbTransport: "BROWSER_PRINT", usbDeviceName: "System Print Dialog" });
      return "Browser System Print ready (auto-formats 58mm/80mm thermal roll on Print).";
    }
  };

  const installDriver = () =>
    run("DRIVER_INSTALL", "One-click driver install failed.", async () => {
      const result = await installDriverFor(prefs, detected);
      const fresh = await listDesktopPrinters().catch(() => []);
      if (fresh.length > 0) setQueues(fresh);
      const queue = result.installedQueueName;
      if (queue) {
        const paperWidth = result.paperWidth ?? prefs.paperWidth;
        change({ mode: "USB", usbTransport: "SYSTEM_DESKTOP", usbDeviceName: queue, paperWidth });
      }
      return tryDriver(result, buildSampleTestReceipt(shopName, isRestaurant));
    });

  const test = useTestSlip({ businessId, shopName, prefs, change, run });
  return {
    isDesktop,
    /** Until a network printer has been tried or named, bills open the print dialog. */
    isLanPrinterChosen: isLanPrinterChosen(businessId),
    prefs,
    change,
    queues: found.queues,
    bluetoothDevices: found.bluetoothDevices,
    detected,
    connectedLabel,
    pairingId,
    task,
    message,
    clearMessage: () => setMessage(undefined),
    ...test,
    pair,
    choose,
    scanBluetooth,
    autoDetect,
    installDriver,
  };
}

const deviceIn = (prefs: ThermalPrinterPrefs) => ({
  mode: prefs.mode,
  bluetoothDeviceName: prefs.bluetoothDeviceName,
  bluetoothDeviceId: prefs.bluetoothDeviceId,
  bluetoothPort: prefs.bluetoothPort,
  bluetoothTransport: prefs.bluetoothTransport,
  usbDeviceName: prefs.usbDeviceName,
  usbTransport: prefs.usbTransport,
});

async function installDriverFor(prefs: ThermalPrinterPrefs, detected: DetectedPrinter[]): Promise<DriverInstallResult> {
  const device = detected.find((candidate) => candidate.isLikelyPrinter) ?? detected[0];
  const result = await requestThermalDriverInstall({
    printerType: prefs.paperWidth === "58mm" ? "POS-58" : "POS-80",
    portName: prefs.bluetoothPort || device?.port,
    vendorHint: device?.vendor || device?.name || prefs.usbDeviceName || prefs.bluetoothDeviceName,
  });
  if (!result?.success) throw new Refused("INVALID", result?.error || "Driver installation could not complete.");
  return result;
}

/** The driver stands, whether or not there is paper yet. */
async function tryDriver({ message, installedQueueName }: DriverInstallResult, slip: ReceiptPayload): Promise<string> {
  try {
    const printed = await printReceiptViaPrinter(slip);
    return `${message || `Installed ${installedQueueName}`}. Test receipt sent: ${printed.message}`;
  } catch (error) {
    const reason = (error as Error)?.message || "Connect printer paper & tap Print Test Slip.";
    return `${message || "Driver installed cleanly."} (${reason})`;
  }
}
