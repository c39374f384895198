import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { freePort } from "../../db/testPostgres.ts";
import { buildSampleTestReceipt, printReceipt, saveThermalPrinterPrefs } from "../../engines/printing/index.ts";
import { eventually } from "../../shared/testEventually.ts";
import { type StandInPrinter, startStandInPrinter } from "../../utils/printing/testing/standInPrinter.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

const { dialogs } = vi.hoisted(() => ({ dialogs: [] as string[] }));
vi.mock("../../engines/printing/transports/printDialog.ts", () => ({
  printHtmlViaBrowser: (html: string) => {
    dialogs.push(html);
    return { ok: true, message: "Opened 80mm USB / System Print dialog." };
  },
  asLongAsItsText: async (html: string) => html,
}));

// A name server under somebody else's hand.
vi.mock("node:dns/promises", () => ({ lookup: async () => ({ address: "127.0.0.1", family: 4 }) }));

let server: TestServer;
let owner: SignedInPerson;
let printer: StandInPrinter;

beforeAll(async () => {
  server = await startTestServer({ database: false });
  owner = await openShop(server);
  process.env.PRINTER_HOSTS = "127.0.0.1";
});
afterAll(async () => {
  delete process.env.PRINTER_HOSTS;
  await server.stop();
});
beforeEach(async () => {
  printer = await startStandInPrinter();
  dialogs.length = 0;
});
afterEach(async () => {
  vi.unstubAllGlobals();
  await printer.stop();
});

const route = "POST /api/printer/network-print";
const print = (body: object) => server.call(route, { rawBase64: "SGkK", ...body }, owner);
const receipt = { billNumber: "BILL-1", createdAtIso: "2026-03-05T09:35:00Z", items: [], grandTotal: 0 };

test.each([
  "127.0.0.2",
  "127.1",
  "0.0.0.0",
  "2130706433",
  "0x7f000001",
  "0177.0.0.1",
  "LocalHost",
  "169.254.169.254",
  "8.8.8.8",
  "[::1]",
  "printer 1",
  "",
])("%j is no shop's printer", async (host) => {
  expect(await print({ host, dryRun: true })).toMatchObject({ status: 400, body: { error: "INVALID_PRINTER_HOST" } });
});

test("a name that leads into this machine is refused when it is resolved, and a dry run resolves nothing", async () => {
  expect((await print({ host: "printer-1.lan", dryRun: true })).status).toBe(200);
  expect((await print({ host: "printer.example" })).body.error).toBe("INVALID_PRINTER_HOST");
  expect(printer.jobs).toEqual([]);
});

test.each([
  ["port 0", { port: 0 }, "INVALID_PRINTER_PORT"],
  ["a port in letters", { port: "abc" }, "INVALID_PRINTER_PORT"],
  ["half a port", { port: 91.5 }, "INVALID_PRINTER_PORT"],
  ["blank bytes without a receipt", { rawBase64: "  " }, "MISSING_RECEIPT_PAYLOAD"],
  [
    "a bill of thousands of lines",
    { rawBase64: "", receipt: { items: Array(9_000).fill({ name: "Dal" }) } },
    "INVALID_PRINT_BUFFER",
  ],
  ["more than 256 KB", { rawBase64: "A".repeat(360_000) }, "INVALID_PRINT_BUFFER"],
])("%s is refused", async (_, body, error) => {
  expect(await print({ ip: "192.168.1.50", dryRun: true, ...body })).toMatchObject({ status: 400, body: { error } });
});

test("a receipt prints with India's time, wherever the server stands", async () => {
  const job = { host: "127.0.0.1", port: printer.port, rawBase64: " ", receipt };
  const dry = await print({ ...job, dryRun: true });
  const { status, body } = await print(job);
  expect([status, body.bytesSent]).toEqual([200, dry.body.bytesPrepared]);
  expect(printer.slips()[0]).toContain("03:05 PM");
});

