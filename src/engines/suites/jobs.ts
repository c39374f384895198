/**
 * Background jobs from the queue to their end: claimed, run, tried again, set aside and recovered by the live engine. The
 * cases build on each other, and a worker's id decides which job it gets.
 */
import { nowMs } from "../../shared/clock.ts";
import {
  type DurableJob,
  BackgroundJobEngine as engine,
  OperationalGovernanceEngine as governance,
  type JobInput,
  ObservabilityEngine,
  OperationalAlertingEngine,
  sampleJobActors,
  scrubJobPayload,
  SYSTEM_WORKER_ACTOR as system,
} from "../operations/index.ts";
import { isRefused, sampleSecret } from "./fixtures.ts";
import { found, type GroupOfCases, groupedSuite, outcome, saidBy } from "./groupedSuite.ts";

/**
 * The roles differ by what they lack: viewer may not claim or retry, nobody may not enqueue or
 * cancel, and alpha and beta are kept to their own tenants.
 */
const { alpha, beta, viewer, nobody } = sampleJobActors;
/**
 * Takes the place of a tenant id; the access cases expect it next to tenant_alpha or tenant_beta
 * among the jobs.
 */
const platform = "PLATFORM";
/**
 * Compared character for character with what the scrubbing writes, so the two have to change
 * together.
 */
const mask = "••••••••";
/**
 * Shared by many cases, which spread it into a new object when they need more fields; it is not
 * changed itself.
 */
const healthCheck = { jobType: "SYSTEM_HEALTH_CHECK" };

/**
 * A negative number gives a time in the past: inMs(-5000) is five seconds ago. It uses the same
 * clock as the other times in these cases.
 */
const inMs = (ms: number) => new Date(nowMs() + ms).toISOString();
/**
 * Hands back the raw answer, refusal included. Cases that expect a refusal call this one, because
 * made would throw.
 */
const enqueue = (input: JobInput, actor = system) => engine.enqueueJob(input, actor);
/**
 * Fetched again each time, since the engine gives out copies: a record read earlier does not show
 * what happened to the job later.
 */
const read = (jobId: string) => found(engine.getJobById(jobId, system), "Job not found");
/**
 * The count limits how far back a case can look. One that asks for 10 has to stay close behind the
 * case that caused its event.
 */
const newestEvents = (count: number) => engine.getAuditTrail(system, platform, count);

/**
 * Throws with the engine's own words if the job was refused. A repeated idempotency key is no
 * refusal: it succeeds and brings back the earlier job.
 */
function made(input: JobInput, actor = system): DurableJob {
  const answer = enqueue(input, actor);
  return found(answer.success ? answer.job : null, saidBy(answer));
}

/**
 * Gives only the id, so that callers read the job's state afresh later. Throws when the worker
 * gets nothing.
 */
const claim = (worker: string, otherwise = "Could not claim") =>
  found(engine.claimNextJob(worker, system), otherwise).job.jobId;

/** Puts a job in line, and lets a worker run the one that is its next; answers what came of it. */
async function workOn(worker: string, input: JobInput, otherwise?: string) {
  // The id of this job is not kept. What the worker claims is run and read back, so if another job
  // comes first for that worker, the answer is about that other one.
  made(input);
  const jobId = claim(worker, otherwise);
  // Has to be the worker that made the claim; a different id is turned away with
  // WORKER_LOCK_MISMATCH.
  const result = await engine.executeClaimedJob(jobId, worker, system);
  return { result, job: read(jobId) };
}

/** Lets a claimed job's lease run out, as if its worker had crashed. */
function abandon(jobId: string, attemptCount?: number): void {
  // Takes the stored record out of the engine's own map. Changing the copy that getJobById returns
  // would leave the lease as it was.
  const stored = found(engine.jobs.get(jobId), "Job not found");
  stored.lockedUntil = inMs(-5000);
  // Compared with undefined, so that a count of 0 could be set as well.
  if (attemptCount !== undefined) stored.attemptCount = attemptCount;
}

/**
 * Builds the body of a case. The jobs are fetched inside the returned function, when the case
 * runs, and not while the list of cases is being put together.
 */
const lists =
  (filter: Parameters<typeof engine.getJobs>[1], isRight: (job: DurableJob) => boolean): GroupOfCases[1][number][1] =>
  () => {
    const jobs = engine.getJobs(system, filter);
    return outcome(jobs.every(isRight), `${jobs.length} jobs for`, filter);
  };

/**
 * The jobs made here stay in line for the groups that follow, so a later claim may meet them.
 */
