/*
 * Runs the printing functions against a machine whose queues, command answers, device writes and
 * page printing each test supplies through testMachine. The functions reach that machine through
 * desktop(), so a new testMachine call in the middle of a test changes the conditions for the
 * calls after it. Answers imitate what Windows or a script would print, and the recorded commands
 * and jobs show which way a slip took. The network test is the exception: it talks to a real TCP
 * server on the local machine.
 */
import { readFileSync } from "node:fs";
import { createServer, type Server, type Socket } from "node:net";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { PrintFailure } from "../../src/utils/printing/transports/failure.ts";
import type { Command, CommandResult, HtmlPrintJob, PrintQueue } from "../host.ts";
import { desktop } from "../state.ts";
import { done, failed, testMachine } from "../testHost.ts";
import { chooseBluetoothDevice } from "../window.ts";
import { bluetoothRawPrint, connectBluetoothPrinter, scanBluetoothPrinters } from "./bluetooth.ts";
import { autoDetectAllPrinters } from "./detection.ts";
import { installThermalDriver } from "./driver.ts";
import { classifyThermalMeta } from "./names.ts";
import { networkPrint } from "./network.ts";
import { listPrinters, systemSilentPrint } from "./queues.ts";

/**
 * A plain string is short for a queue with only a name; an object is used where a display name or
 * the default mark matters.
 */
const queues = (...list: (string | PrintQueue)[]) => ({
  printQueues: async () => list.map((queue) => (typeof queue === "string" ? { name: queue } : queue)),
});
const base64 = (text: string) => Buffer.from(text).toString("base64");

// Vendor, width and the thermal mark are judged separately. The L3210 is an Epson yet no receipt
// printer, and a name that fits no pattern still gets the generic vendor and 80mm.
test.each([
  ["POS-58", "Generic ESC/POS", "58mm", true],
  ["EPSON TM-T82 Receipt", "Epson", "80mm", true],
  ["EPSON L3210 Series", "Epson", "80mm", false],
  ["XP-58IIH", "Xprinter", "58mm", true],
  ["RPP02", "Rongta", "58mm", true],
  ["Microsoft Print to PDF", "Generic ESC/POS", "80mm", false],
])("%s is known by its name", (name, vendor, paperWidth, isLikelyThermal) => {
  expect(classifyThermalMeta(name)).toEqual({ vendor, paperWidth, isLikelyThermal });
});

test("queues stand in the order in which a shop would choose them", async () => {
  testMachine(queues("Zebra", "Office Laser", { name: "HP", isDefault: true }, "POS-80"));
  // The receipt printer comes before the default queue, and the remaining two follow by name,
  // although they were given in the opposite order.
  expect((await listPrinters()).map(({ name }) => name)).toEqual(["POS-80", "HP", "Office Laser", "Zebra"]);
});

test("Windows' devices are told apart: printers, Bluetooth ports and what is neither", async () => {
  const records = [
    { Source: "GETPRINTER", FriendlyName: "POS-80", Port: "USB001", Driver: "POS-80", Status: "Normal", Present: true },
    { Source: "PNP", FriendlyName: "Standard Serial over Bluetooth link (COM5)", Port: "COM5", Class: "Ports" },
    { Source: "PNP", FriendlyName: "Headset Hands-Free", InstanceId: "BTHENUM\\1", Class: "Bluetooth" },
    { Source: "PNP", FriendlyName: "USB Root Hub", InstanceId: "USB\\1", Class: "USB" },
  ];
  // "Fax" is in the queue list to show that paperless queues are dropped there, not only in the
  // script.
  const answer = (list: unknown) => ({ ...queues("POS-80", "Fax"), answer: () => done(JSON.stringify(list)) });
  testMachine(answer(records));
  // POS-80 appears twice because its queue and its record are claimed under different keys. The
  // headset and the root hub are dropped by name, although the headset's instance id alone would
  // pass for Bluetooth.
  expect(await autoDetectAllPrinters()).toMatchObject([
    { displayName: "POS-80", transport: "WIN_SPOOLER", id: "spooler_POS-80" },
    { displayName: "POS-80 (USB001)", transport: "USB", connected: true },
    { displayName: "Standard Serial over Bluetooth link (COM5)", transport: "BT_COM_PORT", port: "COM5" },
  ]);
  // One bare object instead of a list must still count as one record: the queue plus this record
  // make two.
  testMachine(answer(records[0]));
  expect(await autoDetectAllPrinters()).toHaveLength(2);
  // Output that is no JSON costs only the script's records; the queue from the platform's list
  // remains.
  testMachine({ ...queues("POS-80"), answer: () => done("Access is denied") });
  expect(await autoDetectAllPrinters()).toHaveLength(1);
});

