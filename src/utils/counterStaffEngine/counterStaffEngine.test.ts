import { afterEach, expect, test, vi } from "vitest";
import { storeAuthSession, storeStaffSession } from "../apiBase.ts";
import { writeJson } from "../documents/index.ts";
import { DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { safeStorage } from "../safeStorage.ts";
import { CounterStaffEngine as staff } from "./index.ts";

afterEach(() => {
  safeStorage.clear();
  vi.unstubAllGlobals();
});

const signIn = (role: string, more: object = {}) =>
  storeStaffSession({ token: "t", user: { id: "u1", role, fullName: "Ravi", ...more }, tenant: { id: "shop" } });

test.each([
  [
    "STAFF_WAITER",
    { accessLevel: "WAITER", role: "Waiter Staff", staffTitle: "Waiter / Captain", defaultView: "waiter-app" },
  ],
  ["KOT_MANAGER", { accessLevel: "CHEF_KITCHEN" }],
  [
    "BILLING_DESK",
    { accessLevel: "CASHIER", canAccessBilling: true, hideOwnerProfit: true, hideDeleteAndRecycleBin: true },
  ],
  ["something new", { accessLevel: "CASHIER", mode: "STAFF", isPrimaryOwner: false }],
])("%s is staff, with what that role opens", (role, expected) => {
  signIn(role);
  expect(staff.getActiveSession()).toMatchObject({ mode: "STAFF", ...expected });
  expect(staff.getCurrentActorAttribution().actorRole).toBe("STAFF");
});

test("the owner and the co-admin open everything; an empty list of modules opens nothing", () => {
  expect(staff.getActiveSession()).toMatchObject({ mode: "OWNER", staffId: "owner", staffName: "Store Admin (Owner)" });
  expect(staff.getCurrentActorAttribution()).toMatchObject({ actorId: "owner", displayLabel: "Admin (Shop Owner)" });
  signIn(" co_admin ");
  expect(staff.getActiveSession()).toMatchObject({
    isCoAdmin: true,
    accessLevel: "CO_ADMIN",
    defaultView: "dashboard",
    hideOwnerProfit: false,
  });
  signIn("STAFF_CASHIER", { allowedModules: [] });
  expect(staff.getActiveSession()).toMatchObject({ allowedModules: [], defaultView: "staff-my-ledger" });
  expect(staff.hasModuleAccess("POS_BILLING")).toBe(false);
});

test("staff accounts are the server's; a refusal leaves what this device knew", async () => {
  storeAuthSession({ token: "t", user: { id: "o", role: "OWNER" }, tenant: { id: "shop" } });
  const answers = [
    {
      success: true,
      staff: [{ id: "m1", name: "Ravi", roleCode: "STAFF_WAITER", allowedModules: ["TABLES", "UNKNOWN"] }],
    },
    { success: true, staff: { id: "m2", name: "Meena", roleCode: "STAFF_CASHIER" } },
    { error: "FORBIDDEN", message: "Only the Shop Owner can add or modify staff access." },
  ];
  const sent: unknown[] = [];
  vi.stubGlobal("fetch", async (url: string, { body, method }: RequestInit) => {
    sent.push([method, url, body && JSON.parse(String(body))]);
    return Response.json(answers.shift(), { status: answers.length ? 200 : 403 });
  });
  expect((await staff.fetchVerifiedStaff("shop"))[0]?.allowedModules).toEqual(["TABLES"]);
  await staff.addVerifiedStaff("shop", { name: " Meena ", email: " ", accessLevel: "CASHIER" });
  await expect(staff.removeVerifiedStaff("shop", "m/2")).rejects.toThrow(
    "Only the Shop Owner can add or modify staff access.",
  );
  expect(staff.getCachedVerifiedStaff("shop").map(({ id }) => id)).toEqual(["m1", "m2"]);
  expect(sent.slice(1)).toEqual([
    ["POST", "/api/tenants/staff", { name: "Meena", accessLevel: "CASHIER" }],
    ["DELETE", "/api/tenants/staff/m%2F2", undefined],
  ]);
});

test("an advance leaves the drawer as an expense, or nothing is written", () => {
  writeJson("quenvo_counter_staff_v1", { shop: [{ id: "s1", name: "Ravi", role: "Helper" }] });
  expect(() => staff.recordSalaryAdvance("shop", "s1", Number.NaN)).toThrow("Valid rakam (₹) darj karein.");
  expect(() => staff.recordSalaryAdvance("shop", "s2", 50)).toThrow("Staff member nahi mila.");
  staff.recordSalaryAdvance("shop", "s1", 500);
  expect(staff.getStaffList("shop")[0]?.advances).toMatchObject([{ amount: 500, note: "Salary / Advance to Ravi" }]);
  expect(DukanStoreEngine.getSummary("shop").netCashBalance).toBe(-500);
  expect(OfflineSyncEngine.getSnapshot().queue.map(({ type }) => type)).toEqual(["EXPENSE", "STAFF_ADVANCE"]);
});
