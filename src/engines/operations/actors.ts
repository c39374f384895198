/** Who acts on the platform, and which records they may see. Every operations engine asks here before it does anything. */

/** The owner of records that belong to no single business. */
export const PLATFORM = "PLATFORM";

export interface PlatformActor {
  id: string;
  name: string;
  email?: string;
  role: string;
  /** Engines that judge by the role alone do without it. */
  scope?: "PLATFORM" | "TENANT";
  /** The business of a tenant's own people. */
  tenantId?: string;
  permissions?: readonly string[];
}

export type Access = { allowed: true } | { allowed: false; error: string };

const withoutAccess = (error: string): Access => ({ allowed: false, error });

/** What engines answer that judge by the role alone. */
export type Permission = { allowed: true; reason?: undefined } | { allowed: false; reason: string };

export const denied = (reason: string): Permission => ({ allowed: false, reason });

/** These roles hold every permission; whose records they reach still follows from their scope. */
const holdsEveryPermission = new Set(["SUPER_ADMIN", "OWNER"]);

export function verifyActorAccess(
  actor: PlatformActor | null | undefined,
  resourceTenantId: string,
  permission?: string,
): Access {
  if (!actor?.id || !actor.role) return withoutAccess("UNAUTHENTICATED: Valid operational actor identity required.");
  if (permission && !holdsEveryPermission.has(actor.role) && !actor.permissions?.includes(permission)) {
    return withoutAccess(`FORBIDDEN_PERMISSION: Actor '${actor.name}' lacks required permission '${permission}'.`);
  }
  if (actor.scope === "PLATFORM") return { allowed: true };
  if (!actor.tenantId) return withoutAccess("FORBIDDEN_TENANT_SCOPE: Tenant-scoped actor missing assigned tenantId.");
  if (actor.tenantId === resourceTenantId) return { allowed: true };
  return withoutAccess(
    `FORBIDDEN_CROSS_TENANT_ACCESS: Tenant '${actor.tenantId}' cannot access resources belonging to '${resourceTenantId}'.`,
  );
}

/** Whose records an operation is about when it names no tenant. */
export const tenantOf = (actor: PlatformActor | null | undefined): string =>
  (actor?.scope === "TENANT" && actor.tenantId) || PLATFORM;

/**
 * What the actor may see of rules, alerts, jobs and trails: a tenant's people their own records, the platform's people
 * all of them, or those of one tenant. Asking for another tenant's records, or without the permission, gives none.
 */
export function recordsSeenBy<Row extends { tenantId: string }>(
  actor: PlatformActor | null | undefined,
  records: Iterable<Row>,
  permission: string,
  tenantFilter?: string,
): Row[] {
  const asked = tenantFilter && tenantFilter !== PLATFORM ? tenantFilter : tenantOf(actor);
  if (!verifyActorAccess(actor, asked, permission).allowed) return [];
  const wanted = actor?.scope === "PLATFORM" ? tenantFilter : actor?.tenantId;
  const all = [...records];
  return !wanted || wanted === "ALL" ? all : all.filter(({ tenantId }) => tenantId === wanted);
}

/** The administrators of two tenants, and somebody of the first one who may do nothing. */
export const sampleTenantPeople = (permissions: readonly string[]) =>
  ({
    alpha: {
      id: "usr_tenant_a",
      name: "Tenant A Admin",
      role: "CLIENT_ADMIN",
      scope: "TENANT",
      tenantId: "tenant_alpha",
      permissions,
    },
    beta: {
      id: "usr_tenant_b",
      name: "Tenant B Admin",
      role: "CLIENT_ADMIN",
      scope: "TENANT",
      tenantId: "tenant_beta",
      permissions,
    },
    nobody: {
      id: "usr_unauth",
      name: "Unauthorized User",
      role: "STAFF",
      scope: "TENANT",
      tenantId: "tenant_alpha",
      permissions: [],
    },
  }) satisfies Record<string, PlatformActor>;
