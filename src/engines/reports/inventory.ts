import { toLocalDateKey } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { calculateGst, getGstBillingConfig } from "../../utils/gstBilling.ts";
import { type ShopGoods, stockedGoodsOf } from "../account/goods.ts";
import { vendorPurchases } from "../account/papers.ts";
import { inventoryEngine, type StockMovement } from "../inventory/index.ts";
import { finder, type ReportFilter, rounded } from "./records.ts";
import { assertReportPermission } from "./rights.ts";

export type ReportedStockStatus = "IN_STOCK" | "LOW_STOCK" | "OUT_OF_STOCK";
export type InventoryReport = ReturnType<typeof buildInventoryReport>;

/** What lies in the shop now, what it is worth, and what moved last. */
export function buildInventoryReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "inventory.report.view");
  const { businessId, categoryId, locationId } = filter;
  const gstWithin = gstInPrices(businessId);
  const rows = stockedGoodsOf(businessId, locationId)
    .filter((product) => !categoryId || categoryId === product.categoryName || categoryId === product.categoryId)
    .map((product) => {
      const { id: productId, name: productName, barcode, categoryName, currentStock: stock = 0 } = product;
      const minStockLevel = product.status === "ARCHIVED" ? 0 : product.minStock || 5;
      const stockStatus: ReportedStockStatus =
        stock <= 0 ? "OUT_OF_STOCK" : stock <= minStockLevel ? "LOW_STOCK" : "IN_STOCK";
      return {
        productId,
        productName,
        sku: product.sku || "N/A",
        barcode,
        categoryName: categoryName || "General",
        unit: product.unitCode || "PCS",
        currentStock: stock,
        minStockLevel,
        purchasePrice: product.purchasePrice || 0,
        sellingPrice: product.sellingPrice || 0,
        stockValueCost: roundPaise(stock * (product.purchasePrice || 0)),
        stockValueRetail: roundPaise(stock * (product.sellingPrice || 0)),
        gstInRetail: gstWithin(stock * (product.sellingPrice || 0), product),
        stockStatus,
      };
    });
  const finds = finder(filter.search);
  const stockList = rows.filter(({ productName, sku, categoryName }) => finds(productName, sku, categoryName));
  const has = (status: ReportedStockStatus) => rows.filter(({ stockStatus }) => stockStatus === status).length;
  const totalStockValuation = sumOf(stockList, ({ stockValueCost }) => stockValueCost);
  const totalRetailValuation = sumOf(stockList, ({ stockValueRetail }) => stockValueRetail);
  const movements = inventoryEngine.getStockMovements(businessId);
  return {
    valuation: {
      totalItems: stockList.length,
      totalStockQuantity: sumOf(stockList, (row) => row.currentStock),
      totalStockValuation,
      totalRetailValuation,
      potentialGrossProfit: roundPaise(
        totalRetailValuation - sumOf(stockList, ({ gstInRetail }) => gstInRetail) - totalStockValuation,
      ),
      lowStockItemsCount: has("LOW_STOCK"),
      outOfStockItemsCount: has("OUT_OF_STOCK"),
      activeCategoriesCount: new Set(stockList.map(({ categoryName }) => categoryName)).size,
    },
    /** Worked out once it is read: it looks at every bill since the shop began, and most who ask want the stock alone. */
    get movementSummary() {
      return withCounter(businessId, movementSums(movements));
    },
    stockList,
    movements: newest(movements, 100, locationId).map(movementRow),
    lowStockItems: stockList.filter(({ stockStatus }) => stockStatus !== "IN_STOCK"),
  };
}

/** Of what goods sell for, the tax that the counter's prices have in them. */
function gstInPrices(businessId: string) {
  const { gstEnabledDefault, taxPreference, defaultSlabPercent } = getGstBillingConfig(businessId);
  return (amount: number, { taxConfig, gstRate = defaultSlabPercent }: ShopGoods): number => {
    const isWithin = gstEnabledDefault && (taxPreference === "INCLUSIVE" || !!taxConfig?.isInclusiveOfTax);
    return calculateGst(amount, isWithin, taxConfig?.gstRate ?? gstRate, false, "INCLUSIVE").gstTotal;
  };
}

const movementSums = oncePerVersion((movements: readonly StockMovement[]) => {
  const sums = {
    totalMovements: movements.length,
    totalQuantityIn: 0,
    totalQuantityOut: 0,
    totalValueIn: 0,
    totalValueOut: 0,
    purchaseInCount: 0,
    salesOutCount: 0,
    adjustmentsCount: 0,
    openingStockCount: 0,
  };
  for (const { direction, quantity, totalCost, movementType } of movements) {
    const isIn = direction === "IN";
    sums[isIn ? "totalQuantityIn" : "totalQuantityOut"] += quantity || 0;
    sums[isIn ? "totalValueIn" : "totalValueOut"] += totalCost || 0;
    if (movementType === "PURCHASE") sums.purchaseInCount++;
    else if (movementType === "SALE") sums.salesOutCount++;
    else if (movementType === "OPENING_STOCK") sums.openingStockCount++;
    else if (movementType.includes("ADJUSTMENT")) sums.adjustmentsCount++;
  }
  return rounded(sums);
});

/** The counter and the vendor khata move goods, too, and write no movement of them. */
function withCounter(businessId: string, sums: ReturnType<typeof movementSums>) {
  if (isDemonstrationBusiness(businessId)) return sums;
  const { stockOverrides } = DukanStoreEngine.getState(businessId);
  const { bills } = DukanStoreEngine.getFigures("0000-01-01", "9999-12-31", businessId);
  // Vegetables for the kitchen never lie there.
  const shelf = new Set(Object.values(stockOverrides).map(({ name }) => nameKey(name)));
  const lines = vendorPurchases(businessId).flatMap(({ items }) => items);
  const bought = lines.filter(({ productName }) => shelf.has(nameKey(productName)));
  return {
    ...sums,
    totalValueIn: roundPaise(sums.totalValueIn + sumOf(bought, ({ lineTotal }) => lineTotal)),
    totalValueOut: roundPaise(sums.totalValueOut + bills.cost),
  };
}

function newest(movements: readonly StockMovement[], most: number, locationId?: string): StockMovement[] {
  const found: StockMovement[] = [];
  for (let at = movements.length - 1; at >= 0 && found.length < most; at--) {
    const movement = movements[at]!;
    if (!locationId || movement.locationId === locationId) found.push(movement);
  }
  return found;
}

const movementRow = (movement: StockMovement) => {
  const { id: movementId, productId, productName, productSku: sku, movementType, direction, quantity } = movement;
  const { unitCost, totalCost, referenceType, referenceId, reason } = movement;
  return {
    movementId,
    date: toLocalDateKey(movement.createdAt),
    productId,
    productName,
    sku,
    movementType,
    direction,
    quantityIn: direction === "IN" ? quantity : 0,
    quantityOut: direction === "OUT" ? quantity : 0,
    balanceAfter: movement.balanceAfterMovement,
    unitCost,
    totalCost,
    referenceType,
    referenceId,
    reason,
    actorName: movement.createdByUserName,
  };
};
