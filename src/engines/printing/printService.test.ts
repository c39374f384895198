/*
 * Drives the printing module through its public functions while fake desktop, Bluetooth and serial
 * devices record what reaches them. A test first puts its device on the stubbed `window` or
 * `navigator`, then saves preferences or connects, and then prints. Results are judged by the
 * returned message, by the calls or bytes that the fake got, and by `dialogs`, which collects the
 * HTML of each print dialog. Together they pin down when a failed slip may go on to the dialog and
 * when that would risk a second copy.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { PrintingBridge } from "../../utils/printing/transports/desktopBridge.ts";
import type { ReceiptPayload } from "../../utils/printing/types.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

/**
 * `vi.mock` is moved above the imports, so the array that its factory uses has to be hoisted with
 * it.
 */
const { dialogs } = vi.hoisted(() => ({ dialogs: [] as string[] }));
vi.mock("./transports/printDialog.ts", () => ({
  printHtmlViaBrowser: (html: string) => {
    dialogs.push(html);
    return { ok: true, message: "dialog" };
  },
  // The desktop paths await this before they send their HTML; here it comes back unchanged.
  asLongAsItsText: async (html: string) => html,
}));

/** Every test gets a page that has just been loaded: no connection is held. */
let page: typeof import("./index.ts");
beforeEach(async () => {
  // Must come before the import below: otherwise the cached module would return with its port, its
  // printer and its map of running slips.
  vi.resetModules();
  safeStorage.clear();
  // Emptied in place, because the mocked dialog keeps pushing into this same array.
  dialogs.length = 0;
  page = await import("./index.ts");
});
afterEach(() => vi.unstubAllGlobals());

/**
 * Each slip needs a number of its own: an equal slip within 1500 ms counts as the same press and
 * would get the earlier result without printing.
 */
let bills = 0;
const slip = (name = "Atta"): ReceiptPayload => ({
  billNumber: `BILL-${++bills}`,
  items: [{ name, quantity: 1, price: 45 }],
  grandTotal: 45,
});

/**
 * Replaces the whole `window`, so the shell can do just what the test passes in; the service picks
 * its way by which bridge methods exist.
 */
function openDesktop(bridge: PrintingBridge): void {
  vi.stubGlobal("window", { quenvoDesktop: { isDesktop: true, ...bridge }, dispatchEvent: () => true });
}

test("a USB printer that nobody chose is found among the Windows queues, and kept", async () => {
  const systemSilentPrint = vi.fn(async () => ({ success: true }));
  const listPrinters = async () => [{ name: "Microsoft Print to PDF", isDefault: true }, { name: "POS-58" }];
  openDesktop({ systemSilentPrint, listPrinters });
  // No queue is named, so `printViaUsb` has to choose one. It passes over the default PDF queue,
  // takes POS-58, and saves the name and the narrow paper for the second slip.
  page.saveThermalPrinterPrefs({ mode: "USB" });
  expect(await page.printReceipt(slip())).toMatchObject({ ok: true, message: expect.stringContaining("POS-58") });
  expect(page.getThermalPrinterPrefs()).toMatchObject({ usbDeviceName: "POS-58", paperWidth: "58mm" });
  await page.printReceipt(slip());
  expect(systemSilentPrint).toHaveBeenCalledTimes(2);
});

test("a slip that Windows took and did not confirm is not printed a second time by itself", async () => {
  // "timed out" in a silent print's error becomes a failure marked "maybe", which `printReceipt`
  // returns without opening the dialog, since Windows may still print the slip later.
  openDesktop({ systemSilentPrint: async () => ({ success: false, error: "Printer response timed out." }) });
  page.saveThermalPrinterPrefs({ mode: "USB", usbDeviceName: "POS-80" });
  expect(await page.printReceipt(slip())).toMatchObject({
    ok: false,
    message: expect.stringContaining("Check the paper"),
  });
  expect(dialogs).toEqual([]);
});

test("inside the desktop shell, too, whoever chose the print dialog gets it", async () => {
  const systemSilentPrint = vi.fn(async () => ({ success: true }));
  openDesktop({ systemSilentPrint });
  // Any transport but SYSTEM_DESKTOP or WEB_SERIAL goes straight to the dialog, so the saved
  // device name is never used as a queue.
  page.saveThermalPrinterPrefs({ mode: "USB", usbTransport: "BROWSER_PRINT", usbDeviceName: "System Print Dialog" });
  await page.printReceipt(slip());
  expect([dialogs.length, systemSilentPrint.mock.calls.length]).toEqual([1, 0]);
});

