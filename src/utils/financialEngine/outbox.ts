/** What the back office has done, for whoever wants to hear of it later: one event for each completed posting. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { defineRecordList } from "../books/recordList.ts";

export interface OutboxEvent {
  id: string;
  businessId: string;
  /** Such as "PURCHASE_COMPLETED". */
  eventType: string;
  aggregateType: string;
  aggregateId: string;
  payload: Readonly<Record<string, unknown>>;
  status: "PENDING";
  retryCount: number;
  createdAt: string;
}

export const outbox = defineRecordList<OutboxEvent>({
  prefix: "tolvenu_outbox_v1_",
  backup: { staysHere: "whoever listens must not hear of old events again" },
  reset: "never",
});

/** Nobody clears the list away, so only the newest stay. */
const mostEvents = 1000;

export function recordOutboxEvent(
  event: Pick<OutboxEvent, "businessId" | "eventType" | "aggregateType" | "aggregateId" | "payload">,
): OutboxEvent {
  const { businessId } = event;
  const stored: OutboxEvent = {
    id: newId("outbox", 5),
    ...event,
    status: "PENDING",
    retryCount: 0,
    createdAt: nowIso(),
  };
  outbox.advance(businessId, outbox.read(businessId).concat(stored).slice(-mostEvents));
  return stored;
}
