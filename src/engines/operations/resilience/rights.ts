/** Who may see and rehearse recoveries. The role alone decides; a shop's own people stay within their shop. */
import { Refused } from "../../../shared/refused.ts";
import { denied, type Permission, type PlatformActor } from "../actors.ts";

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
 * One shared value for the positive answers; callers should read it and not change it.
 */
const allowed: Permission = { allowed: true };

/**
 * Returns a refusal as a value instead of throwing, so it also suits callers that just want to
 * ask. For example, a "TENANT_ADMIN" of biz_a may "view" biz_a, but is refused for biz_b, and
 * refused "modify_runbook" even at home.
 */
export function checkResiliencePermission(
  actor: PlatformActor | null | undefined,
  action: ResilienceAction,
  tenantId?: string,
): Permission {
  if (!actor) return denied("Unauthenticated actor");
  const { role } = actor;
  // The two actions open to shop people and the recovery agent. An action added to
  // `ResilienceAction` stays closed to them until it is named here, but is open to an operator at
  // once.
  const isUsual = action === "view" || action === "execute_drill";
  switch (role) {
    case "PLATFORM_SUPER_ADMIN":
      return allowed;
    case "PLATFORM_OPERATOR":
      return action === "wipe" ? denied("Platform Operator is not authorized to wipe resilience telemetry") : allowed;
    case "BUSINESS_OWNER":
    case "TENANT_ADMIN":
      if (!isUsual) return denied(`Role ${role} cannot perform ${action}`);
      // An empty string counts as missing here, on either side, so two blank tenants do not pass
      // as the same shop.
      if (!tenantId || !actor.tenantId) return denied("Tenant isolation violation: the own tenant must be named");
      return tenantId === actor.tenantId
        ? allowed
        : denied(`Tenant isolation violation: cannot access tenant ${tenantId}`);
    case "SYSTEM_RECOVERY_AGENT":
      return isUsual ? allowed : denied("Automated agent restricted to drill execution and health queries");
    default:
      return denied(`Unauthorized role: ${role}`);
  }
}

/**
 * Call this before the work it guards, as the throw is what stops the caller. `tenantId` may be
 * left out for platform roles, but a shop's people are then refused.
 */
export function assertMay(actor: PlatformActor | null | undefined, action: ResilienceAction, tenantId?: string): void {
  const { allowed, reason } = checkResiliencePermission(actor, action, tenantId);
  if (!allowed) throw new Refused("INVALID", reason);
}
