import { roundPaise } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { inUnit, isService, roundQuantity } from "../../shared/units.ts";
import { weightedAverage } from "../productCatalogEngine/productRules.ts";
import { changeCounter } from "./books.ts";
import { stockAfter } from "./stockRules.ts";
import type { DukanState, PricedPurchase, StockItem } from "./types.ts";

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
  // The catalogue says what one of its own units costs.
  const rate = buyingRate * (countedIn(item, 1, unit) ?? 0) || item.buyingRate;
  if (balance === undefined) {
    return item.productId && rate === item.buyingRate ? item : { ...item, productId: id, buyingRate: rate };
  }
  // Where both had a count before they met, the counter's holds: people sell from it every day.
  const shelved = item.productId ? (item.shelved ?? 0) : item.availableQty > 0 ? balance : 0;
  const arrived = roundQuantity(balance - shelved);
  if (item.productId && arrived === 0 && rate === item.buyingRate) return item;
  return { ...withGoods(item, arrived, unit), productId: id, buyingRate: rate, shelved: balance };
}

const unitKey = (unit: string): string => unit.trim().toLowerCase();

/** Goods in the unit of the shelf; nothing where nobody can convert theirs. */
const inUnitOf = (item: StockItem, quantity: number, unit: string): number | undefined => {
  const size = item.packs?.[unitKey(unit)];
  return inUnit(quantity, unit, item.unit) ?? (size && quantity * size);
};

/**
 * The other way round: what lies on the shelf, as it is counted elsewhere. Not rounded, because costs go by it, too: of a
 * dozen and a piece only the dozen is a whole number of the other.
 */
export function countedIn(
  { unit: own, packs }: Pick<StockItem, "unit" | "packs">,
  quantity: number,
  unit: string,
): number | undefined {
  const held = inUnit(1, own, unit) ?? 0;
  const size = inUnit(1, unit, own) ?? packs?.[unitKey(unit)];
  return held >= 1 ? quantity * held : size && quantity / size;
}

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

type Purchase = Omit<PricedPurchase, "stock" | "rate">;

/** Bought goods come onto the shelf, and what they cost into its average. Answers whether their unit is known there. */
export const receiveGoods = (itemId: string, purchase: Purchase, tenantId?: string): boolean =>
  isMeasuredBy(
    purchase.unit,
    changeItem(itemId, tenantId, (item) =>
      withCost(withGoods(item, purchase.quantity, purchase.unit), purchase, item.availableQty),
    ),
  );

/** The same for goods that the back office has put there. `stockBefore` is counted in their unit. */
export const priceGoods = (itemId: string, purchase: Purchase, stockBefore: number, tenantId?: string): void =>
  void changeItem(itemId, tenantId, (item) =>
    withCost(item, purchase, inUnitOf(item, stockBefore, purchase.unit) ?? item.availableQty),
  );

function withCost(item: StockItem, purchase: Purchase, stock: number): StockItem {
  if (isService(item.unit)) return item;
  const bought = [...pricedBy(item), { ...purchase, stock, rate: item.buyingRate }].slice(-keptPurchases);
  return averaged(item, bought, bought[0]!.rate);
}

/** They never came, or went back: one costs again what it would cost without them. */
export const returnGoods = (itemId: string, purchase: Purchase, tenantId?: string): boolean =>
  isMeasuredBy(
    purchase.unit,
    changeItem(itemId, tenantId, (item) =>
      withoutCost(item, purchase, withGoods(item, -purchase.quantity, purchase.unit)),
    ),
  );

/** The same for goods that the back office has taken off it, all of a purchase or a part. */
export const unpriceGoods = (itemId: string, purchase: Purchase, tenantId?: string): void =>
  void changeItem(itemId, tenantId, (item) => withoutCost(item, purchase, item));

function withoutCost(item: StockItem, { id, quantity, unit }: Purchase, left: StockItem): StockItem {
  const bought = pricedBy(item);
  const at = bought.findIndex((purchase) => purchase.id === id && purchase.quantity >= quantity);
  if (at < 0) return left;
  const purchase = bought[at]!;
  const kept = roundQuantity(purchase.quantity - quantity);
  const rest = kept > 0 ? [{ ...purchase, quantity: kept, sum: (purchase.sum * kept) / purchase.quantity }] : [];
  const came = inUnitOf(item, quantity, unit) ?? 0;
  const later = bought.slice(at + 1).map((next) => ({ ...next, stock: Math.max(0, next.stock - came) }));
  return averaged(left, [...bought.slice(0, at), ...rest, ...later], bought[0]!.rate);
}

const isMeasuredBy = (unit: string, item: StockItem | undefined): boolean => !item?.waiting?.[unitKey(unit)];

/** A slip is found soon, and each item carries them along. */
const keptPurchases = 5;

const costAfter = (item: StockItem, { quantity, unit, sum, stock, rate }: PricedPurchase): number => {
  const came = inUnitOf(item, quantity, unit);
  return came ? weightedAverage(stock, rate, came, sum / came) : rate;
};

/** The purchases that say what one costs; none once somebody has said it otherwise. */
function pricedBy(item: StockItem): readonly PricedPurchase[] {
  const { bought = [], buyingRate } = item;
  const last = bought.at(-1);
  return last && roundPaise(costAfter(item, last)) === roundPaise(buyingRate) ? bought : [];
}

/** Draws the average anew: each purchase finds the cost that those before it have left. */
function averaged(item: StockItem, purchases: readonly PricedPurchase[], rateBefore: number): StockItem {
  let rate = rateBefore;
  const bought = purchases.map((purchase) => {
    const priced = { ...purchase, rate };
    rate = costAfter(item, priced);
    return priced;
  });
  return { ...item, bought, buyingRate: rate };
}

/** Asked once: what waited comes onto the shelf at what it cost, and from now on all that follows. */
export const setPackSize = (itemId: string, unit: string, size: number, tenantId?: string): void =>
  void changeItem(itemId, tenantId, (item) => {
    const { waiting = {}, ...rest } = item;
    const { [unitKey(unit)]: came = 0, ...others } = waiting;
    // What waited lay there all the same when the next goods came.
    let waited = 0;
    const bought = pricedBy(item).map((purchase) => {
      const stock = purchase.stock + waited;
      if (unitKey(purchase.unit) === unitKey(unit)) waited += purchase.quantity * size;
      return { ...purchase, stock };
    });
    const sized = { ...rest, packs: { ...item.packs, [unitKey(unit)]: size } };
    const known = averaged(sized, bought, bought[0]?.rate ?? item.buyingRate);
    const next = came === 0 ? known : withGoods(known, came, unit);
    return Object.keys(others).length > 0 ? { ...next, waiting: others } : next;
  });

/** Somebody has filed the item himself: nobody needs to ask whether the two are one. */
export const linkProduct = (itemId: string, productId: string, tenantId?: string): void =>
  void changeItem(itemId, tenantId, ({ isNamesake: _, ...item }) => ({ ...item, productId }));
