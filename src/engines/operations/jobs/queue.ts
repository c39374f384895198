/** Jobs as people see them: made, found, cancelled, and sent on their way once more. */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import type { Refusal } from "../../../shared/refused.ts";
import { type PlatformActor, recordsSeenBy, tenantOf, verifyActorAccess } from "../actors.ts";
import { failed } from "../refusal.ts";
import { readTrail } from "../trail.ts";
import { addJob, FinancialSafetyViolation, type InternalInput } from "./addJob.ts";
import { isLeaseOver, letGo } from "./claims.ts";
import { getRegisteredJobTypes } from "./handlers.ts";
import { memory, noteStep } from "./memory.ts";
import type {
  DurableJob,
  JobAuditEvent,
  JobInput,
  JobOutcome,
  JobPriority,
  JobStatus,
  SchedulerHealth,
} from "./types.ts";
import { getInLine } from "./waiting.ts";

export function enqueueJob(
  input: JobInput,
  actor: PlatformActor,
): { success: true; job: DurableJob; isDuplicate: boolean } | Refusal {
  // An empty tenantId counts as none, so the job goes to the actor's own tenant.
  const tenantId = input.tenantId || tenantOf(actor);
  const access = verifyActorAccess(actor, tenantId, "JOB_SCHEDULE");
  if (!access.allowed) return failed(access.error);
  if (!getRegisteredJobTypes().includes(input.jobType)) {
    return failed(`INVALID_JOB_TYPE: Job type '${input.jobType}' is not registered.`);
  }
  try {
    // The last three members stand after the spread so that they win: the job is made for the
    // tenant whose access was checked, and the input cannot name another creator.
    const made = enqueueJobInternal({ ...input, tenantId, scope: actor.scope, createdBy: actor.name });
    return { success: true, ...made };
  } catch (error) {
    // The one error that callers get as an exception; whatever else addJob throws becomes a
    // refusal.
    if (error instanceof FinancialSafetyViolation) throw error;
    return failed(error instanceof Error ? error.message : String(error));
  }
}

/** For the engines themselves; nobody's rights are asked. */
export const enqueueJobInternal = (input: InternalInput): { job: DurableJob; isDuplicate: boolean } =>
  addJob(memory.now, input);

export interface JobFilter {
  tenantId?: string;
  status?: JobStatus | "ALL";
  jobType?: string;
  priority?: JobPriority | "ALL";
  search?: string;
}

/** In the order in which they were made; with a filter, even an empty one, the newest first. */
export function getJobs(actor: PlatformActor, filter?: JobFilter): DurableJob[] {
  // Rights and tenant are settled here, before the filter looks at anything, so a search cannot
  // reach records that the actor may not see.
  const seen = recordsSeenBy(actor, memory.now.jobs.values(), "JOB_VIEW", filter?.tenantId);
  if (!filter) return seen;
  // An absent or empty wish and "ALL" let every value pass.
  const is = (wanted: string | undefined, value: string) => !wanted || wanted === "ALL" || wanted === value;
  const search = filter.search?.toLowerCase();
  return seen
    .filter(
      (job) =>
        is(filter.status, job.status) &&
        is(filter.jobType, job.jobType) &&
        is(filter.priority, job.priority) &&
        (!search ||
          [job.jobId, job.jobType, job.idempotencyKey, job.lastError].some((text) =>
            text?.toLowerCase().includes(search),
          )),
    )
    .sort((a, b) => (a.createdAt < b.createdAt ? 1 : a.createdAt > b.createdAt ? -1 : 0));
}

export function getJobById(jobId: string, actor: PlatformActor): DurableJob | null {
  const job = memory.now.jobs.get(jobId);
  // A job that is not there and one that the actor may not see both give null. Otherwise the
  // caller gets a copy, which can be changed without touching the stored record.
  return job && verifyActorAccess(actor, job.tenantId, "JOB_VIEW").allowed ? structuredClone(job) : null;
}

export const getAuditTrail = (actor: PlatformActor, tenantFilter?: string, limit?: number): JobAuditEvent[] =>
  readTrail(actor, memory.now.trail, "JOB_VIEW", tenantFilter, limit);

