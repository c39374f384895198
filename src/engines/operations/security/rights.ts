/** Who may do what here follows from the role alone. */
import { denied, type Permission, type PlatformActor } from "../actors.ts";

/** Works the console, and stands behind containment that a rule starts by itself. */
export const SECURITY_OFFICER_ACTOR: PlatformActor = {
  id: "sec_admin_01",
  name: "Platform Security Officer",
  role: "PLATFORM_SUPER_ADMIN",
  permissions: ["*"],
};

/**
 * The role decides what this actor may do: everything asked of `checkPermission` except "revert".
 */
export const SECURITY_ANALYST_ACTOR: PlatformActor = {
  id: "sec_analyst_01",
  name: "Security Analyst 1",
  role: "SECURITY_ANALYST",
  permissions: ["view", "investigate", "contain"],
};

/**
 * The `tenantId` is what findings are compared with, so this actor can work on those of its own
 * tenant alone.
 */
export const TENANT_SECURITY_ADMIN_ACTOR: PlatformActor = {
  id: "tenant_sec_01",
  name: "Tenant Admin",
  role: "TENANT_ADMIN",
  tenantId: "biz_default_retail",
  permissions: ["view", "investigate"],
};

const platformAdmins = ["PLATFORM_SUPER_ADMIN", "PLATFORM_SECURITY_ADMIN"];
export const isPlatformAdmin = ({ role }: PlatformActor): boolean => platformAdmins.includes(role);

/**
 * Refuses by name: for the roles it knows, an action not mentioned here is allowed, so a new
 * action that needs a limit must be added. Which tenant a record belongs to is not looked at;
 * `isForeign` does that for findings.
 */
export function checkPermission(actor: PlatformActor, action: string): Permission {
  if (isPlatformAdmin(actor)) return { allowed: true };
  if (actor.role === "SECURITY_ANALYST") {
    return action === "revert" ? denied("Reverting containment requires platform admin clearance.") : { allowed: true };
  }
  // A role such as CASHIER ends here; below this line the actor is a tenant admin.
  if (actor.role !== "TENANT_ADMIN") return denied("Insufficient role permissions.");
  return action === "revert" || action === "contain"
    ? denied("Tenant admin cannot execute or revert platform containment.")
    : { allowed: true };
}