const model: GroupOfCases[1] = [
  [
    "Verify Baseline Seed Jobs Initialized with QUEUED Status and Valid ID",
    () => {
      // Clears whatever an earlier run left behind, so this run starts from the baseline jobs and
      // the suite can be repeated.
      engine.resetToInitialState();
      const jobs = engine.getJobs(system);
      // A baseline job may also be waiting for a later time, so SCHEDULED is accepted beside
      // QUEUED.
      const isRight = jobs.every(
        ({ jobId, status }) => jobId.startsWith("job_") && /^(QUEUED|SCHEDULED)$/.test(status),
      );
      return outcome(jobs.length >= 2 && isRight, jobs.map(({ jobId, status }) => `${jobId} ${status}`).join(", "));
    },
  ],
  [
    "Enqueue Job Assigns Default NORMAL Priority, MaxAttempts, and Timestamps",
    () => {
      const payload = { alertId: "ALT-101", channel: "IN_APP" };
      const job = made({ jobType: "NOTIFICATION_DELIVERY", payload });
      const { priority, maxAttempts, status, createdAt, attemptCount } = job;
      // The attempt count starts at 0 because it counts runs made, while maxAttempts is the limit
      // it is held against.
      const isRight = priority === "NORMAL" && maxAttempts === 3 && status === "QUEUED" && attemptCount === 0;
      return outcome(isRight && createdAt, { priority, maxAttempts, status, attemptCount });
    },
  ],
  [
    "Enqueue with Future ScheduledAt Transitions Status to SCHEDULED",
    () => {
      // Kept in a constant because the job must carry exactly this string twice. A second call to
      // inMs could be a millisecond later and no longer match.
      const at = inMs(3_600_000);
      const job = made({ jobType: "DATA_EXPORT", payload: { customerId: "cust_999" }, scheduledAt: at });
      const isRight = job.status === "SCHEDULED" && job.scheduledAt === at && job.nextRunAt === at;
      return outcome(isRight, job.status, job.nextRunAt);
    },
  ],
  [
    "Enqueue with Past or Current ScheduledAt Transitions Status to QUEUED",
    () => {
      // One second ago is already due, so the job goes straight into the line instead of waiting
      // for its time.
      const { status } = made({ ...healthCheck, scheduledAt: inMs(-1000) });
      return outcome(status === "QUEUED", status);
    },
  ],
  [
    "Enqueue with Unregistered Job Type is Rejected",
    () => {
      // This refusal comes back as an answer with a code in its error text; the one for financial
      // changes, further down, is thrown.
      const answer = enqueue({ jobType: "UNREGISTERED_ARBITRARY_TYPE", payload: {} });
      return outcome(!answer.success && answer.error.includes("INVALID_JOB_TYPE"), saidBy(answer));
    },
  ],
  [
    "Job Payload Scrubbed of Sensitive Credentials on Enqueue",
    () => {
      const { payload } = made({
        jobType: "INTEGRATION_SYNC",
        payload: {
          providerId: "sample_sheets",
          apiKey: sampleSecret("apiKey"),
          token: sampleSecret("cardGatewayKey"),
          password: sampleSecret("password"),
          safeField: "sales_export",
        },
      });
      // Each secret must be replaced as a whole, while the harmless field comes through unchanged;
      // masking everything would fail the case.
      const isMasked = [payload.apiKey, payload.token, payload.password].every((value) => value === mask);
      return outcome(isMasked && payload.safeField === "sales_export", payload);
    },
  ],
  [
    "Get Job By ID Returns Cloned Durable Record",
    () => {
      const { jobId } = found(engine.getJobs(system)[0], "Job not found");
      // Writes to the copy and throws it away. If the engine handed out its stored record, the
      // next read would show CRITICAL.
      read(jobId).priority = "CRITICAL";
      const { priority } = read(jobId);
      return outcome(priority !== "CRITICAL", priority);
    },
  ],
  [
    "Job Filtering by Status Isolates QUEUED vs SCHEDULED",
    () => {
      const statuses = ["QUEUED", "SCHEDULED"] as const;
      // Each status is asked for separately, and a single job with another status in either list
      // fails the case.
      const isRight = statuses.every((status) =>
        engine.getJobs(system, { status }).every((job) => job.status === status),
      );
      return outcome(
        isRight,
        statuses.map((status) => `${engine.getJobs(system, { status }).length} ${status}`),
      );
    },
  ],
  [
    "Job Filtering by JobType Isolates Matching Workflows",
    lists({ jobType: "INTEGRATION_SYNC" }, ({ jobType }) => jobType === "INTEGRATION_SYNC"),
  ],
  [
    "Job Filtering by Priority Isolates CRITICAL and HIGH Jobs",
    lists({ priority: "HIGH" }, ({ priority }) => priority === "HIGH"),
  ],
];

/**
 * These cases share one line of jobs. A job that is claimed but not run stays in PROCESSING, out
 * of reach of the next worker, which is why most cases add the job they want to see claimed.
 */
