import { expect, test } from "vitest";
import { ALL_STAFF_MODULE_KEYS, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { billSearch, type SearchableBooks, searchBooks, showBills } from "./paletteBooks.ts";
import { searchRoutes } from "./paletteRoutes.ts";

const owner = { mode: "OWNER" as const, allowedModules: [...ALL_STAFF_MODULE_KEYS] };
const staff = (...allowedModules: StaffModuleKey[]) => ({ mode: "STAFF" as const, allowedModules });
const ids = (routes: { id: string }[]) => routes.map(({ id }) => id);

test("an empty search offers the first shortcuts that the person may open", () => {
  expect(ids(searchRoutes("", owner))).toEqual([
    "nav_dash",
    "nav_cashier",
    "nav_waiter",
    "nav_pos",
    "nav_tables",
    "nav_menu",
  ]);
  expect(ids(searchRoutes("", staff("POS_BILLING")))).toEqual(["nav_waiter", "nav_pos", "nav_bills", "nav_help"]);
  for (const query of ["whatsapp qr", "logo", "settings", "team"]) {
    expect(ids(searchRoutes(query, staff(...ALL_STAFF_MODULE_KEYS)))).not.toContain("nav_wa_qr");
    expect(ids(searchRoutes(query, staff(...ALL_STAFF_MODULE_KEYS)))).not.toContain("nav_settings");
  }
});

test("an owner's typed search also finds the views that no menu lists", () => {
  expect(ids(searchRoutes("kharcha", owner)).slice(0, 2)).toEqual(["nav_cashier", "nav_exp"]);
  expect(ids(searchRoutes("online storefront", owner))).toEqual(["view_online-storefront"]);
  expect(searchRoutes("online storefront", staff(...ALL_STAFF_MODULE_KEYS))).toEqual([]);
});

test("the books answer a few of each kind, and only what the person may see", () => {
  const dish = (index: number) => ({ id: `d${index}`, name: `Dal ${index}`, category: "Main", fullPrice: 1180 });
  const books = {
    customers: [
      { id: "c1", name: "Dalip", phone: "9826041200", totalUdhaar: 10 },
      { id: "c2", name: "Dalbir", totalUdhaar: 0 },
    ],
    khataCustomers: [{ id: "c1", name: "Dalip Singh", phone: "9826041200", totalUdhaar: 70 }],
    bills: [
      { id: "b1", billNumber: "BILL-1001", customerName: "Dalip", grandTotal: 50 },
      { id: "b2", billNumber: "1002", tableLabel: "Dalan 2", grossTotal: 60 },
      { id: "b3", billNumber: "1003", tableLabel: "Table 3", grossTotal: 70 },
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
    ["Dalan 2", "sales-pos"],
  ]);
  expect([found.items.length, found.items[0]?.sub]).toEqual([8, "Main · Full ₹1,180"]);

  const waiter = { mode: "STAFF" as const, canAccessBilling: false, canAccessStock: false, canAccessKhata: false };
  expect([searchBooks("dal", books, waiter).customers, billSearch("dal", waiter)]).toEqual([[], undefined]);
});
