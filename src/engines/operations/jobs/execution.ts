/** Runs a claimed job once, against its time limit, and decides what comes of it: done, again later, or set aside. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { type PlatformActor, verifyActorAccess } from "../actors.ts";
import { claimNextJob, leaseFrom, letGo, putAside, recoverStaleJobs, runs } from "./claims.ts";
import { handlerOf } from "./handlers.ts";
import { memory, noteStep } from "./memory.ts";
import type { DurableJob, JobFailureCategory, JobHandler, JobHandlerResult } from "./types.ts";
import { getInLine } from "./waiting.ts";

/**
 * The wait after the first failed attempt, in milliseconds; it doubles with each further one.
 */
export const JOB_BACKOFF_BASE_MS = 3000;
export const JOB_BACKOFF_MAX_MS = 300_000;

/**
 * Goes through three stages: checks that refuse without touching the job, the run itself, and the
 * settling of its outcome. A handler's failure comes back as a result and is not thrown.
 */
export async function executeClaimedJob(
  jobId: string,
  workerId: string,
  actor: PlatformActor,
): Promise<JobHandlerResult> {
  const job = memory.now.jobs.get(jobId);
  if (!job) return refusal(`Job '${jobId}' not found.`, "UNKNOWN");
  const access = verifyActorAccess(actor, job.tenantId, "JOB_MANAGE");
  if (!access.allowed) return refusal(access.error, "AUTHORIZATION_FAILURE");
  if (job.workerId !== workerId) {
    const held = `WORKER_LOCK_MISMATCH: Job [${jobId}] is currently claimed by worker '${job.workerId}', not '${workerId}'.`;
    return refusal(held, "AUTHORIZATION_FAILURE");
  }
  // The status catches a job that was recovered, cancelled or finished since the claim. The entry
  // in the runs catches a second call by the same worker while the first still waits for its
  // handler.
  if (job.status !== "PROCESSING" || runs.has(job)) {
    const state = runs.has(job) ? "already running" : `${job.status}, and no longer claimed`;
    return refusal(`WORKER_LOCK_MISMATCH: Job [${jobId}] is ${state}.`, "AUTHORIZATION_FAILURE");
  }
  const handler = handlerOf(job.jobType);
  if (!handler) {
    const error = `No authoritative handler registered for job type '${job.jobType}'.`;
    // No attempt is counted here, and the job ends as FAILED instead of going to the dead letters.
    letGo(job);
    Object.assign(job, { status: "FAILED", failureCategory: "NON_RETRYABLE", lastError: error, failedAt: nowIso() });
    return refusal(error, "NON_RETRYABLE");
  }

  // An empty object serves as the mark of this run, because only its identity counts. A plain flag
  // could not tell this run from a later one of the same job.
  const run = {};
  runs.set(job, run);
  job.attemptCount++;
  // The worker may have taken its time since it claimed the job.
  const lease = leaseFrom(nowMs(), job);
  // Both are ISO times in UTC, so comparing them as text compares the moments. The lease is only
  // ever extended here, never shortened.
  if (!job.lockedUntil || lease > job.lockedUntil) job.lockedUntil = lease;
  const result = await runWithin(handler, job);

  // During the wait the job may have been recovered or cancelled, and perhaps begun anew. Its
  // state then belongs to somebody else, so this late result must not be written.
  if (runs.get(job) !== run) {
    return refusal(`Job [${jobId}] was taken from worker '${workerId}' while it ran.`, "UNKNOWN");
  }
  // Comes before the outcome is recorded, so that a job going back in line is no longer among
  // those in processing, where recovery would look for it.
  letGo(job);
  if (!result.success) {
    // A handler that fails without giving a category is tried again.
    const { error = "Handler returned failure", failureCategory = "RETRYABLE" } = result;
    return handleJobFailure(job, error, failureCategory, actor);
  }
  job.status = "SUCCEEDED";
  job.completedAt = nowIso();
  job.resultMetadata = result.resultMetadata;
  // Clears what an earlier failed attempt left behind.
  job.lastError = undefined;
  job.failureCategory = undefined;
  const done = `Job [${jobId}] completed successfully in attempt #${job.attemptCount}.`;
  noteStep(job, { id: actor.id, name: workerId }, "JOB_SUCCEEDED", done);
  return result;
}

