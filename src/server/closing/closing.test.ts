/** The evening's closing through the real routes, with a mail server on this machine and a stand-in for WhatsApp. */
import { readdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import type { DailyClosingReport } from "../../utils/closing/index.ts";
import { createInitialState } from "../../utils/restaurantOmniEngine/floor.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { type Mailbox, openMailbox } from "../mail/testMailbox.ts";
import { writeOmniSnapshot } from "../restaurant/snapshots.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { closeWhatsAppSessions, saveTenantWhatsAppButtonConfig } from "../whatsapp/index.ts";
import { linkKeysOf } from "../whatsapp/link/keys.ts";
import { connectThrough } from "../whatsapp/sessions.ts";
import { TestWhatsApp } from "../whatsapp/testClient.ts";
import { generateDayBookPdfBuffer } from "./dayBook/index.ts";
import { formatClosingReportEmailHtml, formatClosingReportWhatsAppText } from "./messages.ts";
import { runNightlyClosing } from "./nightly.ts";
import { sentLog } from "./sentLog.ts";

let server: TestServer;
let mailbox: Mailbox;
const whatsApp = new TestWhatsApp();

beforeAll(async () => {
  server = await startTestServer();
  mailbox = await openMailbox();
  connectThrough(whatsApp);
});
afterEach(() => setClock());
afterAll(async () => {
  connectThrough();
  await mailbox.close();
  await server.stop();
});

const restaurant = (details: object = {}) => openShop(server, { businessCategory: "Restaurant / Cafe", ...details });

/** Books as an older device may have sent them; each record shows one rule. */
const evening = {
  restaurantMeta: { name: "Kesar & <Sons>" },
  menu: [{ id: "dal", name: "Dal", category: "Main Course", fullPrice: 200 }],
  bills: [
    bill("late", "2026-03-01T18:29:59Z", 400, { cashPaid: 300, items: [line("Dal", "half", 2, 100)] }),
    bill("next day", "2026-03-01T18:30:00Z", 5000),
    bill("first", "2026-02-28T18:30:00Z", 300, { items: [line("Dal", "HALF", 1, 100), line("Dal", "FULL", 0, 200)] }),
    bill("online", "2026-03-01T08:00:00Z", 350, { orderType: "ZOMATO_SWIGGY", paymentMode: "UPI" }),
    bill("credit", "2026-03-01T08:00:00Z", 250, { paymentMode: "UDHAAR", orderType: "parcel" }),
    bill("waiting", "2026-03-01T08:00:00Z", 900, { approvalStatus: "PENDING_APPROVAL" }),
    bill("without time", "", 500),
  ],
  khataCustomers: [
    { id: "k", name: "Ravi", phone: "", recoveryHistory: [{ id: "r", dateIso: "2026-03-01T09:00:00Z", amount: 300 }] },
  ],
  kitchenExpenses: [
    { id: "e1", createdAt: "2026-03-01T09:00:00Z", amount: 50, paymentMode: "CASH", note: "UPI nahi chala" },
    { id: "e2", createdAt: "2026-03-01T09:00:00Z", amount: 20, note: "paid by upi" },
    { id: "e3", createdAt: "soon", amount: 7000, note: "" },
  ],
  gallaMoneyInEntries: [{ id: "g", createdAt: "2026-03-01T03:30:00Z", amount: 1000 }],
  staffPayrollState: {
    payments: [{ id: "s", paymentDate: "2026-03-01", staffName: "Asha", mode: "GALLA", amount: 500 }],
  },
  eventOrders: [{ id: "p", payments: [{ id: "a", paymentDate: "2026-02-28", mode: "CASH", amount: 5000 }] }],
  rawMaterialState: { payments: [{ id: "v", paymentDate: "2026-03-01T10:00", mode: "BANK_TRANSFER", amount: 70 }] },
} as unknown as RestaurantOmniState;

function bill(id: string, createdAt: string, grossTotal: number, more: object = {}) {
  return { id, billNumber: id, createdAt, grossTotal, makingCostTotal: 10, paymentMode: "CASH", items: [], ...more };
}
function line(name: string, portion: string, qty: number, unitPrice: number) {
  return { dishId: "dal", name, portion, qty, unitPrice };
}

const reportOf = async (owner: SignedInPerson, date = "2026-03-01"): Promise<DailyClosingReport> =>
  (await server.call(`GET /api/tenants/closing-report?date=${date}`, undefined, owner)).body.report;

test("a day runs from midnight to midnight in India, and every rupee stands in the purse that it moved through", async () => {
  const owner = await restaurant();
  await writeOmniSnapshot(owner.shop, evening, "test");
  const report = await reportOf(owner);
  expect(report).toMatchObject({
    billsCount: 4,
    totalSales: 1300,
    cashReceived: 600,
    upiReceived: 0,
    newUdhaarGiven: 250,
    cashRecovered: 300,
    upiRecovered: 0,
    kitchenExpensesCash: 50,
    kitchenExpensesUpi: 20,
    staffPayoutsCash: 500,
    vendorPayoutsUpi: 70,
    cashInflow: 1900,
    netCashInHand: 1350,
    netUpiInBank: -90,
    netProfit: 690,
    drawer: { opening: 5000, cleared: 0, closing: 6350 },
    portionBreakdown: { halfQty: 3, halfAmount: 300, fullQty: 1, fullAmount: 200, otherQty: 0 },
    channelBreakdown: [
      { channel: "Dine-In", billsCount: 2, amount: 700 },
      { channel: "Zomato / Online", billsCount: 1, amount: 350 },
      { channel: "Parcel / Takeaway", billsCount: 1, amount: 250 },
    ],
    categoryBreakdown: [{ category: "Main Course", qty: 4, amount: 500 }],
  });
  expect(report.hourlySeries.filter(({ sales, moneyIn }) => sales + moneyIn > 0).map(({ label }) => label)).toEqual([
    "12 AM",
    "9 AM",
    "1 PM",
    "11 PM",
  ]);
  expect((await reportOf(owner, "2026-03-03")).tenDaySeries).toMatchObject([
    { label: "22/02" },
    ...Array(6).fill({}),
    { label: "01/03", sales: 1300 },
    { label: "02/03", sales: 5000 },
    { label: "03/03", sales: 0 },
  ]);
  expect((await server.call("GET /api/tenants/closing-report?date=soon", undefined, owner)).body).toMatchObject({
    error: "CLOSING_REPORT_FAILED",
  });

  const withAdvance = await reportOf(owner, "2026-02-28");
  expect(withAdvance).toMatchObject({ cashInflow: 5000, netCashInHand: 5000 });
  expect(formatClosingReportWhatsAppText(withAdvance)).toContain("Party order: *₹5,000*");

  const text = formatClosingReportWhatsAppText(report).split("\n");
  expect(text).toHaveLength(21 + 2 + 4 + 2);
  expect(text[0]).toBe("*KESAR & <SONS> — DAILY CLOSING REPORT*");
  expect(text[17]).toBe("📱 *UPI:* Aaya ₹0 | Kharcha (-) ₹90 → *Net ₹-90*");
  expect(formatClosingReportEmailHtml(report)).toContain("Kesar &amp; &lt;Sons&gt; — Daily Hisab-Kitab Closing Report");
});

test("what is given back for an older bill goes out, and is no smaller sale of the day", async () => {
  const owner = await restaurant();
  const paid = { sales: 500, cash: 500, count: 1 };
  const voided = {
    id: "late",
    kind: "BILL",
    recordId: "old",
    text: "KV-1001",
    cash: "PAID_BACK",
    was: paid,
    of: "2026-02-27T09:00:00Z",
    at: "2026-03-01T09:00:00Z",
    is: { sales: 0, cash: 0, count: 0 },
  };
  await writeOmniSnapshot(owner.shop, { ...evening, lateChanges: [voided] } as RestaurantOmniState, "test");
  const report = await reportOf(owner);
  expect(report).toMatchObject({ billsCount: 4, billedSales: 1300, cashReceived: 600, netCashInHand: 850 });
  const text = formatClosingReportWhatsAppText(report);
  expect(text).toContain("Total Sales: *₹1,300*");
  expect(text).not.toContain("KV-1001");

  // The day of the bill itself keeps it, on each line and page.
  const ownDay = await reportOf(owner, "2026-02-27");
  expect(ownDay).toMatchObject({
    billsCount: 1,
    billedSales: 500,
    channelBreakdown: [{ channel: "Dine-In", billsCount: 1, amount: 500 }],
  });
  const pages = await textOfPages(await generateDayBookPdfBuffer(ownDay));
  expect(pages[1]).toContain("1 bill(s) voided or changed on a later day: Rs. 500 less here");
  expect(pages[3]).toContain("Total Register Bills: 1");
  expect(pages[3]).toContain("Voided or changed later");
});

test("cash that a till without a network had while the drawer was cleared lies in it until the next clearance", async () => {
  const owner = await restaurant();
  const bill = { grossTotal: 100, cashPaid: 100, paymentMode: "CASH", items: [] };
  const books = {
    bills: [
      { ...bill, id: "known", createdAt: "2026-03-01T10:00:00.000Z" },
      { ...bill, id: "late", createdAt: "2026-03-01T11:00:00.000Z", countsFrom: "2026-03-01T12:00:00.001Z" },
    ],
    gallaClearances: ["2026-03-02T12:00:00.000Z", "2026-03-01T12:00:00.000Z"].map((clearedAt) => ({
      id: clearedAt,
      clearedAt,
    })),
  };
  await writeOmniSnapshot(owner.shop, books as unknown as RestaurantOmniState, "test");
  expect((await reportOf(owner)).drawer).toEqual({ opening: 0, cleared: 100, closing: 100 });
  expect((await reportOf(owner, "2026-03-02")).drawer).toEqual({ opening: 100, cleared: 100, closing: 0 });
});

const midnight = Date.parse("2026-03-01T18:35:00Z");

test("the night's report reaches each owner once, also with two servers and a mail server that refuses at first", async () => {
  const ready = await restaurant({ email: "ready@example.in" });
  const silent = await restaurant({ email: "silent@example.in" });
  const linked = await restaurant();
  const kirana = await openShop(server, { email: "kirana@example.in" });
  await writeOmniSnapshot(kirana.shop, createInitialState(kirana.shop), "test");
  // Rings everything up at the quick counter.
  const juiceBar = await restaurant({ email: "juice@example.in" });
  const sale = { id: "s1", createdAt: "2026-03-01T10:00:00.000Z", purpose: "SALE", text: "", cash: 40, upi: 0 };
  const otherMoney = [{ ...sale, sale: { count: 1, sales: 40, gst: 0, cost: 0, udhaar: 0 } }];
  await writeOmniSnapshot(juiceBar.shop, { otherMoney } as unknown as RestaurantOmniState, "test");
  for (const { shop } of [ready, silent, linked]) await writeOmniSnapshot(shop, evening, "test");
  await saveTenantWhatsAppButtonConfig(silent.shop, { nightlyClosingEnabled: false });
  await saveTenantWhatsAppButtonConfig(linked.shop, { ownerWhatsAppPhone: "9826055501" });
  await linkKeysOf(linked.shop).write("creds", "{}");
  const received = () => mailbox.messages.filter(({ content }) => content.includes("DayBook")).map(({ to }) => to);

  setClock(midnight - 10 * 60_000);
  await runNightlyClosing();
  expect(received()).toEqual([]);

  setClock(midnight);
  const { SMTP_PORT } = process.env;
  process.env.SMTP_PORT = "1";
  await runNightlyClosing();
  expect(received()).toEqual([]);
  // Within some minutes nobody asks it again: three tries are all that there are.
  for (let firing = 0; firing < 4; firing++) await runNightlyClosing();
  // Nor does a server that had a long list of shops to go through before it comes to this one.
  expect(await sentLog().take(ready.shop, "2026-03-01")).toBe(false);
  process.env.SMTP_PORT = SMTP_PORT;
  setClock(midnight + 10 * 60_000);
  await Promise.all([runNightlyClosing(), runNightlyClosing()]);
  await runNightlyClosing();
  expect(received().filter((to) => to === "ready@example.in")).toHaveLength(1);
  expect(received()).not.toContain("silent@example.in");
  expect(received()).not.toContain("kirana@example.in");
  expect(received()).toContain("juice@example.in");
  expect(await reportOf(juiceBar)).toMatchObject({
    channelBreakdown: [{ channel: "Counter", billsCount: 1, amount: 40 }],
  });
  expect(
    whatsApp.sent.filter(({ shop }) => shop === linked.shop).map(({ phone, text }) => [phone, text.slice(0, 15)]),
  ).toEqual([["919826055501", "DayBook_Kesar_S"]]);
  await closeWhatsAppSessions();

  await saveTenantWhatsAppButtonConfig(silent.shop, { nightlyClosingEnabled: true });
  setClock(midnight + 26 * 60_000);
  await runNightlyClosing();
  expect(received()).not.toContain("silent@example.in");
  setClock(midnight + 25 * 60_000);
  await runNightlyClosing();
  expect(received()).toContain("silent@example.in");
});

test("a day-book can be fetched and is kept by its day; an empty day gives back the one that was kept", async () => {
  const owner = await restaurant();
  const pdf = () => server.call("GET /api/tenants/closing-report/pdf?date=2026-03-01", undefined, owner);
  await writeOmniSnapshot(owner.shop, evening, "test");
  const drawn = await pdf();
  expect([drawn.status, drawn.body.slice(0, 5)]).toEqual([200, "%PDF-"]);
  const kept = join(server.folder, "data", "closing_pdfs", owner.shop);
  expect(readdirSync(kept)).toEqual(["2026-03-01.pdf"]);
  writeFileSync(join(kept, "notes.txt"), "");
  writeFileSync(join(kept, "2026-02-01.pdf"), "as it was");
  const archive = await server.call("GET /api/tenants/closing-report/archive", undefined, owner);
  expect(archive.body.dates).toEqual(["2026-03-01", "2026-02-01"]);
  const old = await server.call("GET /api/tenants/closing-report/pdf?date=2026-02-01", undefined, owner);
  expect(old.body).toBe("as it was");
});

test("a day-book has its four sections and numbers every page, whatever names it meets", async () => {
  const owner = await restaurant();
  const report = await reportOf(owner);
  const item = { portion: "FULL", category: "General", qty: 1, amount: 100 };
  const names = ["पनीर टिक्का ₹500", "Chef 👩‍🍳", "x".repeat(900), "", "A\nB"];
  const itemsSold = Array.from({ length: 60 }, (_, at) => ({ ...item, name: names[at % names.length]! }));
  const rent = { categoryLabel: "Rent", amount: 9000, note: "", paymentMode: "BANK_TRANSFER" };
  const pages = await textOfPages(await generateDayBookPdfBuffer({ ...report, itemsSold, expenses: [rent] }));
  expect(pages).toHaveLength(5);
  pages.forEach((text, at) => {
    expect(text).toContain(`Page ${at + 1} of 5`);
  });
  // The cook is two signs with a joiner between them.
  expect(pages[1]).toContain("Chef ??");
  expect(pages[2]).toContain("Item Name");
  expect(pages[3]).toContain("PAGE 3 · CATEGORY SALES");
  expect(pages[3]).toContain("BANK TRANSFER");
});

async function textOfPages(pdf: Buffer): Promise<string[]> {
  const { getDocument } = await import("pdfjs-dist/legacy/build/pdf.mjs");
  const document = await getDocument({ data: new Uint8Array(pdf) }).promise;
  const pages: string[] = [];
  for (let page = 1; page <= document.numPages; page++) {
    const { items } = await (await document.getPage(page)).getTextContent();
    pages.push(items.map((item) => ("str" in item ? item.str : "")).join(""));
  }
  return pages;
}