export const retryDeadLetterJob = (jobId: string, actor: PlatformActor): JobOutcome =>
  changeJob(jobId, actor, "JOB_RETRY", (job) => {
    if (job.status !== "DEAD_LETTER" && job.status !== "FAILED") {
      return failed(`VALIDATION_FAILURE: Only DEAD_LETTER or FAILED jobs can be retried (current: ${job.status}).`);
    }
    // Status and nextRunAt have to be set before getInLine: the ticket takes its time from
    // nextRunAt, and takeNext discards tickets whose job is not in a waiting status.
    job.status = "QUEUED";
    job.nextRunAt = nowIso();
    // Gives the job its full maxAttempts again. lineage.retryCount goes on counting the cycles, so
    // a count of 1 becomes 2 and is noted as Cycle #2.
    job.attemptCount = 0;
    job.lineage.retryCount++;
    job.lineage.resumedFromDeadLetterAt = job.nextRunAt;
    job.lockedUntil = undefined;
    job.lastError = undefined;
    getInLine(memory.now.waiting, job);
    const done = `Operator '${actor.name}' manually retried dead-letter job [${jobId}]. Cycle #${job.lineage.retryCount}.`;
    noteStep(job, actor, "JOB_MANUALLY_RETRIED", done);
  });

export const cancelJob = (jobId: string, actor: PlatformActor, reason = ""): JobOutcome =>
  changeJob(jobId, actor, "JOB_CANCEL", (job) => {
    if (job.status === "SUCCEEDED" || job.status === "CANCELLED") {
      return failed(`Cannot cancel job in ${job.status} state.`);
    }
    // The ticket of a waiting job stays in its lane; with this status it is void, and takeNext
    // drops it once it reaches the head.
    job.status = "CANCELLED";
    letGo(job);
    job.lastError = reason || "Cancelled by operator";
    const done = `Job [${jobId}] cancelled by '${actor.name}'. Reason: ${job.lastError}`;
    noteStep(job, actor, "JOB_CANCELLED", done);
  });

/**
 * Finds the job, checks the permission against the job's own tenant and then runs `change`, which
 * returns a refusal or, when it is done, undefined. Nothing is rolled back, so `change` must
 * refuse before it alters the record.
 */
function changeJob(
  jobId: string,
  actor: PlatformActor,
  permission: string,
  change: (job: DurableJob) => Refusal | undefined,
): JobOutcome {
  const job = memory.now.jobs.get(jobId);
  if (!job) return failed(`Job '${jobId}' not found.`);
  const access = verifyActorAccess(actor, job.tenantId, permission);
  if (!access.allowed) return failed(access.error);
  return change(job) ?? { success: true, job: structuredClone(job) };
}

/**
 * Takes no actor: the figures cover the jobs of all tenants.
 */
export function getSchedulerHealth(): SchedulerHealth {
  const { jobs, processing, workers } = memory.now;
  const counts: Partial<Record<JobStatus, number>> = {};
  for (const { status } of jobs.values()) counts[status] = (counts[status] ?? 0) + 1;
  const now = nowMs();
  const staleLockCount = [...processing].filter((job) => isLeaseOver(job, now)).length;
  const deadLetterCount = counts.DEAD_LETTER ?? 0;
  // Five dead letters outweigh stale locks: 4 with one stale lock give WARNING, 5 give DEGRADED, 4
  // alone are HEALTHY. Cancelled jobs have no count of their own, so the counts can add up to less
  // than totalJobs.
  return {
    status: deadLetterCount >= 5 ? "DEGRADED" : staleLockCount ? "WARNING" : "HEALTHY",
    activeWorkers: workers.size,
    queuedCount: counts.QUEUED ?? 0,
    scheduledCount: counts.SCHEDULED ?? 0,
    processingCount: counts.PROCESSING ?? 0,
    retryWaitCount: counts.RETRY_WAIT ?? 0,
    deadLetterCount,
    succeededCount: counts.SUCCEEDED ?? 0,
    failedCount: counts.FAILED ?? 0,
    staleLockCount,
    totalJobs: jobs.size,
    lastPollAt: nowIso(),
    isWorkerActive: workers.size > 0,
  };
}
