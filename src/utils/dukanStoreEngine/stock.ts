/** The counter's own stock list. */
import { newId } from "../../shared/ids.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { parseAmount } from "../../shared/money.ts";
import { roundQuantity } from "../../shared/units.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { businessOf, changeCounter, readBooks } from "./books.ts";
import { moveStockOf, stockAfter } from "./stockRules.ts";
import type { DukanState, QuickBill, StockItem, StockItemInput } from "./types.ts";

/** A counter reads them at every tap. */
const itemsOfIndustry = oncePerVersions((stock: DukanState["stockOverrides"], id: string): readonly StockItem[] =>
  Object.values(stock).filter(({ industryId }) => !industryId || industryId === id),
);

export const getStockItemsForIndustry = (industryProfile: { id: string }, tenantId?: string): readonly StockItem[] =>
  itemsOfIndustry(readBooks(tenantId).stockOverrides, industryProfile.id);

/**
 * Stores the item whole: what the input leaves out is not carried over from an earlier record. Only its ties to the back
 * office are, which no form shows.
 */
export function upsertStockItem(input: StockItemInput, tenantId?: string): StockItem {
  const known: Partial<StockItem> = readBooks(tenantId).stockOverrides[input.id ?? ""] ?? {};
  const { productId, isNamesake, shelved, packs, waiting, bought, soldBefore } = known;
  const unit = input.unit?.trim() ?? "Pc";
  // What a box holds, and what lay there when goods came, was counted in the unit of then.
  const isCountedAsBefore = unit === known.unit;
  const atLeast0 = (value: unknown) => Math.max(0, parseAmount(value));
  const item: StockItem = {
    id: input.id || newId("stk", 4),
    industryId: input.industryId,
    name: input.name.trim(),
    category: input.category?.trim() ?? "General",
    buyingRate: atLeast0(input.buyingRate),
    sellingRate: atLeast0(input.sellingRate),
    availableQty: atLeast0(input.availableQty),
    minStockLevel: Number.isFinite(Number(input.minStockLevel ?? Number.NaN)) ? atLeast0(input.minStockLevel) : 5,
    unit,
    ...(input.barcode?.trim() && { barcode: input.barcode.trim() }),
    ...(input.gstRate !== undefined && { gstRate: atLeast0(input.gstRate) }),
    ...(productId && { productId }),
    ...(isNamesake && { isNamesake }),
    ...(shelved !== undefined && { shelved }),
    ...(waiting && { waiting }),
    ...(isCountedAsBefore && packs && { packs }),
    ...(isCountedAsBefore && bought && { bought }),
  };
  // Another price is no count.
  if (isCountedAsBefore && soldBefore && item.availableQty === known.availableQty) item.soldBefore = soldBefore;
  return storeItem(item, tenantId);
}

/** Moves what is on the shelf now, which may be less than the caller's screen still shows. */
export function adjustStockItem(item: StockItem, change: number, tenantId?: string): StockItem {
  const deltaQty = roundQuantity(change);
  const { soldBefore: _, ...present } = readBooks(tenantId).stockOverrides[item.id] ?? item;
  const availableQty = stockAfter(parseAmount(present.availableQty), deltaQty);
  const stored = storeItem({ ...present, availableQty }, tenantId);
  OfflineSyncEngine.enqueueOperation(
    "STOCK_UPDATE",
    `Stock ${deltaQty >= 0 ? "+" : ""}${deltaQty} ${stored.unit}: ${stored.name}`,
    { itemId: stored.id, name: stored.name, newQty: stored.availableQty, unit: stored.unit },
    businessOf(tenantId),
  );
  return stored;
}

const storeItem = (item: StockItem, tenantId?: string): StockItem =>
  changeCounter(tenantId, (books) => [
    { ...books, stockOverrides: { ...books.stockOverrides, [item.id]: item } },
    item,
  ]);

/** The shelf as a copy had it, in the place of today's, with what the counter has sold and taken back since. */
export const restoreStock = (copied: DukanState["stockOverrides"], copiedAt: string, tenantId?: string): void =>
  changeCounter(tenantId, (books) => {
    const isSince = (time = "") => time > copiedAt;
    const soldSince = books.bills.filter((bill) => isSince(bill.createdAt) && isCounterBillCounted(bill));
    const undone = books.bills.filter(({ voidedAt }) => isSince(voidedAt));
    for (const { originalType, payload, deletedAt } of books.recycleBin) {
      // Who voids a bill and throws it away gets its goods back once, with the void.
      const bill = payload as QuickBill;
      if (originalType === "BILL" && isSince(bill.voidedAt ?? deletedAt)) undone.push(bill);
    }
    const takenBack = undone.filter(({ createdAt }) => !isSince(createdAt));
    const [stockOverrides] = moveStockOf(copied, takenBack, soldSince);
    return [{ ...books, stockOverrides }, undefined];
  });
