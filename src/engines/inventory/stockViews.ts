/** What the screens and reports read of the stock: ledgers, statuses, rows of the catalog and their sums. */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundHalfUp, toTwoDecimals } from "../../shared/money.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { addStock, getStockBalance } from "./movements.ts";
import { placeOf } from "./places.ts";
import { balances, getDefaultStockLocation, movements } from "./stockBooks.ts";
import type {
  InventoryProductPage,
  InventoryProductRow,
  InventoryQuery,
  InventorySummary,
  StockBalance,
  StockBalanceCheck,
  StockLedgerLine,
  StockMovement,
  StockStatus,
} from "./types.ts";

export function resolveStockStatus(
  quantity: number,
  minStock = 5,
  reorderLevel = 10,
  trackInventory = true,
): StockStatus {
  if (!trackInventory) return "IN_STOCK";
  if (quantity < 0) return "NEGATIVE_STOCK";
  if (quantity === 0) return "OUT_OF_STOCK";
  return quantity <= Math.max(minStock, reorderLevel) ? "LOW_STOCK" : "IN_STOCK";
}

export const getStockLedger = (businessId: string, productId: string, locationId?: string): StockLedgerLine[] =>
  movementsOf(businessId, productId, locationId).map((movement) => ({
    movementId: movement.id,
    timestamp: movement.createdAt,
    movementType: movement.movementType,
    direction: movement.direction,
    referenceType: movement.referenceType,
    referenceId: movement.referenceId,
    quantityIn: movement.direction === "IN" ? movement.quantity : 0,
    quantityOut: movement.direction === "OUT" ? movement.quantity : 0,
    unitCost: movement.unitCost,
    totalCost: movement.totalCost,
    balanceAfter: movement.balanceAfterMovement,
    reason: movement.reason,
    notes: movement.notes,
    userName: movement.createdByUserName,
  }));

function movementsOf(businessId: string, productId: string, locationId?: string): StockMovement[] {
  const place = placeOf(businessId, locationId || getDefaultStockLocation(businessId).id);
  return movements
    .read(businessId)
    .filter((movement) => movement.productId === productId && placeOf(businessId, movement.locationId) === place)
    .sort((a, b) => (a.createdAt < b.createdAt ? -1 : a.createdAt > b.createdAt ? 1 : 0));
}

/** Counts the movements again; a difference says that a balance was written without its movement. */
export function verifyStockBalance(businessId: string, productId: string, locationId?: string): StockBalanceCheck {
  const counted = movementsOf(businessId, productId, locationId);
  const sum = counted.reduce(
    (stock, { direction, quantity }) => addStock(stock, direction === "IN" ? quantity : -quantity),
    0,
  );
  const { currentStock } = getStockBalance(businessId, productId, locationId);
  return {
    recalculatedBalance: roundHalfUp(sum, 3),
    storedBalance: roundHalfUp(currentStock, 3),
    matches: Math.abs(sum - currentStock) < 0.0001,
    totalMovements: counted.length,
  };
}

const balancesByKey = oncePerVersion((list: readonly StockBalance[]) => {
  const keyOf = ({ businessId, productId, locationId }: StockBalance) =>
    `${productId} ${placeOf(businessId, locationId)}`;
  return new Map(list.map((balance) => [keyOf(balance), balance]));
});

/** Looks balances up for a whole catalog at once. */
function balancesAt(businessId: string, locationId: string): (productId: string) => StockBalance | undefined {
  const known = balancesByKey(balances.read(businessId));
  const place = placeOf(businessId, locationId);
  return (productId) => known.get(`${productId} ${place}`);
}

export function queryInventoryProducts(query: InventoryQuery): InventoryProductPage {
  const { businessId, search = "", categoryId, status = "ALL", sortBy = "name", sortOrder = "asc" } = query;
  const { page = 1, limit = 10 } = query;
  const balanceOf = balancesAt(businessId, query.locationId || getDefaultStockLocation(businessId).id);
  const term = search.toLowerCase();
  const says = ({ name, sku, barcode }: Product) =>
    [name, sku, barcode].some((text) => text?.toLowerCase().includes(term));
  const rows = productCatalogEngine
    .getBusinessProducts(businessId)
    .filter(
      (product) =>
        (!term || says(product)) && (!categoryId || categoryId === "ALL" || product.categoryId === categoryId),
    )
    .map((product) => rowOf(product, balanceOf(product.id)))
    .filter((row) => status === "ALL" || row.stockStatus === status)
    .sort(byField(sortBy, sortOrder === "desc" ? -1 : 1));
  return {
    products: rows.slice((page - 1) * limit, page * limit),
    totalCount: rows.length,
    page,
    totalPages: Math.max(1, Math.ceil(rows.length / limit)),
    limit,
  };
}

function rowOf(product: Product, balance?: StockBalance): InventoryProductRow {
  const { trackInventory = true, minStock = 5, reorderLevel = 10 } = product;
  const currentStock = balance?.currentStock ?? 0;
  return {
    ...product,
    trackInventory,
    minStock,
    reorderLevel,
    currentStock,
    openingStock: balance?.openingStock ?? 0,
    openingStockRecorded: balance?.openingStockRecorded ?? false,
    stockStatus: resolveStockStatus(currentStock, minStock, reorderLevel, trackInventory),
    totalValuation: toTwoDecimals(currentStock * product.purchasePrice),
  };
}

/** Texts without regard to capitals; what can't be compared keeps its place. */
function byField(field: keyof InventoryProductRow, direction: 1 | -1) {
  const sortable = (row: InventoryProductRow): string | number => {
    const value = row[field];
    return typeof value === "string" ? value.toLowerCase() : (value as number);
  };
  return (a: InventoryProductRow, b: InventoryProductRow): number => {
    const [first, second] = [sortable(a), sortable(b)];
    return first < second ? -direction : first > second ? direction : 0;
  };
}

export function getInventorySummary(businessId: string): InventorySummary {
  const products = productCatalogEngine.getBusinessProducts(businessId);
  const balanceOf = balancesAt(businessId, getDefaultStockLocation(businessId).id);
  const tracked = products.map((product) => rowOf(product, balanceOf(product.id))).filter((row) => row.trackInventory);
  const count = (status: StockStatus) => tracked.filter(({ stockStatus }) => stockStatus === status).length;
  const sum = (amountOf: (row: InventoryProductRow) => number) =>
    tracked.reduce((total, row) => total + amountOf(row), 0);
  return {
    totalProducts: products.length,
    trackedProducts: tracked.length,
    totalStockQuantity: roundHalfUp(
      sum((row) => row.currentStock),
      3,
    ),
    lowStockCount: count("LOW_STOCK"),
    outOfStockCount: count("OUT_OF_STOCK"),
    negativeStockCount: count("NEGATIVE_STOCK"),
    totalInventoryValuation: toTwoDecimals(sum((row) => row.currentStock * row.purchasePrice)),
  };
}
