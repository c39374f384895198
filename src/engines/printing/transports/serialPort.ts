/** A receipt printer on a serial port, by USB cable or a paired Bluetooth port, opened by the page itself. */
import { PrintFailure, within } from "../../../utils/printing/transports/failure.ts";
import { inTurn } from "../../../utils/printing/transports/turns.ts";
import { saveThermalPrinterPrefs } from "../preferences.ts";

interface SerialPortLike {
  readonly writable: WritableStream<Uint8Array> | null;
  open(options: { baudRate: number }): Promise<void>;
  close(): Promise<void>;
  getInfo(): { usbVendorId?: number; usbProductId?: number };
}
interface SerialAccess {
  requestPort(): Promise<SerialPortLike>;
  getPorts(): Promise<SerialPortLike[]>;
}

const serialAccess = (): SerialAccess | undefined =>
  typeof navigator === "undefined" ? undefined : (navigator as { serial?: SerialAccess }).serial;

let held: { port: SerialPortLike; label: string } | undefined;

/** Lets the person choose a port, and prints there from now on. */
export async function connectWebSerialPrinter(): Promise<{ deviceName: string }> {
  const access = serialAccess();
  if (!access)
    throw new PrintFailure(
      "Web Serial USB is not available in this browser. Use Windows Desktop App (.exe) or Browser Direct Print.",
    );
  const port = await access.requestPort();
  await open(port);
  const label = labelOf(port);
  held = { port, label };
  saveThermalPrinterPrefs({ mode: "USB", usbTransport: "WEB_SERIAL", usbDeviceName: label });
  return { deviceName: label };
}

const open = async (port: SerialPortLike) => {
  if (!port.writable) await port.open({ baudRate: 9600 });
};

function labelOf(port: SerialPortLike): string {
  const { usbVendorId, usbProductId = 0 } = port.getInfo();
  return usbVendorId ? `USB Serial (${usbVendorId.toString(16)}:${usbProductId.toString(16)})` : "USB ESC/POS Printer";
}

/**
 * The label of a port that can print now. A cable pulled out and put back, or a new day, needs no new choice:
 * the browser remembers which ports the shop has allowed.
 */
export async function readySerialPort(wantedLabel: string): Promise<string | undefined> {
  if (held?.port.writable) return held.label;
  held = undefined;
  try {
    const allowed = (await serialAccess()?.getPorts()) ?? [];
    const port = allowed.find((candidate) => labelOf(candidate) === wantedLabel);
    if (!port) return undefined;
    await open(port);
    held = { port, label: wantedLabel };
    return wantedLabel;
  } catch {
    return undefined;
  }
}

/** At 9600 baud a byte takes a millisecond, and a slip drawn as a picture has many. */
const writeLimitMs = (bytes: Uint8Array) => 10_000 + bytes.length;

export const writeToSerialPort = (bytes: Uint8Array): Promise<void> =>
  inTurn("serial", async () => {
    const writer = held?.port.writable?.getWriter();
    if (!writer) throw new PrintFailure("The USB printer is not connected.");
    try {
      const stopped = new PrintFailure("The USB printer stopped taking data.", "part");
      await within(writeLimitMs(bytes), writer.write(bytes), stopped);
      writer.releaseLock();
    } catch (error) {
      await dropPort(writer);
      throw error instanceof PrintFailure ? error : new PrintFailure("The USB printer was disconnected.", "part");
    }
  });

/** A port whose write failed stays broken; the next print opens it afresh. */
async function dropPort(writer: WritableStreamDefaultWriter<Uint8Array>): Promise<void> {
  const port = held?.port;
  held = undefined;
  const closing = async () => {
    await writer.abort().catch(() => undefined);
    writer.releaseLock();
    await port?.close();
  };
  // A dead device may never answer the closing either.
  await within(2000, closing(), new PrintFailure("")).catch(() => undefined);
}
