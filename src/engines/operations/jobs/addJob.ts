/** How a job is taken on: once for each key, without secrets, and never to move money. */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import { PLATFORM } from "../actors.ts";
import { scrubJobPayload } from "../masks.ts";
import { writeTrail } from "../trail.ts";
import type { DurableJob, JobAuditEvent, JobInput } from "./types.ts";
import { getInLine, type WaitingJobs } from "./waiting.ts";

/**
 * Both defaults also replace a zero, since the job takes them whenever the input's value is falsy.
 */
export const JOB_DEFAULT_TIMEOUT_MS = 25_000;
export const JOB_DEFAULT_MAX_ATTEMPTS = 3;

export interface JobState {
  /** In the order in which they were made. */
  jobs: Map<string, DurableJob>;
  /** The job that "<tenant>:<key>" made last. */
  byKey: Map<string, DurableJob>;
  waiting: WaitingJobs;
  /**
   * Holds the same objects as the map of jobs, from the claim until the lease ends.
   */
  processing: Set<DurableJob>;
  /** Everybody who has claimed a job. */
  workers: Set<string>;
  trail: JobAuditEvent[];
}

export type InternalInput = JobInput & { createdBy: string; scope?: DurableJob["scope"] };

/**
 * SUCCEEDED is left out on purpose of the rule: a job that is done keeps its key, and asking again
 * returns it as a duplicate. A failed, cancelled or dead-lettered one frees its key for a new job.
 */
const isSettled = ({ status }: DurableJob) => ["DEAD_LETTER", "FAILED", "CANCELLED"].includes(status);
/**
 * Found anywhere in the payload's text, in field names as well as values and in either case: a
 * note saying "refunded" is enough.
 */
const movesMoney = /REFUND|PAYOUT|DIRECT_DEBIT|BALANCE_MUTATION/i;

/** Thrown, and not answered: whoever tries to move money in the background must not overlook the refusal. */
export class FinancialSafetyViolation extends Error {
  constructor() {
    super("FINANCIAL_SAFETY_VIOLATION: Direct financial mutations are not permitted in job payloads.");
    this.name = "FinancialSafetyViolation";
  }
}

/**
 * Checks first and stores last: whatever is thrown on the way leaves the jobs, the keys and the
 * line as they were. Only the trail may have gained an entry.
 */
export function addJob(state: JobState, input: InternalInput): { job: DurableJob; isDuplicate: boolean } {
  const { jobType, createdBy, tenantId = PLATFORM, priority = "NORMAL", payload = {} } = input;
  // Without a key, or with an empty one, each call gets a key of its own and so makes its own job.
  const idempotencyKey = input.idempotencyKey || newId("auto_key", 5);
  const note = (action: string, jobId: string, details: string) =>
    writeTrail(state.trail, "audit_job", {
      action,
      jobId,
      jobType,
      actorId: createdBy,
      actorName: createdBy,
      tenantId,
      details,
    });

  // The tenant is part of the key, so two tenants may use the same one without meeting each
  // other's jobs.
  const key = `${tenantId}:${idempotencyKey}`;
  const known = state.byKey.get(key);
  if (known && !isSettled(known)) {
    const met = `Deduplicated enqueue with idempotency key '${idempotencyKey}' against active job [${known.jobId}].`;
    note("IDEMPOTENCY_DEDUPLICATED", known.jobId, met);
    // A copy, because the stored job goes on changing and callers must not change it.
    return { job: structuredClone(known), isDuplicate: true };
  }
  if (movesMoney.test(JSON.stringify(payload))) {
    const blocked = "BLOCKED: Direct financial mutations through background jobs are strictly prohibited.";
    note("SECURITY_VIOLATION_BLOCKED", "rejected_financial", blocked);
    throw new FinancialSafetyViolation();
  }

  const now = nowIso();
  // A time in the past is accepted; the job is then QUEUED at once.
  const start = input.scheduledAt || now;
  const startMs = Date.parse(start);
  // A job without a readable start would wait for ever.
  if (Number.isNaN(startMs)) throw new Refused("INVALID", `VALIDATION_FAILURE: '${start}' is not a time.`);
  const jobId = newId("job", 5);
  // The payload is scrubbed before it is stored, and the lineage given by the caller may override
  // the retry count of 0.
  const job: DurableJob = {
    jobId,
    sequence: state.jobs.size + 1,
    jobType,
    status: startMs > nowMs() ? "SCHEDULED" : "QUEUED",
    scope: input.scope ?? "PLATFORM",
    tenantId,
    payload: scrubJobPayload(payload),
    idempotencyKey,
    priority,
    createdAt: now,
    scheduledAt: start,
    nextRunAt: start,
    attemptCount: 0,
    maxAttempts: input.maxAttempts || JOB_DEFAULT_MAX_ATTEMPTS,
    timeoutMs: input.timeoutMs || JOB_DEFAULT_TIMEOUT_MS,
    correlationId: input.correlationId || `corr_${jobId}`,
    createdBy,
    lineage: { retryCount: 0, ...input.lineage },
  };
  state.jobs.set(jobId, job);
  // Takes the key over from a settled job, which itself stays in the map of jobs.
  state.byKey.set(key, job);
  // Scheduled jobs get in line as well, with the stored object and not a copy, so a later claim
  // changes the job that lookups find.
  getInLine(state.waiting, job);
  note("JOB_ENQUEUED", jobId, `Enqueued job [${jobId}] (${jobType}) with priority ${priority}. Status: ${job.status}`);
  return { job: structuredClone(job), isDuplicate: false };
}
