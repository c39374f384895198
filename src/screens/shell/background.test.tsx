import { expect, test, vi } from "vitest";
import { StaffPayrollEngine } from "../../engines/staff/staffPayrollEngine.ts";
import { storeAuthSession } from "../../utils/apiBase.ts";
import { payroll } from "./background.ts";

test("brings the shop's workers also to an accountant, whose reports count them", async () => {
  const user = { id: "u", role: "STAFF_CASHIER", allowedModules: ["REPORTS_CLOSING"] };
  storeAuthSession({ token: "t", user, tenant: { id: "swad" } });
  const state = { staffList: [{ id: "p", name: "Raju" }] };
  vi.stubGlobal("fetch", async () => Response.json({ success: true, state }));
  payroll({ businessId: "swad", industry: "RESTAURANT_CAFE_KESTRAVA" });
  await expect.poll(() => StaffPayrollEngine.getState("swad").staffList).toHaveLength(1);
  vi.unstubAllGlobals();
});
