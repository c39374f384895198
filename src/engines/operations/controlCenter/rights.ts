/** Who may change what the platform's visitors and partners read. Only its own people may, however many rights others have. */
import type { PlatformActor } from "../actors.ts";

export const CONTROL_CENTER_PERMISSIONS = [
  "CONTROL_CENTER_VIEW",
  "CONTROL_CENTER_MANAGE",
  "LEGAL_POLICY_MANAGE",
  "WEBSITE_MANAGE",
  "SEO_MANAGE",
  "APP_DISTRIBUTION_MANAGE",
  "COOKIE_MANAGE",
  "ANALYTICS_MANAGE",
  "ATTRIBUTION_MANAGE",
  "COMPLIANCE_VIEW",
] as const;

/**
 * Comes from the list above, so a permission has to be added there before a call can ask for it.
 */
export type ControlCenterPermission = (typeof CONTROL_CENTER_PERMISSIONS)[number];

type Authorization = { authorized: true; reason?: undefined } | { authorized: false; reason: string };

const unauthorized = (reason: string): Authorization => ({ authorized: false, reason });

/**
 * Answers with a reason and does not throw; callers have to look at `authorized` before they act.
 * The tests run in order of identity, scope and permission, and the first that fails gives the
 * reason.
 */
export function authorizeAction(
  actor: PlatformActor | null | undefined,
  permission: ControlCenterPermission,
  scope = "PLATFORM",
): Authorization {
  if (!actor?.id || !actor.role) return unauthorized("INVALID_ACTOR: Actor identity could not be verified.");
  // Stands before the test for SUPER_ADMIN, so even that role is refused when its scope is a
  // tenant. Only a caller that passes another `scope` skips this.
  if (scope === "PLATFORM" && actor.scope !== "PLATFORM") {
    const tenant = actor.tenantId || "UNKNOWN";
    return unauthorized(`SCOPE_VIOLATION: Action requires PLATFORM scope. Actor is scoped to tenant '${tenant}'.`);
  }
  if (actor.role === "SUPER_ADMIN" || actor.permissions?.includes(permission)) return { authorized: true };
  return unauthorized(`PERMISSION_DENIED: Actor missing required permission '${permission}'.`);
}

/** Acts where nobody else is named. */
export const CONTROL_CENTER_ADMIN: PlatformActor = {
  id: "admin_super_01",
  name: "Super Admin",
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: CONTROL_CENTER_PERMISSIONS,
};

/**
 * Holds the view permission, yet gets SCOPE_VIOLATION under the default scope. With "TENANT"
 * passed as scope, the same request is granted.
 */
export const SAMPLE_TENANT_ADMIN: PlatformActor = {
  id: "tenant_admin_royal",
  name: "Royal Bengal Manager",
  role: "TENANT_ADMIN",
  scope: "TENANT",
  tenantId: "biz_royal_bengal",
  permissions: ["CONTROL_CENTER_VIEW"],
};

export const SAMPLE_TENANT_STAFF: PlatformActor = {
  id: "staff_viewer_01",
  name: "Store Staff",
  role: "STAFF",
  scope: "TENANT",
  tenantId: "biz_store_01",
  permissions: [],
};
