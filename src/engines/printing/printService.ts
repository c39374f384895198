/**
 * The one way to print a slip. The shop's printer gets it first; whenever nothing comes out there, the print dialog
 * opens. No slip is sent a second time by itself once a printer may have it.
 */
import { bytesToBase64 } from "../../shared/base64.ts";
import { callServer } from "../../utils/callServer.ts";
import { isLikely58mmPrinter, likeliestQueue, listDesktopPrinters } from "../../utils/printing/detection.ts";
import { buildEscPosReceiptBytes } from "../../utils/printing/escPosBuilder.ts";
import { unprintableText } from "../../utils/printing/printable.ts";
import { type PrintingBridge, printingBridge } from "../../utils/printing/transports/desktopBridge.ts";
import { PrintFailure } from "../../utils/printing/transports/failure.ts";
import { inTurn } from "../../utils/printing/transports/turns.ts";
import type { ReceiptPayload, ThermalPrinterPrefs } from "../../utils/printing/types.ts";
import { buildReceiptHtml } from "./document/index.ts";
import { noteDesktopBluetoothPrinter } from "./pairing.ts";
import {
  getReceiptFraming,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  isPrinterChosen,
  saveThermalPrinterPrefs,
} from "./preferences.ts";
import { slipPictureBytes } from "./slipPicture.ts";
import { heldBluetoothPrinter, writeToBluetoothPrinter } from "./transports/bluetoothLowEnergy.ts";
import { asLongAsItsText, type PrintResult, printHtmlViaBrowser } from "./transports/printDialog.ts";
import { readySerialPort, writeToSerialPort } from "./transports/serialPort.ts";

/** Prints on the shop's printer, else opens the print dialog; never throws. */
export const printReceipt = (payload: ReceiptPayload): Promise<PrintResult> =>
  onceForOnePress(`any ${slipKey(payload)}`, async () => {
    try {
      return await printReceiptViaPrinter(payload);
    } catch (error) {
      if (error instanceof PrintFailure && error.onPaper === "maybe") return { ok: false, message: error.message };
      const opened = openPrintDialog(payload, getThermalPrinterPrefs());
      if (!opened.ok) return opened;
      if (error instanceof PrintFailure && error.onPaper === "part")
        return { ok: true, message: partlyPrinted, onPaper: "part" };
      return isPrinterChosen() ? { ok: true, message: notPrinted, onPaper: "none" } : opened;
    }
  });

const notPrinted = "The printer does not answer, nothing was printed. Print the slip in the window that has opened.";
const partlyPrinted =
  "The printer stopped answering, and a part of the slip may be on its paper. Print it whole in the window that has opened.";

/** Prints on the shop's printer only; throws with a sentence for the cashier when that fails. */
export const printReceiptViaPrinter = (payload: ReceiptPayload): Promise<PrintResult> =>
  onceForOnePress(`printer ${slipKey(payload)}`, async () => {
    const prefs = getThermalPrinterPrefs();
    if (prefs.mode === "BLUETOOTH") return printViaBluetooth(payload, prefs);
    if (prefs.mode === "USB") return printViaUsb(payload, prefs);
    if (!isLanPrinterChosen()) throw new PrintFailure(noLanPrinter);
    return printViaNetwork(payload, prefs);
  });

const noLanPrinter = "Please enter your Wi-Fi / LAN thermal printer IP address.";

/** Two devices may give two parcels of one dish the same ticket number; the time tells them apart. */
const slipKey = ({ isKot, createdAtIso, billNumber, tableLabel, grandTotal, kitchenNote, items }: ReceiptPayload) =>
  JSON.stringify([isKot && createdAtIso, billNumber, tableLabel, grandTotal, kitchenNote, items]);

const running = new Map<string, Promise<PrintResult>>();
const onePressMs = 1500;

/** A double tap, or a print by hand while the automatic one runs, is one slip; a press later is a wanted copy. */
function onceForOnePress(key: string, print: () => Promise<PrintResult>): Promise<PrintResult> {
  const same = running.get(key);
  if (same) return same;
  const mine = print();
  running.set(key, mine);
  mine.then(
    () => setTimeout(() => running.delete(key), onePressMs),
    () => running.delete(key),
  );
  return mine;
}

const framingOf = (payload: ReceiptPayload, prefs: ThermalPrinterPrefs) => payload.framing ?? getReceiptFraming(prefs);

