import {
  type AttendanceStatus,
  type PayrollStaffProfile,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { type DayKey, dmy, todayKey } from "../../../shared/days.ts";
import { weekdayOf } from "../../../ui/kit/hooks/businessDay.ts";
import { isWorking, marksOf, registerTotals } from "./payrollRules.ts";

export type Marks = Parameters<typeof marksOf>[0];
export type DayRegister = ReturnType<typeof dayRegister>;

/** Who works here, how each one's chosen day and month are marked, and what is owed to all. */
export function dayRegister(businessId: string, marks: Marks, day: DayKey, month: string) {
  const rows = StaffPayrollEngine.getPeriodRegisterSummary(businessId, "MONTHLY", `${month}-01`);
  const working = rows.filter(({ staff }) => isWorking(staff));
  const ofMonth = marksOf(marks, month);
  const ofDay = month === day.slice(0, 7) ? ofMonth : marksOf(marks, day.slice(0, 7));
  const statusOf = ({ id }: PayrollStaffProfile) => ofDay.get(id)?.[day];
  const count = (...statuses: AttendanceStatus[]) =>
    working.filter(({ staff }) => statuses.some((status) => status === statusOf(staff))).length;
  const left = working.filter(({ staff }) => !statusOf(staff));
  const mark = ({ id }: PayrollStaffProfile, status: AttendanceStatus) =>
    StaffPayrollEngine.markAttendance(businessId, id, day, status);
  return {
    isEmpty: rows.length === 0,
    day,
    month,
    working,
    due: registerTotals(working).remaining,
    present: count("PRESENT"),
    half: count("HALF_DAY"),
    away: count("ABSENT", "UNPAID_LEAVE", "PAID_LEAVE"),
    left: left.length,
    statusOf,
    statusOn: ({ id }: PayrollStaffProfile, other: DayKey) => ofMonth.get(id)?.[other],
    mark,
    markRest: () => {
      for (const { staff } of left) mark(staff, "PRESENT");
    },
  };
}

/** "Aaj, Sat 26 Dec" */
export function dayWords(day: DayKey): string {
  const words = `${weekdayOf(day).slice(0, 3)} ${dmy(`${day}T12:00:00`).slice(0, -5)}`;
  return day === todayKey() ? `Aaj, ${words}` : words;
}
