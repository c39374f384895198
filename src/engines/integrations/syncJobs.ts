/**
 * Exports and imports as jobs. One that fails is tried again by its caller, with growing pauses, and its connection says
 * what went wrong and what to do; the other connections notice nothing.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { byEngine, IntegrationAuditLogger } from "./auditLog.ts";
import { IntegrationRegistry } from "./catalogue.ts";
import { IntegrationConnectionManager } from "./connections.ts";
import { IntegrationEventBus } from "./events.ts";
import { memory } from "./memory.ts";
import { redactIntegrationSecrets } from "./redact.ts";
import type { IntegrationSyncJob } from "./types.ts";

/**
 * `processed` and `failed` have to be whole numbers from 0 up, otherwise the whole answer counts
 * as unreadable. `errorCode` decides whether another try makes sense.
 */
interface RunResult {
  success: boolean;
  processed: number;
  failed: number;
  error?: string;
  errorCode?: string;
}
/**
 * Gets no arguments, so a runner has to bring along whatever it needs to know about the job.
 */
export type JobRunner = () => Promise<RunResult>;

type NewJob = Pick<IntegrationSyncJob, "businessId" | "providerId" | "actionId" | "direction"> &
  Partial<Pick<IntegrationSyncJob, "branchId" | "totalRecords" | "maxRetries" | "details">>;

/**
 * These codes ask for a new sign-in. They are part of the final codes too, as trying again with
 * the same credential would not help.
 */
const authCodes = ["AUTH_EXPIRED", "AUTH_FAILED"];
const finalCodes = [...authCodes, "PERMISSION_DENIED", "INVALID_CONFIGURATION", "TENANT_SCOPE_ERROR"];
/** A provider that is silent for so long does not answer at all. */
const longestRunMs = 30_000;

const actor = byEngine("SYNC_ENGINE", "Sync Execution Engine");

export const IntegrationSyncEngine = {
  // Doubles with each attempt up to the cap, then adds up to a fifth at random so that jobs that
  // failed together do not return together. Attempt 3 gives 8000 to 9599 ms. Attempt 6 would be
  // 64,000, is capped at 60,000, and can reach 71,999, because the random part comes after the
  // cap.
  calculateBackoffDelay(attempt: number, baseMs = 1000, maxMs = 60_000): number {
    const delay = Math.min(maxMs, baseMs * 2 ** attempt);
    return Math.floor(delay + Math.random() * 0.2 * delay);
  },

  // A failure without a code counts as worth another try.
  isNonRetryableError: (code?: string): boolean => code !== undefined && finalCodes.includes(code),

  // A `totalRecords` of 0 or none becomes 1, while a `maxRetries` of 0 is kept and means no second
  // try. The caller gets a copy, so changing its fields does not change the stored job, though
  // `details` is the same object in both.
  createJob({ businessId, branchId, providerId, actionId, direction, ...more }: NewJob): IntegrationSyncJob {
    const job: IntegrationSyncJob = {
      id: newId(`sync_${businessId}_${providerId}`, 4),
      businessId,
      ...(branchId && { branchId }),
      providerId,
      actionId,
      direction,
      status: "QUEUED",
      totalRecords: more.totalRecords || 1,
      processedRecords: 0,
      failedRecords: 0,
      retryCount: 0,
      maxRetries: more.maxRetries ?? 3,
      startedAt: nowIso(),
      details: more.details ?? {},
    };
    memory.now.jobs.set(job.id, job);
    return { ...job };
  },

  // Runs a job once and settles how it ended. An unknown id rejects, whereas a failing runner does
  // not: its failure is in the returned job. To try again, the caller calls this with the same id.
  async executeJob(jobId: string, runner?: JobRunner): Promise<IntegrationSyncJob> {
    const started = memory.now.jobs.get(jobId);
    if (!started) throw new Error(`Sync job not found: ${jobId}`);
    const { businessId, providerId, actionId, totalRecords } = started;
    // Reads the stored job anew each time, so successive changes add up. If `clear` emptied the
    // store during the run, it goes on from the job as it was at the start and stores it again.
    const put = (changes: Partial<IntegrationSyncJob>): IntegrationSyncJob => {
      const job = { ...(memory.now.jobs.get(jobId) ?? started), ...changes };
      memory.now.jobs.set(jobId, job);
      return { ...job };
    };
    put({ status: "RUNNING" });
    IntegrationEventBus.publish("integration.sync.started", businessId, providerId, { jobId, actionId });
    let result: RunResult;
    try {
      // Without a runner the job counts as done in full, with all its records processed.
      result = runner ? await withinLimit(runner) : { success: true, processed: totalRecords, failed: 0 };
    } catch (thrown) {
      // A runner that throws ends the job at once, whatever retries are left. One that wants
      // another try has to return `success: false` with no final code. The text is redacted before
      // the job or the connection keeps it.
      const errorSummary = withoutSecrets(thrown instanceof Error ? thrown.message : String(thrown));
      warn(started, errorSummary, undefined);
      return put({ status: "FAILED", errorSummary, completedAt: nowIso() });
    }
    const { processed, failed, errorCode } = result;
    // The counts must be stored first, because `finish` tells PARTIAL from SUCCESS by the job
    // returned here.
    const job = put({ processedRecords: processed, failedRecords: failed, completedAt: nowIso() });
    // A missing or empty error is passed on as it is, so that `fail` can put its own wording in
    // its place.
    return result.success ? finish(job, put) : fail(job, errorCode, result.error && withoutSecrets(result.error), put);
  },

  // Reversed before sorting: the sort is stable, so of jobs started in the same millisecond the
  // one created last comes first. ISO times sort correctly as text.
  getJobsForBusiness: (businessId: string, limit = 50): IntegrationSyncJob[] =>
    [...memory.now.jobs.values()]
      .filter((job) => job.businessId === businessId)
      .reverse()
      .sort((a, b) => b.startedAt.localeCompare(a.startedAt))
      .slice(0, limit)
      .map((job) => ({ ...job })),

  clear: (): void => memory.now.jobs.clear(),
};

