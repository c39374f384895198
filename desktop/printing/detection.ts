/** Every printer that Windows knows: print queues, USB printers and those behind a Bluetooth port. */
import { listByPowerShell } from "../commands.ts";
import { desktop } from "../state.ts";
import { asPort, classifyThermalMeta, isComPort, isPaperless } from "./names.ts";
import { byFirst, labelOf, systemQueues } from "./queues.ts";

/**
 * Rows come from two sources: the platform's own queue list and, on Windows, the records of the
 * detection script. The same printer may appear once from each.
 */
export interface DetectedPrinter {
  id: string;
  name: string;
  displayName: string;
  port?: string;
  deviceClass: string;
  status: string;
  paired: boolean;
  connected: boolean;
  transport: "WIN_SPOOLER" | "USB" | "BT_CLASSIC" | "BT_COM_PORT";
  vendor?: string;
  paperWidth?: "58mm" | "80mm";
  isLikelyPrinter: boolean;
}

/**
 * One row of the script's JSON. GETPRINTER rows carry no InstanceId and PNP rows no Driver, and
 * Port is an empty string when a device's name holds no COM number.
 */
interface PrinterDeviceRecord {
  Source?: "GETPRINTER" | "PNP";
  FriendlyName?: string;
  Port?: string;
  Driver?: string;
  InstanceId?: string;
  Status?: string;
  Class?: string;
  Present?: boolean;
}

/** Plug and Play devices of the classes in which printers turn up; also what the Bluetooth scan looks through. */
export const pnpDevices = (classes: string): string => `
Get-PnpDevice | Where-Object { (${classes}) -contains $_.Class -and $_.FriendlyName -and $_.Status -ne 'Unknown' }`;

/**
 * Goes inside a ForEach-Object block, where $_ is the device. Emptying $port first keeps the
 * previous device's port from sticking to the next: "USB-SERIAL CH340 (COM3)" gives COM3, a
 * nameless hub gives ''.
 */
export const portInName = `
  $port = ''
  if ($_.FriendlyName -match '\\((COM\\d+)\\)') { $port = $Matches[1].ToUpper() }`;

/**
 * Expects $found to be an array. -InputObject hands it over whole, so a single record is still
 * written as a list; piping would unroll it.
 */
export const printFound = `
if ($found.Count) { ConvertTo-Json -Compress -InputObject $found } else { '[]' }`;

const detectionScript = `$found = @()
Get-Printer | Where-Object { $_.Name -notmatch 'PDF|OneNote|XPS|Fax' } | ForEach-Object {
  $found += [pscustomobject]@{ Source = 'GETPRINTER'; FriendlyName = $_.Name; Port = $_.PortName
    Driver = $_.DriverName; Status = [string]$_.PrinterStatus; Class = 'Printer'; Present = $true }
}
${pnpDevices("'Printer', 'USB', 'Bluetooth', 'Ports'")} | ForEach-Object {${portInName}
  $found += [pscustomobject]@{ Source = 'PNP'; FriendlyName = $_.FriendlyName; Port = $port
    InstanceId = $_.InstanceId; Status = [string]$_.Status; Class = $_.Class; Present = $_.Present }
}${printFound}`;

const noDevices =
  /avrcp|a2dp|hands-free|enumerator|bluetooth le|bluetooth radio|intel\(r\)|realtek|qualcomm|mediatek|root hub|host controller|composite/i;

/**
 * Lists the queues first, then adds the script's records, and sorts likely printers before the
 * rest, connected ones next, then by name.
 */
export async function autoDetectAllPrinters(): Promise<DetectedPrinter[]> {
  const isWindows = desktop().host.platform === "win32";
  const [queues, records] = await Promise.all([
    systemQueues(),
    isWindows ? listByPowerShell<PrinterDeviceRecord>(detectionScript, 10_000) : [],
  ]);
  const seen = new Set<string>();
  // Asking also claims the key, because Set.add returns the set, which is truthy. So it must be
  // the last test in a condition, or a rejected entry would block a later one.
  const isNew = (key: string) => !seen.has(key) && !!seen.add(key);
  const found: DetectedPrinter[] = [];

  for (const queue of queues) {
    const label = labelOf(queue);
    if (!label || isPaperless(label) || !isNew(`spooler:${label.toLowerCase()}`)) continue;
    const { isLikelyThermal, ...meta } = classifyThermalMeta(label);
    const transport = /bluetooth|bt/i.test(label) ? "BT_CLASSIC" : "WIN_SPOOLER";
    found.push({ ...asQueuePrinter(queue.name, label), transport, ...meta, isLikelyPrinter: isLikelyThermal });
  }
  for (const record of records) {
    const printer = asDetected(record);
    // Records on the same COM port count as one device and the first wins; others are told apart
    // by name. The prefixes differ from "spooler:", so a queue listed above doesn't hide its
    // record here.
    if (printer && isNew(isComPort(printer.port) ? `port:${printer.port}` : `dev:${printer.name.toLowerCase()}`))
      found.push(printer);
  }
  return found.sort(
    byFirst(
      (printer) => printer.isLikelyPrinter,
      (printer) => printer.connected,
      (printer) => printer.displayName || printer.name,
    ),
  );
}

/** A queue of the platform's own list is there to be printed on. */
export const asQueuePrinter = (name: string, displayName: string) => ({
  id: `spooler_${name}`,
  name,
  displayName,
  deviceClass: "PrinterQueue",
  status: "OK",
  paired: true,
  connected: true,
});

function asDetected(record: PrinterDeviceRecord): DetectedPrinter | undefined {
  const name = (record.FriendlyName ?? "").trim();
  if (!name || noDevices.test(name)) return undefined;
  // An empty port becomes undefined, which the truth tests on port below rely on.
  const port = asPort(record.Port);
  const instance = record.InstanceId ?? "";
  const isQueue = record.Source === "GETPRINTER";
  // The driver and instance id are searched too, so a queue renamed "Counter" is still recognised
  // when its driver is called "POS-80".
  const { isLikelyThermal, vendor, paperWidth } = classifyThermalMeta(name, `${record.Driver ?? ""} ${instance}`);
  const isUsbPrinter = /usbprint|usb\d+|printing support/i.test(`${name} ${port ?? ""} ${instance}`);
  const isBluetooth =
    /bluetooth|bthenum|bthmodem|serial over bluetooth/i.test(`${name} ${instance}`) || isComPort(port);
  // A queue stays even if nothing marks it as a receipt printer; it is then listed with
  // isLikelyPrinter false, unless its port looks like USB.
  if (!isLikelyThermal && !isUsbPrinter && !isBluetooth && !isQueue) return undefined;

  // Being a queue outweighs Bluetooth signs: a queue on USB001 is USB, any other queue
  // WIN_SPOOLER. A Bluetooth device with a port is BT_COM_PORT, without one BT_CLASSIC.
  const transport = isQueue
    ? (port?.startsWith("USB") && "USB") || "WIN_SPOOLER"
    : isBluetooth
      ? (port && "BT_COM_PORT") || "BT_CLASSIC"
      : "USB";
  return {
    id: instance || port || name,
    name,
    displayName: isQueue && port ? `${name} (${port})` : name,
    port,
    deviceClass: record.Class || "Printer",
    status: record.Status || "OK",
    paired: true,
    connected: ["OK", "NORMAL"].includes((record.Status ?? "").toUpperCase()) || !!record.Present,
    transport: transport as DetectedPrinter["transport"],
    vendor,
    paperWidth,
    isLikelyPrinter: isLikelyThermal || isUsbPrinter,
  };
}
