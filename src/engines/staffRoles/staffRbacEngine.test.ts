/** What the verification suite does not hold: a real shop's records, sessions over time, and refusals in words. */
import { afterAll, afterEach, expect, test, vi } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { PERMISSION_CATALOGUE, SYSTEM_ROLE_PERMISSIONS, StaffRbacEngine as staff } from "./index.ts";

afterEach(() => setClock());
// Puts back the globals that were replaced through vi.stubGlobal, once the last test has run.
afterAll(() => vi.unstubAllGlobals());

const owner = { id: "user_owner_01", name: "Asha", role: "OWNER" };
const device = { deviceName: "Counter", browser: "Chromium", ipAddress: "192.168.1.5", location: "Shop" };
const person = { firstName: "Ravi", lastName: "Kumar", phone: "+91 98260 41200", email: "ravi@example.in" };
/**
 * Several tests work in this one business, so what one adds is still there for the next. The
 * sample people count as its staff: the third is the cashier, and the code "EMP-001" is taken.
 */
const shop = "biz_test_staff";

test("the catalogue names 78 permissions, 22 of them dangerous, and system roles hold no other", () => {
  const ids = PERMISSION_CATALOGUE.map(({ id }) => id);
  // The set drops repeated ids, so 78 also shows that no id occurs twice. Customers and suppliers
  // share one category, hence 13 for 14 groups.
  expect([new Set(ids).size, new Set(PERMISSION_CATALOGUE.map(({ category }) => category)).size]).toEqual([78, 13]);
  expect(PERMISSION_CATALOGUE.filter(({ isDangerous }) => isDangerous)).toHaveLength(22);
  expect(PERMISSION_CATALOGUE.filter(({ module }) => module === "whatsapp")).toHaveLength(8);
  // This id has no fourth entry in the catalogue, so resource and action must come from its own
  // parts.
  expect(PERMISSION_CATALOGUE.find(({ id }) => id === "finance.cash.close")).toMatchObject({
    resource: "cash",
    action: "close",
  });
  // Comparing with an empty list makes a failure name the stray ids.
  expect(
    Object.values(SYSTEM_ROLE_PERMISSIONS)
      .flat()
      .filter((id) => !ids.includes(id)),
  ).toEqual([]);
});

test("a shop's own people, roles and invitations are there after a reload, and no suite empties them", async () => {
  newBrowser();
  // Each call imports the engine within a test window; the second call plays the part of the
  // reload.
  const openWindow = () => openTestWindow(async () => (await import("./index.ts")).StaffRbacEngine);
  const real = "shop_indore";
  const first = await openWindow();
  // "no.such" is not in the catalogue and is dropped, so after the reload the employee may do
  // "reports.view" and nothing else.
  const role = first.createCustomRole(real, "Floor Lead", "", ["reports.view", "no.such"], owner);
  const { employeeId } = first.createEmployee(real, { ...person, assignedRoleIds: [role.roleId] }, owner);
  // Of the samples that a shop never sees, none holds a code back.
  const codeOfSample = { ...person, employeeCode: "emp-001", assignedRoleIds: [] };
  // Accepted the first time although the sample owner is seeded with this code, then refused
  // because a real employee now holds it.
  expect(first.createEmployee(real, codeOfSample, owner).employeeCode).toBe("EMP-001");
  expect(() => first.createEmployee(real, codeOfSample, owner)).toThrow("'EMP-001' is already registered");
  // Called before the save is awaited, to show that a real shop's records outlast the reset.
  first.resetStaffRbacEngine();
  await first.whenSaved();
  const second = await openWindow();
  // No code was given for this employee; EMP-006 is the number after the five samples.
  expect(second.getEmployeeById(real, employeeId)).toMatchObject({
    employeeCode: "EMP-006",
    displayName: "Ravi Kumar",
  });
  expect(second.resolveEffectivePermissions(employeeId, real).permissions).toEqual(["reports.view"]);
  // Newest first: the two employees, the role, and last the entry from the seed. The refused
  // employee left no entry.
  expect(second.getStaffAuditLog(real).map(({ eventType }) => eventType)).toEqual([
    "EMPLOYEE_CREATED",
    "EMPLOYEE_CREATED",
    "ROLE_CREATED",
    "EMPLOYEE_CREATED",
  ]);
});

