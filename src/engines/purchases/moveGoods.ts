/** Bought goods come into stock, or leave it again, and what is there costs what it then does. */
import { roundHalfUp } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { costAtCounter } from "../account/shelf.ts";
import { inventoryEngine, type StockMovement, type StockMovementRequest } from "../inventory/index.ts";
import { quantityOf } from "./returnTotals.ts";
import { taxInCost } from "./totals.ts";
import type { PurchaseLineItem } from "./types.ts";

type BoughtLine = Pick<
  PurchaseLineItem,
  "productId" | "productName" | "sku" | "unit" | "quantity" | "unitCost" | "taxAmount"
> & {
  /** The purchase's line, by which its cost is found again when its goods go back. */
  costingReference: string;
  /** What all of it cost; nothing for goods that were bought before. */
  sum?: number;
};

export function moveGoods(
  businessId: string,
  lines: readonly BoughtLine[],
  document: Omit<
    StockMovementRequest,
    "businessId" | "productId" | "productName" | "productSku" | "quantity" | "unitCode" | "unitCost"
  >,
): StockMovement[] {
  const outcome = inventoryEngine.recordStockMovements(
    businessId,
    lines.map((line) => ({
      businessId,
      productId: line.productId,
      productName: line.productName,
      productSku: line.sku,
      quantity: line.quantity,
      unitCode: line.unit,
      unitCost: line.unitCost + taxInCost(businessId, line) / line.quantity,
      ...document,
    })),
  );
  if (!outcome.success) throw new Refused("INVALID", outcome.error);
  lines.forEach(({ productId, unit, quantity, unitCost, costingReference: id, sum }, at) => {
    const product = productCatalogEngine.getProductById(businessId, productId);
    if (!product) return;
    const change = document.direction === "IN" ? quantity : -quantity;
    // Of two lines with the same goods, the second finds what the first has brought.
    const stockBefore = roundHalfUp(outcome.movements[at]!.balanceAfterMovement - change, 6);
    const cost = costAtCounter(product, { id, quantity: change, unit, sum }, stockBefore);
    if (cost === undefined && sum !== undefined) {
      productCatalogEngine.applyWeightedAverageCost(businessId, productId, quantity, sum / quantity, stockBefore);
      return;
    }
    productCatalogEngine.setProductStock(businessId, productId, {
      currentStock: Math.max(0, quantityOf(Math.max(0, product.currentStock ?? 0) + change)),
      purchasePrice: cost ?? (product.purchasePrice || unitCost),
    });
  });
  return outcome.movements;
}
