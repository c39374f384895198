import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { diceOf } from "../../shared/testDice.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { type InventoryQuery, type StockMovementRequest, inventoryEngine as stock } from "./index.ts";

const person = { createdByUserId: "u1", createdByUserName: "Asha" };
const rice = { productId: "p1", productName: "Rice", productSku: "RICE" };
let shop: string;
beforeEach(() => {
  shop = newId("stock");
});
afterEach(() => setClock());

const move = (direction: "IN" | "OUT", quantity: number, more: Partial<StockMovementRequest> = {}) =>
  stock.recordStockMovement({
    businessId: shop,
    ...rice,
    quantity,
    direction,
    movementType: direction === "IN" ? "PURCHASE" : "SALE",
    unitCode: "KG",
    referenceType: "TEST",
    referenceId: "T1",
    unitCost: 100,
    ...person,
    ...more,
  });
const onHand = (locationId?: string) => stock.getStockBalance(shop, rice.productId, locationId).currentStock;
const opening = { businessId: shop!, ...rice, quantity: 0, unitCode: "KG", unitCost: 0, notes: "", ...person };

test("the last gram can be taken, one more than there is can't", () => {
  move("IN", 0.3);
  move("OUT", 0.1);
  expect(move("OUT", 0.2)).toMatchObject({ success: true, movement: { balanceAfterMovement: 0, totalCost: 20 } });
  const before = stock.getInventoryAuditLogs(shop);
  expect(move("OUT", 1)).toMatchObject({
    success: false,
    error: 'Insufficient stock for "Rice" (SKU: RICE). Current stock is 0 KG, requested removal is 1 KG.',
  });
  expect(stock.getInventoryAuditLogs(shop)).toBe(before);
  stock.updateInventoryConfig(shop, { negativeStockPolicy: "ALLOW_NEGATIVE_STOCK" });
  expect(move("OUT", 10)).toMatchObject({ success: true, movement: { balanceAfterMovement: -10 } });
  expect(stock.verifyStockBalance(shop, "p1")).toEqual({
    recalculatedBalance: -10,
    storedBalance: -10,
    matches: true,
    totalMovements: 4,
  });
});

const request = (quantity: number): StockMovementRequest => ({
  businessId: shop,
  ...rice,
  quantity,
  direction: "OUT",
  movementType: "PURCHASE_RETURN",
  unitCode: "KG",
  referenceType: "PURCHASE_RETURN",
  referenceId: "R1",
  unitCost: 1,
  ...person,
});

test("of several movements one that is refused leaves none", () => {
  move("IN", 5);
  expect(stock.recordStockMovements(shop, [request(3), request(3)])).toMatchObject({
    success: false,
    error: expect.stringContaining("Current stock is 2 KG"),
  });
  expect(onHand()).toBe(5);
  expect(stock.getStockMovements(shop)).toHaveLength(1);
});

test("documents of any goods and places leave what their movements come to", () => {
  const seed = Date.now() % 1_000_000;
  const { upTo } = diceOf(seed);
  const counted = new Map<string, number>();
  const rooms = ["", "godown"];
  for (let document = 0; document < 60; document++) {
    // The same goods may stand on two lines, and some come for the first time.
    const lines = Array.from({ length: 1 + upTo(5) }, (): StockMovementRequest => {
      const productId = `p${upTo(3 + document)}`;
      const locationId = rooms[upTo(1)]!;
      const quantity = 1 + upTo(9);
      const heap = `${productId} ${locationId}`;
      const isOut = (counted.get(heap) ?? 0) >= quantity && upTo(1) === 0;
      counted.set(heap, (counted.get(heap) ?? 0) + (isOut ? -quantity : quantity));
      return { ...request(quantity), productId, locationId, direction: isOut ? "OUT" : "IN" };
    });
    expect(stock.recordStockMovements(shop, lines), `seed ${seed}`).toMatchObject({ success: true });
    for (const [heap, quantity] of counted) {
      const [productId = "", locationId] = heap.split(" ");
      expect(stock.getStockBalance(shop, productId, locationId).currentStock, `seed ${seed}: ${heap}`).toBe(quantity);
    }
  }
});

test("a movement is reversed once, whatever the policy says", () => {
  const bought = move("IN", 5);
  move("OUT", 3);
  if (!bought.success) throw new Error(bought.error);
  const reverse = () => stock.reverseStockMovement(shop, bought.movement.id, "Wrong bill", "u2", "Ravi");
  expect(reverse()).toMatchObject({ success: true, reversalMovement: { direction: "OUT", balanceAfterMovement: -3 } });
  expect(reverse()).toMatchObject({ success: false, error: "This stock movement has already been reversed." });
  expect(onHand()).toBe(-3);
});

test("the main branch and the main store are one heap, another place is another", () => {
  move("IN", 5, { locationId: `br_main_${shop}` });
  move("OUT", 2);
  move("IN", 7, { locationId: "br_2" });
  expect([onHand(), onHand(`br_main_${shop}`), onHand("br_2")]).toEqual([3, 3, 7]);
  expect(stock.getStockLedger(shop, "p1").map(({ balanceAfter }) => balanceAfter)).toEqual([5, 3]);
  expect(stock.getStockMovements(shop)[0]).toMatchObject({ locationId: `br_main_${shop}`, locationName: "Main Store" });
});

