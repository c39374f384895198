/*
 * Checks how printer preferences are read, repaired and saved, and how dates, tax lines and the
 * shop's header reach a slip. Each test begins with cleared storage and a stubbed fetch that logs
 * requests in a shared list, so a save can be followed from storage to the profile and on to the
 * server call. Tests that need a profile use a business id of their own.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeAuthSession } from "../../utils/authSession.ts";
import { getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { formatReceiptDateAndTime } from "../../utils/printing/moment.ts";
import { taxLines } from "../../utils/printing/receiptFacts.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import {
  DEFAULT_PRINTER_PREFS,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  PRINTER_PREFS_STORAGE_KEY,
  saveThermalPrinterPrefs,
} from "./preferences.ts";
import { getReceiptShopHeader, shopDetails } from "./shopHeader.ts";

const sent: unknown[] = [];
beforeEach(() => {
  safeStorage.clear();
  // Emptied in place, because the stub and the tests hold the same array.
  sent.length = 0;
  vi.stubGlobal("fetch", async (path: string, { body }: RequestInit) => {
    sent.push([path, JSON.parse(String(body))]);
    return Response.json({ success: true });
  });
});
afterEach(() => vi.unstubAllGlobals());

// A port must be a finite number above 0, else it is 9100. Margins are held within 0 to 8 and keep
// their fraction, while feed lines are rounded, 2.6 to 3. Unknown words such as LAN or A4 give way
// to the default, and automatic reconnection is off only when false was stored.
test.each([
  [{ wifiPort: 0 }, { wifiPort: 9100 }],
  [{ wifiPort: 70000 }, { wifiPort: 70000 }],
  [
    { marginLeftMm: 12, marginRightMm: -1 },
    { marginLeftMm: 8, marginRightMm: 0 },
  ],
  [
    { cutFeedLines: 2.6, marginLeftMm: 2.5 },
    { cutFeedLines: 3, marginLeftMm: 2.5 },
  ],
  [
    { mode: "LAN", paperWidth: "A4" },
    { mode: "WIFI", paperWidth: "80mm", bluetoothAutoConnect: true },
  ],
])("stored %j reads as %j", (stored, read) => {
  safeStorage.setItem(PRINTER_PREFS_STORAGE_KEY, JSON.stringify(stored));
  expect(getThermalPrinterPrefs()).toMatchObject(read);
});

test("damaged preferences are the usual ones", () => {
  // Broken JSON makes the parser throw, which ends in the defaults. The business has no record of
  // its own, so the reading falls back to this key for the whole device.
  safeStorage.setItem(PRINTER_PREFS_STORAGE_KEY, "{");
  expect(getThermalPrinterPrefs("t1")).toEqual(DEFAULT_PRINTER_PREFS);
});

test("the size of the logo goes with the shop: into its profile and to its other devices", () => {
  updateBusinessProfile("t2", { businessName: "Gupta" }, "x");
  // 0 counts as not given and becomes 100; 30 is raised to 50 and 151.4 lowered to 150.
  expect(
    [0, 30, 151.4].map((size) => saveThermalPrinterPrefs({ logoZoomPercent: size }, "t2").logoZoomPercent),
  ).toEqual([100, 50, 150]);
  // The prefix must survive: the invoice settings are written as a whole, so the size has to be
  // merged into the existing ones.
  expect(getBusinessProfile("t2")?.invoiceSettings).toMatchObject({ logoZoomPercent: 150, prefix: "BILL-" });
  // Each of the three saves sends a request, so the last entry belongs to 150.
  expect(sent.at(-1)).toEqual(["/api/tenants/settings", { logoZoomPercent: 150 }]);
  // Both records have to go, since a missing one for the business falls back to the device's.
  // After that only the profile can supply the size.
  safeStorage.removeItem(PRINTER_PREFS_STORAGE_KEY);
  safeStorage.removeItem(`${PRINTER_PREFS_STORAGE_KEY}_t2`);
  expect(getThermalPrinterPrefs("t2").logoZoomPercent).toBe(150);
});

test("only a LAN printer that somebody set up is waited for", () => {
  expect(isLanPrinterChosen()).toBe(false);
  saveThermalPrinterPrefs({ mode: "WIFI", autoPrintOnSave: true });
  // Choosing the mode alone does not count, as the saved address is still the default one.
  expect(isLanPrinterChosen()).toBe(false);
  saveThermalPrinterPrefs({ wifiIp: "192.168.1.50" });
  // A later save without an address must carry the earlier choice along.
  saveThermalPrinterPrefs({ autoPrintKot: true });
  expect(isLanPrinterChosen()).toBe(true);
  // A record of an older version, which did not say so.
  safeStorage.setItem(PRINTER_PREFS_STORAGE_KEY, JSON.stringify({ mode: "WIFI", wifiIp: "192.168.1.100" }));
  // A missing mark counts as chosen; only a stored false denies it.
  expect(isLanPrinterChosen()).toBe(true);
});

// The day comes before the month, seconds are dropped, and midnight is 12:00 AM.
test.each([
  ["05/03/2026, 3:05:10 pm", "05-03-2026", "03:05 PM"],
  ["5 Mar 2026, 15:05", "05-03-2026", "03:05 PM"],
  ["31 December 2026, 12:00 am", "31-12-2026", "12:00 AM"],
])("%s prints as %s %s", (text, dateStr, timeStr) => {
  expect(formatReceiptDateAndTime("no date", text)).toEqual({ dateStr, timeStr });
});

test("the odd paisa goes to CGST, and nothing is taxed unless the bill says so", () => {
  // Half of 18.37 is 9.185, so CGST is rounded up to 9.19 and SGST takes the remaining 9.18.
  // Leaving noGst out gives no tax lines at all; it has to be false.
  const bill = { billNumber: "1", items: [], grandTotal: 0, gstTotal: 18.37, gstRatePercent: 18 };
  expect(taxLines(bill)).toEqual([]);
  expect(taxLines({ ...bill, noGst: false })).toEqual([
    { label: "CGST (9.0%)", amount: 9.19 },
    { label: "SGST (9.0%)", amount: 9.18 },
  ]);
  expect(taxLines({ ...bill, noGst: false, taxMode: "IGST" })).toEqual([{ label: "IGST (18.0%)", amount: 18.37 }]);

  // Goods of two rates: each says its own tax, and together they come to the bill's to the paisa.
  const items = [
    { name: "Atta", price: 100, quantity: 1, gstRate: 5 },
    { name: "Soap", price: 74.3, quantity: 1, gstRate: 18 },
    { name: "Doodh", price: 60, quantity: 1, gstRate: 0 },
  ];
  // Atta gives 5% of 100 = 5, and Soap 18% of 74.3 = 13.374, printed as 13.37; together 18.37. An
  // item at rate 0 adds no line.
  expect(taxLines({ ...bill, items, noGst: false })).toEqual([
    { label: "CGST (2.5%)", amount: 2.5 },
    { label: "SGST (2.5%)", amount: 2.5 },
    { label: "CGST (9.0%)", amount: 6.69 },
    { label: "SGST (9.0%)", amount: 6.68 },
  ]);
  expect(taxLines({ ...bill, items, noGst: false, taxMode: "GST" })).toEqual([
    { label: "GST (5.0%)", amount: 5 },
    { label: "GST (18.0%)", amount: 13.37 },
  ]);
});

test("the shop's header leaves out what the shop has not told, and a hidden logo", () => {
  const { invoiceSettings, address } = updateBusinessProfile("t3", { businessName: "Asha Store" }, "x");
  updateBusinessProfile(
    "t3",
    {
      logoUrl: "data:image/png,a",
      ownerMobile: " 98260 41200 ",
      address: { ...address, addressLine1: "Main Road", city: "Pune", postalCode: "411001" },
      invoiceSettings: { ...invoiceSettings, showLogo: false },
    },
    "x",
  );
  // Hiding the logo removes both forms of it although an address for it is stored. Nobody is
  // signed in yet, so the cashier is a general title.
  expect(getReceiptShopHeader("t3")).toMatchObject({
    shopName: "Asha Store",
    logoUrl: undefined,
    monoLogoUrl: undefined,
    address: "Main Road, Pune, 411001",
    cashierName: "Shop Owner",
  });
  expect(getReceiptShopHeader()).toMatchObject({ shopName: "Quenvo Rezu", cashierName: "Admin" });
  // The session holds only the fields this test needs, and the cast lets it past the type. From
  // here on the cashier is the signed-in user.
  storeAuthSession({
    token: "t",
    user: { id: "u", role: "CO_ADMIN", fullName: "Ravi" },
    tenant: { id: "t3" },
  } as never);
  expect(getReceiptShopHeader("t3").cashierName).toBe("Ravi");
  // This shorter form leaves out the postal code and trims the spaces around the phone number.
  expect(shopDetails("t3")).toEqual({
    shopName: "Asha Store",
    shopAddress: "Main Road, Pune",
    shopPhone: "98260 41200",
    tagline: undefined,
  });
});
