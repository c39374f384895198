import { expect, test } from "vitest";
import { ALL_STAFF_MODULE_KEYS, type StaffModuleKey } from "../../../shared/staffModules.ts";
import { buildSidebarMenu, isEntryLit, isItemLit } from "./menu.ts";

const menu = (isRestaurant: boolean, modules?: StaffModuleKey[], sellsInInstalments = false) =>
  buildSidebarMenu({
    isRestaurant,
    sellsInInstalments,
    person: { mode: modules ? "STAFF" : "OWNER", allowedModules: modules ?? ALL_STAFF_MODULE_KEYS },
    t: (_key, fallback) => fallback ?? "",
  });
const outline = (entries: ReturnType<typeof menu>) =>
  entries.map((entry) =>
    "group" in entry ? `${entry.group}: ${entry.items.map((item) => item.target).join(" ")}` : entry.target,
  );

test("an owner sees the whole menu of his kind of shop", () => {
  expect(outline(menu(true))).toEqual([
    "dashboard",
    "sales-pos",
    "sales-invoices",
    "event-catering",
    "restaurant-menu:READY_MENU",
    "raw-materials",
    "customers",
    "accounts-reports: finance-expenses monthly-profit-margin daily-closing",
    "whatsapp-connect",
    "settings-staff: staff settings:security-pin settings:thermal-printer backup-data settings:general help-support",
  ]);
  expect(outline(menu(false, undefined, true))[1]).toContain("emi-device-lock");
});

test("staff see only what the owner opened to them, and always help", () => {
  expect(outline(menu(false, ["POS_BILLING"], true))).toEqual([
    "staff-my-ledger",
    "pos-orders: sales-pos sales-invoices event-catering",
    "settings-staff: help-support",
  ]);
  expect(outline(menu(true, ["TABLES"]))).toEqual(["staff-my-ledger", "waiter-app", "settings-staff: help-support"]);
  expect(outline(menu(false, ["PRINTER_DEVICES"])).at(-1)).toBe(
    "settings-staff: settings:thermal-printer help-support",
  );
});

test("the entry of the open view is lit, also by its neighbours", () => {
  const entries = menu(true);
  const lit = (view: string) => outline(entries.filter((entry) => isEntryLit(entry, view)));
  expect([lit("cashier-dashboard"), lit("inventory"), lit("daily-closing")]).toEqual([
    ["dashboard"],
    ["raw-materials"],
    ["accounts-reports: finance-expenses monthly-profit-margin daily-closing"],
  ]);
  const settings = entries.at(-1)!;
  expect(
    "group" in settings &&
      settings.items.filter((item) => isItemLit(item, "settings:thermal-printer")).map((item) => item.target),
  ).toEqual(["settings:thermal-printer"]);
});
