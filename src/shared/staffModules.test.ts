/*
 * Checks how stored module lists and role codes become allowed modules, and how these decide the
 * landing view and the views that may be opened.
 */
import { expect, test } from "vitest";
import {
  ALL_STAFF_MODULE_KEYS,
  getDefaultModulesForRoleCode,
  getDefaultViewForModules,
  type StaffModuleKey,
  sanitizeAllowedModules,
} from "./staffModules.ts";
import { canAccessView } from "./views.ts";

test("a stored module list is cleaned, and only a missing one gets the role's defaults", () => {
  const stored = ["pos_billing", " Tables ", "POS_BILLING", "nonsense"];
  // The stored order stays; blanks, case, repeats and unknown names go.
  expect(sanitizeAllowedModules(stored, "STAFF_WAITER")).toEqual(["POS_BILLING", "TABLES"]);
  expect(sanitizeAllowedModules([], " co_admin ")).toEqual(ALL_STAFF_MODULE_KEYS);
  // The same empty list that leaves an admin everything leaves a cashier nothing.
  expect(sanitizeAllowedModules([], "STAFF_CASHIER")).toEqual([]);
  expect(sanitizeAllowedModules(undefined, "STAFF_CASHIER")).toHaveLength(5);
  // No preset has this code; it is recognised by the "KOT" in it.
  expect(getDefaultModulesForRoleCode("STAFF_KOT_BOY")).toEqual(["KDS_KITCHEN"]);
  expect(getDefaultModulesForRoleCode("STAFF_MANAGER")).toHaveLength(12);
  expect(getDefaultModulesForRoleCode(undefined)).toHaveLength(5);
});

// The role kind matters only together with a module: a waiter without any lands on his own ledger.
test.each<[StaffModuleKey[], string, string]>([
  [[], "WAITER", "staff-my-ledger"],
  [["POS_BILLING"], "WAITER", "waiter-app"],
  [["KDS_KITCHEN"], "CHEF_KITCHEN", "restaurant-kot"],
  [["DASHBOARD", "REPORTS_CLOSING"], "CASHIER", "dashboard"],
  [["DASHBOARD"], "CASHIER", "cashier-dashboard"],
  [["PRINTER_DEVICES"], "HELPER", "settings:thermal-printer"],
])("staff with %j as %s land on %s", (modules, kind, view) => {
  expect(getDefaultViewForModules(modules, kind)).toBe(view);
});

test("staff open only what their modules allow; settings only on the tab that is theirs", () => {
  expect(canAccessView("waiter-app", ["POS_BILLING"], false)).toBe(true);
  expect(canAccessView("settings", ["PRINTER_DEVICES"], false, "settings:thermal-printer")).toBe(true);
  expect(canAccessView("settings", ["PRINTER_DEVICES"], false, "settings:profile")).toBe(false);
  // Plain objects inherit a property called "constructor", so a view looked up by name must not
  // find it there, even with all modules allowed.
  expect(canAccessView("constructor", [...ALL_STAFF_MODULE_KEYS], false)).toBe(false);
  expect(canAccessView("anything-new", [], true)).toBe(true);
});
