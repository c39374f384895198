/** Every page of a shop reports what its people do and where they are; the owner's monitor reads it back. */

import { nowMs } from "../../shared/clock.ts";
import { WAGES_LABEL } from "../../utils/payroll/index.ts";
import { seesPayroll } from "../accounts/guards.ts";
import {
  actorOf,
  getStaffActivitySnapshot,
  recordStaffActivityLog,
  recordStaffPresenceHeartbeat,
  type StaffActivityEntry,
  shortText,
} from "../activity/staffActivity.ts";
import { created, type Route, routesOf } from "../http/route.ts";

const route = routesOf("/api/tenants", "tenant");

export const staffActivityRoutes: Route[] = [
  route("GET /staff-activity", "ACTIVITY_READ_FAILED", async ({ tenant }) => {
    const { presence, activities } = await getStaffActivitySnapshot(tenant.tenantId);
    // What a colleague was paid is no more a waiter's business here than in the payroll itself.
    return { presence, activities: seesPayroll(tenant) ? activities : activities.filter((one) => !isAboutPay(one)) };
  }),
  route("POST /staff-activity/heartbeat", "HEARTBEAT_FAILED", async ({ tenant, body }) => ({
    // What the person may do now: an open page learns from it that the owner has changed something.
    role: tenant.userRole,
    allowedModules: tenant.allowedModules,
    presence: await recordStaffPresenceHeartbeat({
      ...actorOf(tenant),
      currentViewId: shortText(body.currentViewId, 60) || "dashboard",
      currentScreen: shortText(body.currentScreen, 80) || "Dashboard Overview",
    }),
  })),
  route("POST /staff-activity/log", "ACTIVITY_LOG_FAILED", async (call) => {
    const { body } = call;
    const amount = body.amount === null || typeof body.amount === "object" ? Number.NaN : Number(body.amount);
    const tableOrRef = shortText(body.tableOrRef, 80);
    const deed = {
      actionType: shortText(body.actionType, 60).toUpperCase() || "SCREEN_VIEW",
      actionSummary: shortText(body.actionSummary, 240) || "Performed action",
      ...(Number.isFinite(amount) && { amount }),
      ...(tableOrRef && { tableOrRef }),
    };
    return created({ entry: await recordStaffActivityLog(call, deed, reportedAs(body)) });
  }),
];

/** Each payment is told twice: by the payroll, and as an expense of the drawer. */
const isAboutPay = ({ actionType, tableOrRef }: StaffActivityEntry): boolean =>
  actionType === "SALARY_PAYOUT" || (actionType === "EXPENSE_ADDED" && tableOrRef === WAGES_LABEL);

const longestAwayMs = 8 * 24 * 60 * 60 * 1000;

/** A page that was cut off says later what was done when; further back than a week nobody looks. */
function reportedAs({ id, at }: { id?: unknown; at?: unknown }): { id?: string; timestamp?: string } {
  const madeAt = typeof at === "string" ? Date.parse(at) : Number.NaN;
  const isBelievable = madeAt <= nowMs() && madeAt > nowMs() - longestAwayMs;
  return {
    ...(typeof id === "string" && /^act_\d{10,16}_[a-z0-9]{2,16}$/.test(id) && { id }),
    ...(isBelievable && { timestamp: new Date(madeAt).toISOString() }),
  };
}
