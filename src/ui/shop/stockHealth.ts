/** What the counter's shelves hold, and where they run empty. */
import { oncePerVersion } from "../../shared/lists.ts";
import { isService } from "../../shared/units.ts";
import type { StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";

export interface StockHealth {
  totalItems: number;
  totalAvailableQty: number;
  totalValue: number;
  outCount: number;
  lowCount: number;
  healthyCount: number;
}

export type StockState = "IN_STOCK" | "LOW_STOCK" | "OUT_OF_STOCK";

/** Pieces on the shelf; damaged figures count as none. */
export const piecesOf = ({ availableQty }: { availableQty: number }): number => Math.max(0, Number(availableQty) || 0);

/** A haircut lies on no shelf. */
export const isStocked = ({ unit }: Pick<StockItem, "unit">): boolean => !isService(unit);

export function stockStateOf(pieces: number, alertAt: number): StockState {
  if (pieces <= 0) return "OUT_OF_STOCK";
  return pieces <= alertAt ? "LOW_STOCK" : "IN_STOCK";
}

const archivedAmong = oncePerVersion(
  (products: readonly Product[]) => new Set(products.filter(({ status }) => status === "ARCHIVED").map(({ id }) => id)),
);

/** Nothing for work, nor for archived goods once they are gone: nobody buys them again, so they never run low either. */
export function stateOnShelf(businessId: string, item: StockItem): StockState | undefined {
  if (!isStocked(item)) return undefined;
  const pieces = piecesOf(item);
  const archived = archivedAmong(productCatalogEngine.exportCatalogSnapshot(businessId).products);
  if (!archived.has(item.productId ?? "")) return stockStateOf(pieces, item.minStockLevel);
  return pieces > 0 ? "IN_STOCK" : undefined;
}

/** Of the goods among them. Without a buying rate on any item the value is the one that the summary gives. */
export function stockHealth(businessId: string, all: readonly StockItem[], summaryValue: number): StockHealth {
  const items = all.filter(isStocked);
  let totalAvailableQty = 0;
  let value = 0;
  const counts: Record<StockState, number> = { IN_STOCK: 0, LOW_STOCK: 0, OUT_OF_STOCK: 0 };
  for (const item of items) {
    const pieces = piecesOf(item);
    totalAvailableQty += pieces;
    value += pieces * (item.buyingRate || 0);
    const state = stateOnShelf(businessId, item);
    if (state) counts[state] += 1;
  }
  return {
    totalItems: items.length,
    totalAvailableQty,
    totalValue: value > 0 ? value : summaryValue,
    outCount: counts.OUT_OF_STOCK,
    lowCount: counts.LOW_STOCK,
    healthyCount: counts.IN_STOCK,
  };
}
