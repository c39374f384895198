/** The payroll register: who works here for what pay, who came on which day, and every salary slip. */

import { addDays, todayKey, weekOf } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { groupedBy, oncePerVersion, oncePerVersions, prepend, replaced } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { stampAfter } from "../../shared/stamps.ts";
import {
  type AttendanceMark,
  type AttendanceStatus,
  type PayrollFigures,
  type PayrollRate,
  type PayrollStaffProfile,
  payrollFigures,
  type RateMode,
  type SalaryPayment,
  type StaffPayrollState,
  type StaffPayType,
} from "../../utils/payroll/index.ts";
import { bookPayout } from "../payoutExpenses.ts";
import {
  changePayroll,
  hydratePayroll,
  payrollSyncStatus,
  readPayroll,
  startBlankPayroll,
  undoSalary,
} from "./payrollBook.ts";

export type * from "../../utils/payroll/types.ts";
export { type PayrollSyncStatus, STAFF_PAYROLL_UPDATED_EVENT } from "./payrollBook.ts";

export const STAFF_PAYROLL_ROLE_TYPES = [
  { value: "CO_ADMIN", label: "Co-Admin (Partner / Shift Admin)" },
  { value: "MASTER_CHEF", label: "Master Chef (Master Saaf)" },
  { value: "KITCHEN_WORKER", label: "Kitchen Worker" },
  { value: "WAITER", label: "Waiter / Steward" },
  { value: "PEON", label: "Peon (Peao)" },
  { value: "GUARD", label: "Guard (Gard)" },
  { value: "HELPER", label: "Helper / Cleaning" },
  { value: "CASHIER_MANAGER", label: "Cashier / Manager" },
] as const;

export const STAFF_PAY_TYPE_LABELS: Readonly<Record<StaffPayType, string>> = {
  DAILY_WAGE: "Daily Wage",
  WEEKLY_SALARY: "Weekly Salary",
  MONTHLY_SALARY: "Monthly Salary",
  ADVANCE: "Advance",
  KHARCHA: "Kharcha / Allowance",
  BONUS: "Bonus",
};

/** Calendar weeks and months of the register. */
export type PayrollPeriod = "DAILY" | "WEEKLY" | "MONTHLY";

export interface PayrollRegisterRow extends Omit<PayrollFigures, "earnedInPeriod" | "paidInPeriod"> {
  staff: PayrollStaffProfile;
  earnedSalary: number;
  /** Of the period asked for, whichever it is. */
  paidInMonth: number;
}

export interface PayrollStaffInput {
  id?: string;
  name: string;
  phone?: string;
  email?: string;
  roleType?: string;
  rateMode?: RateMode;
  perDayRate?: number | string;
  weeklySalary?: number | string;
  monthlySalary?: number | string;
  joinedDate?: string;
  linkedStaffAccountId?: string;
}

export interface SalaryPaymentInput {
  staffId: string;
  amount: number | string;
  mode?: string;
  paymentDate?: string;
  payType?: StaffPayType;
  isAdvance?: boolean;
  note?: string;
}

export const StaffPayrollEngine = {
  ensureCleanBlankTenant: startBlankPayroll,
  getState: (businessId: string): StaffPayrollState => readPayroll(businessId),
  hydrateFromServer: hydratePayroll,
  /** Whether the server has everything; screens show it as "not synced" when not. */
  getSyncStatus: payrollSyncStatus,
  upsertStaffMember,
  deactivateStaffMember: (businessId: string, staffId: string) =>
    changeMember(businessId, staffId, { isActive: false, leftDate: todayKey() }),
  rejoinStaffMember: (businessId: string, staffId: string) =>
    changeMember(businessId, staffId, { isActive: true, rejoinedDate: todayKey() }),
  removeStaffMember,
  markAttendance,
  recordSalaryPayment,
  deleteSalaryPayment,
  putSalaryPayment,
  getPeriodRegisterSummary,
  getAttendanceCalendarForMonth,
  getMonthlyRegisterSummary: (businessId: string, month: string) =>
    getPeriodRegisterSummary(businessId, "MONTHLY", `${month}-01`),
};

function upsertStaffMember(businessId: string, input: PayrollStaffInput): PayrollStaffProfile {
  const name = input.name.trim();
  if (!name) throw new Refused("INVALID", "Staff name is required.");
  const role = STAFF_PAYROLL_ROLE_TYPES.find(({ value }) => value === input.roleType) ?? STAFF_PAYROLL_ROLE_TYPES[0];
  const rate = rateFrom(input);
  return changePayroll(businessId, (payroll, at) => {
    const known = payroll.staffList.find(({ id }) => id === input.id);
    const profile: PayrollStaffProfile = {
      ...(known ?? { id: newId("pstaff", 4), isActive: true, rateSince: todayKey() }),
      name,
      phone: input.phone?.trim() ?? "",
      email: input.email?.trim() || known?.email,
      roleType: input.roleType ?? role.value,
      roleLabel: role.label,
      ...rate,
      ...(known && rateHistoryAfter(known, rate)),
      joinedDate: input.joinedDate || known?.joinedDate || todayKey(),
      linkedStaffAccountId: input.linkedStaffAccountId ?? known?.linkedStaffAccountId,
      updatedAt: stampAfter(at, known?.updatedAt),
    };
    const staffList = known ? replaced(payroll.staffList, known, profile) : prepend(profile, payroll.staffList);
    return [{ ...payroll, staffList }, profile];
  });
}

