/** What a member of the team may see of the payroll: their own days, earnings and slips. */
import { istDayKey } from "../../shared/days.ts";
import { sanitizeAllowedModules } from "../../shared/staffModules.ts";
import { payrollFigures, profileOf } from "../../utils/payroll/index.ts";
import { seesPayroll } from "../accounts/guards.ts";
import { knownAs, titleOf } from "../accounts/sessions.ts";
import { accounts } from "../accounts/store.ts";
import type { Call } from "../http/route.ts";
import { readStaffPayrollState } from "./payrollStore.ts";

export async function readMyLedger({ tenant, query }: Call) {
  const month = (query.month || istDayKey()).slice(0, 7);
  const payroll = await readStaffPayrollState(tenant.tenantId);
  const account = await accounts().findById(tenant.userId);
  const place = account?.memberships.find(({ tenantId }) => tenantId === tenant.tenantId);
  const known = account && knownAs(account.user, place);

  const askedFor = seesPayroll(tenant) ? query.staffId?.trim() : undefined;
  const person = { ...known, id: tenant.userId, memberId: place?.id };
  const profile = profileOf(payroll?.staffList ?? [], person, askedFor) ?? null;

  const isOwn = (record: { staffId: string }) => !!profile && record.staffId === profile.id;
  const marks = (payroll?.attendanceMarks ?? []).filter(isOwn);
  const marksOfMonth = marks.filter(({ date }) => String(date).startsWith(month));
  const dateOf = (payment: { paymentDate?: string; createdAt?: string }) =>
    String(payment.paymentDate || payment.createdAt || "");
  const payments = (payroll?.payments ?? []).filter(isOwn).sort((a, b) => dateOf(b).localeCompare(dateOf(a)));
  const { earnedInPeriod, paidInPeriod, ...figures } = payrollFigures(profile, marks, payments, (day) =>
    String(day).startsWith(month),
  );

  const shop = place?.tenant;
  return {
    month,
    shop: {
      id: tenant.tenantId,
      slug: shop?.slug || tenant.tenantId,
      name: (shop?.tradeName || shop?.legalName || "Quenvo Shop").trim(),
      phone: shop?.phone?.trim() ?? "",
    },
    staffAccount: {
      userId: tenant.userId || null,
      memberId: place?.id ?? null,
      name: known?.fullName || profile?.name || "Team Staff",
      email: known?.email || profile?.email || null,
      phoneNumber: known?.phoneNumber || profile?.phone || null,
      staffTitle: (place && titleOf(place)) || profile?.roleLabel || "Staff Member",
      roleCode: tenant.userRole || "STAFF_CASHIER",
      allowedModules: place ? sanitizeAllowedModules(place.allowedModules, place.role.code) : [],
    },
    payrollProfile: profile,
    summary: { ...figures, earnedInMonth: earnedInPeriod, paidInMonth: paidInPeriod },
    calendarMap: Object.fromEntries(marksOfMonth.map(({ date, status }) => [date, status])),
    attendanceMarks: marksOfMonth,
    payments,
  };
}