const withoutSecrets = (text: string): string => redactIntegrationSecrets(text).redactedText;

/** A runner that hangs, or answers nonsense, has failed like one that says so. */
async function withinLimit(runner: JobRunner): Promise<RunResult> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  // Resolves instead of rejecting, so silence becomes an ordinary failure without a code, which
  // may be tried again. A rejection would be final.
  const silence = new Promise<RunResult>((resolve) => {
    const error = "The provider did not answer.";
    timer = setTimeout(() => resolve({ success: false, processed: 0, failed: 0, error }), longestRunMs);
  });
  try {
    // The race does not stop the runner: work that outlasts the limit goes on, and its late answer
    // is ignored. Called inside the `try`, so the timer is cleared even if the runner throws
    // before giving a promise.
    const result = await Promise.race([runner(), silence]);
    if (isResult(result)) return result;
    return { success: false, processed: 0, failed: 0, error: "The provider's answer could not be read." };
  } finally {
    // Otherwise a quick job would leave its timer pending for the rest of the 30 seconds.
    clearTimeout(timer);
  }
}

/**
 * Turns away NaN, fractions, negative numbers and digits in a string.
 */
const isCount = (count: unknown): boolean => Number.isInteger(count) && (count as number) >= 0;
const isResult = (result: unknown): result is RunResult => {
  // `null` and `undefined` cannot be taken apart, so an empty object stands in and then fails the
  // check below.
  const { success, processed, failed } = (result ?? {}) as Partial<RunResult>;
  return typeof success === "boolean" && isCount(processed) && isCount(failed);
};

type Put = (changes: Partial<IntegrationSyncJob>) => IntegrationSyncJob;

/**
 * Reached when the runner reports success, which may still include failed records: 8 processed and
 * 2 failed is PARTIAL.
 */