test("a paired printer's port carries its name, as long as no other device is paired", async () => {
  const port = { Source: "W32", Port: "COM5", FriendlyName: "Standard Serial over Bluetooth link (COM5)" };
  const device = { Source: "PNP", FriendlyName: "RPP02", InstanceId: "BTHENUM\\DEV_1", Class: "Bluetooth" };
  // Describes the same COM5 as the record above, from another source, so the scan must not show
  // that port twice.
  const registry = {
    Source: "REG",
    Port: "COM5",
    FriendlyName: "Serial Port COM5 (BthModem0)",
    RegSource: "BthModem0",
  };
  const adapter = { Source: "W32", Port: "COM3", FriendlyName: "USB-SERIAL CH340 (COM3)", InstanceId: "USB\\2" };
  const scan = async (...records: object[]) => {
    testMachine({ ...queues("POS-58", "Office Laser"), answer: () => done(JSON.stringify(records)) });
    return (await scanBluetoothPrinters()).map(({ displayName, transport }) => `${displayName}: ${transport}`);
  };
  // The only paired device lends its name to COM5 and is also listed itself. The USB adapter keeps
  // its own name, and "Office Laser" is missing because it doesn't look like a receipt queue.
  expect(await scan(port, device, registry, adapter)).toEqual([
    "RPP02 — Bluetooth SPP (COM5): BT_COM_PORT",
    "POS-58: WIN_SPOOLER",
    "RPP02: BT_CLASSIC",
    "USB-SERIAL CH340 (COM3): BT_COM_PORT",
  ]);
  // With two paired devices nothing tells which one owns COM5, so the port keeps the name Windows
  // gave it.
  expect(await scan(port, device, { ...device, FriendlyName: "Boat Rockerz" })).toContain(
    "Standard Serial over Bluetooth link (COM5): BT_COM_PORT",
  );
});

test("a printer is connected only when its port is there, and its name is preferred from then on", async () => {
  const machine = testMachine({
    // The port reaches the script as a named value beside it. Only COM7 is reported as there,
    // which also shows that "com7" was put into capitals first.
    answer: ({ values }) => done(values?.QUENVO_PORT === "COM7" ? "OK\r\n" : "MISSING\r\n"),
  });
  expect(await connectBluetoothPrinter({})).toMatchObject({ success: false });
  expect(await connectBluetoothPrinter({ id: "1", displayName: "RPP02", port: "com7" })).toEqual({
    success: true,
    device: { id: "1", name: "RPP02", port: "COM7", transport: "BT_COM_PORT", connected: true },
  });
  // The choice is written to the application's data folder as well as kept in memory.
  const kept = readFileSync(join(machine.host.appDataFolder, "QuenvoData/bluetooth-printer.json"), "utf8");
  expect(JSON.parse(kept)).toMatchObject({ name: "RPP02", port: "COM7" });
  const devices = [
    { deviceId: "a", deviceName: "MTP-3" },
    { deviceId: "b", deviceName: "rpp02-x" },
  ];
  // The second device wins over the first because its name contains the preferred one, whatever
  // the case of the letters.
  expect(chooseBluetoothDevice(devices)).toBe("b");

  const missing = await connectBluetoothPrinter({ name: "Other", port: "COM9" });
  expect(missing.error).toMatch(/^Bluetooth port COM9 is not active \(MISSING\)\./);
  // The preferred name changes even though the connection failed. Neither device is called
  // "Other", so the next line gets the first in the list.
  expect(desktop().preferredBlePrinterName).toBe("Other");
  expect(chooseBluetoothDevice(devices)).toBe("a");
  expect(chooseBluetoothDevice([])).toBeUndefined();
});

