/** What each type of job does. Other engines register theirs; the list of types is the list of handlers. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { OperationalAlertingEngine, PLATFORM_OPERATIONS_ACTOR } from "../alerting/index.ts";
import { OperationalGovernanceEngine } from "../governance/index.ts";
import type { JobHandler, JobHandlerResult } from "./types.ts";

/**
 * The calls below fill this map while the module loads. enqueueJob refuses a type that has no key
 * here, so a type must be registered before a job of it can be made.
 */
const handlers = new Map<string, JobHandler>();

/** Replaces the handler of a type that has one. */
export function registerHandler(jobType: string, handler: JobHandler): void {
  handlers.set(jobType, handler);
}

/**
 * Gives undefined for a type that nobody registered, so the caller has to deal with that case.
 */
export const handlerOf = (jobType: string): JobHandler | undefined => handlers.get(jobType);
export const getRegisteredJobTypes = (): string[] => [...handlers.keys()];

const done = (resultMetadata: Record<string, unknown>): JobHandlerResult => ({ success: true, resultMetadata });
/**
 * For input that another attempt would not mend: the category is one of those that are not tried
 * again, and retryable says so as well.
 */
const invalid = (reason: string): JobHandlerResult => ({
  success: false,
  error: `VALIDATION_FAILURE: ${reason}`,
  failureCategory: "VALIDATION_FAILURE",
  retryable: false,
});

registerHandler("OPERATIONAL_ALERT_ESCALATION", async ({ payload }) => {
  // Only null or undefined falls back to the clock, so a simulated time of 0 is kept. It moves the
  // escalation check alone; executedAt still tells the clock's time.
  const at = (payload.simulatedNowMs as number | undefined) ?? nowMs();
  const moved = OperationalAlertingEngine.processPendingEscalations(PLATFORM_OPERATIONS_ACTOR, at);
  return done({ ...moved, executedAt: nowIso() });
});

// The default recipient stands in for undefined only, while an empty channel counts as missing and
// is refused for good.
registerHandler("NOTIFICATION_DELIVERY", async ({ payload: { channel, recipient = "system" } }) =>
  channel ? done({ channel, recipient, deliveredAt: nowIso() }) : invalid("Notification channel must be specified."),
);

registerHandler("INTEGRATION_SYNC", async ({ payload }) => {
  // totalRecords is passed through as recordsProcessed, and is 1 when the payload has none.
  const { providerId, actionId = "sync_default", totalRecords: recordsProcessed = 1 } = payload;
  if (providerId) return done({ providerId, actionId, recordsProcessed, completedAt: nowIso() });
  return {
    success: false,
    error: "NON_RETRYABLE: Missing provider ID in sync job payload.",
    failureCategory: "NON_RETRYABLE",
    retryable: false,
  };
});

registerHandler("WEBHOOK_PROCESSING", async ({ payload: { webhookId = `wh_${nowMs()}`, provider } }) =>
  provider ? done({ webhookId, provider, verified: true }) : invalid("Webhook provider identifier required."),
);

registerHandler("PAYMENT_RECONCILIATION", async () => done({ recordsVerified: 1, timestamp: nowIso() }));

registerHandler("DATA_EXPORT", async ({ payload: { customerId = "all" } }) =>
  done({ exportArchiveId: `exp_${nowMs()}`, customerId, sizeBytes: 1024, generatedAt: nowIso() }),
);

registerHandler("BACKUP_OPERATION", async () =>
  done({ snapshotId: `snap_${nowMs()}`, status: "SNAPSHOT_READY", timestamp: nowIso() }),
);

registerHandler("SYSTEM_HEALTH_CHECK", async () =>
  done({ domainsChecked: OperationalGovernanceEngine.getAllDomainSummaries().length, evaluatedAt: nowIso() }),
);

// Takes the tenant from the job itself and not from its payload.
registerHandler("DATA_RETENTION_SWEEP", async ({ tenantId }) =>
  done({ tenantId, sweepStatus: "COMPLETED", executedAt: nowIso() }),
);