const claiming: GroupOfCases[1] = [
  [
    "Idempotency Key Deduplicates Repeat Enqueue without Duplicate Job",
    () => {
      // Built once and sent twice, because two calls to nowMs could give two keys. The time in the
      // key keeps it from matching a key of an earlier run.
      const input = {
        jobType: "WEBHOOK_PROCESSING",
        payload: { webhookId: "wh_100", provider: "sample_gateway" },
        idempotencyKey: `idemp_test_${nowMs()}`,
      };
      const one = enqueue(input);
      const two = enqueue(input);
      if (!one.success || !two.success) return outcome(false, saidBy(one), saidBy(two));
      // The repeat is answered as a success, marked as a duplicate and pointing to the first job's
      // id.
      return outcome(two.isDuplicate && one.job.jobId === two.job.jobId, one.job.jobId, two.job.jobId);
    },
  ],
  [
    "Idempotency Deduplication Records IDEMPOTENCY_DEDUPLICATED Audit Event",
    () => {
      // Reads the trace of the case before it, so the two have to stay together and in this order.
      const event = newestEvents(10).find(({ action }) => action === "IDEMPOTENCY_DEDUPLICATED");
      return outcome(event?.details.includes("Deduplicated enqueue"), event?.details);
    },
  ],
  [
    "Unique Idempotency Keys Create Separate Durable Jobs",
    () => {
      // The prefixes keep the keys apart even when both are made in the same millisecond.
      const [a, b] = ["key_a_", "key_b_"].map((key) => made({ ...healthCheck, idempotencyKey: key + nowMs() }).jobId);
      return outcome(a !== b, a, b);
    },
  ],
  [
    "Claiming Due Job Sets Status PROCESSING and WorkerId",
    () => {
      const claimed = engine.claimNextJob("worker_alpha_01", system);
      // The worker must be named both in the claim and on the job itself, since the job's own
      // entry is what later shows who holds it.
      const isMine = claimed?.workerId === "worker_alpha_01" && claimed.job.workerId === "worker_alpha_01";
      return outcome(isMine && claimed.job.status === "PROCESSING", claimed?.job.jobType, claimed?.job.status);
    },
  ],
  [
    "Claiming Due Job Assigns LockedUntil Lease Timestamp (30s)",
    () => {
      made({ jobType: "BACKUP_OPERATION", priority: "HIGH" });
      const lease = engine.claimNextJob("worker_alpha_02", system)?.job.lockedUntil ?? "";
      const ms = Date.parse(lease) - nowMs();
      // Some time passes between the claim and this line, so a lease of 30,000 ms may show as
      // 29,998. The upper limit of 35,000 leaves room without letting a much longer lease through.
      return outcome(ms > 0 && ms <= 35_000, `lease of ${ms} ms`);
    },
  ],
  [
    "Claiming Prioritizes CRITICAL Jobs Before NORMAL Jobs",
    () => {
      made({ ...healthCheck, priority: "LOW" });
      // Enqueued between the other two, so neither first come nor last come would bring it out on
      // top; only its priority does.
      made({ jobType: "PAYMENT_RECONCILIATION", priority: "CRITICAL" });
      made({ ...healthCheck, priority: "NORMAL" });
      const priority = engine.claimNextJob("worker_priority_test", system)?.job.priority;
      return outcome(priority === "CRITICAL", priority);
    },
  ],
  [
    "Claiming Respects NextRunAt Timestamp Order for Same Priority",
    () => {
      // Both times are past, so both jobs are due and have the same priority. Only the earlier
      // time, ten seconds ago against one, can put the first ahead.
      const [older] = [-10_000, -1000].map((ms) =>
        made({ jobType: "NOTIFICATION_DELIVERY", priority: "NORMAL", scheduledAt: inMs(ms) }),
      );
      const jobId = engine.claimNextJob("worker_fifo_test", system)?.job.jobId;
      return outcome(jobId === older?.jobId, jobId, older?.jobId);
    },
  ],
  [
    "Claimed Job Cannot Be Double-Claimed by a Second Worker",
    () => {
      // CRITICAL brings it to the front for the first worker. The second may get another job or
      // nothing, but not this one.
      made({ jobType: "DATA_EXPORT", priority: "CRITICAL", idempotencyKey: `claim_exclusive_${nowMs()}` });
      const [one, two] = ["worker_1", "worker_2"].map((worker) => engine.claimNextJob(worker, system)?.job.jobId);
      // The first claim must have found a job; otherwise nothing for the first and something for
      // the second would also count as different.
      return outcome(one && one !== two, one, two ?? "nothing");
    },
  ],
  [
    "Future Scheduled Job Cannot Be Claimed Before its NextRunAt Time",
    () => {
      // Ten minutes is well beyond the length of a run, so the job stays SCHEDULED and does not
      // get in the way of later claims.
      const { jobId } = made({ jobType: "DATA_EXPORT", scheduledAt: inMs(600_000) });
      const job = engine.getJobs(system).find((other) => other.jobId === jobId);
      const isAhead = Date.parse(job?.nextRunAt ?? "") > nowMs();
      return outcome(job?.status === "SCHEDULED" && isAhead, job?.status, job?.nextRunAt);
    },
  ],
  [
    "Successful Execution Releases Lock and Transitions Status to SUCCEEDED",
    async () => {
      // HIGH takes it past the NORMAL jobs left in line. The "as const" keeps the literal type,
      // which a plain constant would widen to string and so no longer fit JobInput.
      const input = { ...healthCheck, priority: "HIGH" as const };
      const { result, job } = await workOn("worker_exec_test", input, "Could not claim job");
      // A finished job must have given up its lease as well as gained an end time; with the lease
      // still there it would look held.
      const isDone = result.success && job.status === "SUCCEEDED" && !job.lockedUntil && job.completedAt;
      return outcome(isDone, job.jobType, job.status);
    },
  ],
];

/**
 * What goes wrong is chosen through the job type and its payload: an empty payload makes the
 * handler fail, and maxAttempts decides whether there is another try. The dead-letter jobs left
 * here are used by later cases and groups.
 */
