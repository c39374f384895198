/*
 * Turns a request for a security scan into a background job and gives back the job's id. A denied
 * right and a refusal by the queue leave the same way, as a NOT_QUEUED error that carries the
 * reason.
 */
import { Refused } from "../../../shared/refused.ts";
import type { PlatformActor } from "../actors.ts";
import { BackgroundJobEngine, SYSTEM_WORKER_ACTOR } from "../jobs/index.ts";
import { checkPermission } from "./rights.ts";

/** Puts a deep scan in line with the other background work. */
export async function scheduleSecurityScanJob(actor: PlatformActor): Promise<{ jobId: string }> {
  const access = checkPermission(actor, "scan");
  const { id, name, tenantId } = actor;
  // Someone with a tenant asks as that tenant's admin with the two job permissions. Anyone else
  // goes in as the system worker, and their name survives in `scheduledBy`.
  const asker: PlatformActor = tenantId
    ? { id, name, tenantId, role: "TENANT_ADMIN", scope: "TENANT", permissions: ["JOB_SCHEDULE", "JOB_VIEW"] }
    : SYSTEM_WORKER_ACTOR;
  const payload = { scanType: "DEEP_THREAT_DETECTION", scheduledBy: name };
  const made = access.allowed
    ? BackgroundJobEngine.enqueueJob({ jobType: "SYSTEM_HEALTH_CHECK", priority: "HIGH", tenantId, payload }, asker)
    : { success: false as const, error: access.reason };
  if (made.success) return { jobId: made.job.jobId };
  throw new Refused("NOT_QUEUED", `Failed to enqueue security scan job: ${made.error || "Unknown error"}`);
}