/** Only the figure that the mode names was entered; the other two are shown beside it. */
function rateFrom(input: PayrollStaffInput): PayrollRate {
  const entered = (figure: unknown) => Math.max(0, roundRupee(parseAmount(figure)));
  if (input.rateMode === "DAILY") {
    const perDayRate = entered(input.perDayRate);
    return { rateMode: "DAILY", perDayRate, weeklySalary: perDayRate * 7, monthlySalary: perDayRate * 30 };
  }
  if (input.rateMode === "WEEKLY") {
    const weeklySalary = entered(input.weeklySalary);
    const perDayRate = roundRupee(weeklySalary / 7);
    return { rateMode: "WEEKLY", perDayRate, weeklySalary, monthlySalary: perDayRate * 30 };
  }
  const monthlySalary = entered(input.monthlySalary);
  const perDayRate = roundRupee(monthlySalary / 30);
  return { rateMode: "MONTHLY", perDayRate, weeklySalary: perDayRate * 7, monthlySalary };
}

/** A raise counts from today; the days before keep the rate they were worked at. */
function rateHistoryAfter(known: PayrollStaffProfile, rate: PayrollRate): Partial<PayrollStaffProfile> {
  const { rateMode, perDayRate, weeklySalary, monthlySalary, rateHistory = [], rateSince } = known;
  const isSame =
    rateMode === rate.rateMode &&
    perDayRate === rate.perDayRate &&
    weeklySalary === rate.weeklySalary &&
    monthlySalary === rate.monthlySalary;
  // Corrected on the day it was entered: the mistaken rate never held.
  if (isSame || rateSince === todayKey()) return {};
  const earlier = { rateMode, perDayRate, weeklySalary, monthlySalary, until: addDays(todayKey(), -1) };
  return { rateHistory: [...rateHistory, earlier], rateSince: todayKey() };
}

function changeMember(
  businessId: string,
  staffId: string,
  changes: Partial<PayrollStaffProfile>,
): PayrollStaffProfile | null {
  return changePayroll(businessId, (payroll, at) => {
    const known = payroll.staffList.find(({ id }) => id === staffId);
    if (!known) return [payroll, null];
    const profile = { ...known, ...changes, updatedAt: stampAfter(at, known.updatedAt) };
    return [{ ...payroll, staffList: replaced(payroll.staffList, known, profile) }, profile];
  });
}

function removeStaffMember(businessId: string, staffId: string): void {
  changePayroll(businessId, (payroll, at) => {
    if (!payroll.staffList.some(({ id }) => id === staffId)) return [payroll, undefined];
    const after = {
      ...payroll,
      staffList: payroll.staffList.filter(({ id }) => id !== staffId),
      attendanceMarks: payroll.attendanceMarks.filter((mark) => mark.staffId !== staffId),
      payments: payroll.payments.map((payment) =>
        payment.staffId === staffId ? { ...payment, isHidden: true } : payment,
      ),
      deletedIds: { ...payroll.deletedIds, [staffId]: { at, deleted: true } },
    };
    return [after, undefined];
  });
}

function markAttendance(
  businessId: string,
  staffId: string,
  date: string,
  status: AttendanceStatus,
  note?: string,
): AttendanceMark {
  const day = date.slice(0, 10);
  return changePayroll(businessId, (payroll, at) => {
    const known = payroll.attendanceMarks.find((mark) => mark.staffId === staffId && mark.date === day);
    const mark: AttendanceMark = {
      // Two windows that mark him at the same moment make one mark.
      id: known?.id ?? `att_${staffId}_${day}`,
      staffId,
      date: day,
      status,
      note: note?.trim() || undefined,
      updatedAt: stampAfter(at, known?.updatedAt),
    };
    const attendanceMarks = known ? replaced(payroll.attendanceMarks, known, mark) : [...payroll.attendanceMarks, mark];
    return [{ ...payroll, attendanceMarks }, mark];
  });
}

const usualPay: Readonly<Record<string, StaffPayType>> = { DAILY: "DAILY_WAGE", WEEKLY: "WEEKLY_SALARY" };