function openPrintDialog(payload: ReceiptPayload, prefs: ThermalPrinterPrefs): PrintResult {
  return printHtmlViaBrowser(htmlOf(payload, prefs), prefs.paperWidth);
}

const htmlOf = (payload: ReceiptPayload, prefs: ThermalPrinterPrefs) =>
  buildReceiptHtml(payload, prefs.paperWidth, framingOf(payload, prefs));

/** The printer's own letters, which are quick and sharp; a slip that they can't spell goes as a picture. */
async function bytesOf(payload: ReceiptPayload, prefs: ThermalPrinterPrefs): Promise<Uint8Array> {
  const lost = unprintableText(payload);
  if (!lost) return buildEscPosReceiptBytes(payload, prefs.paperWidth, framingOf(payload, prefs));
  try {
    return await slipPictureBytes(payload, prefs.paperWidth, framingOf(payload, prefs));
  } catch {
    throw new PrintFailure(`This printer has no letters for "${lost}".`);
  }
}

export async function printViaNetwork(
  payload: ReceiptPayload,
  prefs: ThermalPrinterPrefs = getThermalPrinterPrefs(),
): Promise<PrintResult> {
  const host = prefs.wifiIp.trim();
  const port = prefs.wifiPort || 9100;
  const { paperWidth } = prefs;
  if (!host) throw new PrintFailure(noLanPrinter);
  const bytes = await bytesOf(payload, prefs);
  const job = { host, port, paperWidth, rawBase64: bytesToBase64(bytes) };

  return inTurn(`${host}:${port}`, async () => {
    const bridge = printingBridge();
    if (bridge?.networkPrint) {
      const outcome = await bridge.networkPrint(job);
      if (!outcome?.success) {
        const error = outcome?.error || `Unable to connect to printer at ${host}:${port}`;
        throw new PrintFailure(error, outcome?.partlyPrinted ? "part" : "none");
      }
      return { ok: true, message: `Printed ${paperWidth} ESC/POS receipt to ${host}:${port}` };
    }
    const signal = AbortSignal.timeout(networkLimitMs);
    const answer = await callServer<{ bytesSent?: number; partlyPrinted?: boolean }>("/api/printer/network-print", {
      body: { ...job, receipt: { ...payload, logoUrl: undefined, monoLogoUrl: undefined } },
      signal,
      refused: "Network print failed.",
    });
    // Of a call that got no answer nobody knows whether it reached the printer.
    if (!answer.success)
      throw new PrintFailure(answer.message, answer.partlyPrinted || signal.aborted ? "part" : "none");
    return { ok: true, message: `Sent ${answer.bytesSent ?? bytes.length} bytes to ${host}:${port}` };
  });
}

/** The server gives up on a printer after 4 seconds; silence for longer means that the network is gone. */
const networkLimitMs = 8000;

export async function printViaBluetooth(
  payload: ReceiptPayload,
  prefs: ThermalPrinterPrefs = getThermalPrinterPrefs(),
): Promise<PrintResult> {
  const { paperWidth, bluetoothTransport } = prefs;
  const bridge = printingBridge();
  const canPrintOnDesktop = !!(bridge?.bluetoothRawPrint || bridge?.systemSilentPrint);
  const usesWindows = bluetoothTransport === "SYSTEM_DESKTOP" || !heldBluetoothPrinter();
  if (bridge && canPrintOnDesktop && usesWindows) {
    const printed = await printOnPairedPrinter(payload, prefs, bridge);
    if (printed) return printed;
  }

  const bytes = await bytesOf(payload, prefs);
  if (bluetoothTransport === "SYSTEM_DESKTOP" && !heldBluetoothPrinter()) {
    const serialPort = await readySerialPort(prefs.usbDeviceName);
    if (serialPort) {
      await writeToSerialPort(bytes);
      return { ok: true, message: `Printed ${paperWidth} slip via Bluetooth Serial (${serialPort})` };
    }
  }
  const device = await writeToBluetoothPrinter(bytes);
  return { ok: true, message: `Printed ${paperWidth} slip via Bluetooth BLE 20-byte stream (${device})` };
}

