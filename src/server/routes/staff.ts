/** The sign-ins of a shop's staff. Who may change whom is decided inside: it depends on both people. */
import { addStaff, changeStaff, listStaff, removeStaff } from "../accounts/staff.ts";
import type { Route } from "../http/route.ts";

const member = "/api/tenants/staff/:memberId";

export const staffRoutes: Route[] = [
  { method: "GET", path: "/api/tenants/staff", guard: "tenant", handle: listStaff },
  { method: "POST", path: "/api/tenants/staff", guard: "tenant", handle: addStaff },
  { method: "PATCH", path: member, guard: "tenant", handle: changeStaff },
  { method: "DELETE", path: member, guard: "tenant", handle: removeStaff },
];
