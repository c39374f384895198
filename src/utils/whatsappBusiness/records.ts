/** What the engine knows of each business. It lives as long as the page; a load begins with the samples again. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { raiseEvent } from "../../shared/events.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { sampleRecords } from "./samples.ts";
import type { WhatsAppActor, WhatsAppAuditEvent, WhatsAppAuditLog, WhatsAppMessage, WhatsAppRecords } from "./types.ts";

/**
 * Raised with a businessId after a change to one business, and without any detail after a reset.
 */
export const WHATSAPP_ENGINE_UPDATED_EVENT = "tolvenu:whatsapp-engine-updated";

const businesses = new Map<string, WhatsAppRecords>();
/**
 * Kept apart from the records, so that counting a send neither replaces them nor raises the update
 * event.
 */
const sendCounters = new Map<string, { count: number; windowStart: number }>();

/**
 * The first question about a business creates its records and stores them without an event. Later
 * changes put a new object in the map, so a result held across a change is an old snapshot; ask
 * again before building on it.
 */
export function recordsOf(businessId: string): WhatsAppRecords {
  let records = businesses.get(businessId);
  if (!records) {
    records = { inbound: [], auditLogs: [], seenEvents: new Set(), ...sampleRecords(businessId) };
    businesses.set(businessId, records);
  }
  return records;
}

/**
 * The merge is shallow: a list in the changes replaces the whole stored list, so build it from the
 * current recordsOf.
 */
export function keepRecords(businessId: string, changes: Partial<WhatsAppRecords>): void {
  businesses.set(businessId, { ...recordsOf(businessId), ...changes });
  raiseEvent(WHATSAPP_ENGINE_UPDATED_EVENT, { businessId });
}

/** Lets the sample businesses begin anew; a shop's own records are never touched. */
export function resetWhatsAppEngineState(): void {
  for (const records of [businesses, sendCounters]) {
    for (const businessId of [...records.keys()]) {
      if (isDemonstrationBusiness(businessId)) records.delete(businessId);
    }
  }
  raiseEvent(WHATSAPP_ENGINE_UPDATED_EVENT);
}

/**
 * An unknown id changes nothing and raises no event. The updatedAt set here wins over one in the
 * changes.
 */
export function changeMessage(
  businessId: string,
  messageId: string,
  changes: Partial<WhatsAppMessage>,
): WhatsAppMessage | undefined {
  const { messages } = recordsOf(businessId);
  const known = messages.find((message) => message.messageId === messageId);
  if (!known) return undefined;
  const message = { ...known, ...changes, updatedAt: nowIso() };
  keepRecords(businessId, { messages: replaced(messages, known, message) });
  return message;
}

const windowMs = 60_000;

/** A fixed window for each business; every question counts. */
export function checkRateLimit(businessId: string, limitPerMinute = 60): boolean {
  const counter = sendCounters.get(businessId);
  // The first question of a window passes without a look at the limit. With 60 a minute, questions
  // 1 to 60 pass and the 61st is refused until more than 60,000 ms have gone by since the first.
  if (!counter || nowMs() - counter.windowStart > windowMs) {
    sendCounters.set(businessId, { count: 1, windowStart: nowMs() });
    return true;
  }
  if (counter.count >= limitPerMinute) return false;
  counter.count++;
  return true;
}

let lastNumber = Math.floor(Math.random() * 1000);

/** `wa_acc_<ms>_<0 to 999>`; the number counts on, so that two of one moment differ. */
export function numberedId(prefix: string, numbers = 1000): string {
  // One counter serves all prefixes; with the default it runs from 999 back to 0.
  lastNumber = (lastNumber + 1) % numbers;
  return `${prefix}_${nowMs()}_${lastNumber}`;
}

export function recordWhatsAppAudit(
  businessId: string,
  eventType: WhatsAppAuditEvent,
  details: string,
  actor: WhatsAppActor,
  branchId?: string,
  customerId?: string,
  messageId?: string,
): WhatsAppAuditLog {
  // Absent or empty ids are left out as keys, and an entry without a branch then passes isOfBranch
  // for every branch.
  const entry: WhatsAppAuditLog = {
    logId: numberedId("wa_aud"),
    businessId,
    ...(branchId && { branchId }),
    actorId: actor.id,
    actorName: actor.name,
    ...(customerId && { customerId }),
    ...(messageId && { messageId }),
    eventType,
    details,
    timestamp: nowIso(),
  };
  // This goes through keepRecords, so an audit entry raises the update event on its own.
  keepRecords(businessId, { auditLogs: prepend(entry, recordsOf(businessId).auditLogs) });
  return entry;
}

/** What belongs to no branch is seen in each of them. */
export const isOfBranch =
  (branchId: string | undefined) =>
  (record: { branchId?: string }): boolean =>
    !branchId || !record.branchId || record.branchId === branchId;

/**
 * Without a branchId the whole log is returned, in its stored order.
 */
export const getWhatsAppAuditLogs = (businessId: string, branchId?: string): WhatsAppAuditLog[] =>
  recordsOf(businessId).auditLogs.filter(isOfBranch(branchId));
