/** Receipt printers that Windows reaches over Bluetooth or a serial port. */
import { rmSync, writeFileSync } from "node:fs";
import { basename } from "node:path";
import { nowIso } from "../../src/shared/clock.ts";
import { PrintFailure, within } from "../../src/utils/printing/transports/failure.ts";
import { inTurn } from "../../src/utils/printing/transports/turns.ts";
import { listByPowerShell, runPowerShell } from "../commands.ts";
import { asJson, dataFile, temporaryFile } from "../files.ts";
import { desktop } from "../state.ts";
import { asQueuePrinter, type DetectedPrinter, pnpDevices, portInName, printFound } from "./detection.ts";
import { asPort, asText, isComPort, isPaperless, looksLikeReceiptQueue } from "./names.ts";
import { byFirst, labelOf, type PrintAnswer, printHtmlToQueue, systemQueues } from "./queues.ts";

/**
 * One shape for the rows of three sources. Every field may be missing, so readers must supply
 * their own fallback.
 */
interface BluetoothPortRecord {
  Source?: "W32" | "PNP" | "REG";
  Port?: string;
  FriendlyName?: string;
  Description?: string;
  InstanceId?: string;
  RegSource?: string;
  Status?: string;
  Class?: string;
  Present?: boolean;
}

/** The system's own list of serial ports: port to kernel device. */
const registryPorts = `$ports = @{}
(Get-ItemProperty 'HKLM:\\HARDWARE\\DEVICEMAP\\SERIALCOMM').PSObject.Properties |
  Where-Object { $_.Name -notlike 'PS*' -and $_.Value -match '^COM\\d+$' } |
  ForEach-Object { $ports[([string]$_.Value).ToUpper()] = $_.Name }`;

/**
 * Asks three sources, since a port may be missing from one of them. The scan keeps the first row
 * it meets for a port, so the order matters: the registry, which knows no friendly name, comes
 * last and fills in ports that the others left out.
 */
const scanScript = `${registryPorts}
$found = @()
Get-CimInstance Win32_SerialPort | Where-Object { $_.DeviceID } | ForEach-Object {
  $port = $_.DeviceID.ToUpper()
  $found += [pscustomobject]@{ Source = 'W32'; Port = $port; FriendlyName = $_.Name; Description = $_.Description
    InstanceId = $_.PNPDeviceID; RegSource = [string]$ports[$port]; Status = 'OK'; Class = 'Ports'; Present = $true }
}
${pnpDevices("'Bluetooth', 'Ports'")} | ForEach-Object {${portInName}
  $found += [pscustomobject]@{ Source = 'PNP'; Port = $port; FriendlyName = $_.FriendlyName
    Description = $_.FriendlyName; InstanceId = $_.InstanceId; RegSource = [string]$ports[$port]
    Status = [string]$_.Status; Class = $_.Class; Present = $_.Present }
}
foreach ($port in $ports.Keys) {
  $device = $ports[$port]
  $found += [pscustomobject]@{ Source = 'REG'; Port = $port; FriendlyName = 'Serial Port ' + $port + ' (' + $device + ')'
    Description = $device; InstanceId = $device; RegSource = $device; Status = 'OK'; Class = 'Ports'; Present = $true }
}${printFound}`;

/**
 * Names of radios and Bluetooth services that are no printers. They rule out a device without a
 * port; a row with a port stays in the list whatever its name.
 */
const noise =
  /avrcp|a2dp|hands-free|enumerator|microsoft bluetooth le|bluetooth radio|intel\(r\) wireless|realtek|qualcomm|mediatek|device identification|protocol/i;
/**
 * A match just marks a device as a likely printer; a device that fails it is still listed.
 */
const likelyNames =
  /rpp02|mtp-?2|mtp-?3|xp-?58|xp-?80|printer001|bluetooth printer|bt-?printer|thermal|pos-?58|pos-?80|epson|xprinter|bixolon|printer|serial over bluetooth|bthmodem/i;

/**
 * Joins the print queues with the devices and ports that Windows reports, both asked at the same
 * time. Away from Windows the queues alone are left. A printer may appear once as a queue and once
 * as a port, because the two are different ways to print.
 */
