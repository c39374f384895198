import { expect, test } from "vitest";
import { ALL_STAFF_MODULE_KEYS, STAFF_ROLE_PRESETS } from "../../shared/staffModules.ts";
import type { StaffAccountRecord } from "../../utils/counterStaffEngine/index.ts";
import type { PayrollStaffProfile, SalaryPayment } from "../../utils/payroll/index.ts";
import { buildStaffLoginShare, findLinkedStaffLogin } from "./loginShare.ts";
import { type PaymentPeriod, paymentsIn } from "./payroll/payrollRules.ts";
import { rightsAfterRoleChange } from "./roleChange.ts";

const profile = (name: string, more: Partial<PayrollStaffProfile> = {}) =>
  ({ id: name, name, phone: "", ...more }) as PayrollStaffProfile;
const login = (id: string, name: string, phoneNumber = "") => ({ id, name, phoneNumber }) as StaffAccountRecord;

test("a login is found by its link, else by the one mobile that fits; an equal name is only a hint", () => {
  const logins = [login("l1", "Ramesh", "+91 98260 41200"), login("l2", "Suresh"), login("l3", "Ramesh")];
  const linked = profile("Cook", { linkedStaffAccountId: "l2" });
  const staff = [linked, profile("Suresh"), profile("Someone", { phone: "9826041200" }), profile("Ramesh")];
  const found = staff.map((one) => findLinkedStaffLogin(one, logins, staff));
  expect(found.map((one) => one && [one.login.id, one.isByNameOnly])).toEqual([
    ["l2", false],
    undefined,
    ["l1", false],
    undefined,
  ]);
  expect(findLinkedStaffLogin(profile("Ramesh"), [login("l3", "ramesh ")], [])).toMatchObject({ isByNameOnly: true });
  expect(findLinkedStaffLogin(profile("Ramesh", { linkedStaffAccountId: "gone" }), logins, [])).toBeUndefined();
});

test("what a person is sent names shop and id, and leads to the number with its country code", () => {
  const person = { name: "Chotu", email: "chotu@staff.quenvo.local", phone: "98260-41200" };
  const shop = { businessId: "shop_1", businessName: "Kesar", origin: "http://192.168.1.20:3000" };
  const share = buildStaffLoginShare({ ...person, ...shop }, "WORKSPACE");
  expect(share).toMatchObject({ loginId: "chotu", shopCode: "shop_1" });
  expect(share.message.split("\n")).toHaveLength(11);
  expect(share.waUrl).toContain("/919826041200?");
  const partner = { ...person, ...shop, isCoAdmin: true };
  expect(buildStaffLoginShare(partner, "PAYROLL").portalUrl).toBe("http://192.168.1.20:3000/app");
});

test("a partner who becomes a waiter loses the partner's rights; who else changes his role keeps his own", () => {
  const partner = { accessLevel: "CO_ADMIN", modules: [...ALL_STAFF_MODULE_KEYS] } as const;
  const cashier = { accessLevel: "CASHIER", modules: ["REPORTS_CLOSING" as const] } as const;
  const waiter = STAFF_ROLE_PRESETS.find(({ key }) => key === "WAITER")!;
  const modulesOf = (before: typeof partner | typeof cashier, isNew?: boolean) =>
    rightsAfterRoleChange("WAITER", { ...before, modules: [...before.modules] }, isNew).modules;
  expect(modulesOf(partner)).toEqual(waiter.defaultModules);
  expect(modulesOf(cashier)).toEqual(["REPORTS_CLOSING"]);
  expect(modulesOf(cashier, true)).toEqual(waiter.defaultModules);
});

test.each<[PaymentPeriod, string[]]>([
  ["ALL", ["31 Dec", "28 Dec", "27 Dec", "1 Dec"]],
  ["DAILY", ["31 Dec"]],
  ["WEEKLY", ["31 Dec", "28 Dec"]],
  ["CUSTOM_DATE", ["27 Dec"]],
  ["CUSTOM_RANGE", ["28 Dec", "27 Dec"]],
])("payments of %s are listed newest first", (period, expected) => {
  const paid = (date: string, id: string) =>
    ({ id, staffId: "s", paymentDate: date, createdAt: date }) as SalaryPayment;
  const payments = [
    paid("2026-12-01", "1 Dec"),
    paid("2026-12-28", "28 Dec"),
    paid("2026-12-31T10:00", "31 Dec"),
    paid("2026-12-27", "27 Dec"),
  ];
  const range = ["2026-12-29", "2026-12-20"] as const;
  const filter = { period, staffId: "ALL", day: "2026-12-31", month: "2026-12", customDay: "2026-12-27", range };
  expect(paymentsIn(payments, filter).map(({ id }) => id)).toEqual(expected);
});
