import { type DayKey, todayKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundHalfUp } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { exactlyIn, isService, roundQuantity, sizeOfFormer } from "../../shared/units.ts";
import { roundCost, weightedAverage } from "../productCatalogEngine/productRules.ts";
import type { Product } from "../productCatalogEngine/types.ts";
import { changeCounter } from "./books.ts";
import { stockAfter } from "./stockRules.ts";
import type { DukanState, PricedPurchase, StockItem } from "./types.ts";

/**
 * Takes onto the shelf what the back office moved since it was last asked. A product has no balance while it was never
 * moved there, or while the back office's books are still coming back from a backup.
 */
export function shelveProducts(
  products: readonly Product[],
  balances: ReadonlyMap<string, number>,
  tenantId?: string,
): void {
  changeCounter(tenantId, (books) => {
    const changed = products.flatMap((product) => {
      const { item: known, isNamesake } = find(books, product);
      const balance = balances.get(product.id);
      const next = known ? withBalance(known, product, balance) : newItem(product, balance);
      if (next === known) return [];
      return [[next.id, isNamesake ? { ...next, isNamesake: true as const } : next] as const];
    });
    if (changed.length === 0) return [books, undefined];
    return [{ ...books, stockOverrides: { ...books.stockOverrides, ...Object.fromEntries(changed) } }, undefined];
  });
}

/** What stands at the counter for each product of the catalogue. */
export const itemsByProduct = oncePerVersion(
  (stock: DukanState["stockOverrides"]) =>
    new Map(Object.values(stock).flatMap((item) => (item.productId ? [[item.productId, item] as const] : []))),
);

const unlinked = oncePerVersion((stock: DukanState["stockOverrides"]) => {
  const items = Object.values(stock).filter(({ productId }) => !productId);
  return {
    byCode: new Map(items.flatMap((item) => (item.barcode ? [[item.barcode, item]] : []))),
    byName: new Map(items.map((item) => [nameKey(item.name), item])),
  };
});

