/** The sign-ins of a shop's staff. Only its owner changes a co-admin; that is decided inside, where both are known. */
import { addStaff, changeStaff, listStaff, removeStaff } from "../accounts/staff.ts";
import type { Route } from "../http/route.ts";

const member = "/api/tenants/staff/:memberId";

export const staffRoutes: Route[] = [
  { method: "GET", path: "/api/tenants/staff", guard: "tenant", handle: listStaff },
  {
    method: "POST",
    path: "/api/tenants/staff",
    guard: "admins",
    sentences: { OWNER_ONLY: "Only the Shop Owner can add or modify staff access." },
    handle: addStaff,
  },
  {
    method: "PATCH",
    path: member,
    guard: "admins",
    sentences: { OWNER_ONLY: "Only the Shop Owner or Co-Admin can modify staff." },
    handle: changeStaff,
  },
  {
    method: "DELETE",
    path: member,
    guard: "admins",
    sentences: { OWNER_ONLY: "Only the Shop Owner can remove staff." },
    handle: removeStaff,
  },
];
