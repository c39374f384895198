/**
 * The platform's background work: typed jobs that workers claim one at a time, that are tried again when they fail, and
 * that never get lost on the way. Nothing here runs by itself; somebody asks for the jobs that are due.
 */
import { verifyActorAccess } from "../actors.ts";
import { claimNextJob, recoverStaleJobs } from "./claims.ts";
import { executeClaimedJob, processDueJobs } from "./execution.ts";
import { getRegisteredJobTypes, registerHandler } from "./handlers.ts";
import { memory, recordAuditEvent } from "./memory.ts";
import {
  cancelJob,
  enqueueJob,
  enqueueJobInternal,
  getAuditTrail,
  getJobById,
  getJobs,
  getSchedulerHealth,
  retryDeadLetterJob,
} from "./queue.ts";

export { scrubJobPayload } from "../masks.ts";
export { SYSTEM_WORKER_ACTOR, sampleJobActors } from "./rights.ts";
export * from "./types.ts";

export const BackgroundJobEngine = {
  verifyActorAccess,
  registerHandler,
  getRegisteredJobTypes,

  enqueueJob,
  enqueueJobInternal,
  claimNextJob,
  executeClaimedJob,
  processDueJobs,
  recoverStaleJobs,
  retryDeadLetterJob,
  cancelJob,

  /** The stored records themselves. */
  get jobs() {
    return memory.now.jobs;
  },
  getJobs,
  getJobById,
  getSchedulerHealth,

  recordAuditEvent,
  getAuditTrail,

  keepState: memory.keepState,
  resetToInitialState: memory.beginAnew,
};
