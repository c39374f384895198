/** All that the hub remembers. It ends with the page; nothing of it is stored, backed up or sent anywhere. */
import { memoryOf } from "../../utils/memory.ts";
import { sampleConnections, sampleLogs, sampleUsage } from "./samples.ts";
import type {
  IntegrationAuditEntry,
  IntegrationConnection,
  IntegrationEvent,
  IntegrationSyncJob,
  IntegrationUsageRecord,
  WebhookEventRecord,
} from "./types.ts";

export const memory = memoryOf(() => ({
  /** Newest first, of all businesses. */
  auditLog: sampleLogs() as readonly IntegrationAuditEntry[],
  eventHistory: [] as readonly IntegrationEvent[],
  connections: new Map<string, IntegrationConnection>(sampleConnections()),
  usage: new Map<string, IntegrationUsageRecord>(sampleUsage()),
  jobs: new Map<string, IntegrationSyncJob>(),
  processedWebhooks: new Set<string>(),
  webhookHistory: [] as readonly WebhookEventRecord[],
}));
