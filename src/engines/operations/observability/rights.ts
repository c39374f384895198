/** Whose telemetry somebody may see: the platform's own people all of it, a tenant's people their tenant's. */
import { Refused } from "../../../shared/refused.ts";

export interface TelemetryActor {
  actorId: string;
  role: string;
  tenantId: string | null;
  actorType: string;
}

export const defaultTelemetryOperator: TelemetryActor = {
  actorId: "system_obs_operator",
  role: "PLATFORM_OPERATOR",
  tenantId: null,
  actorType: "SYSTEM",
};

const privileged = new Set(["SUPER_ADMIN", "PLATFORM_OPERATOR", "SECURITY_ADMIN"]);

/** The page's own engines ask without an actor. */
export const isPrivileged = (actor?: TelemetryActor): boolean => !actor || privileged.has(actor.role);

export function assertTenantAccess(tenantId: string | null | undefined, actor?: TelemetryActor): void {
  if (isPrivileged(actor) || !tenantId || !actor?.tenantId || actor.tenantId === tenantId) return;
  throw new Refused(
    "INVALID",
    `IDOR Violation: Actor from tenant '${actor.tenantId}' is not authorized to access telemetry for tenant '${tenantId}'`,
  );
}

/** A person without a tenant sees only what belongs to none. */
export const seenBy = (actor?: TelemetryActor): ((record: { tenantId: string | null }) => boolean) =>
  isPrivileged(actor) ? () => true : ({ tenantId }) => tenantId === (actor?.tenantId || null);
