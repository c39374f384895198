/** What one person earned, got and is still owed; the same on the owner's page and on the person's own phone. */
import { roundRupee, sumOf } from "../../shared/money.ts";
import type { AttendanceMark, AttendanceStatus, PayrollRate, PayrollStaffProfile, SalaryPayment } from "./types.ts";

export interface PayrollFigures {
  presentDays: number;
  halfDays: number;
  paidLeaves: number;
  absentDays: number;
  unpaidLeaves: number;
  effectivePayableDays: number;
  earnedInPeriod: number;
  paidInPeriod: number;
  /** From here on over the person's whole time in the shop: advances are not tied to a month. */
  totalEarnedAllTime: number;
  advanceTaken: number;
  kharchaDeductions: number;
  salaryAlreadyPaid: number;
  totalPaidAllTime: number;
  netRemainingPayable: number;
}

/** `marks` and `payments` are the person's own, of every date; `isInPeriod` says which days are asked for. */
export function payrollFigures(
  staff: PayrollStaffProfile | null,
  marks: readonly AttendanceMark[],
  payments: readonly SalaryPayment[],
  isInPeriod: (day: string) => boolean,
): PayrollFigures {
  const marked = marks.filter(({ date }) => isInPeriod(date));
  const daysOf = (status: AttendanceStatus) => marked.filter((mark) => mark.status === status).length;
  const paidFor = (bucket: string) =>
    sumOf(
      payments.filter((payment) => bucketOf(payment) === bucket),
      amountOf,
    );
  const advanceTaken = paidFor("ADVANCE");
  const kharchaDeductions = paidFor("KHARCHA");
  const salaryAlreadyPaid = paidFor("SALARY");
  const totalPaidAllTime = advanceTaken + kharchaDeductions + salaryAlreadyPaid;
  const earned = staff ? earningsOf(staff, marks) : 0;
  return {
    presentDays: daysOf("PRESENT"),
    halfDays: daysOf("HALF_DAY"),
    paidLeaves: daysOf("PAID_LEAVE"),
    absentDays: daysOf("ABSENT"),
    unpaidLeaves: daysOf("UNPAID_LEAVE"),
    effectivePayableDays: marked.reduce((days, { status }) => days + getAttendanceMultiplier(status), 0),
    earnedInPeriod: staff ? roundRupee(earningsOf(staff, marked)) : 0,
    paidInPeriod: sumOf(
      payments.filter(({ paymentDate }) => isInPeriod(String(paymentDate ?? "").slice(0, 10))),
      amountOf,
    ),
    totalEarnedAllTime: roundRupee(earned),
    advanceTaken,
    kharchaDeductions,
    salaryAlreadyPaid,
    totalPaidAllTime,
    netRemainingPayable: roundRupee(earned - totalPaidAllTime),
  };
}

const weights: Readonly<Record<string, number>> = { PRESENT: 1, PAID_LEAVE: 1, HALF_DAY: 0.5 };
export const getAttendanceMultiplier = (status: string): number =>
  Object.hasOwn(weights, status) ? weights[status]! : 0;

/** Each day at the rate of its date, from the figure that was entered: only the sum is rounded, by who shows it. */
const earningsOf = (staff: PayrollStaffProfile, marks: readonly AttendanceMark[]): number =>
  marks.reduce((sum, { date, status }) => sum + getAttendanceMultiplier(status) * dayRate(rateOn(staff, date)), 0);

const rateOn = (staff: PayrollStaffProfile, date: string): PayrollRate =>
  staff.rateHistory?.find(({ until }) => date <= until) ?? staff;

function dayRate({ rateMode, perDayRate, weeklySalary, monthlySalary }: PayrollRate): number {
  if (rateMode === "MONTHLY" && monthlySalary) return Number(monthlySalary) / 30 || 0;
  if (rateMode === "WEEKLY" && weeklySalary) return Number(weeklySalary) / 7 || 0;
  return Number(perDayRate) || 0;
}

const amountOf = ({ amount }: SalaryPayment): number => Number(amount) || 0;

function bucketOf({ payType, isAdvance }: SalaryPayment): "ADVANCE" | "KHARCHA" | "SALARY" {
  if (payType === "KHARCHA") return "KHARCHA";
  return payType === "ADVANCE" || isAdvance ? "ADVANCE" : "SALARY";
}