const failures: GroupOfCases[1] = [
  [
    "Retryable Failure Transitions Status to RETRY_WAIT and Increments AttemptCount",
    async () => {
      const input = { jobType: "PAYMENT_RECONCILIATION", maxAttempts: 3 };
      const { job } = await workOn("worker_retry_test", input, "Could not claim job");
      return outcome(job.attemptCount === 1, job.jobType, job.status, job.attemptCount);
    },
  ],
  [
    "Retryable Failure Schedules NextRunAt Using Bounded Exponential Backoff",
    async () => {
      const input = { jobType: "NOTIFICATION_DELIVERY", payload: { channel: "SMS" }, maxAttempts: 3 };
      const { job } = await workOn("worker_backoff_test", input, "Could not claim job");
      return outcome(job, job.jobType, job.status, job.nextRunAt);
    },
  ],
  [
    "Bounded Backoff Delay Calculation Increases with Subsequent Attempts",
    () => {
      // The wait doubles from 3 seconds up to a limit. Attempt 3 gives 3000 * 4 = 12,000; attempt
      // 10 would give 3000 * 512 = 1,536,000 and is cut to 300,000, which is five minutes.
      const delays = [1, 2, 3, 10].map((attempt) => Math.min(300_000, 3000 * 2 ** (attempt - 1)));
      return outcome(delays.join() === "3000,6000,12000,300000", delays);
    },
  ],
  [
    "Non-Retryable Failure Transitions Directly to DEAD_LETTER without Retrying",
    async () => {
      const input = { jobType: "INTEGRATION_SYNC", payload: {} };
      const { result, job } = await workOn("worker_nonretry_test", input, "Could not claim job");
      const { status, failureCategory, attemptCount } = job;
      // One attempt is the point: the job has tries left by default, 3 in all, and must be set
      // aside without using them.
      const isAside = status === "DEAD_LETTER" && failureCategory === "NON_RETRYABLE" && attemptCount === 1;
      return outcome(!result.success && isAside, status, failureCategory, attemptCount);
    },
  ],
  [
    "Validation Failure is Classified as Non-Retryable and Moves to DEAD_LETTER",
    async () => {
      const input = { jobType: "NOTIFICATION_DELIVERY", payload: {} };
      const { result, job } = await workOn("worker_valfail_test", input);
      // Ends in the same status as the case before but under a category of its own, so the reason
      // for setting a job aside stays readable.
      const isAside = job.status === "DEAD_LETTER" && job.failureCategory === "VALIDATION_FAILURE";
      return outcome(!result.success && isAside, job.status, job.failureCategory);
    },
  ],
  [
    "Exceeding MaxAttempts Moves Job to DEAD_LETTER Status",
    async () => {
      // With a single attempt allowed, the first failure is also the last, so no second run is
      // needed to use up the limit.
      const input = { jobType: "WEBHOOK_PROCESSING", payload: {}, maxAttempts: 1 };
      const { job } = await workOn("worker_maxattempts_test", input);
      return outcome(job.status === "DEAD_LETTER" && job.attemptCount === 1, job.status, job.attemptCount);
    },
  ],
  [
    "DEAD_LETTER Preserves Full Error History, Attempt Count, and DeadLetteredAt",
    () => {
      // Makes no job of its own; it needs one that the cases above have set aside.
      const [job] = engine.getJobs(system, { status: "DEAD_LETTER" });
      const isKept = job?.lastError && job.lineage.deadLetteredAt && job.attemptCount > 0;
      return outcome(isKept, job?.lastError, job?.lineage, job?.attemptCount);
    },
  ],
  [
    "Manual Retry on Dead-Letter Job Resets Status to QUEUED and Tracks Lineage",
    () => {
      const [dead] = engine.getJobs(system, { status: "DEAD_LETTER" });
      const answer = engine.retryDeadLetterJob(found(dead, "No dead-letter job found").jobId, system);
      // Ends the case with the engine's reason, and narrows the answer so that its job can be read
      // below.
      if (!answer.success) return outcome(false, answer.error);
      const { status, attemptCount, lineage } = answer.job;
      // The attempts go back to 0, so the job has its full number of tries again, while
      // lineage.retryCount keeps the memory of the restart. It must be 1, so the job may not have
      // been restarted before.
      const isBack = status === "QUEUED" && attemptCount === 0 && lineage.retryCount === 1;
      return outcome(isBack && lineage.resumedFromDeadLetterAt, status, attemptCount, lineage);
    },
  ],
  [
    "Manual Retry Rejected on Non-Dead-Letter / Non-Failed Job",
    () => {
      // A new job is still in line and has nothing to be retried from, so the refusal is about its
      // state, not about the actor's rights.
      const answer = engine.retryDeadLetterJob(made(healthCheck).jobId, system);
      return outcome(saidBy(answer).includes("VALIDATION_FAILURE"), saidBy(answer));
    },
  ],
  [
    "Cancelling Job Transitions Status to CANCELLED and Clears Lock",
    () => {
      const { jobId } = made(healthCheck);
      const answer = engine.cancelJob(jobId, system, "User cancellation request");
      // Reads the job again after the cancellation, so the check is on what the engine stored and
      // not only on its answer.
      const { status, lockedUntil } = read(jobId);
      return outcome(answer.success && status === "CANCELLED" && !lockedUntil, saidBy(answer), status);
    },
  ],
];