/** The money leaves the shop as a petty expense of the counter as well. */
function recordSalaryPayment(businessId: string, input: SalaryPaymentInput): SalaryPayment {
  const payment = changePayroll(businessId, (payroll, createdAt) => {
    const staff = payroll.staffList.find(({ id }) => id === input.staffId);
    if (!staff) throw new Refused("NOT_FOUND", "Staff member not found.");
    const amount = Math.max(0, roundRupee(parseAmount(input.amount)));
    if (amount === 0) throw new Refused("INVALID", "Payment amount must be greater than zero.");
    const payType = input.payType ?? (input.isAdvance ? "ADVANCE" : (usualPay[staff.rateMode] ?? "MONTHLY_SALARY"));
    const paid: SalaryPayment = {
      id: newId("spay", 4),
      slipNumber: `SAL-${payroll.nextSlipNumber}`,
      staffId: staff.id,
      staffName: staff.name,
      staffPhone: staff.phone,
      roleLabel: staff.roleLabel,
      payType,
      amount,
      mode: input.mode || "CASH",
      paymentDate: input.paymentDate || todayKey(),
      isAdvance: payType === "ADVANCE" || !!input.isAdvance,
      remainingBalanceAfter: 0,
      note: input.note?.trim() || undefined,
      createdAt,
      updatedAt: createdAt,
    };
    const payments = prepend(paid, payroll.payments);
    const { netRemainingPayable } = figuresOf({ ...payroll, payments }, staff, () => true);
    paid.remainingBalanceAfter = netRemainingPayable;
    return [{ ...payroll, payments, nextSlipNumber: payroll.nextSlipNumber + 1 }, paid];
  });

  const { slipNumber, staffName, roleLabel, amount, mode, payType, createdAt } = payment;
  bookPayout(businessId, {
    number: slipNumber,
    category: "STAFF_SALARY",
    amount,
    mode,
    note: `Staff Payout (${slipNumber}): ${staffName} (${roleLabel})`,
    createdAt,
    activity: {
      type: "SALARY_PAYOUT",
      summary: `Paid ${formatInr(amount)} (${payType.replace("_", " ")}) to ${staffName} via ${mode}`,
      person: staffName,
    },
  });
  return payment;
}

/** A mistyped slip was never paid, so its petty expense goes to the recycle bin too; the number is not used again. */
function deleteSalaryPayment(businessId: string, paymentId: string): void {
  const payment = changePayroll(businessId, (payroll, at) => {
    const known = payroll.payments.find(({ id }) => id === paymentId);
    if (!known) return [payroll, undefined];
    const payments = payroll.payments.filter((one) => one !== known);
    return [{ ...payroll, payments, deletedIds: { ...payroll.deletedIds, [paymentId]: { at, deleted: true } } }, known];
  });
  if (payment) undoSalary(businessId, payment);
}

/** A payment as the drawer has it: brought back from the recycle bin, or with its amount put right. */
function putSalaryPayment(businessId: string, payment: SalaryPayment): void {
  changePayroll(businessId, (payroll, at) => {
    const known = payroll.payments.find(({ id }) => id === payment.id);
    const next = { ...payment, updatedAt: stampAfter(at, payment.updatedAt) };
    const payments = known ? replaced(payroll.payments, known, next) : prepend(next, payroll.payments);
    const { [payment.id]: gone, ...deletedIds } = payroll.deletedIds ?? {};
    const marks = gone ? { deletedIds: { ...deletedIds, [payment.id]: { at, deleted: false } } } : {};
    return [{ ...payroll, payments, ...marks }, undefined];
  });
}

/** One row for each person, those who left included: they may still be owed money. */
function getPeriodRegisterSummary(businessId: string, period: RegisterPeriod, date: string): PayrollRegisterRow[] {
  return registerOf(readPayroll(businessId), period, date.slice(0, 10));
}

type RegisterPeriod = PayrollPeriod | "LAST_7_DAYS" | "ALL";

const registerOf = oncePerVersions((payroll: StaffPayrollState, period: RegisterPeriod, day: string) => {
  const { start, end } = weekOf(day);
  const isInPeriod = {
    DAILY: (one: string) => one === day,
    WEEKLY: (one: string) => one >= start && one <= end,
    LAST_7_DAYS: (one: string) => one > addDays(day, -7) && one <= day,
    MONTHLY: (one: string) => one.startsWith(day.slice(0, 7)),
    ALL: () => true,
  }[period];
  return payroll.staffList.map((staff): PayrollRegisterRow => {
    const { earnedInPeriod, paidInPeriod, ...figures } = figuresOf(payroll, staff, isInPeriod);
    return { staff, ...figures, earnedSalary: earnedInPeriod, paidInMonth: paidInPeriod };
  });
});

const marksByPerson = oncePerVersion((marks: readonly AttendanceMark[]) => groupedBy(marks, ({ staffId }) => staffId));
const paymentsByPerson = oncePerVersion((payments: readonly SalaryPayment[]) =>
  groupedBy(payments, ({ staffId }) => staffId),
);

const figuresOf = (payroll: StaffPayrollState, staff: PayrollStaffProfile, isInPeriod: (day: string) => boolean) =>
  payrollFigures(
    staff,
    marksByPerson(payroll.attendanceMarks).get(staff.id) ?? [],
    paymentsByPerson(payroll.payments).get(staff.id) ?? [],
    isInPeriod,
  );

function getAttendanceCalendarForMonth(
  businessId: string,
  staffId: string,
  month: string,
): Record<string, AttendanceStatus> {
  const marks = marksByPerson(readPayroll(businessId).attendanceMarks).get(staffId) ?? [];
  return Object.fromEntries(
    marks.filter(({ date }) => date.startsWith(month)).map(({ date, status }) => [date, status]),
  );
}
