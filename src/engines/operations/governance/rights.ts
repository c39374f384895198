/** Who may do what in the governance centre, and the sample people with whom it is tried out. */
import type { PlatformActor } from "../actors.ts";

export const GOVERNANCE_PERMISSIONS = [
  "OPERATIONAL_VIEW",
  "OPERATIONAL_MANAGE",
  "HEALTH_VIEW",
  "GOVERNANCE_VIEW",
  "INCIDENT_VIEW",
  "INCIDENT_MANAGE",
] as const;

export const hasPermission = (actor: PlatformActor | null | undefined, permission: string): boolean =>
  !!actor?.permissions && (actor.role === "SUPER_ADMIN" || actor.permissions.includes(permission));

/** Acts where nobody else is named. */
export const GOVERNANCE_ADMIN: PlatformActor = {
  id: "admin_super_01",
  name: "Super Admin",
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: GOVERNANCE_PERMISSIONS,
};

export const COMPLIANCE_OFFICER: PlatformActor = {
  id: "actor_comp_01",
  name: "Compliance Officer",
  role: "COMPLIANCE_OFFICER",
  scope: "PLATFORM",
  permissions: ["OPERATIONAL_VIEW", "HEALTH_VIEW", "GOVERNANCE_VIEW"],
};

export const JUNIOR_OPERATOR: PlatformActor = {
  id: "actor_lim_01",
  name: "Junior Operator",
  role: "STAFF",
  scope: "TENANT",
  tenantId: "biz_delhi_retail_01",
  permissions: ["HEALTH_VIEW"],
};
