import { expect, test } from "vitest";
import type { StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { stockHealth } from "./stockHealth.ts";

test("stock without any buying rate is worth what the summary says", () => {
  const item = (availableQty: unknown, buyingRate?: number) =>
    ({ availableQty, buyingRate, minStockLevel: 5 }) as StockItem;
  const counts = { totalItems: 4, totalAvailableQty: 13, outCount: 2, lowCount: 1, healthyCount: 1 };
  const items = [item(10), item(3), item(-2), item("?")];
  expect(stockHealth(items, 700)).toEqual({ ...counts, totalValue: 700 });
  expect(stockHealth([item(10, 8), ...items.slice(1)], 700)).toEqual({ ...counts, totalValue: 80 });
});
