/** What lies where: balances by product and place, and the movements that alone may change them. */
import type { Refusal } from "../../shared/refused.ts";
import type { AuditRecord, WrittenRecord } from "../../utils/books/records.ts";
import type { Product } from "../../utils/productCatalogEngine/index.ts";

export type NegativeStockPolicy = "BLOCK_NEGATIVE_STOCK" | "ALLOW_NEGATIVE_STOCK";
export type StockStatus = "IN_STOCK" | "LOW_STOCK" | "OUT_OF_STOCK" | "NEGATIVE_STOCK";
export type StockDirection = "IN" | "OUT";
export type StockMovementType =
  | "OPENING_STOCK"
  | "ADJUSTMENT_IN"
  | "ADJUSTMENT_OUT"
  | "PURCHASE"
  | "PURCHASE_RETURN"
  | "SALE"
  | "SALES_RETURN"
  | "TRANSFER_OUT"
  | "TRANSFER_IN"
  | "REVERSAL";

export interface StockLocation {
  id: string;
  businessId: string;
  name: string;
  code: string;
  address: string;
  isDefault: boolean;
  status: "ACTIVE";
  createdAt: string;
  updatedAt: string;
}

export interface InventoryConfig {
  businessId: string;
  negativeStockPolicy: NegativeStockPolicy;
  enableLowStockAlerts: boolean;
  defaultLocationId: string;
  inventoryValuationMethod: string;
  updatedAt: string;
}

export interface StockBalance {
  id: string;
  businessId: string;
  productId: string;
  locationId: string;
  /** In the product's unit; below zero where the business allows it. */
  currentStock: number;
  openingStock: number;
  openingStockRecorded: boolean;
  totalStockIn: number;
  totalStockOut: number;
  lastMovementAt?: string;
  updatedAt: string;
}

/** Never changed once written: a wrong one is offset by a reversal. */
export interface StockMovement extends WrittenRecord {
  productId: string;
  productName: string;
  productSku: string;
  locationId: string;
  locationName: string;
  quantity: number;
  movementType: StockMovementType;
  direction: StockDirection;
  unitCode: string;
  referenceType: string;
  referenceId: string;
  unitCost: number;
  totalCost: number;
  balanceAfterMovement: number;
  reason?: string;
  notes?: string;
}

export interface StockMovementRequest
  extends Omit<
    StockMovement,
    "id" | "locationId" | "locationName" | "totalCost" | "balanceAfterMovement" | "createdAt"
  > {
  /** The default location unless given. */
  locationId?: string;
  allowNegativeOverride?: boolean;
}

export type MovementOutcome = { success: true; movement: StockMovement } | Refusal;

export interface StockLedgerLine {
  movementId: string;
  timestamp: string;
  movementType: StockMovementType;
  direction: StockDirection;
  referenceType: string;
  referenceId: string;
  quantityIn: number;
  quantityOut: number;
  unitCost: number;
  totalCost: number;
  balanceAfter: number;
  reason?: string;
  notes?: string;
  userName: string;
}

export interface StockBalanceCheck {
  recalculatedBalance: number;
  storedBalance: number;
  matches: boolean;
  totalMovements: number;
}

export interface InventoryAuditLog extends AuditRecord {
  entityType: "INVENTORY_CONFIG" | "STOCK_MOVEMENT" | "STOCK_ADJUSTMENT";
  entityId: string;
  action: "POLICY_UPDATE" | "RECORD_MOVEMENT" | "CREATE_ADJUSTMENT";
}

export type StockAdjustmentType = "INCREASE" | "DECREASE";

export interface StockAdjustment extends WrittenRecord {
  /** "ADJ-2026-0001" */
  adjustmentNumber: string;
  productId: string;
  productName: string;
  locationId: string;
  adjustmentType: StockAdjustmentType;
  quantity: number;
  previousStock: number;
  newStock: number;
  unitCost: number;
  reason: string;
  notes: string;
}

export interface StockAdjustmentRequest
  extends Omit<StockAdjustment, "id" | "adjustmentNumber" | "locationId" | "previousStock" | "newStock" | "createdAt"> {
  productSku: string;
  locationId?: string;
}

export type AdjustmentOutcome = { success: true; adjustment: StockAdjustment; movement: StockMovement } | Refusal;

export interface OpeningStockRequest {
  businessId: string;
  productId: string;
  productName: string;
  productSku: string;
  locationId?: string;
  quantity: number;
  unitCode: string;
  unitCost: number;
  notes: string;
  createdByUserId: string;
  createdByUserName: string;
}

export interface InventoryQuery {
  businessId: string;
  search?: string;
  /** "ALL" and nothing mean every category. */
  categoryId?: string;
  locationId?: string;
  status?: StockStatus | "ALL";
  sortBy?: keyof InventoryProductRow;
  sortOrder?: "asc" | "desc";
  page?: number;
  limit?: number;
}

/** A product of the catalog with what the inventory knows of it at one place. */
export interface InventoryProductRow extends Product {
  trackInventory: boolean;
  minStock: number;
  reorderLevel: number;
  currentStock: number;
  openingStock: number;
  openingStockRecorded: boolean;
  stockStatus: StockStatus;
  totalValuation: number;
}

export interface InventoryProductPage {
  products: InventoryProductRow[];
  totalCount: number;
  page: number;
  totalPages: number;
  limit: number;
}

export interface InventorySummary {
  totalProducts: number;
  trackedProducts: number;
  totalStockQuantity: number;
  lowStockCount: number;
  outOfStockCount: number;
  negativeStockCount: number;
  totalInventoryValuation: number;
}