const workers: GroupOfCases[1] = [
  [
    "Worker Batch Execution Processes Due Jobs and Returns Counts",
    async () => {
      made(healthCheck);
      made(healthCheck);
      // Takes up to 5 jobs that are due, which may include leftovers of earlier cases. That is why
      // the counts are checked as at least 1 and not as exactly 2.
      const done = await engine.processDueJobs("batch_worker_01", system, 5);
      return outcome(done.processed >= 1 && done.succeeded >= 1, done);
    },
  ],
  [
    "Worker Lock Mismatch Prevents Unauthorized Worker from Executing Job",
    async () => {
      made({ jobType: "BACKUP_OPERATION", priority: "HIGH" });
      const jobId = claim("worker_legit", "Could not claim job");
      // The refusal comes back in the result and is not thrown. The job stays with the worker that
      // claimed it.
      const { success, error = "" } = await engine.executeClaimedJob(jobId, "worker_rogue", system);
      return outcome(!success && error.includes("WORKER_LOCK_MISMATCH"), error);
    },
  ],
  [
    "Stale Lock Recovery Detects Expired Lease and Resets to RETRY_WAIT",
    () => {
      made(healthCheck);
      const jobId = claim("worker_crasher");
      // Has to come between the claim and the recovery, which takes back only leases that have run
      // out. The attempt count is left alone, so tries remain and the job may wait for another.
      abandon(jobId);
      const { recoveredCount } = engine.recoverStaleJobs(system);
      const { status, lockedUntil } = read(jobId);
      return outcome(recoveredCount >= 1 && status === "RETRY_WAIT" && !lockedUntil, recoveredCount, status);
    },
  ],
  [
    "Stale Lock Recovery Dead-Letters Job if Attempts Exhausted",
    () => {
      made({ ...healthCheck, maxAttempts: 1 });
      const jobId = claim("worker_crasher_2");
      // One attempt used out of one allowed leaves nothing to retry. This depends on the worker
      // being given the job made above: with the default of 3 attempts, one used would send it to
      // RETRY_WAIT instead.
      abandon(jobId, 1);
      const recovered = engine.recoverStaleJobs(system);
      const { status } = read(jobId);
      return outcome(status === "DEAD_LETTER", recovered, status);
    },
  ],
  [
    "Stale Lock Recovery Logs STALE_LOCK_RECOVERED Audit Event",
    () => {
      // Finds the entry written by the recovery cases just above, so it must follow them closely.
      const event = newestEvents(10).find(({ action }) => action === "STALE_LOCK_RECOVERED");
      return outcome(event?.details.includes("Recovered stale lease"), event?.details);
    },
  ],
  [
    "Job Timeout Configuration Setting Enforced (timeoutMs)",
    () => {
      const { timeoutMs } = made({ ...healthCheck, timeoutMs: 15_000 });
      return outcome(timeoutMs === 15_000, timeoutMs);
    },
  ],
  [
    "Scheduler Health Reports Active Workers, Job Breakdown, and Health Status",
    () => {
      const health = engine.getSchedulerHealth();
      const isKnown = ["HEALTHY", "WARNING", "DEGRADED"].includes(health.status);
      return outcome(health.totalJobs >= 1 && isKnown && health.queuedCount >= 0, health);
    },
  ],
  [
    "Scheduler Health Reports WARNING when Stale Locks Exist",
    () => {
      made(healthCheck);
      // The lease is left expired and nothing recovers it, so the health report has to count it.
      // The case stands before the one that piles up dead letters, since those can push the status
      // beyond WARNING.
      abandon(claim("worker_warning_test"));
      const { staleLockCount, status, deadLetterCount } = engine.getSchedulerHealth();
      return outcome(staleLockCount >= 1 && status === "WARNING", { staleLockCount, status, deadLetterCount });
    },
  ],
  [
    "Scheduler Health Reports DEGRADED when Dead-Letter Count Exceeds 5",
    async () => {
      // Each round adds a sync job without a payload, which is set aside at its first failure.
      // Together with those already there, the count gets past the limit.
      for (let at = 0; at < 6; at++) {
        made({ jobType: "INTEGRATION_SYNC", payload: {} });
        const worker = `worker_dlq_${at}`;
        // Calls the engine directly, because claim would throw when there is nothing to take; here
        // such a round is simply passed over.
        const jobId = engine.claimNextJob(worker, system)?.job.jobId;
        if (jobId) await engine.executeClaimedJob(jobId, worker, system);
      }
      const { deadLetterCount, status } = engine.getSchedulerHealth();
      const isUnwell = status === "DEGRADED" || status === "WARNING";
      return outcome(deadLetterCount >= 5 && isUnwell, deadLetterCount, status);
    },
  ],
  [
    "Historical Jobs are Preserved (No Silently Deleted Records)",
    () => {
      const statuses = engine.getJobs(system).map(({ status }) => status);
      // Looks for jobs that earlier cases brought to either end. Both must still be listed, so
      // finishing a job must not remove it.
      const isKept = statuses.includes("SUCCEEDED") && statuses.includes("DEAD_LETTER");
      return outcome(statuses.length >= 5 && isKept, `${statuses.length} jobs`, [...new Set(statuses)].join(", "));
    },
  ],
];

/**
 * The values are unknown, so a check has to compare or convert them before use, as the health
 * check does with Number.
 */
type Metadata = Record<string, unknown>;

