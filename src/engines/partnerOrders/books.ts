/** The stored orders, with their numbers and repeat keys; of all partner restaurants of this device together. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, without } from "../../shared/lists.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { allBusinesses, sharedFate } from "../partner/books.ts";
import { defineOutletNumbers } from "../partner/outletNumbers.ts";
import type { RestaurantOrder } from "./types.ts";

export const ORDERS_STORAGE_KEY = "tolvenu_restaurant_orders_v1";
export const ORDER_SEQUENCES_STORAGE_KEY = "tolvenu_restaurant_order_sequences_v1";
export const ORDER_IDEMPOTENCY_STORAGE_KEY = "tolvenu_restaurant_order_idempotency_v1";

/** Open screens read the orders again, also when another window changed them. */
export const PARTNER_ORDERS_EVENT = "tolvenu:partner-orders-updated";

/** Newest first. */
export const orders = defineRecordList<RestaurantOrder>({
  prefix: ORDERS_STORAGE_KEY,
  updatedEvent: PARTNER_ORDERS_EVENT,
  // An order is long, and only the newest ones change.
  rowLength: 32,
  ...sharedFate,
});

export const orderNumbers = defineOutletNumbers(ORDER_SEQUENCES_STORAGE_KEY);

/** Which order a repeated request has already made, by `<businessId>:<restaurantId>:<its key>`. */
export const repeatedOrders = defineBook<Readonly<Record<string, string>>>({
  keyOf: () => ORDER_IDEMPOTENCY_STORAGE_KEY,
  isKey: (key) => key === ORDER_IDEMPOTENCY_STORAGE_KEY,
  blank: () => ({}),
  ...sharedFate,
});

export interface EnterpriseOutboxEvent {
  id: string;
  businessId: string;
  eventType: string;
  aggregateType: string;
  aggregateId: string;
  payload: Readonly<Record<string, unknown>>;
  timestamp: string;
  status: "PENDING";
}

const outbox = defineRecordList<EnterpriseOutboxEvent>({ prefix: "tolvenu_enterprise_outbox_v1", ...sharedFate });

/** Of each business. Nobody clears the list away. */
const mostEvents = 1000;

/** What was done stays done, also when the event can't be written. */
export function recordEnterpriseOutboxEvent(
  event: Pick<EnterpriseOutboxEvent, "businessId" | "eventType" | "aggregateType" | "aggregateId" | "payload">,
): void {
  const list = outbox.read(allBusinesses);
  const own = list.filter(({ businessId }) => businessId === event.businessId);
  const kept = own.length < mostEvents ? list : without(list, own[0]!);
  const stored: EnterpriseOutboxEvent = { id: newId("evt"), ...event, timestamp: nowIso(), status: "PENDING" };
  outbox.advance(allBusinesses, append(kept, [stored]));
}
