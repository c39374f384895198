import { expect, test } from "vitest";
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { ownerNav, staffNav } from "./mobileNav.ts";

test.each<[StaffModuleKey[], string[]]>([
  [
    ["DASHBOARD", "POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES"],
    ["Home", "Fast POS", "Khata", "Haziri"],
  ],
  [
    ["TABLES", "KDS_KITCHEN"],
    ["Tables", "Haziri"],
  ],
  [
    ["TABLES", "POS_BILLING", "MENU_CATEGORIES", "CUSTOMERS_KHATA", "DASHBOARD"],
    ["Tables", "Fast POS", "Menu", "Khata"],
  ],
  [[], ["Haziri"]],
])("staff with %j reach %j", (modules, labels) => {
  expect(staffNav(modules).map(({ label }) => label)).toEqual(labels);
});

test("an owner's fourth place is the menu in a restaurant and the stock elsewhere", () => {
  expect([ownerNav(true)[3]?.label, ownerNav(false)[3]?.label]).toEqual(["Menu", "Stock"]);
});
