import { expect, test } from "vitest";
import { ALL_STAFF_MODULE_KEYS, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { billSearch, type SearchableBooks, searchBooks, showBills } from "./paletteBooks.ts";
import { searchRoutes } from "./paletteRoutes.ts";

const owner = { mode: "OWNER" as const, allowedModules: [...ALL_STAFF_MODULE_KEYS] };
const staff = (...allowedModules: StaffModuleKey[]) => ({ mode: "STAFF" as const, allowedModules });
const places = (routes: { place: string }[]) => routes.map(({ place }) => place);

test("an empty search offers the first shortcuts that the person may open", () => {
  expect(places(searchRoutes("", owner))).toEqual([
    "dashboard",
    "cashier-dashboard",
    "waiter-app",
    "sales-pos",
    "restaurant-tables",
    "restaurant-menu",
  ]);
  expect(places(searchRoutes("", owner, false))).toEqual([
    "dashboard",
    "cashier-dashboard",
    "sales-pos",
    "customer-detailed-khata",
    "finance-expenses",
    "sales-invoices",
  ]);
  expect(places(searchRoutes("", staff("POS_BILLING")))).toEqual([
    "waiter-app",
    "sales-pos",
    "sales-invoices",
    "help-support",
  ]);
  for (const query of ["whatsapp qr", "logo", "settings", "team"]) {
    expect(places(searchRoutes(query, staff(...ALL_STAFF_MODULE_KEYS)))).not.toContain("whatsapp-connect");
    expect(places(searchRoutes(query, staff(...ALL_STAFF_MODULE_KEYS)))).not.toContain("settings:general");
  }
});

test("an owner's typed search also finds the views that no menu lists", () => {
  expect(places(searchRoutes("kharcha", owner)).slice(0, 2)).toEqual(["finance-expenses", "cashier-dashboard"]);
  expect(places(searchRoutes("online storefront", owner))).toEqual(["online-storefront"]);
  expect(searchRoutes("online storefront", staff(...ALL_STAFF_MODULE_KEYS))).toEqual([]);
});

test("a shopkeeper's own words lead to the right page", () => {
  const first = (query: string) => places(searchRoutes(query, owner))[0];
  const inMenu = ["admin security pin", "shop settings", "backup & data (.xlsx)", "bulk / party orders"];
  expect(inMenu.map(first)).toEqual(["settings:security-pin", "settings:general", "backup-data", "event-catering"]);
  expect(["staff & payroll", "स्टाफ और वेतन"].map(first)).toEqual(["staff", "staff"]);
  expect(["udhaar khata", "kharcha"].map(first)).toEqual(["customer-detailed-khata", "finance-expenses"]);
  const spelt = [
    ["hisaab", "hisab"],
    ["udhar khaata", "udhaar khata"],
    ["dukaan ka naam", "dukan ka nam"],
  ] as const;
  for (const [one, other] of spelt) expect([one, first(one)]).toEqual([one, first(other) ?? "nothing"]);
  expect(first("kisht")).toBe("emi-device-lock");
  expect(["galla band", "naya item", "wapas", "munafa", "hisab"].map(first)).toEqual([
    "daily-closing",
    "sales-pos",
    "sales-invoices",
    "daily-closing",
    "daily-closing",
  ]);
});

test("the books answer a few of each kind, and only what the person may see", () => {
  const dish = (index: number) => ({ id: `d${index}`, name: `Dal ${index}`, category: "Main", fullPrice: 1180 });
  const books = {
    people: [
      { id: "c1", name: "Dalip Singh", mobile: "9826041200", due: 70 },
      { id: "c2", name: "Dalbir", mobile: "", due: -5 },
    ],
    bills: [
      { id: "b1", billNumber: "BILL-1001", customerName: "Dalip", grandTotal: 50 },
      { id: "b2", billNumber: "1002", tableLabel: "Dalan 2", grossTotal: 60 },
      { id: "b3", billNumber: "1003", tableLabel: "Table 3", grossTotal: 70 },
      { id: "b4", billNumber: "1004", customerName: "Guest", grandTotal: 80, items: [{ detail: "Batch DAL-7" }] },
    ],
    dishes: Array.from({ length: 10 }, (_, index) => dish(index)),
    stock: [{ id: "s", name: "Dal", category: "Kirana", availableQty: 4, unit: "Kg" }],
    rawMaterials: [],
  } as unknown as SearchableBooks;
  const admin = { mode: "OWNER" as const, canAccessBilling: true, canAccessStock: true, canAccessKhata: true };
  const found = searchBooks("dal", books, admin);
  expect(found.customers).toEqual([
    { id: "c1", name: "Dalip Singh", phone: "9826041200", due: 70 },
    { id: "c2", name: "Dalbir", phone: "", due: 0 },
  ]);
  const bills = showBills(books.bills.filter(billSearch("dal", admin)!), admin);
  expect(bills.map(({ customer, target }) => [customer, target])).toEqual([
    ["Dalip", "sales-invoices"],
    ["Dalan 2", "sales-invoices"],
    ["Guest", "sales-invoices"],
  ]);
  expect([found.items.length, found.items[0]?.sub]).toEqual([8, "Main · Full ₹1,180"]);

  const waiter = { mode: "STAFF" as const, canAccessBilling: false, canAccessStock: false, canAccessKhata: false };
  expect([searchBooks("dal", books, waiter).customers, billSearch("dal", waiter)]).toEqual([[], undefined]);
});