test("opening stock is set once for each place, also when there was none", () => {
  const set = (quantity: number, locationId?: string) =>
    stock.recordOpeningStock({ ...opening, businessId: shop, quantity, locationId });
  expect(set(-1)).toMatchObject({ error: "Opening stock quantity cannot be negative." });
  expect(set(0)).toEqual({ success: true });
  expect(stock.getStockLedger(shop, "p1")).toEqual([]);
  expect(set(20)).toMatchObject({ success: false, error: expect.stringContaining("already been submitted") });
  expect(set(20, "godown")).toMatchObject({ success: true, movement: { balanceAfterMovement: 20 } });
});

test("an adjustment keeps its number, what was there and what is", () => {
  setClock(Date.parse("2026-12-31T20:00:00Z"));
  const adjust = (adjustmentType: "INCREASE" | "DECREASE", quantity: number) =>
    stock.createStockAdjustment({
      businessId: shop,
      ...rice,
      adjustmentType,
      quantity,
      unitCost: 10,
      reason: "DAMAGE",
      notes: "Rain",
      ...person,
    });
  adjust("INCREASE", 10);
  expect(adjust("DECREASE", 11)).toMatchObject({
    success: false,
    error: expect.stringContaining("Insufficient stock"),
  });
  const year = new Date(Date.parse("2026-12-31T20:00:00Z")).getFullYear();
  expect(adjust("DECREASE", 4)).toMatchObject({
    adjustment: { adjustmentNumber: `ADJ-${year}-0002`, previousStock: 10, newStock: 6 },
    movement: { movementType: "ADJUSTMENT_OUT", reason: "Stock Adjustment: DAMAGE" },
  });
});

test("the catalog is listed with what lies in the shop", () => {
  const file = (name: string, more = {}) => {
    const outcome = productCatalogEngine.createProduct(
      shop,
      {
        name,
        categoryId: "c",
        unitId: "unit_kg",
        purchasePrice: 10,
        sellingPrice: 20,
        taxConfig: { taxType: "TAXABLE", gstRate: 5 },
        ...more,
      },
      { id: "u1", name: "Asha" },
    );
    if (!outcome.success) throw new Error(outcome.error);
    return outcome.product.id;
  };
  const dal = file("Dal", { sku: "D1" });
  const atta = file("atta", { categoryId: "d" });
  move("IN", 50, { productId: dal });
  move("OUT", 2, { productId: atta, allowNegativeOverride: true });
  const names = (query: Partial<InventoryQuery>) =>
    stock.queryInventoryProducts({ businessId: shop, ...query }).products.map(({ name }) => name);
  expect(names({})).toEqual(["atta", "Dal"]);
  expect(names({ sortBy: "currentStock", sortOrder: "desc" })).toEqual(["Dal", "atta"]);
  expect(names({ search: "d1" })).toEqual(["Dal"]);
  expect(names({ status: "NEGATIVE_STOCK", categoryId: "d" })).toEqual(["atta"]);
  expect(stock.queryInventoryProducts({ businessId: shop, page: 3 })).toMatchObject({ products: [], totalCount: 2 });
  expect(stock.getInventorySummary(shop)).toEqual({
    totalProducts: 2,
    trackedProducts: 2,
    totalStockQuantity: 48,
    lowStockCount: 0,
    outOfStockCount: 0,
    negativeStockCount: 1,
    totalInventoryValuation: 480,
  });
});

test("a list of years goes on, in a short list of its own", () => {
  const locationId = `loc_main_${shop}`;
  const old = move("IN", 1);
  if (!old.success) throw new Error(old.error);
  const movements = Array.from({ length: 5000 }, (_, at) => ({ ...old.movement, id: `old_${at}`, productId: "p2" }));
  stock.restoreStock(shop, { movements });
  for (let sold = 0; sold < 3; sold++) move("IN", 1, { locationId });
  const added = stock.getStockMovements(shop).slice(5000);
  expect(added.map(({ balanceAfterMovement }) => balanceAfterMovement)).toEqual([2, 3, 4]);
  expect(stock.getStockLedger(shop, "p1")).toHaveLength(3);
  expect(stock.reverseStockMovement(shop, added[0]!.id, "", "", "")).toMatchObject({ success: true });
  const many = Array.from({ length: 1000 }, () => ({ ...added[0]!, allowNegativeOverride: true }));
  stock.recordStockMovements(shop, many);
  expect(stock.getStockMovements(shop)).toHaveLength(6004);
  expect(JSON.parse(safeStorage.getItem(`tolvenu_stock_movements_v1_${shop}`)!)).toHaveLength(6004);
});

test("a damaged list is set aside before the next movement replaces it", () => {
  const key = `tolvenu_stock_movements_v1_${shop}`;
  safeStorage.setItem(key, "[{damaged");
  move("IN", 1);
  expect(stock.getStockMovements(shop)).toHaveLength(1);
  expect(safeStorage.getItem(`${key}_damaged`)).toBe("[{damaged");
  expect(JSON.parse(safeStorage.getItem(key)!)).toHaveLength(1);
});