/** The same thing by its link, else by barcode, else by name, unless the owner has said that they are two. */
function find(
  { stockOverrides, keptApart = [] }: DukanState,
  { id, barcode, name }: Product,
): { item?: StockItem | undefined; isNamesake?: boolean } {
  const item = itemsByProduct(stockOverrides).get(id) ?? unlinked(stockOverrides).byCode.get(barcode ?? "");
  if (item) return { item };
  const namesake = unlinked(stockOverrides).byName.get(nameKey(name));
  return namesake && !keptApart.includes(`${namesake.id} ${id}`) ? { item: namesake, isNamesake: true } : {};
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

const newItem = (product: Product, balance = 0): StockItem => ({
  id: product.id,
  productId: product.id,
  name: product.name,
  barcode: product.barcode,
  unit: product.unitCode,
  category: product.categoryName,
  buyingRate: product.purchasePrice,
  sellingRate: product.sellingPrice,
  minStockLevel: product.minStock ?? 5,
  availableQty: Math.max(0, balance),
  shelved: balance,
});

function withBalance(
  item: StockItem,
  { id, unitCode: unit, purchasePrice }: Product,
  balance: number | undefined,
): StockItem {
  // The catalogue says what one of its own units costs, unless it has that from here, rounded.
  const isKnown = costIn(item, unit) === purchasePrice;
  const rate = isKnown ? item.buyingRate : roundHalfUp(countedIn(item, purchasePrice, unit) ?? 0, 6) || item.buyingRate;
  if (balance === undefined) {
    return item.productId && rate === item.buyingRate ? item : { ...item, productId: id, buyingRate: rate };
  }
  // Where both had a count before they met, the counter's holds: people sell from it every day.
  const shelved = item.productId ? (item.shelved ?? 0) : item.availableQty > 0 ? balance : 0;
  const arrived = roundQuantity(balance - shelved);
  if (item.productId && arrived === 0 && rate === item.buyingRate) return item;
  // Goods that come from there may be what somebody has counted.
  const { soldBefore: _, ...counted } = item;
  const next = withGoods(arrived > 0 ? counted : item, arrived, unit);
  return { ...next, productId: id, buyingRate: rate, shelved: balance };
}

const unitKey = (unit: string): string => unit.trim().toLowerCase();

type Measured = Pick<StockItem, "unit" | "packs">;

/** So much of another unit, as the shelf counts it; nothing where nobody knows how much such a unit holds. */
export function asCounted({ unit: own, packs }: Measured, amount: number, unit: string): number | undefined {
  const size = packs?.[unitKey(unit)];
  return exactlyIn(amount, unit, own) ?? (size && amount * size);
}

/** So much of the shelf, as it is counted elsewhere. */
export function countedIn({ unit: own, packs }: Measured, amount: number, unit: string): number | undefined {
  const size = packs?.[unitKey(unit)];
  return exactlyIn(amount, own, unit) ?? (size && amount / size);
}

/** What one of another unit costs: a box, what its pieces do. */
export function costIn(item: StockItem, unit: string): number | undefined {
  const cost = asCounted(item, item.buyingRate, unit);
  return cost && roundCost(cost);
}

/** Below zero what leaves the shelf. What nobody can convert waits for somebody who says how much such a unit holds. */
function withGoods(item: StockItem, quantity: number, unit: string): StockItem {
  if (isService(item.unit)) return item;
  const here = asCounted(item, quantity, unit);
  if (here === undefined) {
    const waits = roundQuantity((item.waiting?.[unitKey(unit)] ?? 0) + quantity);
    return { ...item, waiting: { ...item.waiting, [unitKey(unit)]: waits } };
  }
  return { ...item, availableQty: stockAfter(item.availableQty, here) };
}

/** New goods with what they cost. Below zero are those that went back or never came, and without a sum they come again. */
export type Bought = Pick<PricedPurchase, "id" | "quantity" | "unit"> & {
  sum?: number | undefined;
  /** When the purchase was written down. */
  day?: DayKey;
};

/**
 * Who has typed a zero too many deletes the purchase and types it anew. What was sold in between an empty shelf can't show, so
 * it is noted until as much has come again the same day, or somebody counts.
 */
function withDelivery({ soldBefore, ...item }: StockItem, { quantity, unit, day }: Bought): StockItem {
  const today = todayKey();
  const sold = soldBefore?.day === today ? soldBefore.quantity : 0;
  const here = asCounted(item, quantity, unit) ?? 0;
  const gone = Math.min(sold, Math.max(0, here));
  const next = withGoods({ ...item, availableQty: item.availableQty - gone }, quantity, unit);
  const lacking = day === today ? Math.max(0, gone - item.availableQty - here) : 0;
  const left = roundQuantity(sold - gone + lacking);
  return left > 0 && !isService(item.unit) ? { ...next, soldBefore: { day: today, quantity: left } } : next;
}

const changeItem = (itemId: string, tenantId: string | undefined, change: (item: StockItem) => StockItem) =>
  changeCounter(tenantId, (books): [DukanState, StockItem | undefined] => {
    const item = books.stockOverrides[itemId];
    if (!item) return [books, undefined];
    const next = change(item);
    return [{ ...books, stockOverrides: { ...books.stockOverrides, [itemId]: next } }, next];
  });

/** Bought goods come onto the shelf, and what they cost into its average. Answers whether their unit is known there. */
export function receiveGoods(itemId: string, goods: Bought, tenantId?: string): boolean {
  const item = changeItem(itemId, tenantId, (before) => {
    // Its unit may have turned out to be wrong since it came.
    const { unit = goods.unit } = before.bought?.find(({ id }) => id === goods.id) ?? {};
    const moved = { ...goods, unit };
    return withCost(withDelivery(before, moved), moved, before.availableQty);
  });
  return !item?.waiting?.[unitKey(goods.unit)];
}

/** They never came, or went back: one costs again what it would cost without them. */
export const returnGoods = (itemId: string, goods: Bought, tenantId?: string): boolean =>
  receiveGoods(itemId, { ...goods, quantity: -goods.quantity }, tenantId);

/** Goods that the back office has moved. `stockBefore` is counted in their unit. */
type Moved = Bought & { itemId: string; stockBefore: number };

/** Their cost alone, of a whole bill at once. Answers the shelf as it is then. */
export const priceGoods = (moved: readonly Moved[], tenantId?: string): DukanState["stockOverrides"] =>
  changeCounter(tenantId, (books) => {
    if (moved.length === 0) return [books, books.stockOverrides];
    const stockOverrides = { ...books.stockOverrides };
    for (const { itemId, stockBefore, ...goods } of moved) {
      const item = stockOverrides[itemId]!;
      stockOverrides[itemId] = withCost(item, goods, asCounted(item, stockBefore, goods.unit) ?? item.availableQty);
    }
    return [{ ...books, stockOverrides }, stockOverrides];
  });

/** A slip is found soon, and each item carries them along. */
const keptPurchases = 5;

function withCost(item: StockItem, { id, quantity, unit, sum }: Bought, stock: number): StockItem {
  if (isService(item.unit)) return item;
  const known = pricedBy(item);
  const at = known.findIndex((purchase) => purchase.id === id);
  if (at >= 0) {
    const came = asCounted(item, quantity, unit) ?? 0;
    const bought = known.map((purchase, place) => {
      if (place === at) {
        const back = exactlyIn(0 - quantity, unit, purchase.unit) ?? 0 - quantity;
        return { ...purchase, back: roundQuantity((purchase.back ?? 0) + back) };
      }
      return place < at ? purchase : { ...purchase, stock: Math.max(0, purchase.stock + came) };
    });
    return averaged(item, bought);
  }
  // Of what was bought longer ago nobody can tell how it has changed the cost.
  if (sum === undefined || quantity < 0) return item;
  const purchase = { id, quantity, unit, sum, stock, rate: item.buyingRate };
  return averaged(item, [...known, purchase].slice(-keptPurchases));
}

const costAfter = (item: StockItem, { quantity, unit, sum, back = 0, stock, rate }: PricedPurchase): number => {
  const came = asCounted(item, quantity, unit);
  return came && back < quantity ? weightedAverage(stock, rate, came * (1 - back / quantity), sum / came) : rate;
};

/** The purchases that say what one costs; none once somebody has said it otherwise. */
export function pricedBy(item: StockItem): readonly PricedPurchase[] {
  const { bought = [], buyingRate } = item;
  const last = bought.at(-1);
  return last && roundCost(costAfter(item, last)) === roundCost(buyingRate) ? bought : [];
}

/** Draws the average anew: each purchase finds the cost that those before it have left. */
function averaged(item: StockItem, purchases: readonly PricedPurchase[]): StockItem {
  let rate = purchases[0]?.rate ?? item.buyingRate;
  const bought = purchases.map((purchase) => {
    const priced = { ...purchase, rate };
    rate = costAfter(item, priced);
    return priced;
  });
  return { ...item, bought, buyingRate: rate };
}

/** Asked once: what waited comes onto the shelf at what it cost, and from now on all that follows. */
export const setPackSize = (itemId: string, unit: string, size: number, tenantId?: string): void =>
  void changeItem(itemId, tenantId, (item) => withPack(item, unit, size));

function withPack(item: StockItem, unit: string, size: number): StockItem {
  const { waiting = {}, ...rest } = item;
  const { [unitKey(unit)]: came = 0, ...others } = waiting;
  // What waited lay there all the same when the next goods came.
  let waited = 0;
  const bought = pricedBy(item).map((purchase) => {
    const stock = purchase.stock + waited;
    if (unitKey(purchase.unit) === unitKey(unit)) waited += (purchase.quantity - (purchase.back ?? 0)) * size;
    return { ...purchase, stock };
  });
  const sized = { ...rest, packs: { ...item.packs, [unitKey(unit)]: size } };
  const known = averaged(sized, bought);
  const next = came === 0 ? known : withGoods(known, came, unit);
  return Object.keys(others).length > 0 ? { ...next, waiting: others } : next;
}

type PricedBy = Pick<StockItem, "unit" | "sellingRate" | "buyingRate">;
export const asPriced = ({ unit, sellingRate: price, buyingRate: cost }: PricedBy) => ({ unit, price, cost });

/** Counts and prices the item by another unit. Nobody needs to be asked about goods that have waited in that. */
export const setUnit = (item: StockItem, now: PricedBy, tenantId?: string): StockItem =>
  changeItem(item.id, tenantId, () => {
    const { unit, sellingRate } = now;
    const size = sizeOfFormer(asPriced(item), asPriced(now));
    const { soldBefore: _, ...complete } = Object.keys(item.waiting ?? {}).reduce((next, pack) => {
      const holds = exactlyIn(1, pack, unit);
      return holds ? withPack(next, pack, holds / size) : next;
    }, item);
    // Goods of an old book may have no unit yet.
    const { unit: former = "", availableQty, minStockLevel, buyingRate, bought = [], packs = {} } = complete;
    // Papers go on to name the unit that was wrong.
    const isSameThing = sellingRate === item.sellingRate || exactlyIn(1, former, unit) !== undefined;
    const sizes = isSameThing ? Object.entries({ ...packs, [unitKey(former)]: 1 }) : [];
    return {
      ...complete,
      unit,
      sellingRate,
      availableQty: roundQuantity(availableQty * size),
      minStockLevel: roundQuantity(minStockLevel * size),
      buyingRate: buyingRate / size,
      bought: bought.map((purchase) => ({
        ...purchase,
        unit: isSameThing && size === 1 && exactlyIn(1, purchase.unit, former) === 1 ? unit : purchase.unit,
        stock: purchase.stock * size,
        rate: purchase.rate / size,
      })),
      packs: Object.fromEntries(sizes.map(([pack, holds]) => [pack, holds * size])),
    };
  }) ?? item;

/** Somebody has filed the item himself: nobody needs to ask whether the two are one. */
export const linkProduct = (itemId: string, productId: string, tenantId?: string): void =>
  void changeItem(itemId, tenantId, ({ isNamesake: _, ...item }) => ({ ...item, productId }));
