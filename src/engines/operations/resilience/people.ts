/** Who may see and rehearse recoveries. The role alone decides; a shop's own people stay within their shop. */
import { Refused } from "../../../shared/refused.ts";
import type { PlatformActor } from "../actors.ts";

export type ResilienceAction = "view" | "execute_drill" | "modify_runbook" | "wipe" | "trigger_failover";

export const RESILIENCE_DIRECTOR: PlatformActor = {
  id: "admin_resilience_master",
  name: "Platform Resilience Director",
  role: "PLATFORM_SUPER_ADMIN",
};

export const SAMPLE_BUSINESS_OWNER: PlatformActor = {
  id: "tenant_biz_owner",
  name: "Business Owner",
  role: "BUSINESS_OWNER",
  tenantId: "biz_default_retail",
};

/**
 * Giving `reason` as undefined on the allowed side lets callers destructure both fields without
 * first asking which side they hold.
 */
type Permission = { allowed: true; reason?: undefined } | { allowed: false; reason: string };

const refused = (reason: string): Permission => ({ allowed: false, reason });
const allowed: Permission = { allowed: true };

/**
 * Decides from the role first, then from the action, and for a shop's people also from the tenant.
 * An operator asking for "wipe" is refused, while the same operator asking for "trigger_failover"
 * is allowed. A role without a case of its own ends in the default and is refused.
 */
export function checkResiliencePermission(
  actor: PlatformActor | null | undefined,
  action: ResilienceAction,
  tenantId?: string,
): Permission {
  if (!actor) return refused("Unauthenticated actor");
  const { role } = actor;
  const isUsual = action === "view" || action === "execute_drill";
  switch (role) {
    case "PLATFORM_SUPER_ADMIN":
      return allowed;
    case "PLATFORM_OPERATOR":
      return action === "wipe" ? refused("Platform Operator is not authorized to wipe resilience telemetry") : allowed;
    case "BUSINESS_OWNER":
    case "TENANT_ADMIN":
      if (!isUsual) return refused(`Role ${role} cannot perform ${action}`);
      // Must come before the comparison: if both tenants were undefined they would be equal, and
      // the actor would be let in without naming a shop.
      if (!tenantId || !actor.tenantId) return refused("Tenant isolation violation: the own tenant must be named");
      return tenantId === actor.tenantId
        ? allowed
        : refused(`Tenant isolation violation: cannot access tenant ${tenantId}`);
    case "SYSTEM_RECOVERY_AGENT":
      return isUsual ? allowed : refused("Automated agent restricted to drill execution and health queries");
    default:
      return refused(`Unauthorized role: ${role}`);
  }
}

/**
 * The throwing form of the check, for callers that want to stop at once. The refusal's reason
 * becomes the text of the `Refused`, under the code "INVALID"; when the actor is allowed, nothing
 * is returned.
 */
export function assertMay(actor: PlatformActor | null | undefined, action: ResilienceAction, tenantId?: string): void {
  const { allowed, reason } = checkResiliencePermission(actor, action, tenantId);
  if (!allowed) throw new Refused("INVALID", reason);
}
