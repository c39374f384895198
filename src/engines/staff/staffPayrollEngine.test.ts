import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { writeJson } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { asPayroll, blankPayroll, mergePayrolls, type StaffPayrollState } from "../../utils/payroll/index.ts";
import { StaffPayrollEngine as payroll } from "./staffPayrollEngine.ts";

let shop: string;
beforeEach(() => {
  shop = newId("staff");
});
afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});
const onDay = (day: number, month = 11) => setClock(new Date(2026, month, day, 0, 30).getTime());
const workDays = (staffId: string, from: number, to: number) => {
  for (let day = from; day <= to; day++)
    payroll.markAttendance(shop, staffId, `2026-11-${String(day).padStart(2, "0")}`, "PRESENT");
};
const rowOf = (staffId: string, month = "2026-11") =>
  payroll.getMonthlyRegisterSummary(shop, month).find(({ staff }) => staff.id === staffId)!;

describe("pay", () => {
  test("comes from the figure that was entered, and only the sum is rounded", () => {
    const monthly = payroll.upsertStaffMember(shop, { name: "Ravi", rateMode: "MONTHLY", monthlySalary: "10,000" });
    const weekly = payroll.upsertStaffMember(shop, { name: "Meena", rateMode: "WEEKLY", weeklySalary: 3000 });
    const daily = payroll.upsertStaffMember(shop, { name: "Raju", rateMode: "DAILY", perDayRate: 333 });
    expect([monthly.perDayRate, monthly.weeklySalary, weekly.perDayRate, weekly.monthlySalary]).toEqual([
      333, 2331, 429, 12870,
    ]);
    workDays(monthly.id, 1, 30);
    workDays(weekly.id, 1, 7);
    payroll.markAttendance(shop, daily.id, "2026-11-01", "PRESENT");
    payroll.markAttendance(shop, daily.id, "2026-11-01T09:00", "HALF_DAY");
    expect([monthly, weekly, daily].map(({ id }) => rowOf(id).earnedSalary)).toEqual([10_000, 3000, 167]);
    expect(rowOf(daily.id)).toMatchObject({ presentDays: 0, halfDays: 1, effectivePayableDays: 0.5 });
  });

  test("a raise does not revalue the days before it, and a slip of the pen corrected the same day never held", () => {
    onDay(1, 10);
    const { id } = payroll.upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 3000 });
    payroll.upsertStaffMember(shop, { id, name: "Ravi", rateMode: "DAILY", perDayRate: 300 });
    workDays(id, 1, 10);
    payroll.recordSalaryPayment(shop, { staffId: id, amount: 3000 });
    onDay(11, 10);
    payroll.upsertStaffMember(shop, { id, name: "Ravi", rateMode: "DAILY", perDayRate: 400 });
    expect(rowOf(id).netRemainingPayable).toBe(0);
    workDays(id, 11, 11);
    expect(rowOf(id).netRemainingPayable).toBe(400);
  });
});

