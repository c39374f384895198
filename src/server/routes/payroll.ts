/** The shop's payroll register, as its pages keep it together, and each person's own page of it. */
import { asPayroll } from "../../utils/payroll/index.ts";
import { wholeBooks } from "../http/body.ts";
import { type Route, refuse } from "../http/route.ts";
import { blankStoredPayroll, joinStaffPayrollState, readStaffPayrollState } from "../payroll/payrollStore.ts";
import { readMyLedger } from "../payroll/staffLedger.ts";

export const payrollRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/tenants/staff-payroll",
    guard: "payroll",
    failureCode: "STAFF_PAYROLL_READ_FAILED",
    handle: async ({ tenant }) => ({
      state: (await readStaffPayrollState(tenant.tenantId)) ?? blankStoredPayroll(tenant.tenantId),
    }),
  },
  {
    method: "POST",
    path: "/api/tenants/staff-payroll/sync",
    guard: "managers",
    largestBody: wholeBooks,
    failureCode: "STAFF_PAYROLL_SYNC_FAILED",
    handle: async ({ tenant, body }) => {
      const sent = body.state && typeof body.state === "object" ? body.state : body;
      const arrived = asPayroll(sent, tenant.tenantId);
      if (!arrived) refuse(400, "VALIDATION_ERROR", "Valid staff payroll payload is required.");
      const state = await joinStaffPayrollState(tenant.tenantId, arrived);
      // A page that sent only its news does not want years of attendance back.
      return body.isBrief === true ? { updatedAt: state.updatedAt } : { state };
    },
  },
  {
    method: "GET",
    path: "/api/tenants/staff/my-ledger",
    guard: "tenant",
    failureCode: "MY_LEDGER_FAILED",
    handle: readMyLedger,
  },
];