test("a session ends by age, by idleness and with its employee, and never comes back", () => {
  // Skips the owner and the manager; the cashier is third among the samples.
  const [, , cashier] = staff.getEmployees(shop);
  const open = (maxAgeMs?: number) =>
    staff.createStaffSession(shop, cashier!.employeeId, "user_cashier_01", { ...device, maxAgeMs });
  const check = (id: string, options?: object) => staff.validateStaffSession(shop, id, options).reason;

  // Expires one second before its own login. The first check ends it, and the second finds it
  // ended.
  const expired = open(-1000);
  expect([check(expired.sessionId), check(expired.sessionId)]).toEqual(["SESSION_EXPIRED", "SESSION_INACTIVE"]);
  const idle = open();
  // Works because the returned session is the stored one; three hours exceed the limit of two.
  idle.lastActiveAt = new Date(nowMs() - 3 * 60 * 60 * 1000).toISOString();
  expect(check(idle.sessionId)).toBe("SESSION_IDLE_TIMEOUT");

  const session = open();
  expect(check(session.tokenHash, { expectedTokenHash: session.tokenHash })).toBe("VALID");
  // The wrong hash is answered as not found and does not end the session, which is rotated next.
  expect(check(session.sessionId, { expectedTokenHash: "tok_stolen00" })).toBe("SESSION_NOT_FOUND");
  const next = staff.rotateStaffSession(shop, session.sessionId, owner);
  expect([check(session.sessionId), check(next.sessionId)]).toEqual(["SESSION_INACTIVE", "VALID"]);
  staff.changeEmployeeStatus(shop, cashier!.employeeId, "INACTIVE", owner);
  // The check itself ends the session here: had the change of status done so, the reason would be
  // SESSION_INACTIVE.
  expect(check(next.sessionId)).toBe("EMPLOYEE_BLOCKED");
  staff.changeEmployeeStatus(shop, cashier!.employeeId, "ACTIVE", owner);
  // Making the employee active again does not revive the session.
  expect(check(next.sessionId)).toBe("SESSION_INACTIVE");
});

test("a role that is paused grants nothing until it is active again", () => {
  const role = staff.createCustomRole(shop, "Galla", "", ["finance.cash.close"], owner);
  const assignedRoleIds = [role.roleId];
  const employee = staff.createEmployee(shop, { ...person, employeeCode: "EMP-900", assignedRoleIds }, owner);
  // Asks afresh at each call, so a change to the role shows without touching the employee.
  const rights = () => staff.resolveEffectivePermissions(employee.employeeId, shop).permissions;
  expect(rights()).toEqual(["finance.cash.close"]);
  staff.updateCustomRole(shop, role.roleId, { status: "INACTIVE" }, owner);
  expect(rights()).toEqual([]);
  staff.updateCustomRole(shop, role.roleId, { status: "ACTIVE" }, owner);
  expect(rights()).toEqual(["finance.cash.close"]);
});

// Each row pairs the expected words with the deed that must be refused.
test.each<[refusal: string, deed: () => unknown]>([
  [
    "Employee code 'EMP-001' is already registered in this business.",
    () => staff.createEmployee(shop, { ...person, employeeCode: " emp-001 ", assignedRoleIds: [] }, owner),
  ],
  [
    "A role named 'cashier ' already exists in this business.",
    () => staff.createCustomRole(shop, "cashier ", "", [], owner),
  ],
  [
    "System standard roles cannot be renamed or deleted. Create a custom role instead.",
    () => staff.updateCustomRole(shop, `role_${shop}_owner`, { name: "Boss" }, owner),
  ],
  ["Department code 'SALES' already exists.", () => staff.createDepartment(shop, "Sales", "sales", "")],
  [
    "A pending invitation already exists for A@b.in",
    () => {
      // The first address is accepted; the second is the same once lower-cased, and the refusal
      // quotes it as typed.
      for (const email of ["a@b.in", "A@b.in"])
        staff.inviteStaffMember(shop, { email, fullName: "A", roleIds: [] }, owner);
    },
  ],
])("refuses: %s", (refusal, deed) => {
  // Given a string, toThrow looks for it within the error's message, so the wording is tested and
  // not the refusal's code.
  expect(deed).toThrow(refusal);
});