describe("a salary slip", () => {
  test("leaves the drawer, names what is still owed, and comes back whole when it was a mistake", () => {
    const { id } = payroll.upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 500 });
    workDays(id, 1, 2);
    const advance = payroll.recordSalaryPayment(shop, { staffId: id, amount: 500, payType: "ADVANCE", mode: "GALLA" });
    expect(advance).toMatchObject({ slipNumber: "SAL-1001", remainingBalanceAfter: 500, isAdvance: true });
    expect(rowOf(id)).toMatchObject({ advanceTaken: 500, salaryAlreadyPaid: 0, netRemainingPayable: 500 });
    expect(DukanStoreEngine.getSummary(shop).netCashBalance).toBe(-500);
    payroll.deleteSalaryPayment(shop, advance.id);
    expect(DukanStoreEngine.getSummary(shop).netCashBalance).toBe(0);
    expect(payroll.recordSalaryPayment(shop, { staffId: id, amount: 0.5, mode: "UPI" })).toMatchObject({
      slipNumber: "SAL-1002",
      amount: 1,
    });
  });

  test("that another device gave the same number takes no money back here", () => {
    const { id } = payroll.upsertStaffMember(shop, { name: "Ravi" });
    const here = payroll.recordSalaryPayment(shop, { staffId: id, amount: 500 });
    const there = { ...here, id: "spay_there", staffName: "Sita", createdAt: "2026-12-01T10:00:00.000Z" };
    const register = payroll.getState(shop);
    writeJson(`zr_${shop}_staff_payroll_v1`, { ...register, payments: [there, ...register.payments] });
    payroll.deleteSalaryPayment(shop, there.id);
    expect(payroll.getState(shop).payments).toMatchObject([{ staffName: "Ravi" }]);
    expect(DukanStoreEngine.getSummary(shop).netCashBalance).toBe(-500);
  });

  test("is refused without a person or an amount", () => {
    const { id } = payroll.upsertStaffMember(shop, { name: "Ravi" });
    expect(() => payroll.recordSalaryPayment(shop, { staffId: "x", amount: 5 })).toThrow("Staff member not found.");
    expect(() => payroll.recordSalaryPayment(shop, { staffId: id, amount: 0.4 })).toThrow(
      "Payment amount must be greater than zero.",
    );
    expect(() => payroll.upsertStaffMember(shop, { name: " " })).toThrow("Staff name is required.");
    expect(payroll.getState(shop).nextSlipNumber).toBe(1001);
  });
});

test("weeks run from Monday to Sunday, and who left is still listed with what is owed", () => {
  const { id } = payroll.upsertStaffMember(shop, { name: "Ravi", rateMode: "DAILY", perDayRate: 100 });
  workDays(id, 8, 16);
  payroll.deactivateStaffMember(shop, id);
  const week = (day: string) => payroll.getPeriodRegisterSummary(shop, "WEEKLY", day)[0]?.earnedSalary;
  expect([week("2026-11-15"), week("2026-11-16"), week("2026-11-08")]).toEqual([700, 100, 100]);
  expect(payroll.deactivateStaffMember(shop, "none")).toBeNull();
});

test("what a page could not send before it was closed goes out once the internet is back", async () => {
  vi.useFakeTimers();
  let isOnline = false;
  const sent: string[] = [];
  vi.stubGlobal("fetch", async (_: string, { body }: RequestInit) => {
    if (!isOnline) throw new TypeError("offline");
    sent.push(String(body));
    return Response.json({ success: true });
  });
  const { storeAuthSession } = await import("../../utils/apiBase.ts");
  storeAuthSession({ token: "t", user: { id: "o", role: "OWNER" }, tenant: { id: shop } });
  const at = "2026-12-29T16:00:00.000Z";
  const payments = [{ id: "spay_1", staffId: "p1", amount: 500, createdAt: at, updatedAt: at }];
  writeJson(`zr_${shop}_staff_payroll_v1`, { ...blankPayroll(shop), payments, unsent: { change: at } });

  await payroll.hydrateFromServer(shop);
  isOnline = true;
  await vi.advanceTimersByTimeAsync(60_000);
  expect(sent).toMatchObject([expect.stringContaining("spay_1")]);
  expect(payroll.getSyncStatus(shop).isSynced).toBe(true);
});