const refusal = (error: string, failureCategory: JobFailureCategory): JobHandlerResult => ({
  success: false,
  error,
  failureCategory,
});

/** A handler that never answers must not hold the worker: the time limit answers for it. */
async function runWithin(handler: JobHandler, job: DurableJob): Promise<JobHandlerResult> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const limit = new Promise<JobHandlerResult>((resolve) => {
    const error = `JOB_TIMEOUT: Execution exceeded timeout of ${job.timeoutMs}ms.`;
    // Longer timers than this fire at once.
    timer = setTimeout(() => resolve(refusal(error, "TIMEOUT")), Math.min(job.timeoutMs, 2 ** 31 - 1));
  });
  // The async wrapper turns even an error thrown at once into a rejection that the race can catch.
  // A handler that returns nothing counts as failed.
  const attempt = async () => (await handler(job)) ?? { success: false };
  try {
    // Losing the race does not stop the handler: it may go on working after the time limit, but
    // its answer is ignored.
    return await Promise.race([attempt(), limit]);
  } catch (error) {
    const message = (error instanceof Error && error.message) || "Execution exception";
    return refusal(message, message.includes("JOB_TIMEOUT") ? "TIMEOUT" : "UNKNOWN");
  } finally {
    // Otherwise the timer would stay pending for the rest of the limit after a quick handler.
    clearTimeout(timer);
  }
}

/**
 * Trying again would not help with these, so they go aside even when attempts are left.
 */
const isFinal = new Set<JobFailureCategory>(["NON_RETRYABLE", "VALIDATION_FAILURE", "AUTHORIZATION_FAILURE"]);

function handleJobFailure(
  job: DurableJob,
  error: string,
  failureCategory: JobFailureCategory,
  actor: PlatformActor,
): JobHandlerResult {
  const { jobId, attemptCount, maxAttempts } = job;
  const now = nowMs();
  job.lastError = error;
  job.failureCategory = failureCategory;
  // The running attempt is already counted: with three allowed, the third failure sets the job
  // aside.
  if (isFinal.has(failureCategory) || attemptCount >= maxAttempts) {
    putAside(job, now);
    const done = `Job [${jobId}] moved to DEAD_LETTER after ${attemptCount}/${maxAttempts} attempts. Error: ${error}`;
    noteStep(job, actor, "JOB_DEAD_LETTERED", done);
    return { success: false, error, failureCategory, retryable: false };
  }
  // Gives 3, 6 and 12 seconds after the first three attempts; the eighth would give 384 and is
  // held at 300. The random share comes on top of that cap, so the longest wait is just under 360
  // seconds.
  const delay = Math.min(JOB_BACKOFF_MAX_MS, JOB_BACKOFF_BASE_MS * 2 ** (attemptCount - 1));
  // Jobs that failed together must not all come back in the same moment.
  const wait = delay + Math.floor(Math.random() * 0.2 * delay);
  const retryAfterSeconds = Math.round(wait / 1000);
  job.status = "RETRY_WAIT";
  // Set before the job gets in line, so that it stands there with its new time.
  job.nextRunAt = new Date(now + wait).toISOString();
  getInLine(memory.now.waiting, job);
  const planned = `Scheduled retry attempt #${attemptCount + 1} for job [${jobId}] at ${job.nextRunAt} (backoff ${retryAfterSeconds}s).`;
  noteStep(job, actor, "JOB_RETRY_SCHEDULED", planned);
  return { success: false, error, failureCategory, retryable: true, retryAfterSeconds };
}

/**
 * Works through due jobs one after the other, each finished before the next is claimed. Running
 * out of jobs ends it early, and so does an actor without the right to manage jobs, who gets
 * zeros.
 */
export async function processDueJobs(
  workerId: string,
  actor: PlatformActor,
  most = 10,
): Promise<{ processed: number; succeeded: number; failed: number }> {
  const done = { processed: 0, succeeded: 0, failed: 0 };
  // Done once, before the first claim. Recovered jobs wait two seconds, so they often fall to a
  // later call.
  recoverStaleJobs(actor);
  while (done.processed < most) {
    const claim = claimNextJob(workerId, actor);
    if (!claim) break;
    const { success } = await executeClaimedJob(claim.job.jobId, workerId, actor);
    done.processed++;
    done[success ? "succeeded" : "failed"]++;
  }
  return done;
}
