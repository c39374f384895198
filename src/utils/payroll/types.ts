/** A shop's payroll: the people with their pay, one attendance mark a day, and numbered salary slips. */
import { withoutHoles } from "../../shared/lists.ts";
import { mostMoney, parseAmount, roundRupee } from "../../shared/money.ts";

/** Under which the drawer files what staff were paid. */
export const WAGES_LABEL = "Staff";

export interface StaffPayrollState {
  businessId: string;
  nextSlipNumber: number;
  /** Newest first. */
  staffList: readonly PayrollStaffProfile[];
  attendanceMarks: readonly AttendanceMark[];
  /** Newest first. */
  payments: readonly SalaryPayment[];
  /** People and payments that were removed, and when: a device that missed it must not bring them back. */
  deletedIds?: Readonly<Record<string, { at: string; deleted: boolean }>>;
}

export type RateMode = "DAILY" | "WEEKLY" | "MONTHLY";

export interface PayrollRate {
  /** Which of the three figures the owner entered; the others are derived from it for display. */
  rateMode: RateMode;
  perDayRate: number;
  weeklySalary: number;
  monthlySalary: number;
}

export interface PayrollStaffProfile extends PayrollRate {
  id: string;
  name: string;
  phone: string;
  email?: string;
  roleType: string;
  roleLabel: string;
  joinedDate: string;
  /** The person's staff login. */
  linkedStaffAccountId?: string;
  isActive?: boolean;
  leftDate?: string;
  rejoinedDate?: string;
  /** Since which day the present rate holds. */
  rateSince?: string;
  /** Earlier rates, oldest first, each with its last day. */
  rateHistory?: readonly (PayrollRate & { until: string })[];
  updatedAt?: string;
}

export type AttendanceStatus = "PRESENT" | "HALF_DAY" | "PAID_LEAVE" | "ABSENT" | "UNPAID_LEAVE";

export interface AttendanceMark {
  id: string;
  staffId: string;
  date: string;
  status: AttendanceStatus;
  note?: string;
  updatedAt?: string;
}

export type StaffPayType = "DAILY_WAGE" | "WEEKLY_SALARY" | "MONTHLY_SALARY" | "ADVANCE" | "KHARCHA" | "BONUS";

export interface SalaryPayment {
  id: string;
  slipNumber: string;
  staffId: string;
  staffName: string;
  staffPhone: string;
  roleLabel: string;
  payType: StaffPayType;
  amount: number;
  /** CASH and GALLA leave the drawer; UPI and BANK_TRANSFER the bank. */
  mode: string;
  paymentDate: string;
  isAdvance: boolean;
  remainingBalanceAfter: number;
  note?: string;
  createdAt: string;
  /** Its person was removed. The money left the drawer all the same, so drawer and closing report count it. */
  isHidden?: boolean;
  updatedAt?: string;
}

export const blankPayroll = (businessId: string): StaffPayrollState => ({
  businessId,
  nextSlipNumber: 1001,
  staffList: [],
  attendanceMarks: [],
  payments: [],
});

/** Older profiles know only the day's rate. */
const withWeeklySalary = (profile: PayrollStaffProfile): PayrollStaffProfile =>
  profile.weeklySalary ? profile : { ...profile, weeklySalary: roundRupee(parseAmount(profile.perDayRate) * 7) };

const sums = new Set(["perDayRate", "weeklySalary", "monthlySalary", "amount", "remainingBalanceAfter"]);

/** A map where a name belongs would take down every screen that lists it, and one pay that is no number the total of all. */
function withPlainFields<T extends object>(record: T): T {
  const fields = Object.entries(record).flatMap(([name, value]): [string, unknown][] => {
    if (name === "rateHistory") return [[name, withoutHoles<object>(value).map(withPlainFields)]];
    if (!sums.has(name)) return typeof value === "object" && value !== null ? [] : [[name, value]];
    const sum = parseAmount(value);
    return [[name, Math.abs(sum) <= mostMoney ? sum : 0]];
  });
  return Object.fromEntries(fields) as T;
}

/** Whatever was stored or sent, as a register; nothing when there are no people in it. */
export function asPayroll(found: unknown, businessId: string): StaffPayrollState | undefined {
  const { nextSlipNumber, staffList, attendanceMarks, payments, deletedIds } = (found ?? {}) as Record<string, unknown>;
  if (!Array.isArray(staffList)) return undefined;
  const payroll: StaffPayrollState = {
    businessId,
    nextSlipNumber: Number(nextSlipNumber) || 1001,
    staffList: withoutHoles<PayrollStaffProfile>(staffList).map(withPlainFields).map(withWeeklySalary),
    attendanceMarks: withoutHoles<AttendanceMark>(attendanceMarks)
      .filter(({ date }) => typeof date === "string")
      .map(withPlainFields),
    payments: withoutHoles<SalaryPayment>(payments).map(withPlainFields),
  };
  const hasDeletions = !!deletedIds && typeof deletedIds === "object";
  return hasDeletions ? { ...payroll, deletedIds: deletedIds as StaffPayrollState["deletedIds"] } : payroll;
}