/** Two phones with a register each, and a server that joins what they send; the network comes and goes. */
test("two phones, now and then offline, end with every person, mark and payment exactly once", async () => {
  const seed = Number(process.env.SEED) || Date.now() % 1_000_000;
  let state = seed;
  const upTo = (most: number) => {
    state = (state * 48_271 + 11) % 2_147_483_647;
    return state % (most + 1);
  };
  const pick = <T>(list: readonly T[]) => list[upTo(list.length - 1)];

  vi.useFakeTimers({ now: Date.parse("2026-11-20T05:00:00Z") });
  let onServer: StaffPayrollState = blankPayroll(shop);
  const online = [true, true];
  let calling = 0;
  vi.stubGlobal("fetch", async (_: string, { method, body }: RequestInit) => {
    if (!online[calling]) throw new TypeError("offline");
    if (method === "GET") return Response.json({ success: true, state: structuredClone(onServer) });
    if (upTo(4) === 0) return Response.json({ message: "busy" }, { status: 500 });
    onServer = mergePayrolls(onServer, asPayroll(JSON.parse(String(body)).state, shop)!);
    return Response.json({ success: true });
  });
  const phones: (typeof payroll)[] = [];
  const drawers: (typeof DukanStoreEngine)[] = [];
  for (const _ of online) {
    vi.resetModules();
    const { storeAuthSession } = await import("../../utils/apiBase.ts");
    storeAuthSession({ token: "t", user: { id: "o", role: "OWNER" }, tenant: { id: shop } });
    phones.push((await import("./staffPayrollEngine.ts")).StaffPayrollEngine);
    drawers.push((await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine);
  }
  const letPass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
  const meet = async () => {
    for (const at of [0, 1, 0, 1]) {
      calling = at;
      await phones[at]!.hydrateFromServer(shop);
      await letPass(400_000);
    }
  };

  for (let step = 0; step < 150; step++) {
    calling = upTo(1);
    const phone = phones[calling]!;
    const someone = () => pick(phone.getState(shop).staffList)?.id ?? "none";
    const deeds = [
      () => phone.upsertStaffMember(shop, { name: `Staff ${step}`, rateMode: "DAILY", perDayRate: 100 + upTo(9) }),
      () =>
        phone.getState(shop).staffList.length &&
        phone.upsertStaffMember(shop, { id: someone(), name: `Renamed ${step}` }),
      () => phone.markAttendance(shop, someone(), `2026-11-${10 + upTo(9)}`, pick(["PRESENT", "HALF_DAY", "ABSENT"])!),
      () => phone.markAttendance(shop, someone(), `2026-11-${10 + upTo(9)}`, "PRESENT"),
      () =>
        phone.getState(shop).staffList.length &&
        phone.recordSalaryPayment(shop, { staffId: someone(), amount: 1 + upTo(500) }),
      () => phone.deleteSalaryPayment(shop, pick(phone.getState(shop).payments)?.id ?? "none"),
      () => upTo(5) === 0 && phone.removeStaffMember(shop, someone()),
      () => {
        online[calling] = !online[calling];
      },
      () => phone.hydrateFromServer(shop),
    ];
    await pick(deeds)!();
    await letPass(upTo(400));
  }
  online.fill(true);
  await meet();

  const sorted = <T extends { id: string }>(list: readonly T[]) => list.toSorted((a, b) => (a.id < b.id ? -1 : 1));
  const registers = [onServer, ...phones.map((phone) => phone.getState(shop))].map((register) => ({
    staff: sorted(register.staffList),
    marks: sorted(register.attendanceMarks),
    payments: sorted(register.payments),
    next: register.nextSlipNumber,
  }));
  expect(registers[1], `SEED=${seed}`).toEqual(registers[0]);
  expect(registers[2], `SEED=${seed}`).toEqual(registers[0]);
  expect(new Set(registers[0]!.marks.map(({ staffId, date }) => staffId + date)).size).toBe(registers[0]!.marks.length);
  expect(phones.map((phone) => phone.getSyncStatus(shop).isSynced)).toEqual([true, true]);
  const sum = (records: readonly { amount: number }[]) => records.reduce((total, { amount }) => total + amount, 0);
  const paidOut = drawers.map((drawer) => sum(drawer.getState(shop).expenses));
  expect(sum(paidOut.map((amount) => ({ amount }))), `SEED=${seed}`).toBe(sum(registers[0]!.payments));
});
