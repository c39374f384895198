import { afterAll, beforeAll, expect, test } from "vitest";
import type { PayrollStaffProfile } from "../../utils/payroll/index.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server);
});
afterAll(() => server.stop());

const profile = (id: string, name: string, phone: string, linkedStaffAccountId?: string): PayrollStaffProfile => ({
  id,
  name,
  phone,
  linkedStaffAccountId,
  roleType: "WAITER",
  roleLabel: "Waiter / Steward",
  joinedDate: "2026-11-01",
  rateMode: "DAILY",
  perDayRate: 333,
  weeklySalary: 2331,
  monthlySalary: 9990,
});
const ravi = profile("p1", "Ravi", "98261 00001");
const suresh = profile("p2", "Suresh Kumar", "98261 00002", "somebody");
const sync = (state: unknown, who: SignedInPerson = owner) =>
  server.call("POST /api/tenants/staff-payroll/sync", { state }, who);

test("registers are joined, not replaced, and only those who keep them may read or write them", async () => {
  const [coAdmin, manager, waiter] = await Promise.all(
    (["CO_ADMIN", "MANAGER", "WAITER"] as const).map((level) => hire(server, owner, level)),
  );
  expect((await server.call("GET /api/tenants/staff-payroll", undefined, owner)).body.state).toMatchObject({
    nextSlipNumber: 1001,
    staffList: [],
  });
  expect((await sync({ nextSlipNumber: 1005, staffList: [ravi] })).status).toBe(200);
  expect((await server.call("POST /api/tenants/staff-payroll/sync", { staffList: [suresh] }, coAdmin)).status).toBe(
    200,
  );
  // No screen could draw such an address, nor add up such pay.
  const odd = { email: {}, monthlySalary: "zzz", weeklySalary: 1e300, rateHistory: {} };
  expect((await sync({ staffList: [{ ...ravi, name: "Ravi Lal", ...odd }] }, manager)).body.state).toMatchObject({
    nextSlipNumber: 1005,
    staffList: expect.arrayContaining([
      expect.objectContaining({ perDayRate: 333, monthlySalary: 0, weeklySalary: 2331, rateHistory: [] }),
    ]),
  });
  expect((await sync({ payments: [] })).body.error).toBe("VALIDATION_ERROR");
  expect((await sync({ staffList: [] }, waiter)).body.error).toBe("OWNER_OR_MANAGER_ONLY");
  expect((await server.call("GET /api/tenants/staff-payroll", undefined, waiter)).status).toBe(403);
  const { state } = (await server.call("GET /api/tenants/staff-payroll", undefined, coAdmin)).body;
  expect(state.staffList.map(({ name }: { name: string }) => name).sort()).toEqual(["Ravi Lal", "Suresh Kumar"]);
  expect(state.staffList.filter(({ email }: { email?: unknown }) => email)).toEqual([]);
});

test("everybody sees their own month, and only those who keep the payroll another's", async () => {
  const waiter = await hire(server, owner, "WAITER", { identifier: "9826100001", name: "Suresh Kumar" });
  const attendanceMarks = [
    { id: "a1", staffId: "p1", date: "2026-11-03", status: "HALF_DAY" },
    { id: "a2", staffId: "p1", date: "2026-12-03", status: "PRESENT" },
  ];
  const payments = [
    { id: "s1", staffId: "p1", amount: 100, payType: "ADVANCE", paymentDate: "2026-11-04", createdAt: "2026-11-04" },
  ];
  await sync({ staffList: [], attendanceMarks, payments });
  const ledger = (who: SignedInPerson) =>
    server.call("GET /api/tenants/staff/my-ledger?month=2026-11&staffId=p2", undefined, who);

  expect((await ledger(waiter)).body).toMatchObject({
    success: true,
    payrollProfile: { id: "p1" },
    summary: {
      halfDays: 1,
      effectivePayableDays: 0.5,
      earnedInMonth: 167,
      paidInMonth: 100,
      totalEarnedAllTime: 500,
      netRemainingPayable: 400,
    },
    calendarMap: { "2026-11-03": "HALF_DAY" },
    staffAccount: { name: "Suresh Kumar", memberId: waiter.memberId, roleCode: "STAFF_WAITER" },
  });
  expect((await ledger(owner)).body.payrollProfile.id).toBe("p2");
});