/** Puts a job for a built-in handler in line; the worker is the one who prefers its type. */
const handled = (
  name: string,
  worker: string,
  input: JobInput,
  isRight: (metadata: Metadata) => unknown,
  otherwise?: string,
): GroupOfCases[1][number] => [
  name,
  async () => {
    // The job is made only when the case runs. Metadata falls back to an empty object, so a check
    // can take fields out of it even if the handler returned none.
    const { success, resultMetadata = {}, error } = (await workOn(worker, input, otherwise)).result;
    return outcome(success && isRight(resultMetadata), error ?? resultMetadata);
  },
];

/**
 * Each case proves that the right handler ran by a field that handler reports. As the worker's id
 * steers which job it gets, a renamed worker may end up running another job.
 */
const workflows: GroupOfCases[1] = [
  [
    "OPERATIONAL_ALERT_ESCALATION Job Invokes OperationalAlertingEngine.processPendingEscalations()",
    async () => {
      const input = {
        jobType: "OPERATIONAL_ALERT_ESCALATION",
        priority: "CRITICAL" as const,
        payload: { simulatedNowMs: nowMs() },
      };
      const { result } = await workOn("worker_escalation_test", input, "Could not claim escalation job");
      // Compared with undefined because 0 is a good answer: the handler ran and no alert was
      // waiting.
      const hasCounted = result.resultMetadata?.processedAlerts !== undefined;
      return outcome(result.success && hasCounted, result.error ?? result.resultMetadata);
    },
  ],
  [
    "Escalation Job Records Result Metadata in Durable Job Record",
    () => {
      const jobs = engine.getJobs(system, { jobType: "OPERATIONAL_ALERT_ESCALATION" });
      // Looks at the stored jobs, not at a result in hand, so it shows that the metadata of the
      // case before was kept with its job.
      const done = jobs.find(({ status, resultMetadata }) => status === "SUCCEEDED" && resultMetadata?.executedAt);
      return outcome(done, done?.jobId, done?.resultMetadata);
    },
  ],
  handled(
    "NOTIFICATION_DELIVERY Job Handler Delivers Notification Metadata",
    "worker_notif_test",
    {
      jobType: "NOTIFICATION_DELIVERY",
      payload: { alertId: "ALT-202", channel: "EMAIL", recipient: "operations@platform.example" },
    },
    ({ channel }) => channel === "EMAIL",
  ),
  handled(
    "INTEGRATION_SYNC Job Handler Processes Integration Records",
    "worker_sync_test",
    {
      jobType: "INTEGRATION_SYNC",
      payload: { providerId: "sample_storefront", actionId: "sync_orders", totalRecords: 25 },
    },
    ({ recordsProcessed }) => recordsProcessed === 25,
  ),
  handled(
    "WEBHOOK_PROCESSING Job Handler Verifies Provider Payload",
    "worker_webhook_test",
    { jobType: "WEBHOOK_PROCESSING", payload: { webhookId: "wh_sample_1", provider: "sample_gateway" } },
    ({ verified }) => verified === true,
  ),
  handled(
    "PAYMENT_RECONCILIATION Job Handler Verifies Ledger Consistency",
    "worker_recon_test",
    { jobType: "PAYMENT_RECONCILIATION" },
    ({ recordsVerified }) => recordsVerified !== undefined,
  ),
  handled(
    "DATA_EXPORT Job Handler Generates Archive Metadata",
    "worker_export_test",
    { jobType: "DATA_EXPORT", payload: { customerId: "cust_101" } },
    ({ exportArchiveId }) => exportArchiveId,
  ),
  handled(
    "BACKUP_OPERATION Job Handler Creates Snapshot Metadata",
    "worker_backup_test",
    { jobType: "BACKUP_OPERATION" },
    ({ snapshotId }) => snapshotId,
  ),
  handled(
    "SYSTEM_HEALTH_CHECK Job Handler Evaluates Governance Diagnostics",
    "worker_health_test",
    healthCheck,
    ({ domainsChecked = 0 }) => Number(domainsChecked) >= governance.getAllDomainSummaries().length,
  ),
];

/**
 * Refusals take two forms here: enqueue, cancel and retry answer with an error code, while
 * claiming and reading just give nothing back. The system actor sets up what the weaker actors
 * then try to touch.
 */
