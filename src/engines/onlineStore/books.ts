/** The documents of a business's online stores, and the trail that every change of them leaves. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import type { Numbered } from "../../utils/books/nextNumber.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { sampleStoresOf } from "./samples.ts";
import type { OnlineOrder, OnlineStore, StoreActor, StoreAuditEntry, VisibilityMap } from "./types.ts";

export const ONLINE_STORE_UPDATED_EVENT = "tolvenu:online-store-updated";
const updatedEvent = ONLINE_STORE_UPDATED_EVENT;

export const storesPrefix = "tolvenu_online_stores_v1_";
export const stores = defineRecordList<OnlineStore>({
  prefix: storesPrefix,
  updatedEvent,
  begin: sampleStoresOf,
  backup: "shop",
  reset: "never",
});

/** Newest first. */
export const orders = defineRecordList<OnlineOrder>({
  prefix: "tolvenu_online_orders_v1_",
  updatedEvent,
  backup: "shop",
  reset: "clearBills",
});

const numbersPrefix = "tolvenu_online_order_numbers_v1_";
/** The number last given to an order: its customer holds it, also where an older copy has been restored since. */
export const orderNumbers = defineBook<Numbered>({
  keyOf: (businessId) => `${numbersPrefix}${businessId}`,
  isKey: (key) => key.startsWith(numbersPrefix),
  blank: () => ({ counters: {} }),
  backup: "shop",
  reset: "never",
});

const visibilityPrefix = "tolvenu_store_prod_vis_v1_";
/** The maps of all stores of a business, by store id. */
export const visibility = defineBook<Readonly<Record<string, VisibilityMap>>>({
  keyOf: (businessId) => `${visibilityPrefix}${businessId}`,
  isKey: (key) => key.startsWith(visibilityPrefix),
  blank: () => ({}),
  backup: "shop",
  reset: "never",
});
visibility.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));

export const auditLogs = defineRecordList<StoreAuditEntry>({
  prefix: "tolvenu_store_audit_v1_",
  backup: "shop",
  reset: "never",
});

const mostEntries = 300;

export function logStoreAudit(
  businessId: string,
  storeId: string,
  eventType: StoreAuditEntry["eventType"],
  description: string,
  actor: StoreActor = { id: "usr_sys", name: "Store System" },
  metadata?: StoreAuditEntry["metadata"],
): void {
  const { id, name } = actor;
  const entry: StoreAuditEntry = {
    id: newId("audit_store", 4),
    businessId,
    storeId,
    eventType,
    description,
    actor: { id, name },
    timestamp: nowIso(),
    ...(metadata && { metadata }),
  };
  auditLogs.advance(businessId, withNewest(entry, auditLogs.read(businessId), mostEntries));
}

export const getStoreAuditLogs = (businessId: string, storeId?: string): readonly StoreAuditEntry[] => {
  const known = auditLogs.read(businessId);
  return storeId ? known.filter((entry) => entry.storeId === storeId) : known;
};