test("a paired Bluetooth printer gets bytes, a Hindi slip its picture, and a time-out no second copy", async () => {
  const bluetoothRawPrint = vi.fn(async () => ({ success: true, via: "COM5 (direct)" }) as { success: boolean });
  const systemSilentPrint = vi.fn(async () => ({ success: true }));
  openDesktop({ bluetoothRawPrint, systemSilentPrint, connectBluetoothPrinter: async () => ({ success: true }) });
  await page.pairBluetoothPrinter({ id: "bt1", name: "RPP02N", port: "COM5", transport: "BT_COM_PORT" } as never);
  expect(page.getThermalPrinterPrefs()).toMatchObject({ mode: "BLUETOOTH", paperWidth: "58mm", bluetoothPort: "COM5" });
  expect(page.getConnectedPrinterLabel()).toBe("RPP02N (COM5)");

  expect((await page.printReceipt(slip())).message).toBe("Printed 58mm slip via Bluetooth (COM5 (direct))");
  // With a port set, the service tries to draw the slip itself. No drawing is possible here, so
  // there are no bytes and the slip goes to the Windows queue as HTML: one raw call so far, one
  // silent one.
  await page.printReceipt(slip("पनीर"));
  expect([bluetoothRawPrint.mock.calls.length, systemSilentPrint.mock.calls.length]).toEqual([1, 1]);

  // A time-out while writing to the port means "part": the dialog opens for a whole slip, and the
  // Windows queue isn't tried.
  bluetoothRawPrint.mockResolvedValue({ success: false, error: "COM5 write timed out" } as never);
  expect((await page.printReceipt(slip())).message).toContain("a part of the slip may be on its paper");
  // "response timed out" is matched before the general time-out and means "maybe", so this slip
  // opens no dialog. The one dialog counted below belongs to the slip before it.
  bluetoothRawPrint.mockResolvedValue({ success: false, error: "Printer response timed out." } as never);
  expect(await page.printReceipt(slip())).toMatchObject({
    ok: false,
    message: expect.stringMatching(/Check the paper/),
  });
  expect([systemSilentPrint.mock.calls.length, dialogs.length]).toEqual([1, 1]);
});

test("a LAN printer that stops in the middle hands over to the dialog, and says what may lie on its paper", async () => {
  // On this path the `partlyPrinted` flag decides between "part" and "none"; the wording of the
  // error isn't looked at.
  const networkPrint = vi.fn(async () => ({ success: false, error: "Printer timeout", partlyPrinted: true }));
  openDesktop({ networkPrint });
  page.saveThermalPrinterPrefs({ mode: "WIFI", wifiIp: "192.168.1.50" });
  expect((await page.printReceipt(slip())).message).toContain("a part of the slip may be on its paper");
});

/** A printer in reach of the page's own Bluetooth; `failAfter` counts the writes until it goes away. */
function switchOnBluetoothPrinter() {
  const printer = { isOn: true, failAfter: Number.POSITIVE_INFINITY, pieces: [] as number[][], choices: 0 };
  const gatt = {
    connected: false,
    async connect() {
      if (!printer.isOn) throw new Error("out of reach");
      gatt.connected = true;
      const writeValueWithoutResponse = async (bytes: Uint8Array) => {
        // With `failAfter` at 5, five writes pass and the sixth drops the connection. Infinity
        // stays Infinity when counted down, so by default no write fails.
        if (!gatt.connected || printer.failAfter-- <= 0) {
          gatt.connected = false;
          throw new Error("GATT operation failed");
        }
        printer.pieces.push([...bytes]);
      };
      const characteristic = { properties: { write: false, writeWithoutResponse: true }, writeValueWithoutResponse };
      return { getPrimaryServices: async () => [{ getCharacteristics: async () => [characteristic] }] };
    },
    disconnect: () => {
      gatt.connected = false;
    },
  };
  const requestDevice = async () => {
    // Counts how often the browser's chooser would open, to show that reconnecting doesn't ask
    // again.
    printer.choices++;
    return { name: "MTP-2", gatt };
  };
  vi.stubGlobal("navigator", { bluetooth: { requestDevice } });
  return { printer, gatt };
}

const initialise = [0x1b, 0x40];

