/** What the screens and reports read of the stock: ledgers, statuses, rows of the catalog and their sums. */
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundHalfUp, toTwoDecimals } from "../../shared/money.ts";
import { isKeptInStock, type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { type CounterShelf, counterShelf } from "./counterShelf.ts";
import { addStock, getStockBalance, stockAt } from "./movements.ts";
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
    .filter(businessId, (found) => found.productId === productId && placeOf(businessId, found.locationId) === place)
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

type Rows = readonly InventoryProductRow[];

/** The whole catalog with what lies at a place; worked out once for as long as neither changes. */
function rowsAt(businessId: string, locationId: string): Rows {
  const { products } = productCatalogEngine.exportCatalogSnapshot(businessId);
  const place = placeOf(businessId, locationId);
  return rowsOf(products, balances.read(businessId), counterShelf(businessId), businessId, place);
}

const rowsOf = oncePerVersions(
  (
    products: readonly Product[],
    stock: readonly StockBalance[],
    counted: CounterShelf,
    businessId: string,
    place: string,
  ): Rows => {
    const there = stock.filter((balance) => placeOf(businessId, balance.locationId) === place);
    const balanceOf = new Map(there.map((balance) => [balance.productId, balance]));
    const lies = ({ id }: Product) =>
      counted.has(id) ? stockAt(businessId, id, place) : (balanceOf.get(id)?.currentStock ?? 0);
    const isShelf = place === placeOf(businessId, getDefaultStockLocation(businessId).id);
    const costOf = ({ id, purchasePrice }: Product) => (isShelf && counted.get(id)?.buyingRate) || purchasePrice;
    return products
      .filter(({ status }) => status !== "ARCHIVED")
      .map((product) => rowOf(product, balanceOf.get(product.id), lies(product), costOf(product)));
  },
);

export function queryInventoryProducts(query: InventoryQuery): InventoryProductPage {
  const { businessId, search = "", categoryId, status = "ALL", page = 1, limit = 10 } = query;
  const { sortBy = "name", sortOrder = "asc" } = query;
  const rows = rowsAt(businessId, query.locationId || getDefaultStockLocation(businessId).id);
  const term = search.toLowerCase();
  const found = inOrder(rows, sortBy, sortOrder).filter(
    (row) =>
      (status === "ALL" || row.stockStatus === status) &&
      (!categoryId || categoryId === "ALL" || row.categoryId === categoryId) &&
      (!term || textOf(row).includes(term)),
  );
  return {
    products: found.slice((page - 1) * limit, page * limit),
    totalCount: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    limit,
  };
}

const textOf = oncePerVersion(({ name, sku, barcode }: InventoryProductRow): string =>
  [name, sku, barcode].join("\n").toLowerCase(),
);

/** Texts without regard to capitals; what can't be compared keeps its place. */
const inOrder = oncePerVersions((rows: Rows, sortBy: keyof InventoryProductRow, sortOrder: string): Rows => {
  const direction = sortOrder === "desc" ? -1 : 1;
  const keyed = rows.map((row): [string | number, InventoryProductRow] => {
    const value = row[sortBy];
    return [typeof value === "string" ? value.toLowerCase() : (value as number), row];
  });
  keyed.sort(([a], [b]) => (a < b ? -direction : a > b ? direction : 0));
  return keyed.map(([, row]) => row);
});

function rowOf(
  product: Product,
  balance: StockBalance | undefined,
  currentStock: number,
  unitCost: number,
): InventoryProductRow {
  const { minStock = 5, reorderLevel = 10 } = product;
  const trackInventory = isKeptInStock(product);
  return {
    ...product,
    trackInventory,
    minStock,
    reorderLevel,
    currentStock,
    openingStock: balance?.openingStock ?? 0,
    openingStockRecorded: balance?.openingStockRecorded ?? false,
    stockStatus: resolveStockStatus(currentStock, minStock, reorderLevel, trackInventory),
    totalValuation: toTwoDecimals(currentStock * unitCost),
  };
}

export function getInventorySummary(businessId: string): InventorySummary {
  const rows = rowsAt(businessId, getDefaultStockLocation(businessId).id);
  const tracked = rows.filter((row) => row.trackInventory);
  const count = (status: StockStatus) => tracked.filter(({ stockStatus }) => stockStatus === status).length;
  const sum = (amountOf: (row: InventoryProductRow) => number) =>
    tracked.reduce((total, row) => total + amountOf(row), 0);
  return {
    totalProducts: rows.length,
    trackedProducts: tracked.length,
    totalStockQuantity: roundHalfUp(
      sum((row) => row.currentStock),
      3,
    ),
    lowStockCount: count("LOW_STOCK"),
    outOfStockCount: count("OUT_OF_STOCK"),
    negativeStockCount: count("NEGATIVE_STOCK"),
    totalInventoryValuation: toTwoDecimals(sum(({ totalValuation }) => totalValuation)),
  };
}
