import { nameKey } from "../../shared/phones.ts";
import { inUnit, roundQuantity } from "../../shared/units.ts";
import { changeCounter } from "./books.ts";
import type { DukanState, StockItem } from "./types.ts";

/** A product of the catalogue, and what the back office says lies there of it. */
export interface ShelvedProduct {
  id: string;
  name: string;
  barcode?: string;
  unit: string;
  category: string;
  buyingRate: number;
  sellingRate: number;
  minStockLevel?: number | undefined;
  balance: number;
}

/** Takes onto the shelf what the back office moved since it was last asked. */
export function shelveProducts(products: readonly ShelvedProduct[], tenantId?: string): void {
  changeCounter(tenantId, (books) => {
    const find = finder(books.stockOverrides);
    const changed = products.flatMap((product) => {
      const known = find(product);
      const next = known ? withBalance(known, product) : newItem(product);
      return next === known ? [] : [[next.id, next] as const];
    });
    if (changed.length === 0) return [books, undefined];
    return [{ ...books, stockOverrides: { ...books.stockOverrides, ...Object.fromEntries(changed) } }, undefined];
  });
}

/** The same thing by its link, else by barcode, else by name. */
function finder(stock: DukanState["stockOverrides"]): (product: ShelvedProduct) => StockItem | undefined {
  const items = Object.values(stock);
  const linked = new Map(items.flatMap((item) => (item.productId ? [[item.productId, item]] : [])));
  const free = items.filter(({ productId }) => !productId);
  const byCode = new Map(free.flatMap((item) => (item.barcode ? [[item.barcode, item]] : [])));
  const byName = new Map(free.map((item) => [nameKey(item.name), item]));
  return ({ id, barcode, name }) => linked.get(id) ?? byCode.get(barcode ?? "") ?? byName.get(nameKey(name));
}

const newItem = ({ id, balance, minStockLevel = 5, ...product }: ShelvedProduct): StockItem => ({
  ...product,
  id,
  productId: id,
  minStockLevel,
  availableQty: Math.max(0, balance),
  shelved: balance,
});

function withBalance(item: StockItem, { id, unit, balance, buyingRate }: ShelvedProduct): StockItem {
  // Where both had a count before they met, the counter's holds: people sell from it every day.
  const shelved = item.productId ? (item.shelved ?? 0) : item.availableQty > 0 ? balance : 0;
  const arrived = roundQuantity(balance - shelved);
  const rate = buyingRate || item.buyingRate;
  if (item.productId && arrived === 0 && rate === item.buyingRate) return item;
  const here = inUnit(Math.abs(arrived), unit, item.unit) ?? Math.abs(arrived);
  const availableQty = Math.max(0, roundQuantity(item.availableQty + Math.sign(arrived) * here));
  return { ...item, productId: id, buyingRate: rate, availableQty, shelved: balance };
}
