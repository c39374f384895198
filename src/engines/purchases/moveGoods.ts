/** Bought goods come into stock, or leave it again, and what is there costs what it then does. */
import { roundHalfUp } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { exactlyIn, roundQuantity, sizeOfFormer } from "../../shared/units.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { costIn } from "../../utils/dukanStoreEngine/shelving.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { weightedAverage } from "../../utils/productCatalogEngine/productRules.ts";
import { itemsByProduct } from "../account/shelf.ts";
import { counterShelf } from "../inventory/counterShelf.ts";
import { inventoryEngine, type StockMovement, type StockMovementRequest } from "../inventory/index.ts";
import { quantityOf } from "./returnTotals.ts";
import type { PurchaseLineItem } from "./types.ts";

type BoughtLine = Pick<PurchaseLineItem, "productId" | "productName" | "sku" | "unit" | "quantity" | "unitCost"> & {
  taxInCost: number;
  /** The purchase's line, by which its cost is found again when its goods go back. */
  costingReference: string;
  /** What all of it cost; nothing for goods that were bought before. */
  sum?: number;
};

/** Four dozen that go back are 48 where the counter sells them by the piece since. Without a counter nobody has counted them anew. */
function asCountedNow(businessId: string, line: BoughtLine): BoughtLine {
  const shelved = counterShelf(businessId).get(line.productId);
  if (!shelved || exactlyIn(1, line.unit, shelved.unit) === undefined) return line;
  const { unit, buyingRate: price } = shelved;
  const size = sizeOfFormer({ unit: line.unit, price: line.unitCost }, { unit, price });
  return { ...line, unit, quantity: roundQuantity(line.quantity * size), unitCost: line.unitCost / size };
}

export function moveGoods(
  businessId: string,
  written: readonly BoughtLine[],
  document: Omit<
    StockMovementRequest,
    "businessId" | "productId" | "productName" | "productSku" | "quantity" | "unitCode" | "unitCost"
  >,
): StockMovement[] {
  const lines = written.map((line) => asCountedNow(businessId, line));
  const outcome = inventoryEngine.recordStockMovements(
    businessId,
    lines.map((line) => ({
      businessId,
      productId: line.productId,
      productName: line.productName,
      productSku: line.sku,
      quantity: line.quantity,
      unitCode: line.unit,
      unitCost: line.unitCost + line.taxInCost / line.quantity,
      ...document,
    })),
  );
  if (!outcome.success) throw new Refused("INVALID", outcome.error);
  const atCounter = itemsByProduct(DukanStoreEngine.getState(businessId).stockOverrides);
  const moved = lines.map(({ productId, unit, quantity, costingReference: id, sum }, at) => {
    const change = document.direction === "IN" ? quantity : -quantity;
    // Of two lines with the same goods, the second finds what the first has brought.
    const stockBefore = roundHalfUp(outcome.movements[at]!.balanceAfterMovement - change, 6);
    return { itemId: atCounter.get(productId)?.id ?? "", id, unit, quantity: change, sum, stockBefore };
  });
  const priced = DukanStoreEngine.priceGoods(
    moved.filter(({ itemId }) => itemId),
    businessId,
  );
  const products = new Map<string, Product>();
  lines.forEach(({ productId, unitCost }, at) => {
    const product = products.get(productId) ?? productCatalogEngine.getProductById(businessId, productId);
    if (!product) return;
    const { currentStock = 0, purchasePrice = 0, unitCode } = product;
    const { itemId, quantity, sum, stockBefore } = moved[at]!;
    const costHere = priced[itemId] && costIn(priced[itemId], unitCode);
    const costElsewhere =
      sum === undefined
        ? purchasePrice || unitCost
        : weightedAverage(stockBefore, purchasePrice, quantity, sum / quantity);
    products.set(productId, {
      ...product,
      currentStock: Math.max(0, quantityOf(Math.max(0, currentStock) + quantity)),
      purchasePrice: costHere ?? costElsewhere,
    });
  });
  productCatalogEngine.setProductStocks(businessId, products);
  return outcome.movements;
}
