/** The six documents of a business's stock, and the trail that every change of them leaves. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { defineMovementBook } from "./movementBook.ts";
import type {
  InventoryAuditLog,
  InventoryConfig,
  StockAdjustment,
  StockBalance,
  StockLocation,
  StockMovement,
} from "./types.ts";

export const INVENTORY_UPDATED_EVENT = "tolvenu:inventory-updated";
const updatedEvent = INVENTORY_UPDATED_EVENT;

/** A bill changes a few balances all over the list. */
export const balances = defineRecordList<StockBalance>({
  prefix: "tolvenu_stock_balances_v1_",
  updatedEvent,
  totals: ["currentStock", "totalStockIn", "totalStockOut"],
  rowLength: 16,
  backup: "shop",
  reset: "never",
});
export const movements = defineMovementBook(updatedEvent);
export const adjustments = defineRecordList<StockAdjustment>({
  prefix: "tolvenu_stock_adjustments_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const auditLogs = defineRecordList<InventoryAuditLog>({
  prefix: "tolvenu_inventory_audit_v1_",
  backup: "shop",
  reset: "never",
});
export const locations = defineRecordList<StockLocation>({
  prefix: "tolvenu_inventory_locations_v1_",
  updatedEvent,
  begin: (businessId) => [mainStore(businessId)],
  backup: "shop",
  reset: "never",
});

const mainStore = (businessId: string): StockLocation => {
  const now = nowIso();
  return {
    id: `loc_main_${businessId}`,
    businessId,
    name: "Main Store",
    code: "MAIN",
    isDefault: true,
    address: "Primary Retail Storefront",
    status: "ACTIVE",
    createdAt: now,
    updatedAt: now,
  };
};

const configPrefix = "tolvenu_inventory_config_v1_";
export const config = defineBook<InventoryConfig>({
  keyOf: (businessId) => `${configPrefix}${businessId}`,
  isKey: (key) => key.startsWith(configPrefix),
  blank: (businessId) => ({
    businessId,
    negativeStockPolicy: "BLOCK_NEGATIVE_STOCK",
    enableLowStockAlerts: true,
    defaultLocationId: getDefaultStockLocation(businessId).id,
    inventoryValuationMethod: "WEIGHTED_AVERAGE",
    updatedAt: nowIso(),
  }),
  backup: "shop",
  reset: "never",
});
config.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));

export function getStockLocations(businessId: string): readonly StockLocation[] {
  const stored = locations.read(businessId);
  return stored.length > 0 ? stored : locations.replace(businessId, [mainStore(businessId)]);
}

export function getDefaultStockLocation(businessId: string): StockLocation {
  const stored = getStockLocations(businessId);
  return stored.find(({ isDefault }) => isDefault) ?? stored[0]!;
}

export const getInventoryConfig = (businessId: string): InventoryConfig => config.read(businessId);

export function updateInventoryConfig(
  businessId: string,
  changes: Partial<InventoryConfig>,
  actorUserId = "usr_admin",
  actorUserName = "Admin User",
): InventoryConfig {
  const next = config.advance(businessId, { ...config.read(businessId), ...changes, updatedAt: nowIso() });
  const { negativeStockPolicy, inventoryValuationMethod } = next;
  logInventoryAudit({
    businessId,
    entityType: "INVENTORY_CONFIG",
    entityId: businessId,
    action: "POLICY_UPDATE",
    actorUserId,
    actorUserName,
    details: `Updated inventory config: Policy=${negativeStockPolicy}, Valuation=${inventoryValuationMethod}`,
  });
  return next;
}

const mostAuditLogs = 100;

export function logInventoryAudit(entry: Omit<InventoryAuditLog, "id" | "timestamp">): void {
  const log: InventoryAuditLog = { id: newId("inv_audit", 4), ...entry, timestamp: nowIso() };
  const { businessId } = entry;
  auditLogs.advance(businessId, prepend(log, auditLogs.read(businessId)).slice(0, mostAuditLogs));
}

export interface StockSnapshot {
  balances?: readonly StockBalance[];
  movements?: readonly StockMovement[];
  adjustments?: readonly StockAdjustment[];
  locations?: readonly StockLocation[];
  config?: InventoryConfig;
}

/** Puts what a backup holds in the place of the business's own; a list that it lacks stays as it is. */
export function restoreStock(businessId: string, snapshot: StockSnapshot): void {
  if (snapshot.balances) balances.replace(businessId, snapshot.balances);
  if (snapshot.movements) movements.replace(businessId, snapshot.movements);
  if (snapshot.adjustments) adjustments.replace(businessId, snapshot.adjustments);
  if (snapshot.locations) locations.replace(businessId, snapshot.locations);
  if (snapshot.config) config.replace(businessId, { ...snapshot.config, businessId });
}
