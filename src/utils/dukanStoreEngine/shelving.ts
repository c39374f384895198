import { roundPaise } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { inUnit, isService, roundQuantity } from "../../shared/units.ts";
import { changeCounter } from "./books.ts";
import { stockAfter } from "./stockRules.ts";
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
  /** Nothing while the back office has never moved it, or while its books are still coming back from a backup. */
  balance: number | undefined;
}

/** Takes onto the shelf what the back office moved since it was last asked. */
export function shelveProducts(products: readonly ShelvedProduct[], tenantId?: string): void {
  changeCounter(tenantId, (books) => {
    const find = finder(books);
    const changed = products.flatMap((product) => {
      const { item: known, isNamesake } = find(product);
      const next = known ? withBalance(known, product) : newItem(product);
      if (next === known) return [];
      return [[next.id, isNamesake ? { ...next, isNamesake: true as const } : next] as const];
    });
    if (changed.length === 0) return [books, undefined];
    return [{ ...books, stockOverrides: { ...books.stockOverrides, ...Object.fromEntries(changed) } }, undefined];
  });
}

/** The same thing by its link, else by barcode, else by name, unless the owner has said that they are two. */
function finder({ stockOverrides, keptApart = [] }: DukanState) {
  const apart = new Set(keptApart);
  const items = Object.values(stockOverrides);
  const linked = new Map(items.flatMap((item) => (item.productId ? [[item.productId, item]] : [])));
  const free = items.filter(({ productId }) => !productId);
  const byCode = new Map(free.flatMap((item) => (item.barcode ? [[item.barcode, item]] : [])));
  const byName = new Map(free.map((item) => [nameKey(item.name), item]));
  return ({ id, barcode, name }: ShelvedProduct): { item?: StockItem | undefined; isNamesake?: boolean } => {
    const item = linked.get(id) ?? byCode.get(barcode ?? "");
    if (item) return { item };
    const namesake = byName.get(nameKey(name));
    return namesake && !apart.has(`${namesake.id} ${id}`) ? { item: namesake, isNamesake: true } : {};
  };
}

/** The owner's word on pairs that share a name: "<the counter's id> <the other book's id>". */
export function answerJoins(
  { same, apart }: { same: readonly string[]; apart: readonly string[] },
  tenantId?: string,
): void {
  changeCounter(tenantId, (books) => {
    const split = new Set(apart);
    const stock = Object.entries(books.stockOverrides).map(([id, item]) => {
      if (!item.productId || !split.has(`${id} ${item.productId}`)) return [id, item] as const;
      const { productId: _, shelved: __, isNamesake: ___, ...own } = item;
      return [id, own] as const;
    });
    const next: DukanState = {
      ...books,
      stockOverrides: Object.fromEntries(stock),
      sameAs: [...new Set([...(books.sameAs ?? []), ...same])],
      keptApart: [...new Set([...(books.keptApart ?? []), ...apart])],
    };
    return [next, undefined];
  });
}

const newItem = ({ id, balance = 0, minStockLevel = 5, ...product }: ShelvedProduct): StockItem => ({
  ...product,
  id,
  productId: id,
  minStockLevel,
  availableQty: Math.max(0, balance),
  shelved: balance,
});

function withBalance(item: StockItem, { id, unit, balance, buyingRate }: ShelvedProduct): StockItem {
  if (balance === undefined) {
    const known = buyingRate || item.buyingRate;
    return item.productId && known === item.buyingRate ? item : { ...item, productId: id, buyingRate: known };
  }
  // Where both had a count before they met, the counter's holds: people sell from it every day.
  const shelved = item.productId ? (item.shelved ?? 0) : item.availableQty > 0 ? balance : 0;
  const arrived = roundQuantity(balance - shelved);
  const rate = buyingRate || item.buyingRate;
  if (item.productId && arrived === 0 && rate === item.buyingRate) return item;
  return { ...withGoods(item, arrived, unit), productId: id, buyingRate: rate, shelved: balance };
}

const unitKey = (unit: string): string => unit.trim().toLowerCase();

/** Goods in the unit of the shelf; nothing where nobody can convert theirs. */
const inUnitOf = (item: StockItem, quantity: number, unit: string): number | undefined => {
  const size = item.packs?.[unitKey(unit)];
  return inUnit(quantity, unit, item.unit) ?? (size && quantity * size);
};

/** Below zero what leaves the shelf. What nobody can convert waits for somebody who says how much such a unit holds. */
function withGoods(item: StockItem, quantity: number, unit: string): StockItem {
  if (isService(item.unit)) return item;
  const here = inUnitOf(item, Math.abs(quantity), unit);
  if (here === undefined) {
    const waits = roundQuantity((item.waiting?.[unitKey(unit)] ?? 0) + quantity);
    return { ...item, waiting: { ...item.waiting, [unitKey(unit)]: waits } };
  }
  return { ...item, availableQty: stockAfter(item.availableQty, Math.sign(quantity) * here) };
}

const changeItem = (itemId: string, tenantId: string | undefined, change: (item: StockItem) => StockItem) =>
  changeCounter(tenantId, (books): [DukanState, StockItem | undefined] => {
    const item = books.stockOverrides[itemId];
    if (!item) return [books, undefined];
    const next = change(item);
    return [{ ...books, stockOverrides: { ...books.stockOverrides, [itemId]: next } }, next];
  });

/** Bought goods come onto the shelf, or leave it again; answers whether their unit is known there. */
export function receiveGoods(
  itemId: string,
  quantity: number,
  unit: string,
  tenantId?: string,
  buyingRate?: number,
): boolean {
  const item = changeItem(itemId, tenantId, (known) => ({
    ...withGoods(known, quantity, unit),
    buyingRate: buyingRate ?? known.buyingRate,
  }));
  return !item?.waiting?.[unitKey(unit)];
}

/** What one costs on average with goods bought for that sum, or without them again where their quantity is below zero. */
export function costWith(item: StockItem, quantity: number, unit: string, sum: number): number {
  const came = isService(item.unit) ? undefined : inUnitOf(item, Math.abs(quantity), unit);
  if (!came) return item.buyingRate;
  // Goods of which nobody knows the cost don't make the others cheaper.
  const before = item.buyingRate > 0 ? Math.max(0, item.availableQty) : 0;
  const after = before + Math.sign(quantity) * came;
  const worth = before * item.buyingRate + Math.sign(quantity) * sum;
  return after > 0 && worth > 0 ? roundPaise(worth / after) : item.buyingRate;
}

/** Asked once: what waited comes onto the shelf, and from now on all that follows. */
export const setPackSize = (itemId: string, unit: string, size: number, tenantId?: string): void =>
  void changeItem(itemId, tenantId, ({ waiting = {}, ...item }) => {
    const { [unitKey(unit)]: came = 0, ...others } = waiting;
    const known = { ...item, packs: { ...item.packs, [unitKey(unit)]: size } };
    const next = came === 0 ? known : withGoods(known, came, unit);
    return Object.keys(others).length > 0 ? { ...next, waiting: others } : next;
  });

/** Somebody has filed the item himself: nobody needs to ask whether the two are one. */
export const linkProduct = (itemId: string, productId: string, tenantId?: string): void =>
  void changeItem(itemId, tenantId, ({ isNamesake: _, ...item }) => ({ ...item, productId }));
