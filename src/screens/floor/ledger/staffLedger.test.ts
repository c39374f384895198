import { expect, test } from "vitest";
import { StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import { monthCells, stepMonth } from "../../../shared/days.ts";
import { type ActiveStaffSession, getActiveSession } from "../../../utils/counterStaffEngine/session.ts";
import { dutiesOf } from "./dutyModules.ts";
import { localStaffLedger, paymentKind } from "./staffLedger.ts";

const signedIn = (fields: Partial<ActiveStaffSession>): ActiveStaffSession => ({
  ...getActiveSession(),
  staffId: "login_raju",
  staffName: " raju yadav ",
  staffIdentifier: "",
  ...fields,
});

test("without the server a member sees the month as worked out by hand, and nobody else's pay", () => {
  const biz = "ledger";
  const raju = StaffPayrollEngine.upsertStaffMember(biz, { name: "Raju Yadav", rateMode: "DAILY", perDayRate: 500 });
  const days = ["PRESENT", "PRESENT", "HALF_DAY", "PAID_LEAVE", "ABSENT", "UNPAID_LEAVE"] as const;
  for (const [at, status] of days.entries())
    StaffPayrollEngine.markAttendance(biz, raju.id, `2026-12-0${at + 1}`, status);
  StaffPayrollEngine.markAttendance(biz, raju.id, "2026-11-30", "PRESENT");
  StaffPayrollEngine.recordSalaryPayment(biz, { staffId: raju.id, amount: 300, payType: "ADVANCE" });
  StaffPayrollEngine.recordSalaryPayment(biz, { staffId: raju.id, amount: 2500 });

  const ledger = localStaffLedger(biz, "2026-12", signedIn({}));
  expect(ledger.summary).toMatchObject({
    presentDays: 2,
    effectivePayableDays: 3.5,
    earnedInMonth: 1750, // 3.5 × 500
    totalEarnedAllTime: 2250,
    advanceTaken: 300,
    salaryAlreadyPaid: 2500,
    netRemainingPayable: -550,
  });
  expect(Object.keys(ledger.calendarMap)).toHaveLength(6);
  expect(ledger.payments.map(paymentKind)).toEqual(["Salary Paid", "Advance"]);

  // A profile with a login of its own is not found by taking its name.
  StaffPayrollEngine.upsertStaffMember(biz, { ...raju, linkedStaffAccountId: "login_of_the_real_raju" });
  const impostor = localStaffLedger(biz, "2026-12", signedIn({}));
  expect(impostor).toMatchObject({ payrollProfile: null, payments: [], summary: { netRemainingPayable: 0 } });
});

test("months run on over the year's end and begin under their weekday", () => {
  expect([stepMonth("2026-12", 1), stepMonth("2026-01", -1)]).toEqual(["2027-01", "2025-12"]);
  const july = monthCells("2026-07"); // begins on a Wednesday
  expect(july.slice(0, 4)).toEqual(["", "", "", "2026-07-01"]);
  expect(july).toHaveLength(3 + 31);
});

test("shortcuts lead only to allowed work, a waiter's to the waiter's app", () => {
  expect(dutiesOf(["TABLES"], "WAITER", true).map(({ view }) => view)).toEqual(["waiter-app"]);
  expect(dutiesOf(["TABLES"], "CASHIER", true).map(({ view }) => view)).toEqual(["restaurant-tables"]);
  expect(dutiesOf(["REPORTS_CLOSING"], "CASHIER", true)).toEqual([]);
  expect(dutiesOf(["TABLES", "KDS_KITCHEN", "MENU_CATEGORIES"], "CASHIER", false)).toEqual([]);
});
