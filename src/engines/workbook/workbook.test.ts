import { execFileSync, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { strFromU8, unzipSync } from "fflate";
import readSheets from "read-excel-file/node";
import { beforeEach, expect, test } from "vitest";
import writeExcelFile from "write-excel-file/node";
import { setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { exportLocalStorageSnapshot } from "../backup/clientSnapshot.ts";
import { readBody } from "../backup/createBackup.ts";
import { backupStorage, createBackup, getBackupAuditLogs } from "../backup/index.ts";
import { bookOneDay } from "../backup/testShop.ts";
import { planFromBill } from "../emi/billPlans.ts";
import { RawMaterialSupplierEngine } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { supplierEngine } from "../suppliers/index.ts";
import {
  buildBusinessDataset,
  changesBy,
  exportBusinessExcelBackup,
  openRollback,
  parseBusinessBackupFile,
  restoreBusinessBackup,
  summarizeBackupPackage,
} from "./index.ts";

let shop = "";
beforeEach(() => {
  shop = newId("biz_books");
});

const sell = (total: number, more: object = {}, at = shop) =>
  DukanStoreEngine.addQuickBill(
    {
      customerName: "",
      items: [{ id: "tea", name: "Tea", price: total, quantity: 1, gstRate: 0 }],
      subTotal: total,
      gstTotal: 0,
      grandTotal: total,
      paymentMode: "CASH",
      cashPaid: total,
      upiPaid: 0,
      udhaarAmount: 0,
      isGstBill: false,
      ...more,
    },
    at,
  );

/** Names that a cell, an XML part or a spreadsheet's own escapes could spoil. */
const trickyNames = [
  'बड़ा <कुल्हड़> & "Sons"',
  "_x0041_ \u0085 tab\t",
  "  Asha  ",
  `${"क".repeat(30_000)} end`,
  "😀".repeat(20_000),
];
function fillCounter(): void {
  for (const customerName of trickyNames) sell(100.05, { customerName });
  sell(300, {
    customerName: "Ramesh",
    customerPhone: "9811122233",
    paymentMode: "UDHAAR",
    cashPaid: 0,
    udhaarAmount: 300,
  });
}

const fileOf = (content: BlobPart, name: string) => new File([content], name, { lastModified: 1_767_000_000_000 });
const booksOf = (business: string) => JSON.parse(JSON.stringify(DukanStoreEngine.getState(business)));
function officeOf(business: string) {
  const { sales, financial, auditLogs: _, industry: _modules, ...books } = readBody(business);
  const answers = { idempotency: [], outboxEvents: [] };
  return JSON.parse(
    JSON.stringify({ ...books, sales: { ...sales, ...answers }, financial: { ...financial, ...answers } }),
  );
}
const actor = { actorEmail: "asha@example.test", actorRole: "OWNER" };
const restore = (parsed: Awaited<ReturnType<typeof parseBusinessBackupFile>>, targetBusinessId: string) =>
  restoreBusinessBackup({ parsed, targetBusinessId, ...actor });

test("a counter comes back from its workbook to the last field, but for the PIN", async () => {
  fillCounter();
  DukanStoreEngine.syncAdminSecurityPinMeta(shop, { pinHash: "secret", pinLength: 4, updatedAt: "", updatedBy: "" });
  const { blob, filename, data } = await exportBusinessExcelBackup(shop, "Asha Tea & Snacks");
  expect(filename).toMatch(/^Asha-Tea-Snacks-Full-Backup-\d{4}-\d\d-\d\d\.xlsx$/);
  const parsed = await parseBusinessBackupFile(fileOf(blob, filename), shop);
  expect(parsed).toMatchObject({ fileKind: "XLSX", businessId: shop, kpis: data.kpis, dailyPnl: data.dailyPnl });

  const other = newId("biz_new_pc");
  expect(await restore(parsed, other)).toMatchObject({ restoredBills: 6, restoredCustomers: 1 });
  const { adminSecurityPinHash, adminSecurityPinLength, adminSecurityPinUpdatedAt, ...books } = booksOf(shop);
  expect(booksOf(other)).toEqual(books);
  expect(JSON.stringify(parsed)).not.toContain("secret");
});

test("the file is one that spreadsheets open: six sheets, three charts, and a hidden one", async () => {
  fillCounter();
  const { blob } = await exportBusinessExcelBackup(shop, "Asha");
  const bytes = await blob.arrayBuffer();
  const parts = unzipSync(new Uint8Array(bytes));
  const text = (path: string) => strFromU8(parts[path]!);
  expect(text("xl/workbook.xml")).toMatch(/<sheet name="_ZR_RESTORE"[^>]* state="veryHidden"/);
  expect(text("xl/worksheets/sheet3.xml")).toMatch(/<c r="F2"[^>]*><f>C2-D2-E2<\/f><v>/);
  const chart = text("xl/charts/chart3.xml");
  expect(chart).toContain("<c:f>&apos;Date-Wise Profit, Loss &amp; Income&apos;!$E$2:$E$2</c:f>");
  expect(text("xl/worksheets/sheet1.xml")).toContain('<drawing r:id="rIdDrawing1"/></worksheet>');
});

test("a workbook with one byte changed is refused, or still says the same", async () => {
  fillCounter();
  const { blob } = await exportBusinessExcelBackup(shop, "Asha");
  const whole = new Uint8Array(await blob.arrayBuffer());
  let refused = 0;
  for (let at = 5; at < whole.length; at += Math.ceil(whole.length / 60)) {
    const copy = whole.slice();
    copy[at]! ^= 0x10;
    try {
      const { dukanSnapshot, kpis } = await parseBusinessBackupFile(fileOf(copy, "a.xlsx"), shop);
      expect([dukanSnapshot?.bills.length, kpis.totalSales]).toEqual([6, 800.25]);
    } catch (error) {
      expect(String(error)).toContain("damaged");
      refused++;
    }
  }
  expect(refused).toBeGreaterThan(40);
});

const hasOffice = spawnSync("soffice", ["--version"]).status === 0;

test.skipIf(!hasOffice)("LibreOffice draws the charts, and the counter comes back from what it saved", async () => {
  fillCounter();
  const { blob, filename } = await exportBusinessExcelBackup(shop, "Asha");
  const folder = mkdtempSync(join(tmpdir(), "workbook-"));
  try {
    writeFileSync(join(folder, filename), new Uint8Array(await blob.arrayBuffer()));
    const profile = `-env:UserInstallation=file://${folder}/profile`;
    const saved = join(folder, "saved");
    const convert = ["--headless", "--convert-to", "xlsx", "--outdir", saved, join(folder, filename)];
    execFileSync("soffice", [profile, ...convert], { stdio: "ignore" });
    const file = readFileSync(join(saved, filename));
    const charts = Object.keys(unzipSync(new Uint8Array(file))).filter((path) => /charts\/chart\d+\.xml$/.test(path));
    expect(charts).toHaveLength(3);
    const other = newId("biz_new_pc");
    await restore(await parseBusinessBackupFile(fileOf(file, filename), shop), other);
    expect(booksOf(other)).toEqual(booksOf(shop));
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
});

test("without its hidden sheet a workbook rebuilds the counter, and nothing that stands in other books", async () => {
  sell(50, { invoiceNumber: "ZR-DUKAN-318270" });
  sell(100, { paymentMode: "CARD" });
  const { blob } = await exportBusinessExcelBackup(shop, "Asha");
  const sheets = (await readSheets(await blob.arrayBuffer())).filter(({ sheet }) => sheet !== "_ZR_RESTORE");
  const saved = await writeExcelFile(sheets.map(({ sheet, data }) => ({ sheet, data }))).toBuffer();
  const parsed = await parseBusinessBackupFile(fileOf(saved as BlobPart, "a.xlsx"), shop);
  expect(parsed.dukanSnapshot).toBeNull();
  const other = newId("biz_new_pc");
  sell(5, {}, other);
  await restore(parsed, other);
  const { bills } = DukanStoreEngine.getState(other);
  expect(bills).toMatchObject([{ grandTotal: 50 }, { grandTotal: 100, paymentMode: "CASH", cashPaid: 100 }]);
  expect(sell(5, {}, other).billNumber).toBe("BILL-1003");
});

test("an older copy keeps today's books beside it, and bill numbers go on after the last that was given", async () => {
  sell(10);
  sell(15, { invoiceNumber: "ZR-DUKAN-318270" });
  const { blob } = await exportBusinessExcelBackup(shop);
  const friday = await parseBusinessBackupFile(fileOf(blob, "friday.xlsx"), shop);
  sell(20);
  sell(30);
  const restoring = restore(friday, shop);
  expect(sell(35).billNumber).toBe("BILL-1004");
  await restoring;
  expect(sell(40).billNumber).toBe("BILL-1005");
  const [completed, started] = getBackupAuditLogs(shop);
  expect([completed!.action, started!.action]).toEqual(["RESTORE_COMPLETED", "RESTORE_STARTED"]);
  const kept = await backupStorage.getRollbackSnapshot(String(started!.metadata!.rollbackId));
  expect(kept).toMatchObject({
    dukanSnapshot: { bills: [35, 30, 20, 15, 10].map((grandTotal) => ({ grandTotal })) },
  });
});

test("a file with a count of bills that no shop has written leaves each next bill a number of its own", async () => {
  const books = { ...booksOf(shop), bills: [], lastBillSequence: 1e300 };
  await restore(await parseBusinessBackupFile(fileOf(JSON.stringify(books), "odd.json"), shop), shop);
  expect([sell(10).billNumber, sell(20).billNumber]).toEqual(["BILL-1001", "BILL-1002"]);
});

test("bills that a new PC wrote before the old one's came back are named as lost, though their numbers are the same", async () => {
  sell(10);
  const { blob } = await exportBusinessExcelBackup(shop);
  const newPc = newId("biz_new_pc");
  sell(10, {}, newPc);
  const parsed = await parseBusinessBackupFile(fileOf(blob, "friday.xlsx"), newPc);
  expect(changesBy(parsed, newPc).lostBills).toEqual({ count: 1, total: 10 });
  expect(changesBy(parsed, shop).lostBills.count).toBe(0);
  const visible = { ...parsed, dukanSnapshot: null };
  expect(changesBy(visible, shop).lostBills.count).toBe(0);
});

test("an older copy of a restaurant's counter takes nothing off what its guests owe, and says so before", async () => {
  const dine = (total: number) => {
    const dal = { dishId: "dal", name: "Dal", portion: "FULL", unitPrice: total, unitMakingCost: 0, qty: 1 } as const;
    RestaurantOmniEngine.sendKotToKitchen(shop, "T1", [{ ...dal, isVeg: true }]);
    const guest = { customerName: "Ramesh", customerPhone: "9811122233" };
    RestaurantOmniEngine.settleTableBill(shop, "T1", "UDHAAR", guest);
  };
  const owed = () => DukanStoreEngine.getState(shop).customers.map(({ totalUdhaar }) => totalUdhaar);
  dine(70);
  const { blob } = await exportBusinessExcelBackup(shop);
  dine(180);
  const copy = await parseBusinessBackupFile(fileOf(blob, "friday.xlsx"), shop);
  expect(changesBy(copy, shop).after.kpis.totalUdhaariPending).toBe(250);
  await restore(copy, shop);
  expect(owed()).toEqual([250]);
});

test("a new shop takes the old one's Excel file and its stock copy in either order, and neither once it sells", async () => {
  bookOneDay(shop);
  sell(10);
  const { blob } = await exportBusinessExcelBackup(shop);
  const excel = await parseBusinessBackupFile(fileOf(blob, "friday.xlsx"), shop);
  const stock = summarizeBackupPackage(await createBackup({ businessId: shop }));
  for (const [first, second] of [
    [excel, stock],
    [stock, excel],
  ] as const) {
    const newPc = newId("biz_new_pc");
    expect(changesBy(first, newPc).hasOwnBooks).toBe(false);
    await restore(first, newPc);
    expect(changesBy(second, newPc).hasOwnBooks).toBe(false);
    await restore(second, newPc);
    sell(5, {}, newPc);
    expect([first, second].map((copy) => changesBy(copy, newPc).hasOwnBooks)).toEqual([true, true]);
  }
});

test("credit that a plan has taken over is owed in neither copy's preview", async () => {
  const credit = { paymentMode: "UDHAAR", cashPaid: 0 } as const;
  sell(300, { ...credit, customerName: "Ramesh", customerPhone: "9811122233", udhaarAmount: 300 });
  sell(40, { ...credit, customerName: "Suresh", customerPhone: "9811122244", udhaarAmount: 40 });
  const [bill] = DukanStoreEngine.getState(shop).bills.filter(({ customerName }) => customerName === "Ramesh");
  planFromBill(shop, bill!, { tenureMonths: 3 });
  const { blob } = await exportBusinessExcelBackup(shop);
  const excel = await parseBusinessBackupFile(fileOf(blob, "friday.xlsx"), shop);
  const copies = [excel, summarizeBackupPackage(await createBackup({ businessId: shop }))];
  for (const copy of copies) {
    const { now, after } = changesBy(copy, shop);
    expect([now.kpis.totalUdhaariPending, after.kpis.totalUdhaariPending]).toEqual([40, 40]);
  }
  // A plan made since then leaves Mahesh an advance without its bill, and a debt without the plan; Suresh owes his 40 either way.
  sell(500, { ...credit, customerName: "Mahesh", customerPhone: "9811122255", udhaarAmount: 500 });
  planFromBill(shop, DukanStoreEngine.getState(shop).bills[0]!, { tenureMonths: 3 });
  expect(copies.map((copy) => changesBy(copy, shop).after.kpis.totalUdhaariPending)).toEqual([40, 540]);
  expect(copies.map((copy) => changesBy(copy, shop).plansWithoutBill)).toEqual([1, 0]);
});

test("who stands with his mobile in one khata only is one person in the preview, too", async () => {
  const copyNow = async () =>
    parseBusinessBackupFile(fileOf((await exportBusinessExcelBackup(shop)).blob, "friday.xlsx"), shop);
  const copy = await copyNow();
  const owner = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
  customerEngine.createCustomer(shop, owner, { name: "Ramesh", mobile: "9811122233" });
  sell(300, { paymentMode: "UDHAAR", cashPaid: 0, customerName: "Ramesh", customerPhone: "", udhaarAmount: 300 });
  const { now, after } = changesBy(copy, shop);
  expect([now.kpis.totalUdhaariPending, after.kpis.totalUdhaariPending]).toEqual([300, 0]);
  // The copy knows him by his name, and a plan that was made since stands against what he owes in it.
  const nameless = await copyNow();
  const cycle = { paymentMode: "UDHAAR", cashPaid: 0, customerName: "Ramesh", customerPhone: "9811122233" };
  planFromBill(shop, sell(200, { ...cycle, udhaarAmount: 200 }), { tenureMonths: 3 });
  expect(changesBy(nameless, shop).after.kpis.totalUdhaariPending).toBe(100);
});

test("what stood there before a restore can be looked at, and comes back like any other copy", async () => {
  bookOneDay(shop);
  sell(10);
  const before = { counter: booksOf(shop), backOffice: officeOf(shop) };
  const other = newId("biz_empty");
  const empty = summarizeBackupPackage(await createBackup({ businessId: other }));
  await restore({ ...empty, businessId: other }, shop);
  await restore({ ...empty, backupPackage: undefined, dukanSnapshot: DukanStoreEngine.getState(other) } as never, shop);
  expect([officeOf(shop).customers.customers, booksOf(shop).bills]).toEqual([[], []]);

  for (const { restoreId, action } of getBackupAuditLogs(shop)) {
    if (action === "RESTORE_STARTED") await restore((await openRollback(restoreId!, shop))!, shop);
  }
  const { purchases, ...office } = before.backOffice;
  // Numbers that have been counted on meanwhile are not given again.
  expect(officeOf(shop)).toEqual({ ...office, purchases: { ...purchases, sequence: 1000 } });
  expect(booksOf(shop)).toEqual(before.counter);
});

test("every kind of JSON file is known, and every other one refused in a sentence", async () => {
  sell(10);
  const counter = JSON.stringify(DukanStoreEngine.getState(shop));
  const windows = { clientSnapshot: { entries: { [`zr_${shop}_dukan_store_v1`]: counter } } };
  for (const text of [counter, JSON.stringify(windows)]) {
    expect(await parseBusinessBackupFile(fileOf(text, "Copy.JSON"), shop)).toMatchObject({
      businessId: "restored_json",
      shopName: "Copy",
      kpis: { totalBills: 1, totalSales: 10, totalCogs: 7.6 },
    });
  }
  const read = (text: BlobPart, name: string) => parseBusinessBackupFile(fileOf(text, name), shop);
  await expect(read("{}", "a.json")).rejects.toThrow(
    "Invalid JSON backup: MISSING_METADATA: Backup metadata header is missing.",
  );
  await expect(read('{"capturedFiles":[],"clientSnapshot":null}', "a.json")).rejects.toThrow("settings and no bills");
  await expect(read(counter.slice(0, -9), "a.json")).rejects.toThrow("This file is damaged, or was not copied whole.");
  const odd = await read('{"bills":[null,{"id":"b1"}],"customers":[7]}', "a.json");
  expect(odd.kpis.totalBills).toBe(1);
  await expect(read("a,b", "a.csv")).rejects.toThrow("This is no Excel file.");
  const huge = Object.defineProperty(fileOf("{}", "a.json"), "size", { value: 200_000_000 });
  await expect(parseBusinessBackupFile(huge, shop)).rejects.toThrow("too large for a shop's backup (200 MB)");
});

test("a new PC gets every book out of a copy by the Windows program; books that a device has stay", async () => {
  bookOneDay(shop);
  sell(10);
  const [{ sales, ...office }, counter] = [officeOf(shop), booksOf(shop)];
  // A setting, which the server has as well.
  const { gstBilling: _, ...invoices } = sales;
  const text = JSON.stringify({ clientSnapshot: exportLocalStorageSnapshot() });
  const putBack = async (copy = text) =>
    restore(await parseBusinessBackupFile(fileOf(copy, "backup-2026-03-03-0905.json"), shop), shop);
  safeStorage.clear();
  expect((await putBack()).message).toMatch(/1 bill\(s\).* \d+ other book\(s\)/);
  expect([officeOf(shop), booksOf(shop)]).toEqual([{ ...office, sales: invoices }, counter]);

  await putBack(text.replaceAll("Amrit Dairy", "An older name"));
  expect(officeOf(shop)).toEqual({ ...office, sales: invoices });
});

test("the figures count nothing twice and nothing that was taken back", async () => {
  bookOneDay(shop);
  const live = buildBusinessDataset(shop);
  expect(live).toMatchObject({ shopName: "Asha Kirana", kpis: { totalBills: 1, totalSales: 100, totalExpenses: 0 } });
  expect(live.inventory).toMatchObject([{ itemName: "Soap", quantity: 17, stockValue: 17 * 70.8 }]);

  RestaurantOmniEngine.addKhataCustomer?.(shop, {
    name: "Ramesh",
    phone: "+91 98111 22233",
    openingUdhaar: 300,
  } as never);
  sell(300, {
    customerName: "Ramesh",
    customerPhone: "9811122233",
    paymentMode: "UDHAAR",
    cashPaid: 0,
    udhaarAmount: 300,
  });
  const { customerUdhaari } = buildBusinessDataset(shop);
  expect(customerUdhaari.filter(({ note }) => note === "Restaurant Khata")).toEqual([]);

  // Brought back the next day, it is a udhaar bill on both.
  const [bill] = DukanStoreEngine.getState(shop).bills;
  setClock(Date.now() + 86_400_000);
  DukanStoreEngine.voidQuickBill(bill!.id, "Wapas", "Asha", shop);
  const ofBill = buildBusinessDataset(shop).dailyBills.filter(({ billNo }) => billNo.startsWith(bill!.billNumber));
  expect(ofBill.map(({ total, mode }) => [total, mode])).toEqual([
    [-300, "UDHAAR"],
    [300, "UDHAAR"],
  ]);
  setClock();

  const backup = await createBackup({ businessId: shop });
  const summary = summarizeBackupPackage(backup, "Snapshot");
  expect(summary).toMatchObject({ shopName: "Asha Kirana", fileKind: "JSON", inventory: [{ quantity: 17 }] });
});

test("goods that went back to a supplier were neither bought nor paid", () => {
  const asha = { id: "u1", name: "Asha" };
  const outcome = supplierEngine.createSupplier(shop, asha, { name: "Balaji", mobile: "9827100002" });
  if (!outcome.success) throw new Error(outcome.error);
  const { id: supplierId } = outcome.supplier;
  const post = (referenceType: "PURCHASE_INVOICE" | "PURCHASE_RETURN" | "SUPPLIER_PAYMENT", sum: number) => {
    const sums = { debit: Math.max(0, 0 - sum), credit: Math.max(0, sum) };
    const entry = { supplierId, entryType: referenceType, referenceType, referenceId: newId("ref"), description: "" };
    expect(supplierEngine.postSupplierLedgerEntry(shop, asha, { ...entry, ...sums })).toMatchObject({ success: true });
  };
  post("PURCHASE_INVOICE", 26_250);
  post("PURCHASE_RETURN", -25_000);
  post("SUPPLIER_PAYMENT", -250);
  expect(buildBusinessDataset(shop).vendorPayables).toMatchObject([
    { vendorName: "Balaji", totalPurchases: 1250, paidAmount: 250, pendingDue: 1000 },
  ]);

  // What he brought earlier stands in the vendor khata. Paying for goods is no kharcha, neither now nor in a copy.
  const goods = { itemName: "Button", quantity: 5, unit: "Dozen", purchaseAmount: 200, purchaseDate: "2026-01-05" };
  const vendor = { supplierName: "Balaji", supplierMobile: "9827100002", category: "General" };
  RawMaterialSupplierEngine.addPurchaseEntry(shop, { ...vendor, ...goods, paidNowAmount: 150 });
  const live = buildBusinessDataset(shop);
  expect(live.vendorPayables).toMatchObject([{ pendingDue: 1050, lastDate: todayKey() }]);
  expect([live.kpis.totalExpenses, changesBy(live, shop).after.kpis.totalExpenses]).toEqual([0, 0]);
});

test("a copy tells of an invoice on khata and of a voucher that nobody has paid as the shop itself does", async () => {
  await bookOneDay(shop);
  const live = buildBusinessDataset(shop);
  const copied = summarizeBackupPackage(await createBackup({ businessId: shop }));
  expect(copied.dailyBills).toMatchObject(live.dailyBills);
  expect(live.dailyBills).toMatchObject([{ paid: 0, udhaari: 118, mode: "UDHAAR" }]);
  expect([live, copied].map(({ kpis }) => kpis.totalExpenses)).toEqual([0, 0]);
});
