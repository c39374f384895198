/** What bills take off the counter's shelf, and what undone sales put back. */
import { isService, roundQuantity, sizeOfFormer } from "../../shared/units.ts";
import type { DukanState, QuickBill, QuickBillItem } from "./types.ts";

type Stock = DukanState["stockOverrides"];
type SoldLines = Pick<QuickBill, "items" | "stockIds">;

/**
 * Moves the shelf from what was sold to what is sold now; leave a side out to ring up or to take back.
 * Lines that found their item under another id answer under which, so that exactly it gets the goods back.
 */
export const moveStock = (
  stock: Stock,
  before: SoldLines | null,
  now: SoldLines | null,
): [Stock, SoldLines["stockIds"]] => moveStockOf(stock, before ? [before] : [], now ? [now] : []);

/** The same for several bills at once: the shelf stops at nothing only after all of them. */
export function moveStockOf(
  stock: Stock,
  before: readonly SoldLines[],
  now: readonly SoldLines[],
): [Stock, SoldLines["stockIds"]] {
  const deltas = new Map<string, number>();
  const stockIds: Record<string, string> = {};
  const count = ({ items, stockIds: known }: SoldLines, direction: 1 | -1) => {
    for (const item of items ?? []) {
      const stockId = known?.[item.id] ?? stockIdOf(stock, item);
      if (!stockId || !stock[stockId] || isService(stock[stockId].unit)) continue;
      if (stockId !== item.id && direction < 0) stockIds[item.id] = stockId;
      const { unit, sellingRate: price } = stock[stockId];
      // It may be sold by another unit since the bill.
      const size = item.unit && item.unit !== unit ? sizeOfFormer(item, { unit, price }) : 1;
      deltas.set(stockId, (deltas.get(stockId) ?? 0) + direction * (Number(item.quantity) || 0) * size);
    }
  };
  for (const bill of before) count(bill, 1);
  for (const bill of now) count(bill, -1);
  return [withQuantities(stock, deltas), Object.keys(stockIds).length ? stockIds : undefined];
}

/**
 * What lies there once goods came or went. A shelf never holds less than nothing: more was there than the books knew, and
 * all of it comes back on a return. Nor does it keep what rounding leaves of a strip that was sold in thirds.
 */
export function stockAfter(stock: number, change: number): number {
  const left = roundQuantity(stock + change);
  const whole = Math.round(left);
  return Math.max(0, Math.abs(left - whole) < 2e-5 ? whole : left);
}

function withQuantities(stock: Stock, deltas: Map<string, number>): Stock {
  const moved = [...deltas].filter(([, delta]) => delta !== 0);
  if (moved.length === 0) return stock;
  const next = { ...stock };
  for (const [stockId, delta] of moved) {
    const item = stock[stockId]!;
    next[stockId] = { ...item, availableQty: stockAfter(item.availableQty, delta) };
  }
  return next;
}

export function stockIdOf(stock: Stock, item: QuickBillItem): string | undefined {
  if (!item.id) return undefined;
  if (Object.hasOwn(stock, item.id)) return item.id;
  const suffix = `::${item.id}`;
  for (const stockId in stock) {
    if (stockId.endsWith(suffix) || stock[stockId]!.name === item.name) return stockId;
  }
  return undefined;
}