export async function scanBluetoothPrinters(): Promise<DetectedPrinter[]> {
  const isWindows = desktop().host.platform === "win32";
  const [queues, records] = await Promise.all([
    systemQueues(),
    isWindows ? listByPowerShell<BluetoothPortRecord>(scanScript, 9000) : [],
  ]);
  const seen = new Set<string>();
  // True at the first sight of a key, which it also records; false from then on. Ask it last in a
  // condition, or a rejected entry would block a later good one.
  const isNew = (key: string) => !seen.has(key) && !!seen.add(key);
  const found: DetectedPrinter[] = [];

  for (const queue of queues) {
    const label = labelOf(queue);
    if (!label || isPaperless(label) || !looksLikeReceiptQueue(label)) continue;
    if (isNew(`spooler:${label.toLowerCase()}`))
      found.push({ ...asQueuePrinter(queue.name, label), transport: "WIN_SPOOLER", isLikelyPrinter: true });
  }
  // Names of the Bluetooth devices themselves, without radios and services; asDetected borrows one
  // for a port that has no telling name.
  const labels = records
    .filter((record) => record.Class === "Bluetooth")
    .map((record) => asText(record.FriendlyName))
    .filter((name) => name && !noise.test(name));
  for (const record of records) {
    const printer = asDetected(record, labels);
    // COM5 reported by all three sources gives the one key "port:COM5" and so one entry. A device
    // without a port is known by its name in small letters.
    if (printer && isNew(printer.port ? `port:${printer.port}` : `bt:${printer.name.toLowerCase()}`))
      found.push(printer);
  }
  return found.sort(
    byFirst(
      (printer) => printer.isLikelyPrinter,
      (printer) => !!printer.port,
      (printer) => printer.connected,
      (printer) => printer.displayName,
    ),
  );
}

/** Every serial port counts, Bluetooth or not; of Bluetooth devices only what may be a printer. */
function asDetected(record: BluetoothPortRecord, bluetoothLabels: string[]): DetectedPrinter | undefined {
  const name = asText(record.FriendlyName);
  // Some rows carry the port just in their name: "Printer (COM7)" yields COM7.
  const port = asPort(record.Port) ?? asPort(/\((COM\d+)\)/i.exec(name)?.[1]);
  if ((!name && !port) || (!port && noise.test(name))) return undefined;
  const instance = record.InstanceId ?? "";
  const device = record.RegSource ?? "";
  // One sign is enough, as the sources fill different fields. It decides over rows without a port;
  // a port is kept either way.
  const isBluetooth =
    record.Class === "Bluetooth" ||
    /bluetooth|bthenum|bthmodem/i.test(instance) ||
    /bthmodem|bthserial/i.test(device) ||
    /bluetooth/i.test(name);
  if (!isBluetooth && !port) return undefined;

  // Windows gives every such port the same name; with one device paired, it must be that one.
  const isNameless = /^standard serial over bluetooth link/i.test(name);
  // With "MTP-3" as the single device, the link on COM5 is shown as "MTP-3 — Bluetooth SPP
  // (COM5)". With two devices nothing tells which one owns the port, so the name from Windows
  // stays.
  const displayName =
    isNameless && bluetoothLabels.length === 1 && port ? `${bluetoothLabels[0]} — Bluetooth SPP (${port})` : name;
  // A missing status counts as OK, and so as connected. Just a row with another status, no
  // presence and no port comes out as not connected.
  const status = record.Status || "OK";
  return {
    id: instance || port || name,
    name,
    displayName,
    port,
    deviceClass: record.Class || (port ? "Ports" : "Bluetooth"),
    status,
    paired: true,
    connected: status.toUpperCase() === "OK" || !!record.Present || !!port,
    transport: port ? "BT_COM_PORT" : "BT_CLASSIC",
    isLikelyPrinter: likelyNames.test(`${name} ${displayName} ${device} ${instance}`),
  };
}

/**
 * Looks in the registry and in .NET's own list, and is content with either. The port comes through
 * the environment, so no text from outside becomes part of the script.
 */
const probeScript = `${registryPorts}
$active = @($ports.Keys) + @([IO.Ports.SerialPort]::GetPortNames() | ForEach-Object { $_.ToUpper() })
if ($active -contains $env:QUENVO_PORT) { 'OK' } else { 'MISSING' }`;