/** Nothing when the desktop shell has no way left to try. */
async function printOnPairedPrinter(
  payload: ReceiptPayload,
  prefs: ThermalPrinterPrefs,
  bridge: PrintingBridge,
): Promise<PrintResult | undefined> {
  const { paperWidth, bluetoothDeviceName: deviceName } = prefs;
  const port = prefs.bluetoothPort || undefined;
  if (!deviceName && !port) throw new PrintFailure("Scan and connect a Bluetooth thermal printer first.");
  const html = await asLongAsItsText(htmlOf(payload, prefs), paperWidth);

  return inTurn(`paired ${port ?? deviceName}`, async () => {
    // Letters that the printer lacks are drawn by its Windows queue; a bare port gets a slip that the page has drawn.
    const isDrawnByQueue = !port && !!bridge.systemSilentPrint && !!unprintableText(payload);
    const bytes = isDrawnByQueue ? undefined : await bytesOf(payload, prefs).catch(() => undefined);
    if (bridge.bluetoothRawPrint && bytes) {
      const rawBase64 = bytesToBase64(bytes);
      const transport = port ? "BT_COM_PORT" : "WIN_SPOOLER";
      const outcome = await bridge.bluetoothRawPrint({ deviceName, port, transport, rawBase64, html, paperWidth });
      if (outcome?.success) {
        noteDesktopBluetoothPrinter({ deviceName, port });
        return { ok: true, message: `Printed ${paperWidth} slip via Bluetooth (${outcome.via || deviceName})` };
      }
      const error = outcome?.error || "Bluetooth thermal print failed.";
      // The port was out of reach, and the queue of the same name got the slip.
      if (/response timed out/i.test(error)) throw notConfirmed(deviceName);
      // Older shells only say that time ran out. Printing a torn slip again unasked would make two.
      if (outcome?.partlyPrinted || /timed?[- ]?out/i.test(error)) throw new PrintFailure(error, "part");
      if (!bridge.systemSilentPrint) throw new PrintFailure(error);
    }
    if (!bridge.systemSilentPrint || !deviceName) return undefined;
    await printSilently(bridge, { deviceName, html, paperWidth }, "Windows Bluetooth thermal print failed.");
    return { ok: true, message: `Printed ${paperWidth} slip to ${deviceName}` };
  });
}

async function printSilently(
  bridge: PrintingBridge,
  job: Parameters<NonNullable<PrintingBridge["systemSilentPrint"]>>[0],
  usualError: string,
): Promise<void> {
  const outcome = await bridge.systemSilentPrint?.(job);
  if (outcome?.success) return;
  const error = outcome?.error || usualError;
  throw /timed out/i.test(error) ? notConfirmed(job.deviceName) : new PrintFailure(error);
}

/** Windows keeps a slip that nobody confirmed, and prints it when the printer wakes up. */
const notConfirmed = (queue: string) =>
  new PrintFailure(
    `${queue} is not answering. Check the paper; if the slip does not come out, press Print again.`,
    "maybe",
  );

export async function printViaUsb(
  payload: ReceiptPayload,
  prefs: ThermalPrinterPrefs = getThermalPrinterPrefs(),
): Promise<PrintResult> {
  const { paperWidth, usbTransport } = prefs;
  const bridge = printingBridge();
  if (usbTransport === "WEB_SERIAL") {
    const serialPort = await readySerialPort(prefs.usbDeviceName);
    if (serialPort) {
      const bytes = await bytesOf(payload, prefs);
      await writeToSerialPort(bytes);
      return { ok: true, message: `Sent ${bytes.length} ESC/POS bytes to ${serialPort}` };
    }
  }
  if (usbTransport !== "SYSTEM_DESKTOP" || !bridge?.systemSilentPrint) return openPrintDialog(payload, prefs);

  const deviceName = prefs.usbDeviceName || (await chooseQueue());
  const html = await asLongAsItsText(htmlOf(payload, prefs), paperWidth);
  await inTurn(`queue ${deviceName}`, () =>
    printSilently(bridge, { deviceName, html, paperWidth }, `USB thermal print failed on ${deviceName}.`),
  );
  return { ok: true, message: `Printed ${paperWidth} slip to USB printer: ${deviceName}` };
}

/** A shop that never chose a printer gets the queue that looks most like one. */
async function chooseQueue(): Promise<string> {
  const queue = likeliestQueue(await listDesktopPrinters());
  if (!queue) throw new PrintFailure("No USB / Windows printer detected. Connect your USB thermal printer first.");
  saveThermalPrinterPrefs({
    mode: "USB",
    usbTransport: "SYSTEM_DESKTOP",
    usbDeviceName: queue.name,
    ...(isLikely58mmPrinter(queue.name) && { paperWidth: "58mm" as const }),
  });
  return queue.name;
}
