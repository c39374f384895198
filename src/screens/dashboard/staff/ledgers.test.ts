import { expect, test } from "vitest";
import type { PayrollRegisterRow, SalaryPayment } from "../../../engines/staff/staffPayrollEngine.ts";
import type { CounterStaffMember, StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";
import { staffFigures } from "./ledgers.ts";

test("a person counts once, whichever of the three lists names them", () => {
  const register = [
    {
      staff: { name: "Raju ", phone: "+91 98260 41210" },
      totalEarnedAllTime: 900,
      totalPaidAllTime: 400,
      netRemainingPayable: 500,
    },
  ] as PayrollRegisterRow[];
  const logins = [
    { id: "a", name: "Raju Kumar", phoneNumber: "9826041210" },
    { id: "b", name: "Meena", phoneNumber: "98XXXXXXXX" },
  ] as StaffAccountRecord[];
  const advance = (amount: number, date: string) => ({
    id: date,
    date,
    amount,
    note: "",
    paymentSource: "UPI" as const,
  });
  const counterStaff: CounterStaffMember[] = [
    { id: "c", name: "raju", role: "", advances: [advance(500, "2026-12-25")] },
    { id: "d", name: "Sonu", role: "", advances: [advance(70, "2026-12-24")] },
  ];
  const payment = { id: "p", staffName: "Raju", amount: 400, mode: "CASH", createdAt: "2026-12-26T10:00:00Z" };
  const figures = staffFigures(
    register,
    {
      attendanceMarks: [],
      payments: [payment, { ...payment, staffName: "Removed", isHidden: true }] as SalaryPayment[],
    },
    logins,
    counterStaff,
    "2026-12-26",
  );
  expect(figures).toMatchObject({ staffCount: 3, earned: 900, paid: 470, due: 500 });
  expect(figures.payouts.map(({ staffName, note, amount }) => [staffName, note, amount])).toEqual([
    ["Raju", "Salary Paid", 400],
    ["Sonu", "Staff Advance", 70],
  ]);
});
