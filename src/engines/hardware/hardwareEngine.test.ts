/*
 * Drives the engine through its public object, so that book, permissions, jobs, snapshots and
 * slips are tested together over `safeStorage`. Storage is emptied before each test, and a shop
 * that was never seeded still starts with the sample devices and profiles. The tests share one
 * shop, one owner and one payload, and derive other roles from that owner. Clock and globals are
 * put back after each test, since some tests change them.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { HardwareEngine as engine, type HardwareActor, type HardwarePrintPayload } from "./index.ts";

const shop = "biz_gupta";
const owner: HardwareActor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
const as = (role: string): HardwareActor => ({ ...owner, role });
/**
 * `as const` keeps the literal types that the engine's unions ask for; a plain object would widen
 * "PRINTER" to string. There is no host in `configuration`, and the test of network checks depends
 * on that.
 */
const printer = {
  ...({ deviceName: "Counter 2", deviceType: "PRINTER", connectionType: "NETWORK", status: "CONNECTED" } as const),
  isDefault: true,
  configuration: {},
};
/**
 * The totals fit together: 99999 - 0 + 5000 = 104999, and 104999 - 100000 leaves 4999 due. The
 * item's amount is deliberately independent of quantity times rate, 12 x 12500.5 = 150006, so a
 * slip that prints 99999.00 shows the given amount and not a computed one.
 */
const payload: HardwarePrintPayload = {
  documentType: "INVOICE",
  documentId: "inv1",
  documentNumber: "INV-1",
  businessSnapshot: { businessName: "Gupta Stores", phone: "98260 41200" },
  items: [
    { name: "Chakki Aata with bran, stone ground, 5 kg", quantity: 12, rate: 12500.5, taxRate: 5, amount: 99999 },
  ],
  summary: {
    subtotal: 99999,
    discountTotal: 0,
    taxTotal: 5000,
    grandTotal: 104999,
    paidAmount: 100000,
    balanceDue: 4999,
  },
};

beforeEach(() => safeStorage.clear());
afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
});

test("a shop keeps its own devices, and does not get the first ones back", () => {
  expect(engine.listHardwareDevices(shop)).toHaveLength(6);
  const { device } = engine.registerHardwareDevice(shop, printer, owner);
  const defaults = engine.listHardwareDevices(shop).filter(({ isDefault }) => isDefault);
  // One default for each device type: the new printer has taken the place of the sample 80 mm
  // printer, while the scanner and the drawer keep theirs.
  expect(defaults.map(({ deviceType }) => deviceType).sort()).toEqual(["BARCODE_SCANNER", "CASH_DRAWER", "PRINTER"]);
  expect(defaults).toContainEqual(device);
  expect(safeStorage.getItem("tolvenu_hardware_v1_biz_gupta")).toContain("Counter 2");

  // The id is real but lies in the first shop's book, so the other shop must get the same answer
  // as for an unknown id.
  const other = engine.updateHardwareDevice("biz_other", device!.id, { status: "ERROR" }, owner);
  expect(other.error).toBe(`Device '${device!.id}' not found or belongs to another business.`);
  for (const { id } of engine.listHardwareDevices(shop)) engine.removeHardwareDevice(shop, id, owner);
  // The list is empty but the book exists, so seeding must leave it alone. The four sample
  // profiles outlive the devices they point to.
  engine.seedDefaultHardware(shop);
  expect(engine.listHardwareDevices(shop)).toEqual([]);
  expect(engine.listPrinterProfiles(shop)).toHaveLength(4);
});

// The three flags are registering a device, creating a profile and creating a print job, in that
// order. VIEWER has no entry in the permission table and so fails all three.
test.each([
  ["MANAGER", false, true, true],
  ["ACCOUNTANT", false, false, true],
  ["CASHIER", false, false, true],
  ["VIEWER", false, false, false],
])("%s may do what the role allows", (role, devices, profiles, prints) => {
  // The sample profile is passed back as input for a new one, which also exercises a caller that
  // hands over a complete profile.
  const [profile] = engine.listPrinterProfiles(shop);
  expect(engine.registerHardwareDevice(shop, printer, as(role)).success).toBe(devices);
  expect(engine.createPrinterProfile(shop, profile!, as(role)).success).toBe(profiles);
  const request = { printerProfileId: profile!.id, documentType: "INVOICE", documentId: "inv1", payload };
  expect(engine.createPrintJob(shop, request, as(role)).success).toBe(prints);
});

