import type { Refusal } from "../../../shared/refused.ts";
import type { TrailEvent } from "../trail.ts";

export type JobStatus =
  "QUEUED" | "SCHEDULED" | "PROCESSING" | "RETRY_WAIT" | "SUCCEEDED" | "FAILED" | "DEAD_LETTER" | "CANCELLED";

/** A lower rank is claimed first. */
export const JOB_PRIORITY_RANK = { CRITICAL: 0, HIGH: 1, NORMAL: 2, LOW: 3 } as const;
export type JobPriority = keyof typeof JOB_PRIORITY_RANK;

export type JobFailureCategory =
  | "RETRYABLE"
  | "DEPENDENCY_FAILURE"
  | "TIMEOUT"
  | "UNKNOWN"
  /** These three are not tried again. */
  | "NON_RETRYABLE"
  | "VALIDATION_FAILURE"
  | "AUTHORIZATION_FAILURE";

export interface DurableJob {
  jobId: string;
  /** Its place in the order in which jobs were made; of two equal ones the older is claimed first. */
  sequence: number;
  jobType: string;
  status: JobStatus;
  scope: "PLATFORM" | "TENANT";
  tenantId: string;
  /** Without its secrets. */
  payload: Record<string, unknown>;
  idempotencyKey: string;
  priority: JobPriority;
  createdAt: string;
  scheduledAt: string;
  nextRunAt: string;
  /** Attempts begun since it was made or last retried by hand. */
  attemptCount: number;
  maxAttempts: number;
  timeoutMs: number;
  correlationId: string;
  createdBy: string;
  lineage: { retryCount: number; deadLetteredAt?: string; resumedFromDeadLetterAt?: string };
  startedAt?: string;
  /** The end of the worker's lease. */
  lockedUntil?: string;
  /** Who holds it, or held it last. */
  workerId?: string;
  completedAt?: string;
  resultMetadata?: Record<string, unknown>;
  lastError?: string;
  failureCategory?: JobFailureCategory;
  failedAt?: string;
}

export interface JobHandlerResult {
  success: boolean;
  resultMetadata?: Record<string, unknown>;
  error?: string;
  failureCategory?: JobFailureCategory;
  retryable?: boolean;
  retryAfterSeconds?: number;
}

export type JobHandler = (job: DurableJob) => Promise<JobHandlerResult>;

export interface JobInput {
  jobType: string;
  priority?: JobPriority;
  tenantId?: string;
  payload?: object;
  idempotencyKey?: string;
  scheduledAt?: string;
  maxAttempts?: number;
  timeoutMs?: number;
  correlationId?: string;
  lineage?: DurableJob["lineage"];
}

export interface JobAuditEvent extends TrailEvent {
  jobId: string;
  jobType: string;
}

export interface SchedulerHealth {
  status: "HEALTHY" | "WARNING" | "DEGRADED";
  activeWorkers: number;
  queuedCount: number;
  scheduledCount: number;
  processingCount: number;
  retryWaitCount: number;
  deadLetterCount: number;
  succeededCount: number;
  failedCount: number;
  staleLockCount: number;
  totalJobs: number;
  lastPollAt: string;
  isWorkerActive: boolean;
}

export type JobOutcome = { success: true; job: DurableJob } | Refusal;