test("bytes reach a serial port by the first of three ways that works, else the queue of that name", async () => {
  const pages: HtmlPrintJob[] = [];
  // Sets up a new machine for each case. Unless a case brings its own writeToDevice, the direct
  // write fails as busy, so the commands get their turn.
  const ways = (
    answer: (command: Command) => CommandResult,
    writeToDevice = async () => Promise.reject(new Error("busy")),
  ) =>
    testMachine({
      ...queues({ name: "RPP02 Printer", displayName: "rpp02" }),
      answer,
      writeToDevice,
      // Resolves to undefined, which stands for a printed page. The pages array is shared by all
      // cases below, so its length counts every fallback to the queue.
      printHtml: async (job) => void pages.push(job),
    });
  const job = { port: "com5", rawBase64: base64("slip"), deviceName: "RPP02", html: "<p>slip", paperWidth: "58mm" };

  // Every command fails here, so success can only come from the direct write.
  ways(
    () => failed(),
    async () => undefined as never,
  );
  expect(await bluetoothRawPrint(job)).toEqual({ success: true, via: "COM5 (Direct Raw ESC/POS)" });
  const { commands } = ways(({ program }) => (program === "cmd.exe" ? done("") : failed()));
  expect(await bluetoothRawPrint(job)).toEqual({ success: true, via: "COM5 (copy /b Raw ESC/POS)" });
  expect(commands[0]?.args.slice(0, 4)).toEqual(["/d", "/c", "copy", "/b"]);
  // The serial script prints OPEN once it has the port and OK at the end; the cases below depend
  // on that difference.
  ways(({ program }) => (program === "cmd.exe" ? failed() : done("OPEN\r\nOK\r\n")));
  expect(await bluetoothRawPrint(job)).toEqual({ success: true, via: "COM5 (SerialPort)" });
  ways(() => failed("The port is closed."));
  // Without html there is nothing to give a queue, so the last error is returned. With html, the
  // next call finds the queue by its display name "rpp02" and reports its real name.
  expect(await bluetoothRawPrint({ ...job, html: "" })).toEqual({ success: false, error: "The port is closed." });
  expect(await bluetoothRawPrint(job)).toEqual({ success: true, via: "RPP02 Printer" });
  expect(pages).toMatchObject([{ queue: "RPP02 Printer", width: 240, html: "<p>slip" }]);

  // A part may lie on the paper: nothing prints it again unasked.
  const torn = (error: string) => ({ success: false, error, partlyPrinted: true });
  // A command that ran out of time may already have sent bytes, so neither the next way nor the
  // queue is tried.
  ways(() => ({ ...failed(), isTimedOut: true }));
  expect(await bluetoothRawPrint(job)).toEqual(torn("COM5 timed out."));
  // The commands would succeed here, but a failure marked "part" must stop everything: the empty
  // command list proves that none was started.
  const brokenOff = ways(
    () => done("OPEN\r\nOK\r\n"),
    async () => Promise.reject(new PrintFailure("The link is gone.", "part")),
  );
  expect(await bluetoothRawPrint(job)).toEqual(torn("The link is gone."));
  expect(brokenOff.commands).toEqual([]);
  // Same failure as a closed port, except that OPEN was printed first. From then on bytes may have
  // left, so the slip counts as partly printed.
  ways(({ program }) => (program === "cmd.exe" ? failed() : failed("The link is gone.", "OPEN\r\n")));
  expect(await bluetoothRawPrint(job)).toEqual(torn("The link is gone."));
  // Still the one page from the queue fallback above: none of the torn slips was printed again.
  expect(pages).toHaveLength(1);
  expect((await bluetoothRawPrint({ port: "USB001", rawBase64: base64("slip") })).error).toMatch(/not connected/);
});

test("a kitchen ticket waits for the bill on the same port", async () => {
  let isBusy = false;
  const printed: string[] = [];
  testMachine({
    // Behaves like a port that takes one writer at a time. The 20 ms pause keeps it busy long
    // enough for an overlapping write to throw and go missing from the printed list.
    writeToDevice: async (_, bytes) => {
      if (isBusy) throw new Error("Access is denied");
      isBusy = true;
      await new Promise((resume) => setTimeout(resume, 20));
      printed.push(Buffer.from(bytes).toString());
      isBusy = false;
    },
  });
  const slips = ["bill", "ticket", "second ticket"];
  // All three start at once, so only waiting inside bluetoothRawPrint can keep them apart and in
  // order. The third slip shows that the queue goes on beyond one waiting job.
  await Promise.all(slips.map((slip) => bluetoothRawPrint({ port: "COM5", rawBase64: base64(slip) })));
  expect(printed).toEqual(slips);
});

test("no word from outside ever stands in a script", async () => {
  // PowerShell takes the curly quote for a single quote, so inside a quoted string this text would
  // end the string and start a new statement.
  const outside = "COM5’; Remove-Item C:\\ #";
  const machine = testMachine({
    writeToDevice: async () => Promise.reject(new Error("busy")),
    answer: () => failed(),
  });
  await connectBluetoothPrinter({ name: outside, port: outside });
  await connectBluetoothPrinter({ name: outside, port: "COM5" });
  await bluetoothRawPrint({ port: "COM5", rawBase64: base64("slip"), deviceName: outside });
  await scanBluetoothPrinters();
  await autoDetectAllPrinters();
  // Begins as valid base64. Buffer.from would skip the stray characters without complaint, so the
  // text has to be checked before decoding.
  const damaged = await bluetoothRawPrint({ port: "COM5", rawBase64: `AAAA${outside}` });
  expect(damaged).toMatchObject({ success: false });
  const scripts = machine.commands.filter(({ args }) => args.includes("-Command"));
  // The six calls above lead to four scripts. The exact count keeps the loop below from passing
  // merely because nothing was run.
  expect(scripts).toHaveLength(4);
  for (const { args } of machine.commands) expect(args.join(" ")).not.toMatch(/’|Remove-Item/);

  // Comes after the loop because here the outside text does stand among the arguments, as a value
  // of its own behind -VendorHint. Skipping two entries passes over -File and the path of the
  // temporary copy.
  await installThermalDriver({ printerType: "POS-58", vendorHint: outside });
  const { args } = machine.commands.at(-1)!;
  expect(args.slice(args.indexOf("-File") + 2)).toEqual(["-PrinterType", "POS-58", "-VendorHint", outside]);
});

