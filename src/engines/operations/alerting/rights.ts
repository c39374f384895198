import { type PlatformActor, sampleTenantPeople } from "../actors.ts";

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
  ...sampleTenantPeople(everyPermission),
  viewer: {
    id: "usr_viewer_01",
    name: "Audit Viewer",
    role: "AUDITOR",
    scope: "PLATFORM",
    permissions: ["ALERT_VIEW"],
  },
} satisfies Record<string, PlatformActor>;
