/** Who may change a business's industry modules and their records. */
import { Refused } from "../../shared/refused.ts";
import type { IndustryActor } from "./types.ts";

/**
 * Its SUPER_ADMIN role is in mayDoEverything, so work done in this name passes every permission
 * check.
 */
export const INDUSTRY_SYSTEM_ACTOR: IndustryActor = {
  actorId: "sys",
  actorEmail: "system@quenvo.example",
  actorRole: "SUPER_ADMIN",
};

const mayDoEverything = ["OWNER", "CO_ADMIN", "CLIENT_ADMIN", "SUPER_ADMIN"];

/**
 * A role missing here and in mayDoEverything is refused everything; DOCTOR may do patient.manage
 * but not vehicle.manage.
 */
const granted: Record<string, readonly string[]> = {
  DOCTOR: ["patient.view", "patient.manage", "prescription.manage"],
  WORKSHOP_MANAGER: ["vehicle.manage", "repair.create"],
  HOTEL_MANAGER: ["room.manage", "booking.manage"],
};

export function assertIndustryPermission(role: string, permission: string): void {
  if (mayDoEverything.includes(role)) return;
  // The own-property test matters for a role such as "constructor", which a plain lookup would
  // find on the object's prototype and then fail on includes.
  if (Object.hasOwn(granted, role) && granted[role]!.includes(permission)) return;
  throw new Refused("PERMISSION_DENIED", `PERMISSION_DENIED: This needs the shop's owner or co-admin (${permission}).`);
}

/** Called once a request of one business was found to reach for another's industry data. */
export function assertIndustryTenantAccess(requestingBusinessId: string, targetBusinessId: string): never {
  // Makes no comparison itself: it logs and throws even for two equal ids.
  console.warn(
    `[SECURITY] Cross-tenant access blocked. Tenant ${requestingBusinessId} attempted to access ${targetBusinessId}`,
  );
  throw new Refused(
    "INVALID",
    `TENANT_ISOLATION_VIOLATION: Tenant '${requestingBusinessId}' cannot access industry configuration of '${targetBusinessId}'.`,
  );
}
