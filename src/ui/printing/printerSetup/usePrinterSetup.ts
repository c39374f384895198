/** What the printer panel knows and does. Every action tells in one sentence how it went. */
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import {
  autoReconnectBluetoothPrinter,
  buildSampleTestReceipt,
  connectWebBluetoothPrinter,
  connectWebSerialPrinter,
  type DetectedPrinter,
  detectAllPrinters,
  getConnectedPrinterLabel,
  getReceiptShopHeader,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  isLikely58mmPrinter,
  listDesktopPrinters,
  type PaperWidth,
  PRINTER_PREFS_UPDATED_EVENT,
  type PrintQueue,
  pairBluetoothPrinter,
  printReceiptViaPrinter,
  printViaNetwork,
  type ReceiptPayload,
  requestThermalDriverInstall,
  saveThermalPrinterPrefs,
  scanDesktopBluetoothPrinters,
  type ThermalPrinterPrefs,
} from "../../../engines/printing/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import { Refused } from "../../../shared/refused.ts";
import { detectRuntimePlatform } from "../../../utils/platform.ts";
import { defaultShopName } from "../../../utils/printing/receiptFacts.ts";
import { useIndustry } from "../../page/useIndustry.ts";

export type SetupTask = "BT_SCAN" | "SCAN" | "DRIVER_INSTALL" | "TEST_PRINT";
export type TestTicket = "BILL" | "KOT";

export interface SetupMessage {
  kind: "ok" | "error";
  text: string;
}

export type PrinterSetup = ReturnType<typeof usePrinterSetup>;

export const isDesktopShell = (): boolean => detectRuntimePlatform() === "DESKTOP_SHELL";

export const isBluetooth = (device: DetectedPrinter) =>
  device.transport === "BT_COM_PORT" || device.transport === "BT_CLASSIC";
export const labelOf = (device: DetectedPrinter): string => device.displayName || device.name;
export const widthOf = (device: DetectedPrinter): PaperWidth =>
  device.paperWidth ?? (isLikely58mmPrinter(device.name) || /58/.test(device.name) ? "58mm" : "80mm");

