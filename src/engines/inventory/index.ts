/** The stock of a business: what lies at which location, and every movement that brought it there. */
import { createStockAdjustment, recordOpeningStock } from "./adjustments.ts";
import {
  getStockBalance,
  recordStockMovement,
  recordStockMovements,
  reverseStockMovement,
  simulateConcurrentStockSales,
  stockAt,
} from "./movements.ts";
import {
  adjustments,
  auditLogs,
  balances,
  getDefaultStockLocation,
  getInventoryConfig,
  getStockLocations,
  logInventoryAudit,
  movements,
  restoreStock,
  updateInventoryConfig,
} from "./stockBooks.ts";
import {
  getInventorySummary,
  getStockLedger,
  queryInventoryProducts,
  resolveStockStatus,
  verifyStockBalance,
} from "./stockViews.ts";

export { STOCK_ADJUSTMENT_REASONS } from "./adjustments.ts";
export { INVENTORY_UPDATED_EVENT } from "./stockBooks.ts";
export type * from "./types.ts";

export const inventoryEngine = {
  recordStockMovement,
  recordStockMovements,
  reverseStockMovement,
  recordOpeningStock,
  createStockAdjustment,

  getStockBalance,
  stockAt,
  getStockLedger,
  verifyStockBalance,
  resolveStockStatus,
  queryInventoryProducts,
  getInventorySummary,

  getStockLocations,
  getDefaultStockLocation,
  getInventoryConfig,
  updateInventoryConfig,

  getStockBalances: (businessId: string) => balances.read(businessId),
  getStockMovements: (businessId: string) => movements.read(businessId),
  getStockAdjustments: (businessId: string) => adjustments.read(businessId),
  getInventoryAuditLogs: (businessId: string) => auditLogs.read(businessId),
  logInventoryAudit,

  restoreStock,
  simulateConcurrentStockSales,
};
