import type { PlatformActor } from "../actors.ts";

const everyPermission = [
  "ALERT_VIEW",
  "ALERT_MANAGE",
  "ALERT_ACKNOWLEDGE",
  "ALERT_ESCALATE",
  "ALERT_SUPPRESS",
  "ESCALATION_MANAGE",
  "NOTIFICATION_CONFIG_VIEW",
  "NOTIFICATION_CONFIG_MANAGE",
  "INCIDENT_RESPONSE",
] as const;

export const ALERTING_PERMISSIONS: readonly string[] = everyPermission;

/** Works the console when nobody is named, and stands behind escalations that come due by themselves. */
export const PLATFORM_OPERATIONS_ACTOR: PlatformActor = {
  id: "usr_ops_01",
  name: "Platform Operations Lead",
  email: "operations@platform.example",
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: everyPermission,
};

/** People whom the suite tries the engine with. */
export const sampleAlertActors = {
  alpha: {
    id: "usr_tenant_a",
    name: "Tenant A Admin",
    role: "CLIENT_ADMIN",
    scope: "TENANT",
    tenantId: "tenant_alpha",
    permissions: everyPermission,
  },
  beta: {
    id: "usr_tenant_b",
    name: "Tenant B Admin",
    role: "CLIENT_ADMIN",
    scope: "TENANT",
    tenantId: "tenant_beta",
    permissions: everyPermission,
  },
  viewer: {
    id: "usr_viewer_01",
    name: "Audit Viewer",
    role: "AUDITOR",
    scope: "PLATFORM",
    permissions: ["ALERT_VIEW"],
  },
  nobody: {
    id: "usr_unauth",
    name: "Unauthorized User",
    role: "STAFF",
    scope: "TENANT",
    tenantId: "tenant_alpha",
    permissions: [],
  },
} satisfies Record<string, PlatformActor>;
