/**
 * Who may pass. Each guard reads the caller's session afresh, so that a paused member, a changed role
 * or a shop in the recycle bin takes effect with the next request; nothing that the caller sends is believed.
 */
import type { Request } from "express";
import { isUnreachable, reportOf } from "../../db/failures.ts";
import {
  ALL_STAFF_MODULE_KEYS,
  isAdminRoleCode,
  isManagerRoleCode,
  mayReadPayroll,
  type StaffModuleKey,
  sanitizeAllowedModules,
} from "../../shared/staffModules.ts";
import { Refusal, refuse, type TenantContext } from "../http/route.ts";
import type { SignedIn } from "./records.ts";
import { extractBearerToken } from "./secrets.ts";
import { isAccessEnded, knownAs, sessionOf, titleOf } from "./sessions.ts";

/** Any signed-in person, with or without a shop. */
export async function requireSession(request: Request): Promise<SignedIn> {
  const token = extractBearerToken(request);
  if (!token) refuse(401, "UNAUTHENTICATED", "Please sign in first.");
  const signedIn = await sessionOf(request);
  if (signedIn) return signedIn;
  if (await isAccessEnded(token)) {
    refuse(
      401,
      "ACCESS_ENDED",
      "Owner ne is dukaan mein aapka access band kar diya hai. Galti ho to unse baat karein.",
    );
  }
  return refuse(401, "SESSION_EXPIRED", "Session expired. Please sign in again.");
}

/** A member of the shop that the request names, else of the shop that the session was opened for. */
export async function requireTenant(request: Request): Promise<TenantContext> {
  const signedIn = await sessionOf(request).catch((error) => {
    // Nobody has been signed out: the same call holds once the database is back.
    if (isUnreachable(error)) throw error;
    console.error("[Auth] A session could not be read:", reportOf(error).message);
  });
  const { session, account } =
    signedIn ?? refuse(401, "UNAUTHENTICATED", "Multi-tenant operation rejected: Missing required tenant context");
  const wanted = request.get("x-tenant-id")?.trim() || queryText(request, "tenantId") || session.tenantId;
  const place = wanted ? account.memberships.find(({ tenantId }) => tenantId === wanted) : account.memberships[0];
  if (!place) refuse(403, "CROSS_TENANT_ACCESS_DENIED", "You are not a member of this shop.");
  const { role, status, tenantId } = place;
  if (status === "SUSPENDED" && role.code !== "OWNER") {
    refuse(403, "STAFF_SUSPENDED", "Your shop team access has been suspended by the Primary Shop Owner.");
  }
  return {
    tenantId,
    userId: account.user.id,
    userRole: role.code,
    actorName: knownAs(account.user, place).fullName || undefined,
    isPrimaryOwner: role.code === "OWNER",
    staffTitle: titleOf(place) || undefined,
    allowedModules: isAdminRoleCode(role.code)
      ? [...ALL_STAFF_MODULE_KEYS]
      : sanitizeAllowedModules(place.allowedModules, role.code),
  };
}

/** Admins pass always; everyone else needs one of the modules. */
export function requireAnyModuleAccess(caller: TenantContext, modules: readonly StaffModuleKey[]): void {
  if (isAdminRoleCode(caller.userRole) || modules.some((key) => caller.allowedModules.includes(key))) return;
  const [module] = modules;
  if (modules.length === 1) {
    const message = `Access denied: ${module} module is not enabled for your staff account.`;
    refuse(403, "MODULE_ACCESS_DENIED", message, { module });
  }
  const message = "Access denied: None of the required modules are enabled for your staff account.";
  refuse(403, "MODULE_ACCESS_DENIED", message, { modules });
}

export function requireOwner(caller: TenantContext): void {
  if (caller.isPrimaryOwner) return;
  refuse(403, "OWNER_ONLY", "Only the Shop Owner can modify business profile settings.");
}

export function requireAdmin(caller: TenantContext): void {
  if (!isAdminRoleCode(caller.userRole)) refuse(403, "OWNER_ONLY", "Only the Shop Owner or Co-Admin can do this.");
}

export function requireManager(caller: TenantContext): void {
  if (isManagerRoleCode(caller.userRole)) return;
  refuse(403, "OWNER_OR_MANAGER_ONLY", "Only the Shop Owner or Manager can update payroll records.");
}

export const seesPayroll = ({ userRole, allowedModules }: TenantContext): boolean =>
  mayReadPayroll(userRole, allowedModules);

export function requirePayrollAccess(caller: TenantContext): void {
  if (seesPayroll(caller)) return;
  refuse(403, "PAYROLL_ACCESS_DENIED", "Only the Shop Owner or Manager can see payroll.");
}

/** Called with a record that was loaded by its id alone; a record without a shop passes. */
export function assertTenantBoundary(reqTenantId: string, resourceTenantId: string | null | undefined): void {
  if (!resourceTenantId || resourceTenantId === reqTenantId) return;
  throw new Refusal(
    403,
    "CROSS_TENANT_ACCESS_DENIED",
    `CROSS_TENANT_ACCESS_DENIED: Tenant '${reqTenantId}' cannot access resources belonging to '${resourceTenantId}'`,
  );
}

function queryText(request: Request, name: string): string {
  const value = request.query[name];
  return typeof value === "string" ? value.trim() : "";
}