test("a Bluetooth printer that was off overnight prints again without being chosen again", async () => {
  const { printer, gatt } = switchOnBluetoothPrinter();
  await page.connectWebBluetoothPrinter();
  expect((await page.printReceipt(slip())).message).toContain("BLE 20-byte stream (MTP-2)");
  // The last piece is left out because it holds the remainder and may be shorter than 20 bytes.
  expect(printer.pieces.slice(0, -1).every((piece) => piece.length === 20)).toBe(true);

  // Both are needed: the link is down, and `connect` throws when the service tries to restore it.
  gatt.connected = false;
  printer.isOn = false;
  await page.printReceipt(slip());
  expect(dialogs).toHaveLength(1);
  printer.isOn = true;
  expect((await page.printReceipt(slip())).message).toContain("MTP-2");

  // Five pieces of 20 bytes, 100 in all, get through before the link breaks, so the slip counts as
  // partly printed.
  printer.failAfter = 5;
  expect((await page.printReceipt(slip())).message).toContain("a part of the slip may be on its paper");
  printer.failAfter = Number.POSITIVE_INFINITY;
  expect((await page.printReceipt(slip())).message).toContain("MTP-2");
  expect(printer.choices).toBe(1);
});

test("two slips at once come out one after the other", async () => {
  const { printer } = switchOnBluetoothPrinter();
  await page.connectWebBluetoothPrinter();
  await Promise.all([page.printReceipt(slip("Chai")), page.printReceipt(slip("Samosa"))]);
  const paper = printer.pieces.flat();
  // Finds where each slip starts by its reset command, the byte pair 1b 40.
  const begins = paper.flatMap((byte, at) => (byte === initialise[0] && paper[at + 1] === initialise[1] ? [at] : []));
  const text = new TextDecoder().decode(Uint8Array.from(paper));
  expect(begins).toHaveLength(2);
  // Compares a place in the text with a place in the bytes, which works while each byte decodes to
  // one character.
  expect(text.indexOf("Chai")).toBeLessThan(begins[1]!);
  expect(text.indexOf("Samosa")).toBeGreaterThan(begins[1]!);
});

test("tickets of two devices with the same number and dish are both printed, a double tap once", async () => {
  const { printer } = switchOnBluetoothPrinter();
  await page.connectWebBluetoothPrinter();
  // `isKot` matters here: only for such a ticket does the creation time become part of the key
  // that recognises a double tap.
  const ticket = { ...slip("Chai"), isKot: true, billNumber: "KOT-4", createdAtIso: "2026-09-05T15:04:10.000Z" };
  const parcel = { ...ticket, tableLabel: "Parcel 1" };
  const tickets = [
    { ...ticket, tableLabel: "Table 3" },
    parcel,
    parcel,
    { ...parcel, createdAtIso: "2026-09-05T15:04:22.000Z" },
  ];
  // Four calls give three slips: the repeated parcel shares the running print, while the last one
  // differs in its time alone and prints again.
  await Promise.all(tickets.map((one) => page.printReceiptViaPrinter(one)));
  const text = new TextDecoder().decode(Uint8Array.from(printer.pieces.flat()));
  expect(text.match(/(Table|Parcel) \d/g)).toEqual(["Table 3", "Parcel 1", "Parcel 1"]);
});

test("a serial printer is taken up again after its cable was out, and after a new start of the page", async () => {
  // Gets one entry for each write, so three slips sent whole leave three entries.
  const written: number[] = [];
  const newPort = () => {
    const port = {
      writable: null as WritableStream<Uint8Array> | null,
      open: async () => {
        port.writable = new WritableStream({ write: (bytes) => void written.push(bytes.length) });
      },
      close: async () => undefined,
      getInfo: () => ({ usbVendorId: 0x1a86, usbProductId: 0x7523 }),
    };
    return port;
  };
  const ports = [newPort()];
  vi.stubGlobal("navigator", { serial: { requestPort: async () => ports[0], getPorts: async () => ports } });
  expect(await page.connectWebSerialPrinter()).toEqual({ deviceName: "USB Serial (1a86:7523)" });
  expect((await page.printReceipt(slip())).message).toMatch(/^Sent \d+ ESC\/POS bytes to USB Serial/);

  ports[0]!.writable = null;
  // `getPorts` hands out this same array, so the service finds the new port object there without
  // another `requestPort`.
  ports[0] = newPort();
  await page.printReceipt(slip());
  // The fresh module holds no port; it has to find one through `getPorts` and the saved
  // preferences.
  vi.resetModules();
  page = await import("./index.ts");
  await page.printReceipt(slip());
  expect([written.length, dialogs.length]).toEqual([3, 0]);
});