export function usePrinterSetup(businessId: string | undefined, shopName: string) {
  const isDesktop = isDesktopShell();
  const [prefs, setPrefs] = useState(() => getThermalPrinterPrefs(businessId));
  const [queues, setQueues] = useState<PrintQueue[]>([]);
  const [bluetoothDevices, setBluetoothDevices] = useState<DetectedPrinter[]>([]);
  const [detected, setDetected] = useState<DetectedPrinter[]>([]);
  const [connectedLabel, setConnectedLabel] = useState(getConnectedPrinterLabel);
  const [pairingId, setPairingId] = useState<string>();
  const { isRestaurant } = useIndustry();
  const [task, setTask] = useState<SetupTask>();
  const [message, setMessage] = useState<SetupMessage>();
  const [ticket, setTicket] = useState<TestTicket>("BILL");

  const refresh = useCallback(() => {
    setPrefs(getThermalPrinterPrefs(businessId));
    setConnectedLabel(getConnectedPrinterLabel());
  }, [businessId]);

  useEffect(() => {
    refresh();
    window.addEventListener(PRINTER_PREFS_UPDATED_EVENT, refresh);
    return () => window.removeEventListener(PRINTER_PREFS_UPDATED_EVENT, refresh);
  }, [refresh]);

  // What the counter already has shows without a click; whatever fails here is asked for again by a button.
  useEffect(() => {
    if (!isDesktop) return;
    listDesktopPrinters().then(setQueues, () => undefined);
    scanDesktopBluetoothPrinters().then(setBluetoothDevices, () => undefined);
    void autoReconnectBluetoothPrinter().then((isBack) => isBack && refresh());
  }, [isDesktop, refresh]);

  const change = useCallback(
    (changes: Partial<ThermalPrinterPrefs>) => setPrefs(saveThermalPrinterPrefs(changes, businessId)),
    [businessId],
  );

  /** A device is remembered for this counter; the shop's own record takes the choice over. */
  const keepChosenDevice = (paperWidth?: PaperWidth) => {
    const chosen = getThermalPrinterPrefs();
    const { mode, bluetoothDeviceName, bluetoothDeviceId, bluetoothPort, bluetoothTransport } = chosen;
    const { usbDeviceName, usbTransport } = chosen;
    const bluetooth = { bluetoothDeviceName, bluetoothDeviceId, bluetoothPort, bluetoothTransport };
    change({ mode, ...bluetooth, usbDeviceName, usbTransport, paperWidth: paperWidth ?? chosen.paperWidth });
  };

  /** Runs one task at a time; a thrown sentence becomes the message. */
  const isRunning = useRef(false);
  const run = async (name: SetupTask, failure: string, work: () => Promise<string | undefined>) => {
    if (isRunning.current) return;
    isRunning.current = true;
    setTask(name);
    setMessage(undefined);
    try {
      const text = await work();
      if (text) setMessage({ kind: "ok", text });
    } catch (error) {
      setMessage({ kind: "error", text: (error as Error)?.message || failure });
    } finally {
      isRunning.current = false;
      setTask(undefined);
      refresh();
    }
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

  const choose = async (device: DetectedPrinter, count?: number) => {
    const paperWidth = widthOf(device);
    if (isBluetooth(device)) return pair(device, paperWidth);
    change({ mode: "USB", usbTransport: "SYSTEM_DESKTOP", usbDeviceName: device.name, paperWidth });
    const details = count !== undefined && device.vendor ? `${paperWidth} · ${device.vendor}` : paperWidth;
    const found = count === undefined ? "" : `Detected ${count} device(s). `;
    setMessage({ kind: "ok", text: `${found}Selected ${labelOf(device)} (${details})` });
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
      if (isDesktop) {
        setDetected(devices);
        if (devices.some(isBluetooth)) setBluetoothDevices(devices.filter(isBluetooth));
        setQueues(await listDesktopPrinters().catch(() => []));
      }
      if (mode === "WIFI") return keepLanPrinter();

      const likely = devices.filter((device) => device.isLikelyPrinter);
      // With a printer of each kind on the counter, the one that the owner asked for.
      const wanted = likely.find((device) => device.transport.startsWith("BT_") === (mode === "BLUETOOTH"));
      const device = wanted ?? likely[0] ?? devices[0];
      if (device) {
        await choose(device, devices.length);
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
      const device = detected.find((candidate) => candidate.isLikelyPrinter) ?? detected[0];
      const result = await requestThermalDriverInstall({
        printerType: prefs.paperWidth === "58mm" ? "POS-58" : "POS-80",
        portName: prefs.bluetoothPort || device?.port,
        vendorHint: device?.vendor || device?.name || prefs.usbDeviceName || prefs.bluetoothDeviceName,
      });
      if (!result?.success) throw new Refused("INVALID", result?.error || "Driver installation could not complete.");

      const fresh = await listDesktopPrinters().catch(() => []);
      if (fresh.length > 0) setQueues(fresh);
      const queue = result.installedQueueName;
      if (queue) {
        const paperWidth = result.paperWidth ?? prefs.paperWidth;
        change({ mode: "USB", usbTransport: "SYSTEM_DESKTOP", usbDeviceName: queue, paperWidth });
      }
      try {
        const printed = await printReceiptViaPrinter(buildSampleTestReceipt(shopName, isRestaurant));
        return `${result.message || `Installed ${queue}`}. Test receipt sent: ${printed.message}`;
      } catch (error) {
        const reason = (error as Error)?.message || "Connect printer paper & tap Print Test Slip.";
        return `${result.message || "Driver installed cleanly."} (${reason})`;
      }
    });

  const testSlip = useMemo(
    () => testTicketOf(ticket, businessId, shopName, prefs.cleanKotMode, isRestaurant),
    [ticket, businessId, shopName, prefs.cleanKotMode, isRestaurant],
  );

  const printTest = () =>
    run("TEST_PRINT", "Test print failed. Verify printer power/pairing or switch mode.", async () => {
      const slip = { ...testSlip, framing: undefined };
      if (prefs.mode !== "WIFI") return (await printReceiptViaPrinter(slip)).message;
      const { message } = await printViaNetwork(slip, prefs);
      // There is a printer at this address, and from now on bills go to it.
      change({ wifiIp: prefs.wifiIp });
      return message;
    });

  return {
    isDesktop,
    /** Until a network printer has been tried or named, bills open the print dialog. */
    isLanPrinterChosen: isLanPrinterChosen(businessId),
    prefs,
    change,
    queues,
    bluetoothDevices,
    detected,
    connectedLabel,
    pairingId,
    task,
    message,
    clearMessage: () => setMessage(undefined),
    ticket,
    setTicket,
    testSlip,
    pair,
    choose,
    scanBluetooth,
    autoDetect,
    installDriver,
    printTest,
  };
}

function testTicketOf(
  ticket: TestTicket,
  businessId: string | undefined,
  shopName: string,
  cleanKotMode: boolean,
  isRestaurant: boolean,
): ReceiptPayload {
  const header = getReceiptShopHeader(businessId);
  const shop = { ...header, shopName: header.shopName === defaultShopName ? shopName : header.shopName };
  if (ticket === "BILL")
    return { ...buildSampleTestReceipt(shopName, isRestaurant), ...shop, phone: shop.phone || "90000 00000" };
  return {
    ...shop,
    billNumber: "KOT-14",
    tableLabel: "Table 3",
    orderType: "DINE_IN",
    createdAtIso: nowIso(),
    isKot: true,
    cleanKotMode,
    kitchenNote: "Less Spicy, Extra Onion",
    items: [
      { name: "Chicken Biryani (HALF)", quantity: 2, price: 0 },
      { name: "Butter Naan (FULL)", quantity: 4, price: 0 },
    ],
    grandTotal: 0,
  };
}