function finish(job: IntegrationSyncJob, put: Put): IntegrationSyncJob {
  const { id: jobId, businessId, providerId, actionId, processedRecords: processed, totalRecords, failedRecords } = job;
  const status = failedRecords > 0 ? "PARTIAL" : "SUCCESS";
  const details = `Sync job ${actionId} finished (${processed}/${totalRecords} records)`;
  log(job, "SYNC_COMPLETED", "SUCCESS", details);
  // The final status is stored after this call, so a listener should take it from the payload and
  // not from the stored job.
  IntegrationEventBus.publish("integration.sync.completed", businessId, providerId, { jobId, status, processed });
  IntegrationConnectionManager.noteSync(businessId, providerId, status);
  return put({ status });
}

function fail(job: IntegrationSyncJob, code: string | undefined, error: string | undefined, put: Put) {
  const { id: jobId, businessId, providerId, maxRetries } = job;
  // `retryCount` holds the retries granted before this failure. With a limit of 3, the counts 0, 1
  // and 2 lead to another try and 3 ends the job, which makes four runs in all.
  const isFinal = IntegrationSyncEngine.isNonRetryableError(code) || job.retryCount >= maxRetries;
  if (isFinal) {
    const errorSummary = error || "Sync job failed permanently.";
    warn(job, errorSummary, code);
    log(job, "SYNC_FAILED", "FAILED", `Sync job failed permanently: ${errorSummary}`);
    IntegrationEventBus.publish("integration.sync.failed", businessId, providerId, { jobId, error: errorSummary });
    return put({ status: "FAILED", errorSummary });
  }
  const errorSummary = error || "Temporary network failure. Queued for retry.";
  const retryCount = job.retryCount + 1;
  // Uses the raised count, so the first pause is 2000 to 2399 ms and the third 8000 to 9599 ms.
  const delay = IntegrationSyncEngine.calculateBackoffDelay(retryCount);
  warn(job, errorSummary, code);
  const attempt = `Attempt ${retryCount}/${maxRetries}`;
  log(job, "SYNC_TRIGGERED", "WARNING", `Sync job failed (${attempt}). Retrying in ${delay}ms: ${errorSummary}`);
  const nextRetryAt = new Date(nowMs() + delay).toISOString();
  // Nothing is scheduled here. `nextRetryAt` tells the caller when to run the job again, and the
  // raised count has to be stored for the limit to be reached.
  return put({ status: "RETRYING", retryCount, nextRetryAt, errorSummary });
}

const log = (
  { businessId, providerId }: IntegrationSyncJob,
  action: string,
  status: "SUCCESS" | "WARNING" | "FAILED",
  details: string,
) => IntegrationAuditLogger.log({ businessId, providerId, ...actor, action, status, details });

/** The connection itself says what its owner can do. */
function warn({ businessId, providerId }: IntegrationSyncJob, error: string, code: string | undefined): void {
  // A missing connection, or one already disconnected or waiting for a new sign-in, is left alone,
  // so a late job cannot cover that state with a mere warning.
  if (IntegrationConnectionManager.getConnection(businessId, providerId)?.status !== "CONNECTED") return;
  const name = IntegrationRegistry.getById(providerId)?.name ?? providerId;
  // Must come before the general advice, since these codes are final ones too and would otherwise
  // yield a warning without a way to sign in again.
  if (code && authCodes.includes(code)) {
    const reason = `${error} Press Reconnect to sign in to ${name} again.`;
    IntegrationConnectionManager.markReconnectRequired(businessId, providerId, reason);
    return;
  }
  // PERMISSION_DENIED, for example, points to the account's rights. A thrown error has no code, so
  // its owner is told to run the action again although this job is over.
  const advice = IntegrationSyncEngine.isNonRetryableError(code)
    ? `Check what ${name} allows this account.`
    : "Run the action again in a few minutes.";
  const message = `${error} ${advice}`;
  IntegrationConnectionManager.setHealthStatus(businessId, providerId, "WARNING", {
    code: code ?? "SYNC_FAILED",
    message,
  });
}