let slips = 0;
/** The sample's own number is drawn, and two that are alike are one press. */
const sampleSlip = () => ({ ...buildSampleTestReceipt("Gupta Kirana"), billNumber: `TEST-${++slips}` });

/** The page, its calls answered by the real server. */
function openPage(): void {
  const realFetch = fetch;
  vi.stubGlobal("fetch", async (path: string, init: RequestInit) => {
    if (!path.startsWith("/")) return realFetch(path, init);
    const answer = await server.call(`POST ${path}`, JSON.parse(String(init.body)), owner);
    return Response.json(answer.body, { status: answer.status });
  });
  safeStorage.clear();
  saveThermalPrinterPrefs({ mode: "WIFI", wifiIp: "127.0.0.1", wifiPort: printer.port });
}

test("one press is one slip, also a double tap, on a slow printer and on one that keeps the line open", async () => {
  openPage();
  for (const mood of ["good", "slow", "hold"] as const) {
    printer.mood = mood;
    const slip = sampleSlip();
    const [first, second] = await Promise.all([printReceipt(slip), printReceipt(slip)]);
    expect(first, mood).toEqual(second);
    expect(first.message, mood).toMatch(/^Sent \d+ bytes to 127/);
    expect((await printReceipt(slip)).ok).toBe(true);
  }
  await eventually(() => expect(printer.slips()).toHaveLength(3));
  expect(printer.slips().every((slip) => slip.endsWith("cut\n"))).toBe(true);
  expect(dialogs).toEqual([]);
});

test("a printer that reports its state while it reads gets the whole slip", async () => {
  printer.mood = "talk";
  const slip = Buffer.alloc(250_000, "dal ");
  expect((await print({ host: "127.0.0.1", port: printer.port, rawBase64: slip.toString("base64") })).status).toBe(200);
  await eventually(() => expect(printer.jobs[0]!.length).toBe(slip.length));
});

test("a printer that drops out hands over to the print dialog, and prints again as soon as it is back", async () => {
  await printer.stop();
  // To be free again when the printer comes back.
  printer = await startStandInPrinter(await freePort());
  openPage();
  printer.mood = "drop";
  expect((await printReceipt(sampleSlip())).message).toMatch(/a part of the slip may be on its paper/);
  expect(dialogs).toHaveLength(1);

  const { port } = printer;
  await printer.stop();
  expect((await printReceipt(sampleSlip())).message).toMatch(/nothing was printed/);
  expect(dialogs).toHaveLength(2);

  printer = await startStandInPrinter(port);
  expect((await printReceipt(sampleSlip())).message).toMatch(/^Sent/);
  expect(printer.slips()).toHaveLength(1);
  expect(dialogs).toHaveLength(2);
});

test("a shop that never chose a printer gets the dialog at once, and so does a name in Hindi", async () => {
  openPage();
  await printReceipt({ ...receipt, items: [{ name: "पनीर (FULL)", quantity: 1, price: 240 }] });
  expect(dialogs[0]).toContain("पनीर (FULL)");
  safeStorage.clear();
  saveThermalPrinterPrefs({ autoPrintOnSave: true });
  await printReceipt(receipt);
  expect([dialogs.length, printer.jobs.length]).toEqual([2, 0]);
});

test("nobody looks around in the server's own network: only its neighbours print there, and only on printers", async () => {
  const from = (address: string, body: object) =>
    server.call(
      route,
      { rawBase64: "SGkK", ip: "192.168.1.50", dryRun: true, ...body },
      {
        ...owner,
        headers: { "x-forwarded-for": address },
      },
    );
  expect((await from("192.168.1.7", {})).status).toBe(200);
  expect((await from("192.168.1.7", { port: 5432 })).body.error).toBe("INVALID_PRINTER_PORT");
  expect(await from("203.0.113.9", {})).toMatchObject({ status: 403, body: { error: "PRINTER_NOT_REACHABLE" } });
  expect((await from("203.0.113.9", { ip: "127.0.0.1", port: 5432 })).status).toBe(200);
});