interface PrinterChoice {
  id?: string;
  name?: string;
  displayName?: string;
  port?: string;
  transport?: string;
}

/**
 * Prints nothing and does not open the port: it checks that Windows lists the port, remembers the
 * name and leaves a record on the disk. A choice without a COM port, or a platform other than
 * Windows, skips the check.
 */
export async function connectBluetoothPrinter(choice: PrinterChoice = {}) {
  const id = asText(choice.id);
  const name = asText(choice.name) || asText(choice.displayName);
  const port = asPort(choice.port);
  const transport = choice.transport || (port ? "BT_COM_PORT" : "WIN_SPOOLER");
  if (!name && !port) return { success: false, error: "Select a Bluetooth printer device or COM port first." };

  const { host } = desktop();
  desktop().preferredBlePrinterName = name;
  if (host.platform === "win32" && isComPort(port)) {
    const probe = await runPowerShell(probeScript, { timeoutMs: 6000, values: { QUENVO_PORT: port } });
    // A finished script says OK or MISSING; one that failed gives its error instead, which ends up
    // in the message to the user.
    const result = probe.isDone ? probe.output.trim() : probe.error || probe.errorOutput.trim();
    if (result !== "OK")
      return {
        success: false,
        error: `Bluetooth port ${port} is not active (${result}). Power on the printer & ensure Outgoing COM port is paired in Windows Bluetooth settings.`,
      };
  }
  try {
    writeFileSync(dataFile("bluetooth-printer.json"), asJson({ id, name, port, transport, connectedAt: nowIso() }));
  } catch {
    // A record for people who look for a fault; printing does not need it.
  }
  return { success: true, device: { id, name, port, transport, connected: true } };
}

interface RawPrintJob {
  port?: string;
  deviceName?: string;
  rawBase64?: string;
  html?: string;
  paperWidth?: string;
}
interface RawPrintAnswer extends PrintAnswer {
  via?: string;
  /** A part of the slip may lie on the paper. */
  partlyPrinted?: boolean;
}

/**
 * Sends raw bytes to the COM port where there is one, and otherwise prints the HTML on a Windows
 * queue of the same name. The queue is also the second chance after the port, but just while the
 * paper is surely blank, since a repeat would give two slips.
 */
export async function bluetoothRawPrint(job: RawPrintJob = {}): Promise<RawPrintAnswer> {
  const port = asPort(job.port);
  const deviceName = asText(job.deviceName);
  const rawBase64 = asText(job.rawBase64);
  // Buffer.from skips foreign characters without an error, so damaged data would reach the printer
  // as other bytes. An empty text passes, for a job that has HTML alone.
  if (rawBase64 && !/^[A-Za-z0-9+/]+={0,2}$/.test(rawBase64))
    return { success: false, error: "The print data is damaged. Please print again." };

  if (isComPort(port) && rawBase64 && desktop().host.platform === "win32") {
    // A second slip waits: a port that is busy would refuse it, and a kitchen ticket would be lost.
    const written = await inTurn(port, () => writeToPort(port, Buffer.from(rawBase64, "base64"))).catch(tornOff);
    // With a part of the slip on the paper the cashier decides about another one.
    if (written.success || written.partlyPrinted || !deviceName || !job.html) return written;
  }
  // Reached when the port was not tried, or refused the whole slip and there is HTML and a name to
  // go on with.
  return (await printOnQueueNamed(deviceName, job)) ?? { success: false, error: notConnected };
}

const notConnected =
  "Bluetooth printer is not connected via COM port or Windows Printer Queue. Pair in Windows Settings or use Web Bluetooth.";

/**
 * Undefined means that no queue could be tried; a queue that was tried and failed answers with its
 * own error. Either name of the queue may match, in capitals or small letters.
 */
async function printOnQueueNamed(deviceName: string, job: RawPrintJob): Promise<RawPrintAnswer | undefined> {
  if (!deviceName || !job.html) return undefined;
  const isNamed = (name = "") => name.toLowerCase() === deviceName.toLowerCase();
  const queue = (await systemQueues()).find(({ name, displayName }) => isNamed(name) || isNamed(displayName));
  if (!queue) return undefined;
  // Whatever is not "58mm", a missing width included, gets the wider sheet.
  const width = job.paperWidth === "58mm" ? 240 : 340;
  const answer = await printHtmlToQueue(
    { queue: queue.name, html: job.html, width, height: 600 },
    "Bluetooth print failed.",
  );
  return answer.success ? { success: true, via: queue.name } : answer;
}

