/** A staff member's own month: from the server, else from what this device knows of the payroll. */
import { StaffPayrollEngine } from "../../../engines/staff/staffPayrollEngine.ts";
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import { getStoredAuthToken } from "../../../utils/apiBase.ts";
import { callServer } from "../../../utils/callServer.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import {
  type AttendanceMark,
  type AttendanceStatus,
  type PayrollFigures,
  type PayrollStaffProfile,
  payrollFigures,
  profileOf,
  type SalaryPayment,
} from "../../../utils/payroll/index.ts";

export interface StaffLedgerResponse {
  success: boolean;
  /** YYYY-MM */
  month: string;
  shop: { id: string; slug: string; name: string; phone: string };
  staffAccount: {
    userId: string | null;
    memberId: string | null;
    name: string;
    email: string | null;
    phoneNumber: string | null;
    staffTitle: string;
    roleCode: string;
    allowedModules: StaffModuleKey[];
  };
  payrollProfile: PayrollStaffProfile | null;
  summary: Omit<PayrollFigures, "earnedInPeriod" | "paidInPeriod"> & { earnedInMonth: number; paidInMonth: number };
  calendarMap: Record<string, AttendanceStatus>;
  attendanceMarks: AttendanceMark[];
  /** Of all months, newest first. */
  payments: SalaryPayment[];
}

export async function readStaffLedger(
  businessId: string,
  month: string,
  session: ActiveStaffSession,
): Promise<StaffLedgerResponse> {
  if (getStoredAuthToken()) {
    const path = `/api/tenants/staff/my-ledger?month=${encodeURIComponent(month)}`;
    const answer = await callServer<StaffLedgerResponse>(path, { businessId });
    // Without a network the device's own register has to do.
    if (answer.success) return answer;
  }
  return localStaffLedger(businessId, month, session);
}

export function localStaffLedger(businessId: string, month: string, session: ActiveStaffSession): StaffLedgerResponse {
  const { staffList, attendanceMarks, payments } = StaffPayrollEngine.getState(businessId);
  const { staffId, staffName, staffIdentifier } = session;
  const profile =
    profileOf(staffList, {
      id: staffId,
      fullName: staffName,
      ...(staffIdentifier.includes("@") ? { email: staffIdentifier } : { phoneNumber: staffIdentifier }),
    }) ?? null;
  const isOwn = (record: { staffId: string }) => record.staffId === profile?.id;
  const isInMonth = (day: string) => day.startsWith(month);
  const marks = attendanceMarks.filter(isOwn);
  const marksOfMonth = marks.filter(({ date }) => isInMonth(date));
  const paid = payments.filter(isOwn);
  const { earnedInPeriod, paidInPeriod, ...figures } = payrollFigures(profile, marks, paid, isInMonth);
  return {
    success: true,
    month,
    shop: { id: businessId, slug: businessId, name: "My Shop", phone: "" },
    staffAccount: {
      userId: staffId || null,
      memberId: null,
      name: staffName,
      email: null,
      phoneNumber: staffIdentifier || null,
      staffTitle: session.staffTitle || session.role,
      roleCode: session.staffRoleKind,
      allowedModules: session.allowedModules,
    },
    payrollProfile: profile,
    summary: { ...figures, earnedInMonth: earnedInPeriod, paidInMonth: paidInPeriod },
    calendarMap: Object.fromEntries(marksOfMonth.map(({ date, status }) => [date, status])),
    attendanceMarks: marksOfMonth,
    payments: paid,
  };
}

export function paymentKind({ payType, isAdvance }: SalaryPayment): "Kharcha" | "Advance" | "Salary Paid" {
  if (payType === "KHARCHA") return "Kharcha";
  return payType === "ADVANCE" || isAdvance ? "Advance" : "Salary Paid";
}
