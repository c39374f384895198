/** Bluetooth printers that Windows has paired and the desktop shell prints on. */
import { raiseEvent } from "../../shared/events.ts";
import { isLikely58mmPrinter } from "../../utils/printing/detection.ts";
import { type DetectedPrinter, printingBridge } from "../../utils/printing/transports/desktopBridge.ts";
import { PrintFailure } from "../../utils/printing/transports/failure.ts";
import { getThermalPrinterPrefs, PRINTER_PREFS_UPDATED_EVENT, saveThermalPrinterPrefs } from "./preferences.ts";
import { heldBluetoothPrinter } from "./transports/bluetoothLowEnergy.ts";

interface PairedPrinter {
  deviceName: string;
  port?: string;
}

/**
 * Kept in memory only, so it is empty after a reload until a printer is paired or reconnected.
 */
let paired: PairedPrinter | undefined;

export const noteDesktopBluetoothPrinter = (printer: PairedPrinter): void => {
  paired = printer;
};

export async function pairBluetoothPrinter(device: DetectedPrinter): Promise<PairedPrinter> {
  const label = device.displayName || device.name;
  const { id, name, port, transport } = device;
  const outcome = await printingBridge()?.connectBluetoothPrinter?.({ id, name, port, transport });
  // Only an answer that reports failure stops here, before anything is noted or saved, so the
  // former printer stays in place.
  if (outcome && !outcome.success) throw new PrintFailure(outcome.error || `Failed to connect to ${label}`);
  noteDesktopBluetoothPrinter({ deviceName: name, port });
  // Saving raises the preferences event, so the printer is noted first and a listener asking for
  // the label finds the new one. The paper width changes only for a device recognised as 58mm.
  saveThermalPrinterPrefs({
    mode: "BLUETOOTH",
    bluetoothTransport: "SYSTEM_DESKTOP",
    bluetoothDeviceName: name,
    bluetoothDeviceId: id,
    bluetoothPort: port ?? "",
    ...(isLikely58mmPrinter(`${label} ${name}`) && { paperWidth: "58mm" as const }),
  });
  return { deviceName: label, port };
}

/** At the start of the day: takes up the printer of the day before, when it is in reach. */
export async function autoReconnectBluetoothPrinter(): Promise<boolean> {
  const connect = printingBridge()?.connectBluetoothPrinter;
  const prefs = getThermalPrinterPrefs();
  const { bluetoothDeviceName: name, bluetoothDeviceId: id, bluetoothPort } = prefs;
  if (!connect || !prefs.bluetoothAutoConnect || !name) return false;
  const port = bluetoothPort || undefined;
  try {
    // A stored port decides the route: with one it is BT_COM_PORT, with an empty one WIN_SPOOLER.
    const outcome = await connect({ id: id || name, name, port, transport: port ? "BT_COM_PORT" : "WIN_SPOOLER" });
    if (!outcome?.success) return false;
  } catch {
    return false;
  }
  noteDesktopBluetoothPrinter({ deviceName: name, port });
  // The preferences are unchanged; the event tells listeners that the connection is there.
  raiseEvent(PRINTER_PREFS_UPDATED_EVENT, prefs);
  return true;
}

export function getConnectedPrinterLabel(): string | undefined {
  // A printer held over Bluetooth Low Energy goes before the desktop one, whose label adds the
  // port in brackets when there is one.
  const held = heldBluetoothPrinter();
  if (held) return held;
  if (!paired?.deviceName) return undefined;
  return paired.port ? `${paired.deviceName} (${paired.port})` : paired.deviceName;
}

export const isPrinterConnected = (): boolean => getConnectedPrinterLabel() !== undefined;
