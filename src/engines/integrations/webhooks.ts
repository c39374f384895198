/** Takes in what providers push: not what is old, not what somebody else has signed, and nothing twice. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { hmacHex, isSameText } from "../../utils/hmac.ts";
import { byEngine, IntegrationAuditLogger } from "./auditLog.ts";
import { IntegrationEventBus } from "./events.ts";
import { keyOf } from "./keys.ts";
import { memory } from "./memory.ts";
import type { WebhookEventRecord } from "./types.ts";

interface WebhookDelivery {
  businessId: string;
  providerId: string;
  eventId: string;
  eventType: string;
  signature: string;
  payload: Readonly<Record<string, unknown>>;
  /** Used for the check alone and written nowhere. */
  secret: string;
  /**
   * If this is missing, provider and event id together take its place.
   */
  idempotencyKey?: string;
  timestampHeader?: string;
}

interface WebhookAnswer {
  success: boolean;
  /**
   * FAILED is the answer to a stale delivery, which leaves an audit entry but no record in the
   * history.
   */
  status: WebhookEventRecord["status"] | "FAILED";
  message: string;
  /**
   * Given back for processed and repeated deliveries. A failed signature is kept in the history as
   * well, but its record is not handed to the caller.
   */
  eventRecord?: WebhookEventRecord;
}

/**
 * 300,000 ms, counted in both directions: a time six minutes ahead is refused just like one six
 * minutes old.
 */
const oldestMs = 5 * 60 * 1000;
/**
 * One list serves all businesses, so a busy one can push out the records of a quiet one.
 */
const mostRecords = 200;

export const WebhookSecurityEngine = {
  computeHmacSha256: hmacHex,

  // Hashes the payload with the secret and accepts the digest either bare or with sha256_ in
  // front. A missing signature or secret means no before anything is hashed.
  verifySignature({ payload, signature, secret }: { payload: string; signature: string; secret: string }): boolean {
    if (!signature || !secret) return false;
    const digest = hmacHex(payload, secret);
    return isSameText(signature, digest) || isSameText(signature, `sha256_${digest}`);
  },

  // The checks run in a fixed order: age, signature, repetition. Only a delivery that passes all
  // three is marked as known, recorded as processed and published on the event bus.
  ingestWebhook(delivery: WebhookDelivery): WebhookAnswer {
    const { businessId, providerId, eventId, eventType, signature, payload, secret, timestampHeader } = delivery;
    const idempotencyKey = delivery.idempotencyKey ?? `${providerId}_${eventId}`;
    // The same text is checked against the signature and kept in the record, so the history shows
    // what was checked.
    const payloadJson = JSON.stringify(payload);
    const log = (action: string, status: "SUCCESS" | "FAILED", details: string) =>
      IntegrationAuditLogger.log({ businessId, providerId, ...receiver, action, status, details });
    // Makes the history record for each outcome except a stale one. Spreading false adds nothing,
    // so processedAt and errorMessage are absent, not undefined, where they do not apply.
    const keep = (status: WebhookEventRecord["status"], errorMessage?: string): WebhookEventRecord => {
      const now = nowIso();
      const record: WebhookEventRecord = {
        id: newId("wh_rec", 4),
        eventId,
        businessId,
        providerId,
        eventType,
        signature,
        payloadJson,
        receivedAt: now,
        ...(status !== "SIGNATURE_FAILED" && { processedAt: now }),
        status,
        idempotencyKey,
        ...(errorMessage && { errorMessage }),
      };
      memory.now.webhookHistory = withNewest(record, memory.now.webhookHistory, mostRecords);
      return record;
    };

    if (timestampHeader !== undefined && !isFresh(timestampHeader)) {
      const details = `Rejected webhook due to stale timestamp header: ${timestampHeader} (Skew > 5 mins)`;
      log("WEBHOOK_REJECTED", "FAILED", details);
      return { success: false, status: "FAILED", message: messages.stale };
    }
    // This has to come before the key is looked up or marked. Otherwise a forged delivery could
    // use up an event id, and the genuine one would then be ignored as a repeat.
    if (!WebhookSecurityEngine.verifySignature({ payload: payloadJson, signature, secret })) {
      keep("SIGNATURE_FAILED", "Invalid HMAC signature");
      log("WEBHOOK_REJECTED", "FAILED", `Rejected webhook for event ${eventType} with invalid signature.`);
      return { success: false, status: "SIGNATURE_FAILED", message: messages.forged };
    }
    // Business and provider are part of the key, so the same event id may arrive once for each of
    // them.
    const known = `${keyOf(businessId, providerId)}:::${idempotencyKey}`;
    // A repeat is answered with success, since its event was taken in before. It is recorded but
    // not published again.
    if (memory.now.processedWebhooks.has(known)) {
      const eventRecord = keep("DUPLICATE_IGNORED", "Duplicate event ignored idempotently");
      return { success: true, status: "DUPLICATE_IGNORED", message: messages.repeated, eventRecord };
    }
    // Marked before publishing, so that the same event coming in again while subscribers run
    // already counts as a repeat. The set is separate from the history, so an event stays known
    // after its record has dropped out.
    memory.now.processedWebhooks.add(known);
    const eventRecord = keep("PROCESSED");
    log("WEBHOOK_RECEIVED", "SUCCESS", `Processed webhook event ${eventType} (Event ID: ${eventId})`);
    // The provider's own event type and id travel inside the payload, because the bus gets its own
    // event name.
    const event = { eventType, eventId, payload };
    IntegrationEventBus.publish("integration.webhook.received", businessId, providerId, event);
    return { success: true, status: "PROCESSED", message: "Webhook processed successfully.", eventRecord };
  },

  // The limit applies after the filter, so records of other businesses do not use it up.
  getHistoryForBusiness: (businessId: string, limit = 50): WebhookEventRecord[] =>
    memory.now.webhookHistory.filter((record) => record.businessId === businessId).slice(0, limit),

  // Forgets the known keys too: an event processed before would be taken in again afterwards.
  clear(): void {
    memory.now.processedWebhooks.clear();
    memory.now.webhookHistory = [];
  },
};

const receiver = byEngine("WEBHOOK_RECEIVER", "Webhook Security Engine");

const messages = {
  stale: "REPLAY_ATTACK_DETECTED: Webhook timestamp expired or clock skew exceeded 5 minutes.",
  forged: "SIGNATURE_VERIFICATION_FAILED: The signature did not match the computed hash.",
  repeated: "Duplicate event received and safely ignored without duplicate execution.",
};

/** A time that nobody can read is not fresh either. */
const isFresh = (header: string): boolean => Math.abs(nowMs() - Date.parse(header)) <= oldestMs;
