/** What the payroll screen works out from the register: marks, periods, payments and the words for them. */
import type { PayrollRegisterRow, SalaryPayment, StaffPayType } from "../../../engines/staff/staffPayrollEngine.ts";
import { STAFF_PAY_TYPE_LABELS } from "../../../engines/staff/staffPayrollEngine.ts";
import { type DayKey, weekOf } from "../../../shared/days.ts";
import { formatInr, groupIndian, sumOf } from "../../../shared/money.ts";
import type { StaffAccessLevel } from "../../../shared/staffModules.ts";
import type { AttendanceMark, AttendanceStatus, PayrollStaffProfile } from "../../../utils/payroll/index.ts";

export interface AttendanceOption {
  status: AttendanceStatus;
  label: string;
  /** On the key, and in the month behind it. */
  code: string;
  /** Over the key's column. */
  word: string;
  textKey: string;
}

export const ATTENDANCE_STATUS_OPTIONS: readonly AttendanceOption[] = [
  { status: "PRESENT", label: "Present", code: "P", word: "Present", textKey: "staff.present" },
  { status: "HALF_DAY", label: "Half-Day", code: "H", word: "Half", textKey: "staff.halfDay" },
  { status: "PAID_LEAVE", label: "Paid Leave", code: "PL", word: "Leave", textKey: "staff.paidLeave" },
  { status: "ABSENT", label: "Absent", code: "A", word: "Absent", textKey: "staff.absent" },
  { status: "UNPAID_LEAVE", label: "Unpaid Leave", code: "UL", word: "Unpaid", textKey: "staff.unpaidLeave" },
];

const accessLevels: Readonly<Record<string, StaffAccessLevel>> = {
  CO_ADMIN: "CO_ADMIN",
  MASTER_CHEF: "CHEF_KITCHEN",
  KITCHEN_WORKER: "CHEF_KITCHEN",
  WAITER: "WAITER",
  CASHIER_MANAGER: "CASHIER",
};
/** The rights that a new login of this kind of worker begins with. */
export const mapPayrollRoleToAccessLevel = (roleType: string): StaffAccessLevel =>
  (Object.hasOwn(accessLevels, roleType) && accessLevels[roleType]) || "HELPER";

/** "Waiter" of "Waiter / Steward": what a narrow row has room for. */
export const workOf = ({ roleLabel }: PayrollStaffProfile): string => roleLabel.split(/ [/(]/)[0] ?? roleLabel;

export const isWorking = ({ isActive }: PayrollStaffProfile): boolean => isActive !== false;

/** Each person's status by day, for the month that is shown: `marks.get(staffId)?.[day]`. */
export function marksOf(
  marks: readonly AttendanceMark[],
  month: string,
): Map<string, Record<DayKey, AttendanceStatus>> {
  const byPerson = new Map<string, Record<DayKey, AttendanceStatus>>();
  for (const { staffId, date, status } of marks) {
    if (!date.startsWith(month)) continue;
    const own = byPerson.get(staffId) ?? {};
    own[date] = status;
    byPerson.set(staffId, own);
  }
  return byPerson;
}

export const registerTotals = (rows: readonly PayrollRegisterRow[]) => ({
  earned: sumOf(rows, (row) => row.earnedSalary),
  earnedInAll: sumOf(rows, (row) => row.totalEarnedAllTime),
  advances: sumOf(rows, (row) => row.advanceTaken),
  kharcha: sumOf(rows, (row) => row.kharchaDeductions),
  paid: sumOf(rows, (row) => row.salaryAlreadyPaid),
  remaining: sumOf(rows, (row) => row.netRemainingPayable),
});

/** Of what kind a payment was; older ones only say whether they were an advance. */
export const payTypeOf = ({ payType, isAdvance }: Pick<SalaryPayment, "payType" | "isAdvance">): StaffPayType =>
  payType || (isAdvance ? "ADVANCE" : "MONTHLY_SALARY");

export const usualPayType: Readonly<Record<string, StaffPayType>> = {
  DAILY: "DAILY_WAGE",
  WEEKLY: "WEEKLY_SALARY",
  MONTHLY: "MONTHLY_SALARY",
};

export type PaymentPeriod = "ALL" | "DAILY" | "WEEKLY" | "MONTHLY" | "CUSTOM_DATE" | "CUSTOM_RANGE";

export interface PaymentFilter {
  period: PaymentPeriod;
  staffId: string;
  /** As the register shows them. */
  day: DayKey;
  month: string;
  customDay: DayKey;
  range: readonly [DayKey, DayKey];
}

/** Newest first. */
export function paymentsIn(payments: readonly SalaryPayment[], filter: PaymentFilter): SalaryPayment[] {
  const { period, staffId, day, month, customDay, range } = filter;
  const week = weekOf(day);
  const [from, to] = range.toSorted() as [DayKey, DayKey];
  const isIn = (date: DayKey) =>
    ({
      ALL: true,
      DAILY: date === day,
      WEEKLY: date >= week.start && date <= week.end,
      MONTHLY: date.startsWith(month),
      CUSTOM_DATE: date === customDay,
      CUSTOM_RANGE: date >= from && date <= to,
    })[period];
  const timeOf = (payment: SalaryPayment) => `${payment.paymentDate}${payment.createdAt}`;
  return payments
    .filter((payment) => !payment.isHidden && (staffId === "ALL" || payment.staffId === staffId))
    .filter(({ paymentDate }) => isIn(String(paymentDate).slice(0, 10)))
    .sort((a, b) => (timeOf(a) < timeOf(b) ? 1 : timeOf(a) > timeOf(b) ? -1 : 0));
}

export const modeText = (mode: string): string => mode.replace("_", " ");

export function salarySlipText(payment: SalaryPayment, businessName: string): string {
  const { staffName, paymentDate, amount, mode, slipNumber, id, remainingBalanceAfter } = payment;
  const kind = STAFF_PAY_TYPE_LABELS[payment.payType ?? "MONTHLY_SALARY"];
  return `Namaste ${staffName}, ${businessName} se aapko ${paymentDate} ko ${formatInr(amount)} (${kind} · ${modeText(mode)}) payment kiya gaya hai. Voucher: ${slipNumber || id}. Remaining Balance: ₹${groupIndian(remainingBalanceAfter ?? 0)}.`;
}