test("a printer that is off fails its job each time, and every run is in the history", async () => {
  vi.stubGlobal("navigator", { bluetooth: {} });
  const mobile = engine.listPrinterProfiles(shop).find(({ paperWidth }) => paperWidth === "58MM")!;
  const request = { printerProfileId: mobile.id, documentType: "RECEIPT", documentId: "inv1", payload };
  const { job } = engine.createPrintJob(shop, request, owner);
  // Each failure adds one to the stored count, so the two runs leave 1 and then 2.
  for (let run = 1; run <= 2; run++) {
    expect((await engine.executePrintJob(shop, job!.id, owner)).error).toMatch(/is disconnected/);
    expect(engine.listPrintJobs(shop)[0]).toMatchObject({ status: "FAILED", retryCount: run });
  }
  engine.updateHardwareDevice(shop, mobile.deviceId!, { status: "CONNECTED" }, owner);
  expect(await engine.executePrintJob(shop, job!.id, owner)).toMatchObject({ success: true, latencyMs: 45 });
  // Newest first: the run after the reconnection leads, with the two failures behind it.
  expect(engine.listPrintHistory(shop).map(({ status }) => status)).toEqual(["SUCCESS", "FAILED", "FAILED"]);
  expect(engine.listPrintJobs(shop)[0]).toMatchObject({ status: "COMPLETED", errorMessage: undefined });

  engine.deletePrinterProfile(shop, mobile.id, owner);
  expect(await engine.executePrintJob(shop, job!.id, owner)).toEqual({
    success: false,
    error: "Printer profile missing",
  });
  // The run without a profile ends before a history record is written, so the count stays at the
  // three earlier runs.
  expect(engine.listPrintHistory(shop)).toHaveLength(3);
});

test("a network printer without an address fails check and diagnostics", async () => {
  const { device } = engine.registerHardwareDevice(shop, printer, owner);
  expect((await engine.checkDeviceConnection(device!)).success).toBe(false);
  expect(await engine.runDeviceDiagnostics(shop, device!.id)).toMatchObject({ overallStatus: "FAIL" });
  expect(await engine.runDeviceDiagnostics("biz_other", device!.id)).toMatchObject({ deviceName: "Unknown Device" });
});

test("a snapshot replaces only the lists that it has, under the shop that takes it in", () => {
  const { devices } = engine.exportHardwareSnapshot("biz_other");
  engine.registerHardwareDevice(shop, printer, owner);
  // The snapshot names devices alone, so the device list shrinks to two and the four profiles
  // stay. Both devices come from the other shop and must carry the receiving shop's id afterwards.
  engine.importHardwareSnapshot(shop, { devices: devices.slice(0, 2) });
  expect(engine.listHardwareDevices(shop).map(({ businessId }) => businessId)).toEqual([shop, shop]);
  expect(engine.listPrinterProfiles(shop)).toHaveLength(4);
  expect(engine.listHardwareAuditLogs(shop)).toHaveLength(1);
});

test("80 mm paper has 48 signs a line, whatever stands on it", () => {
  // Months count from 0 here, so 2 is March and the slip must read 5/3/2026, day first.
  setClock(new Date(2026, 2, 5, 15, 5).getTime());
  const text = engine.formatInvoice80mm(payload);
  expect(text.split("\n").every((line) => line.length <= 48)).toBe(true);
  // The name is cut so that the row fills exactly 48 signs: the columns end at 2, 19, 24, 33, 38
  // and 48.
  expect(text).toContain(" 1 Chakki Aata with   12 12500.50   5%  99999.00");
  expect(text).toContain("BALANCE AMOUNT DUE:                  Rs. 4999.00");
  expect(text).toMatch(/^Invoice No: INV-1 +Date: 5\/3\/2026$/m);
});