// The first case has a note before the JSON, so only reading the last line finds the result. In
// the last case there is no output, and the error text is used instead.
test.each<[string, CommandResult, object]>([
  ["its last line", done('note\r\n{"success":true,"installedQueueName":"Quenvo POS-58"}\r\n'), { success: true }],
  ["a refusal of Windows", done("Access is denied"), { success: false, error: "Access is denied" }],
  ["no output", done(""), {}],
  ["a failed run", failed("not signed"), { success: false, error: "not signed" }],
])("the driver script is believed by %s", async (_, result, expected) => {
  testMachine({ answer: () => result });
  expect(await installThermalDriver({})).toMatchObject(expected);
});

test("a slip goes to the named queue without a dialog, and a failure says why", async () => {
  const jobs: HtmlPrintJob[] = [];
  // One answer for each job that reaches printHtml: undefined means printed, a text is the reason
  // for a failure, and an empty text is a failure without a reason.
  const answers = [undefined, "Invalid printer", ""];
  testMachine({
    printHtml: async (job) => {
      jobs.push(job);
      return answers[jobs.length - 1];
    },
  });
  const job = { deviceName: " POS-58 ", html: "<p>slip", paperWidth: "58mm" };
  // Must be turned down before printHtml is called; otherwise it would use up the first answer and
  // shift those that follow.
  expect(await systemSilentPrint({ ...job, html: "" })).toMatchObject({ success: false });
  expect(await systemSilentPrint(job)).toEqual({ success: true });
  expect(await systemSilentPrint(job)).toEqual({ success: false, error: "Invalid printer" });
  expect(await systemSilentPrint(job)).toEqual({ success: false, error: "Silent print failed." });
  expect(jobs[0]).toEqual({ queue: "POS-58", html: "<p>slip", width: 384, height: 800 });
});

test("bytes go to a network printer unchanged, and a silent one is given up", async () => {
  const received: Buffer[] = [];
  const connections: Socket[] = [];
  const printer: Server = createServer((connection) => {
    connections.push(connection);
    // The error listener does nothing on purpose: a socket error without a listener would be
    // thrown and end the run.
    connection.on("data", (piece) => received.push(Buffer.from(piece))).on("error", () => undefined);
  });
  // Port 0 lets the system pick a free port, which is read back below.
  await new Promise<void>((resolve) => printer.listen(0, "127.0.0.1", resolve));
  // close() waits for open connections, so these are destroyed first, also when an expectation
  // fails.
  onTestFinished(() => {
    for (const connection of connections) connection.destroy();
    printer.close();
  });
  const { port } = printer.address() as { port: number };
  const rawBase64 = base64("slip\x1d");
  expect(await networkPrint({ host: "", rawBase64 })).toMatchObject({ success: false });
  expect(await networkPrint({ host: " 127.0.0.1 ", port, rawBase64 })).toEqual({ success: true, bytesSent: 5 });
  // The sender may finish before the server has seen the data, so the check repeats until it has
  // arrived.
  await expect.poll(() => Buffer.concat(received).toString()).toBe("slip\x1d");
  expect(await networkPrint({ host: "127.0.0.1", port: 1, rawBase64 })).toMatchObject({ success: false });
  // 70000 is above the highest port, 65535, which Node refuses by throwing; the caller must still
  // get an answer.
  expect(await networkPrint({ host: "127.0.0.1", port: 70_000, rawBase64 })).toMatchObject({ success: false });

  // New connections are accepted but never read. With 30 million bytes the buffers between both
  // ends fill up and the sender stalls, after part of the data has already gone out.
  printer.removeAllListeners("connection");
  printer.on("connection", (connection) => connections.push(connection.pause()));
  const long = Buffer.alloc(30_000_000).toString("base64");
  expect(await networkPrint({ host: "127.0.0.1", port, rawBase64: long })).toEqual({
    success: false,
    error: `Printer timeout at 127.0.0.1:${port}`,
    partlyPrinted: true,
  });
});
