import { expect, test } from "vitest";
import type { StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { stateOnShelf, stockHealth } from "./stockHealth.ts";

test("stock without any buying rate is worth what the summary says", () => {
  const item = (availableQty: unknown, buyingRate?: number) =>
    ({ availableQty, buyingRate, minStockLevel: 5 }) as StockItem;
  const counts = { totalItems: 4, totalAvailableQty: 13, outCount: 2, lowCount: 1, healthyCount: 1 };
  const items = [item(10), item(3), item(-2), item("?")];
  expect(stockHealth("shop", items, 700)).toEqual({ ...counts, totalValue: 700 });
  expect(stockHealth("shop", [item(10, 8), ...items.slice(1)], 700)).toEqual({ ...counts, totalValue: 80 });
});

test("archived goods neither run low nor out: nobody buys them again", () => {
  const shop = "archived-on-shelf";
  const asha = { id: "u1", name: "Asha" };
  const taxConfig = { taxType: "TAX_EXEMPT" } as const;
  const about = { name: "Soap", categoryId: "c", unitId: "unit_pcs", purchasePrice: 20, sellingPrice: 30, taxConfig };
  const made = catalog.createProduct(shop, about, asha);
  if (!made.success) throw new Error(made.error);
  const items = [9, 2, 0].map(
    (availableQty) => ({ availableQty, unit: "Pc", minStockLevel: 5, productId: made.product.id }) as StockItem,
  );
  const states = () => items.map((item) => stateOnShelf(shop, item));
  expect(states()).toEqual(["IN_STOCK", "LOW_STOCK", "OUT_OF_STOCK"]);
  catalog.archiveProduct(shop, made.product.id, asha);
  expect(states()).toEqual(["IN_STOCK", "IN_STOCK", undefined]);
  expect(stockHealth(shop, items, 0)).toMatchObject({ totalItems: 3, healthyCount: 2, lowCount: 0, outCount: 0 });
});