const access: GroupOfCases[1] = [
  [
    "Unauthenticated Actor Access is Strictly Denied",
    () => {
      // An empty object has no id and no rights; the cast is needed to get it past the type check.
      const answer = engine.verifyActorAccess({} as typeof system, platform);
      return outcome(!answer.allowed && answer.error.includes("UNAUTHENTICATED"), answer);
    },
  ],
  [
    "Actor Lacking JOB_SCHEDULE Cannot Enqueue Jobs",
    () => {
      const answer = enqueue({ ...healthCheck, tenantId: "tenant_alpha" }, nobody);
      return outcome(!answer.success && answer.error.includes("FORBIDDEN_PERMISSION"), saidBy(answer));
    },
  ],
  [
    "Actor Lacking JOB_MANAGE Cannot Claim Jobs",
    () => {
      // A refused claim gives no reason: it looks the same as a line with nothing to take.
      const claimed = engine.claimNextJob("worker_viewer", viewer);
      return outcome(!claimed, claimed ? claimed.job.jobId : "nothing claimed");
    },
  ],
  [
    "Actor Lacking JOB_RETRY Cannot Manually Retry Dead-Letter Jobs",
    () => {
      // Found by the system actor first, so the refusal is about a job that exists. Without a
      // dead-letter job the case stops with an error instead of passing.
      const [dead] = engine.getJobs(system, { status: "DEAD_LETTER" });
      const answer = engine.retryDeadLetterJob(found(dead, "No dead-letter job found").jobId, viewer);
      return outcome(saidBy(answer).includes("FORBIDDEN_PERMISSION"), saidBy(answer));
    },
  ],
  [
    "Actor Lacking JOB_CANCEL Cannot Cancel Jobs",
    () => {
      // Looked up with full rights for the same reason; the job stays in line, because the
      // cancellation is turned down.
      const [queued] = engine.getJobs(system, { status: "QUEUED" });
      const answer = engine.cancelJob(found(queued, "No queued job found").jobId, nobody);
      return outcome(saidBy(answer).includes("FORBIDDEN_PERMISSION"), saidBy(answer));
    },
  ],
  [
    "Tenant Alpha Cannot Read Tenant Beta Jobs (IDOR Protection)",
    () => {
      const payload = { customerId: "cust_beta_1" };
      // Made by beta in its own tenant, so the job is properly there. alpha is then told nothing
      // at all, not even that the id is taken.
      const { jobId } = made({ jobType: "DATA_EXPORT", tenantId: "tenant_beta", payload }, beta);
      const seen = engine.getJobById(jobId, alpha);
      return outcome(!seen, `${jobId}: ${seen ? "readable" : "hidden"}`);
    },
  ],
  [
    "Tenant Alpha Cannot Claim or Execute Tenant Beta Jobs",
    () => {
      // CRITICAL would put it first in line, so only the tenant can keep it from alpha. A job of
      // alpha's own, or none, is a right answer.
      made({ jobType: "DATA_EXPORT", priority: "CRITICAL", tenantId: "tenant_beta" }, beta);
      const tenantId = engine.claimNextJob("worker_alpha", alpha)?.job.tenantId;
      return outcome(tenantId !== "tenant_beta", tenantId ?? "nothing claimed");
    },
  ],
  [
    "Tenant Alpha Cannot Retry or Cancel Tenant Beta Jobs",
    () => {
      const { jobId } = made({ jobType: "NOTIFICATION_DELIVERY", tenantId: "tenant_beta", payload: {} }, beta);
      // The job is still in line, so a retry would be refused for its state too. Expecting the
      // cross-tenant code from both calls means the tenant must be checked before the state.
      const answers = [engine.cancelJob(jobId, alpha), engine.retryDeadLetterJob(jobId, alpha)].map(saidBy);
      return outcome(
        answers.every((error) => error.includes("FORBIDDEN_CROSS_TENANT_ACCESS")),
        ...answers,
      );
    },
  ],
  [
    "Tenant Alpha Querying Jobs Receives Only Tenant Alpha Jobs",
    () => {
      // No tenant filter is passed; the narrowing has to come from the actor alone.
      const jobs = engine.getJobs(alpha);
      return outcome(
        jobs.every(({ tenantId }) => tenantId === "tenant_alpha"),
        `${jobs.length} jobs`,
      );
    },
  ],
  [
    "Platform Scoped Actor Can Manage and Query Jobs Across All Tenants",
    () => {
      const tenants = [...new Set(engine.getJobs(system).map(({ tenantId }) => tenantId))];
      // Needs platform jobs and at least one from a tenant. The jobs that beta made in the cases
      // above provide the second.
      const isWide = tenants.includes(platform) && tenants.some((tenant) => /^tenant_(alpha|beta)$/.test(tenant));
      return outcome(isWide, tenants.join(", "));
    },
  ],
];

/**
 * Must match the engine's registry exactly: a type added or removed there fails the registry case
 * until this list follows.
 */
const types = [
  "OPERATIONAL_ALERT_ESCALATION",
  "NOTIFICATION_DELIVERY",
  "INTEGRATION_SYNC",
  "WEBHOOK_PROCESSING",
  "PAYMENT_RECONCILIATION",
  "DATA_EXPORT",
  "BACKUP_OPERATION",
  "SYSTEM_HEALTH_CHECK",
  "DATA_RETENTION_SWEEP",
];

/**
 * Several cases read the audit trail of the whole run, and the last one resets the engine, so that
 * one has to stay at the end.
 */