/**
 * The mark keeps bluetoothRawPrint from going on to the queue.
 */
const tornOff = (error: Error): RawPrintAnswer => ({ success: false, error: error.message, partlyPrinted: true });

/**
 * OPEN is written before the first byte and OK after the port is closed, so writeToPort can tell a
 * port that refused from a slip that broke off. The time allowed for writing grows with the slip:
 * 12000 bytes get 17 seconds.
 */
const serialScript = `$ErrorActionPreference = 'Stop'
$bytes = [IO.File]::ReadAllBytes($env:QUENVO_FILE)
$serial = New-Object IO.Ports.SerialPort $env:QUENVO_PORT, 9600, 'None', 8, 'One'
$serial.WriteTimeout = 5000 + $bytes.Length
$serial.Open()
'OPEN'
try { $serial.Write($bytes, 0, $bytes.Length); $serial.BaseStream.Flush() } finally { $serial.Close() }
'OK'`;

/**
 * Three ways, since drivers of Bluetooth links differ in which one they take. The next one is tried only while the
 * paper is blank: after a time-out, or a link that broke off, it would print a second slip below the first.
 */
async function writeToPort(port: string, bytes: Buffer): Promise<RawPrintAnswer> {
  const { host } = desktop();
  const device = `\\\\.\\${port}`;
  const timedOut = new PrintFailure(`${port} timed out.`, "part");
  // The slowest of these links takes a byte in a millisecond, and a slip drawn as a picture has many.
  const limitMs = 8000 + bytes.length;
  // The reason of the first way, kept for the case that the later ones fail without a word.
  let refusal: string;
  try {
    await within(limitMs, host.writeToDevice(device, bytes), timedOut);
    return { success: true, via: `${port} (Direct Raw ESC/POS)` };
  } catch (error) {
    // writeToDevice throws a PrintFailure once some bytes are gone, and the plain error while none
    // are. Just the plain one lets the next way try.
    if (error instanceof PrintFailure) return tornOff(error);
    refusal = (error as Error).message;
  }

  let file = "";
  try {
    // The next two ways read the slip from a file. The copy names it without its folder, which
    // works because the command runs in the temporary folder.
    file = temporaryFile("zr_escpos", ".bin", bytes);
    const copied = await host.run({
      program: "cmd.exe",
      args: ["/d", "/c", "copy", "/b", basename(file), device],
      folder: host.tempFolder,
      timeoutMs: limitMs,
    });
    if (copied.isDone) return { success: true, via: `${port} (copy /b Raw ESC/POS)` };
    // A copy that was stopped by the clock may have printed something; one that failed by itself
    // leads on to the serial port.
    if (copied.isTimedOut) return tornOff(timedOut);

    const values = { QUENVO_PORT: port, QUENVO_FILE: file };
    // The script may run 5 seconds longer than its own limit for writing, to start and open the
    // port: for 12000 bytes 22 seconds against 17.
    const serial = await runPowerShell(serialScript, { timeoutMs: limitMs + 2000, values });
    // A good run gives "OPEN" and then "OK". When the port did not open, the first part is
    // something else or empty.
    const [isOpen, ...output] = serial.output.trim().split(/\s*\n/);
    if (serial.isDone && output.at(-1) === "OK") return { success: true, via: `${port} (SerialPort)` };
    const error = serial.errorOutput.trim() || serial.error || output.join(" ") || refusal || "Serial write failed.";
    // Once the port was open, or the time ran out, a part may be on the paper. Otherwise the plain
    // failure leaves the queue as a way out.
    return isOpen === "OPEN" || serial.isTimedOut ? tornOff(new Error(error)) : { success: false, error };
  } catch (error) {
    return { success: false, error: (error as Error).message || refusal || `Failed raw write to ${port}` };
  } finally {
    // Still empty when the file could not be made; removed on the early returns too.
    if (file) rmSync(file, { force: true });
  }
}
