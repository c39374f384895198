/** A receipt printer reached by the page's own Bluetooth access. */
import { isLikely58mmPrinter } from "../../../utils/printing/detection.ts";
import { PrintFailure, within } from "../../../utils/printing/transports/failure.ts";
import { inTurn } from "../../../utils/printing/transports/turns.ts";
import { saveThermalPrinterPrefs } from "../preferences.ts";

/**
 * The browser opens to the page just the services named when the device is requested. A printer
 * whose writable characteristic sits under a service missing here can still be chosen, but the
 * search then ends in the failure about no writable characteristic.
 */
export const BLE_PRINTER_SERVICE_UUIDS = [
  "000018f0-0000-1000-8000-00805f9b34fb",
  "49535343-fe7d-4ae5-8fa9-9fafd205e455",
  "e7810a71-73ae-499d-8c15-faa9aef0c3f2",
  "0000ffe0-0000-1000-8000-00805f9b34fb",
];

interface Characteristic {
  properties: { write: boolean; writeWithoutResponse: boolean };
  writeValue?(bytes: Uint8Array): Promise<void>;
  writeValueWithResponse?(bytes: Uint8Array): Promise<void>;
  writeValueWithoutResponse?(bytes: Uint8Array): Promise<void>;
}
interface BluetoothDeviceLike {
  name?: string;
  gatt?: {
    connected: boolean;
    connect(): Promise<{
      getPrimaryServices(): Promise<{ getCharacteristics(): Promise<Characteristic[]> }[]>;
    }>;
    disconnect(): void;
  };
}
interface BluetoothAccess {
  requestDevice(options: { acceptAllDevices: true; optionalServices: string[] }): Promise<BluetoothDeviceLike>;
}

const bluetoothAccess = (): BluetoothAccess | undefined =>
  typeof navigator === "undefined" ? undefined : (navigator as { bluetooth?: BluetoothAccess }).bluetooth;

/** The chosen printer; its characteristic is missing while the connection is down. */
let held: { device: BluetoothDeviceLike; name: string; characteristic?: Characteristic } | undefined;

/**
 * Answers the name even while the connection is down, because a failed write clears the
 * characteristic and keeps the rest.
 */
export const heldBluetoothPrinter = (): string | undefined => held?.name;

/** Lets the person choose a printer, and prints there from now on. */
export async function connectWebBluetoothPrinter(): Promise<{ deviceName: string }> {
  const access = bluetoothAccess();
  if (!access)
    throw new PrintFailure(
      "Web Bluetooth is not supported in this browser. Use Chrome/Edge or the Windows Desktop app.",
    );
  const device = await access.requestDevice({ acceptAllDevices: true, optionalServices: BLE_PRINTER_SERVICE_UUIDS });
  // The search comes before anything is stored: if it fails, the printer held so far and the saved
  // preferences stay as they were.
  const characteristic = await writableCharacteristic(device);
  const name = device.name || "Bluetooth Thermal Printer";
  held = { device, name, characteristic };
  // The paper width goes along only when the name points to a 58 mm printer; otherwise the key is
  // left out entirely, not passed as undefined.
  saveThermalPrinterPrefs({
    mode: "BLUETOOTH",
    bluetoothTransport: "WEB_BLUETOOTH",
    bluetoothDeviceName: name,
    ...(isLikely58mmPrinter(name) && { paperWidth: "58mm" as const }),
  });
  return { deviceName: name };
}

const connectLimitMs = 8000;

async function writableCharacteristic(device: BluetoothDeviceLike): Promise<Characteristic> {
  const find = async () => {
    // A device without `gatt` yields no server and so an empty list of services, which ends in the
    // same failure as a printer with nothing writable.
    const server = await device.gatt?.connect();
    for (const service of (await server?.getPrimaryServices()) ?? [])
      for (const characteristic of await service.getCharacteristics())
        if (characteristic.properties.write || characteristic.properties.writeWithoutResponse) return characteristic;
    throw new PrintFailure("Connected to Bluetooth device, but no writable ESC/POS GATT characteristic was found.");
  };
  const isOff = new PrintFailure("The Bluetooth printer does not answer. Is it switched on?");
  // One limit of 8 seconds covers connecting and looking through all the services together, since
  // `find()` is a single promise.
  return within(connectLimitMs, find(), isOff);
}

const piece = 20;
const pauseMs = 20;

/** Small printers lose what comes faster: 20 bytes at a time, with a breath between. */
export const writeToBluetoothPrinter = (bytes: Uint8Array): Promise<string> =>
  inTurn("bluetooth", async () => {
    // With no printer held, the first print opens the chooser itself. It either fills `held` or
    // throws, which is why the next line may rely on it.
    if (!held) await connectWebBluetoothPrinter();
    // The job keeps this object to its end. If another printer is chosen between two pieces, the
    // rest still goes to the one that has the beginning.
    const printer = held!;
    // A printer that was off overnight is still the same device; nobody has to choose it again.
    if (!printer.characteristic || printer.device.gatt?.connected === false)
      printer.characteristic = await writableCharacteristic(printer.device);

    // 50 bytes go out as 0–19, 20–39 and 40–49, with a pause before the second and the third.
    // Empty input writes nothing and just answers the name.
    for (let at = 0; at < bytes.length; at += piece) {
      if (at > 0) await new Promise((resume) => setTimeout(resume, pauseMs));
      try {
        const stopped = new PrintFailure("The Bluetooth printer stopped answering.", at > 0 ? "part" : "none");
        await within(connectLimitMs, write(printer.characteristic, bytes.slice(at, at + piece)), stopped);
      } catch (error) {
        // Forgetting the characteristic makes the next print connect and search again, while
        // `held` keeps the device so that no new choice is needed.
        printer.characteristic = undefined;
        printer.device.gatt?.disconnect();
        // A failure that already has its message passes unchanged. Errors of the browser are
        // wrapped, with "part" once an earlier piece has gone through.
        throw error instanceof PrintFailure
          ? error
          : new PrintFailure("The Bluetooth printer was disconnected.", at > 0 ? "part" : "none");
      }
    }
    return printer.name;
  });

async function write(characteristic: Characteristic, bytes: Uint8Array): Promise<void> {
  const { properties } = characteristic;
  // Both the property and the method are asked for: the printer must allow this kind of write and
  // the browser must offer it. Otherwise the write with a response is tried, then the older
  // `writeValue`.
  if (properties.writeWithoutResponse && characteristic.writeValueWithoutResponse)
    return characteristic.writeValueWithoutResponse(bytes);
  if (characteristic.writeValueWithResponse) return characteristic.writeValueWithResponse(bytes);
  return characteristic.writeValue?.(bytes);
}