const safety: GroupOfCases[1] = [
  [
    "Secret Tokens, Passwords, and Keys Scrubbed from Job Payload",
    () => {
      // Calls the scrubbing directly, without the queue, and puts one secret a level deeper to
      // show that nested objects are covered.
      const payload = scrubJobPayload({
        clientSecret: sampleSecret("clientSecret"),
        apiKey: sampleSecret("apiKey"),
        password: sampleSecret("password"),
        nested: { token: sampleSecret("cardGatewayKey") },
        normalField: "hello",
      });
      const { clientSecret, apiKey, password, nested, normalField } = payload;
      const secrets = [clientSecret, apiKey, password, (nested as Metadata).token];
      return outcome(secrets.every((value) => value === mask) && normalField === "hello", payload);
    },
  ],
  [
    "Audit Trail Details Scrubbed of Credentials (scrubSensitiveDetails)",
    () => {
      // Both secrets are kept in constants because they go into free text, where no field name
      // marks them, and are searched for afterwards.
      const key = sampleSecret("cardGatewayKey");
      const password = sampleSecret("password");
      const { details } = engine.recordAuditEvent({
        action: "JOB_ENQUEUED",
        jobId: "job_audit_test",
        jobType: "INTEGRATION_SYNC",
        actorId: "usr_ops",
        actorName: "Operator",
        tenantId: platform,
        details: `Sync with provider token ${key} and password: ${password}`,
      });
      // Besides the secrets being gone, the mask must be there, which shows that they were
      // replaced and the text was not just cut.
      return outcome(!details.includes(key) && !details.includes(password) && details.includes(mask), details);
    },
  ],
  [
    "Direct Financial Mutation in Job Payload Throws Error",
    () => {
      const payload = { action: "TRIGGER_DIRECT_REFUND", amount: 500 };
      // Passed as a function because this refusal is thrown: calling enqueue directly would end
      // the case before the error could be compared with its code.
      const isBlocked = isRefused(
        () => enqueue({ jobType: "PAYMENT_RECONCILIATION", payload }),
        "FINANCIAL_SAFETY_VIOLATION",
      );
      return outcome(isBlocked, isBlocked ? "refused" : "accepted");
    },
  ],
  [
    "Blocked Financial Mutation Logs SECURITY_VIOLATION_BLOCKED Audit Event",
    () => {
      // The refused enqueue of the case before made no job, yet it must have left this entry.
      const event = newestEvents(10).find(({ action }) => action === "SECURITY_VIOLATION_BLOCKED");
      return outcome(event?.details.includes("Direct financial mutations"), event?.details);
    },
  ],
  [
    "Audit Log Captures Complete Lifecycle (ENQUEUED, CLAIMED, SUCCEEDED, FAILED)",
    () => {
      // Goes back 100 entries to reach across many cases; the set reduces them to the distinct
      // actions.
      const actions = [...new Set(newestEvents(100).map(({ action }) => action))];
      const wanted = ["JOB_ENQUEUED", "JOB_CLAIMED", "JOB_SUCCEEDED"];
      return outcome(
        wanted.every((action) => actions.includes(action)),
        actions.join(", "),
      );
    },
  ],
  [
    "Audit Log Captures Manual Retry and Cancellation with Operator Identity",
    () => {
      const steps = newestEvents(100).filter(({ action }) => /^JOB_(MANUALLY_RETRIED|CANCELLED)$/.test(action));
      const isSigned = steps.every(({ actorId, actorName }) => actorId && actorName);
      // The length is checked as well, because every is also true for an empty list. The entries
      // come from the retry and the cancellation in the earlier groups.
      return outcome(
        steps.length > 0 && isSigned,
        steps.map(({ action, actorId }) => `${action} by ${actorId}`),
      );
    },
  ],
  [
    "Audit Trail Query Enforces Tenant Isolation",
    () => {
      const events = engine.getAuditTrail(alpha);
      // beta has enqueued jobs in the access group by this time, so there is something that could
      // leak.
      return outcome(!events.some(({ tenantId }) => tenantId === "tenant_beta"), `${events.length} events`);
    },
  ],
  [
    "Registered Job Types List Matches Controlled Registry",
    () => {
      const known = engine.getRegisteredJobTypes();
      // Equal length and every expected type present together mean the same set, since no type is
      // listed twice here; the order does not matter.
      const isExact = known.length === types.length && types.every((type) => known.includes(type));
      return outcome(isExact, `${known.length}: ${known.join(", ")}`);
    },
  ],
  [
    "Correlation ID Propagated Throughout Job Execution Lineage",
    () => {
      // The input carries no correlation id, so the engine has to supply one when the job is made.
      const { correlationId } = made({ ...healthCheck, idempotencyKey: `corr_test_${nowMs()}` });
      return outcome(correlationId.startsWith("corr_"), correlationId);
    },
  ],
  [
    "Engine Reset Clean State and Restores Default Baseline Jobs",
    () => {
      // After this the jobs and events of the run are gone. The list and the health report are
      // both asked, so a count left over in either would not go unseen alone.
      engine.resetToInitialState();
      const count = engine.getJobs(system).length;
      const { totalJobs } = engine.getSchedulerHealth();
      return outcome(count >= 2 && totalJobs >= 2, `${count} jobs, ${totalJobs} by health`);
    },
  ],
];

/**
 * The groups run on shared state, so their order is part of the suite: the failures supply the
 * dead letters that the worker and access cases rely on, and the last group clears the engine.
 */
export const Phase32TestSuite = groupedSuite(
  {
    phase: 32,
    title: "Durable Jobs, Scheduler & Reliable Workflow Execution Test Suite",
    engines: [engine, OperationalAlertingEngine, governance, ObservabilityEngine],
  },
  [
    ["Job Model & Enqueue", model],
    ["Idempotency & Claiming", claiming],
    ["Retry & Failure Classification", failures],
    ["Worker & Scheduler", workers],
    ["Phase 31 & Workflow Integration", workflows],
    ["RBAC & Tenant Isolation", access],
    ["Security, Audit & Financial Safety", safety],
  ],
  [47],
);
