/**
 * A worker holds a job for a limited time, its lease. While it does, nobody else gets the job; when the time is over and
 * the worker has not come back, the job goes on without it.
 */
import { nowMs } from "../../../shared/clock.ts";
import { type PlatformActor, tenantOf, verifyActorAccess } from "../actors.ts";
import { memory, noteStep } from "./memory.ts";
import type { DurableJob } from "./types.ts";
import { getInLine, takeNext } from "./waiting.ts";

export const JOB_LEASE_MS = 30_000;

/** The lease outlasts the job's own time limit, or another worker would begin it while it still runs. */
export const leaseFrom = (now: number, { timeoutMs }: DurableJob): string =>
  new Date(now + Math.max(JOB_LEASE_MS, timeoutMs + 5000)).toISOString();

export const isLeaseOver = ({ lockedUntil }: DurableJob, now: number): boolean =>
  lockedUntil !== undefined && Date.parse(lockedUntil) < now;

/** Whose jobs somebody may work on: the platform's people on all of them. */
const worksFor = (actor: PlatformActor) => (tenantId: string) =>
  actor.scope === "PLATFORM" || tenantId === actor.tenantId;

/** Each run of a job that is under way. One that is no longer here was recovered or cancelled, and comes too late. */
export const runs = new WeakMap<DurableJob, object>();

/** Ends the lease, whatever becomes of the job then. */
export function letGo(job: DurableJob): void {
  runs.delete(job);
  memory.now.processing.delete(job);
  job.lockedUntil = undefined;
}

export interface Claim {
  job: DurableJob;
  workerId: string;
  leaseExpiresAt: string;
}

export function claimNextJob(workerId: string, actor: PlatformActor): Claim | null {
  if (!verifyActorAccess(actor, tenantOf(actor), "JOB_MANAGE").allowed) return null;
  const { waiting, processing, workers } = memory.now;
  const now = nowMs();
  const job = takeNext(waiting, workerId, now, worksFor(actor));
  if (!job) return null;
  job.status = "PROCESSING";
  job.startedAt = new Date(now).toISOString();
  const leaseExpiresAt = leaseFrom(now, job);
  job.lockedUntil = leaseExpiresAt;
  job.workerId = workerId;
  processing.add(job);
  workers.add(workerId);
  const taken = `Worker '${workerId}' claimed job [${job.jobId}] with lease expiring at ${leaseExpiresAt}.`;
  noteStep(job, { id: actor.id, name: workerId }, "JOB_CLAIMED", taken);
  return { job: structuredClone(job), workerId, leaseExpiresAt };
}

/** Puts jobs whose worker is gone back in line, or aside when they have no attempt left. */
export function recoverStaleJobs(actor: PlatformActor): { recoveredCount: number; deadLetteredCount: number } {
  const found = { recoveredCount: 0, deadLetteredCount: 0 };
  if (!verifyActorAccess(actor, tenantOf(actor), "JOB_MANAGE").allowed) return found;
  const { waiting, processing } = memory.now;
  const now = nowMs();
  const isMine = worksFor(actor);
  for (const job of processing) {
    if (!isMine(job.tenantId) || !isLeaseOver(job, now)) continue;
    letGo(job);
    job.lastError = `LEASE_EXPIRED: Worker '${job.workerId}' abandoned lease before completion.`;
    if (job.attemptCount >= job.maxAttempts) {
      putAside(job, now);
      found.deadLetteredCount++;
    } else {
      job.status = "RETRY_WAIT";
      job.nextRunAt = new Date(now + 2000).toISOString();
      getInLine(waiting, job);
      found.recoveredCount++;
    }
    const done = `Recovered stale lease from worker '${job.workerId}' on job [${job.jobId}]. New status: ${job.status}`;
    noteStep(job, actor, "STALE_LOCK_RECOVERED", done);
  }
  return found;
}

/** No attempt is left, or none would help: an operator decides. */
export function putAside(job: DurableJob, now: number): void {
  job.status = "DEAD_LETTER";
  job.failedAt = new Date(now).toISOString();
  job.lineage.deadLetteredAt = job.failedAt;
}
