/** All jobs of this page. They end with it and begin with two that look after the platform. */
import { memoryOf } from "../../../utils/memory.ts";
import { PLATFORM, type PlatformActor } from "../actors.ts";
import { writeTrail } from "../trail.ts";
import { addJob, type JobState } from "./addJob.ts";
import type { DurableJob, JobAuditEvent } from "./types.ts";

/**
 * Everything the engine remembers is made in this one function, so a new beginning gets fresh
 * collections and the two seeded jobs again.
 */
export const memory = memoryOf((): JobState => {
  const state: JobState = {
    jobs: new Map(),
    byKey: new Map(),
    waiting: new Map(),
    processing: new Set(),
    workers: new Set(),
    trail: [],
  };
  const createdBy = "system_bootstrap";
  // Goes to addJob with the state at hand, because enqueueJobInternal works on memory.now, which
  // cannot be this state before the function has returned.
  addJob(state, {
    jobType: "OPERATIONAL_ALERT_ESCALATION",
    priority: "HIGH",
    payload: { source: "CronSweeper", intervalSeconds: 60 },
    idempotencyKey: "platform_escalation_heartbeat",
    timeoutMs: 30_000,
    createdBy,
  });
  addJob(state, {
    jobType: "SYSTEM_HEALTH_CHECK",
    payload: { mode: "DIAGNOSTIC_POLL" },
    idempotencyKey: "platform_health_poll_seed",
    createdBy,
  });
  // Written straight to the new trail for the same reason: recordAuditEvent would reach for
  // memory.now.
  writeTrail(state.trail, "audit_job", {
    action: "JOB_ENQUEUED",
    jobId: "seed_init",
    jobType: "SYSTEM_HEALTH_CHECK",
    actorId: "system",
    actorName: "Durable Job Engine Bootstrapper",
    tenantId: PLATFORM,
    details: "Initialized durable job engine with baseline heartbeat jobs.",
  });
  return state;
});

/**
 * Callers leave out id and timestamp, which writeTrail fills in.
 */
export const recordAuditEvent = (event: Omit<JobAuditEvent, "id" | "timestamp">): JobAuditEvent =>
  writeTrail(memory.now.trail, "audit_job", event);

/** `by` is the person, or the worker who acts for one. */
export const noteStep = (
  { jobId, jobType, tenantId }: DurableJob,
  by: Pick<PlatformActor, "id" | "name">,
  action: string,
  details: string,
) => recordAuditEvent({ action, jobId, jobType, actorId: by.id, actorName: by.name, tenantId, details });
