/*
 * Names the permissions of the job engine and the actors who hold them: the list for tenants is
 * the base, the full list adds JOB_ADMIN to it, and the system worker holds the full one.
 */
import { type PlatformActor, sampleTenantPeople } from "../actors.ts";

const forTenants = [
  "JOB_VIEW",
  "JOB_MANAGE",
  "JOB_RETRY",
  "JOB_CANCEL",
  "JOB_SCHEDULE",
  "WORKER_VIEW",
  "SCHEDULER_VIEW",
] as const;

const JOB_PERMISSIONS: readonly string[] = [...forTenants, "JOB_ADMIN"];

/** Runs jobs when nobody is named. */
export const SYSTEM_WORKER_ACTOR: PlatformActor = {
  id: "usr_sys_worker",
  name: "System Background Worker",
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: JOB_PERMISSIONS,
};

/** People whom the suite tries the engine with. */
export const sampleJobActors = {
  ...sampleTenantPeople(forTenants),
  viewer: { id: "usr_viewer_01", name: "Job Viewer", role: "AUDITOR", scope: "PLATFORM", permissions: ["JOB_VIEW"] },
} satisfies Record<string, PlatformActor>;
