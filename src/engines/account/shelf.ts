/**
 * One shelf: the counter's stock item is what lies in the shop, whoever brings or takes the goods. Each item remembers how
 * much of the back office's balance it has taken in, so that it can look again at any time and never takes it twice.
 */

import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundHalfUp, roundPaise } from "../../shared/money.ts";
import { nameKey } from "../../shared/phones.ts";
import { Refused } from "../../shared/refused.ts";
import { costOfOne, inUnit, isMeasured, isService, isStrip, sizeOfFormer } from "../../shared/units.ts";
import { currentActor } from "../../utils/actor.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { areJoined, book as counterBook } from "../../utils/dukanStoreEngine/books.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import {
  asCounted,
  asPriced,
  costIn,
  countedIn,
  itemsByProduct,
  pricedBy,
} from "../../utils/dukanStoreEngine/shelving.ts";
import { stockAfter } from "../../utils/dukanStoreEngine/stockRules.ts";
import { getGstBillingConfig } from "../../utils/gstBilling.ts";
import { book as catalogBook } from "../../utils/productCatalogEngine/catalogBook.ts";
import {
  type CatalogActor,
  type Product,
  type ProductChanges,
  type ProductOutcome,
  productCatalogEngine,
} from "../../utils/productCatalogEngine/index.ts";
import { roundCost, taxAt } from "../../utils/productCatalogEngine/productRules.ts";
import { type CounterShelf, countOnShelf } from "../inventory/counterShelf.ts";
import { isOtherBranch } from "../inventory/places.ts";
import { balances } from "../inventory/stockBooks.ts";
import type { StockBalance } from "../inventory/types.ts";
import { readPurchases } from "../purchases/purchaseBook.ts";
import { returnedOf } from "../purchases/returnTotals.ts";
import { costOfLine } from "../purchases/totals.ts";
import { vendorPurchases } from "./papers.ts";

// From here, so that the shelf follows the books of whoever reads it.
export { itemsByProduct };

const sums = oncePerVersion((known: readonly StockBalance[]) => {
  const byProduct = new Map<string, number>();
  for (const { businessId, locationId, productId, currentStock } of known) {
    if (isOtherBranch(businessId, locationId)) continue;
    byProduct.set(productId, roundHalfUp((byProduct.get(productId) ?? 0) + currentStock, 6));
  }
  return byProduct;
});

/** What each product was shelved with: there is nothing to do until it, its item or its balance is another one. */
const shelved = new WeakMap<Product, { item: StockItem | undefined; balance: number | undefined }>();

/**
 * Puts on the shelf what the back office has moved since the last look; nothing changes when there is nothing new. A shop
 * that never sold over the counter has no shelf, and its stock stays the back office's.
 */
export function fillShelf(businessId: string, isOpening = false): void {
  const { stockOverrides } = DukanStoreEngine.getState(businessId);
  const isOpen = isOpening || Object.keys(stockOverrides).length > 0;
  if (!isOpen || isDemonstrationBusiness(businessId)) return;
  const moved = sums(balances.read(businessId));
  const items = itemsByProduct(stockOverrides);
  const news = productCatalogEngine.getBusinessProducts(businessId).filter((product) => {
    const known = shelved.get(product);
    return !known || known.item !== items.get(product.id) || known.balance !== moved.get(product.id);
  });
  if (news.length === 0) return;
  const costs = olderCosts(businessId, news, items);
  // The catalogue tells of the change, and the shelf is filled then.
  if (costs.size > 0) {
    productCatalogEngine.setProductStocks(businessId, costs);
    return;
  }
  for (const product of news) shelved.set(product, { item: items.get(product.id), balance: moved.get(product.id) });
  DukanStoreEngine.shelveProducts(news, moved, businessId);
}

/**
 * Older books have one figure for what a thing costs at the counter and in the catalogue, whatever unit each counts it in.
 * The last purchases say what it should be; without any it is the counter's where that comes nearer to the price there: a
 * dozen eggs at ₹84 cost ₹72, and not twelve times as much.
 */
function olderCosts(businessId: string, products: readonly Product[], items: ReadonlyMap<string, StockItem>) {
  const costs = new Map<string, { purchasePrice: number }>();
  for (const { id, unitCode, purchasePrice: price } of products) {
    const item = items.get(id);
    if (!item || !(price > 0) || price !== item.buyingRate || pricedBy(item).length > 0) continue;
    const ofCounter = costIn(item, unitCode) ?? price;
    if (ofCounter === price) continue;
    const distance = (cost: number) => Math.abs(Math.log((countedIn(item, cost, unitCode) ?? cost) / item.sellingRate));
    const nearer = distance(ofCounter) < distance(price) ? ofCounter : price;
    const purchasePrice = lastCost(businessId, item, unitCode) ?? nearer;
    if (purchasePrice !== price) costs.set(id, { purchasePrice });
  }
  return costs;
}

/** What one came to in the last purchases that stand. */
function lastCost(businessId: string, item: StockItem, unit: string): number | undefined {
  const bought = [...readPurchases(businessId).purchases, ...vendorPurchases(businessId)]
    .filter(({ status }) => status === "COMPLETED")
    .sort((a, b) => (a.createdAt < b.createdAt ? 1 : -1))
    .flatMap((purchase) => purchase.items.map((line) => ({ purchase, line })))
    .filter(({ line: { productId } }) => productId === item.productId || nameKey(productId) === nameKey(item.name))
    .map(({ purchase, line }) => {
      const stays = line.quantity - returnedOf(businessId, purchase.id, line.id);
      const quantity = countedIn(item, asCounted(item, stays, line.unit) ?? 0, unit) ?? 0;
      return { quantity, sum: (costOfLine(businessId, purchase, line) * stays) / line.quantity };
    })
    .filter(({ quantity }) => quantity > 0)
    .slice(0, 5);
  const quantity = bought.reduce((all, line) => all + line.quantity, 0);
  return quantity > 0 ? roundCost(bought.reduce((all, line) => all + line.sum, 0) / quantity) : undefined;
}

const unitsOf = oncePerVersion(
  (products: readonly Product[]) => new Map(products.map(({ id, unitCode }) => [id, unitCode])),
);

/**
 * By product, or by the counter's own id of what no catalogue knows. Each is counted and costed by the catalogue's unit, or
 * as the counter does while nobody has said what that unit holds of it.
 */
const countsOf = oncePerVersions(
  (stock: Readonly<Record<string, StockItem>>, products: readonly Product[]): CounterShelf =>
    new Map(
      Object.values(stock).map((item) => {
        const { id, productId = id, availableQty } = item;
        const unit = unitsOf(products).get(productId) ?? item.unit;
        const counted = countedIn(item, availableQty, unit);
        if (counted === undefined) return [productId, item];
        return [productId, { unit, availableQty: stockAfter(counted, 0), buyingRate: costIn(item, unit) ?? 0 }];
      }),
    ),
);
export const countedShelf = (businessId: string): CounterShelf =>
  countsOf(
    DukanStoreEngine.getState(businessId).stockOverrides,
    productCatalogEngine.exportCatalogSnapshot(businessId).products,
  );
countOnShelf(countedShelf);

/** What lies in the shop of a catalogue product; nothing for one that has no place at the counter. */
export const onShelf = (businessId: string, productId: string): number | undefined =>
  countedShelf(businessId).get(productId)?.availableQty;

/** When a counter opens: all that it offers has its place before the first one is sold. */
export const openShelf = (businessId: string): void => fillShelf(businessId, true);

/** The catalogue's product for something that was first put on the shelf at the counter: now it can be purchased. */
export function productOfItem(businessId: string, item: StockItem, actor: CatalogActor): string {
  if (item.productId) return item.productId;
  const category = productCatalogEngine.getBusinessCategories(businessId).find(({ name }) => name === item.category);
  // From now on the product says it, and the counter goes on as before.
  const { defaultSlabPercent } = getGstBillingConfig(businessId);
  const taxConfig =
    item.gstRate === undefined ? { ...taxAt(defaultSlabPercent), isUsualRate: true as const } : taxAt(item.gstRate);
  const made = productCatalogEngine.createProduct(
    businessId,
    {
      name: item.name,
      barcode: item.barcode,
      unitId: unitIdOf(businessId, item.unit.trim() || "Pc", actor),
      categoryId: category?.id ?? "general",
      purchasePrice: item.buyingRate,
      sellingPrice: item.sellingRate,
      taxConfig,
    },
    actor,
  );
  if (!made.success) throw new Refused("INVALID", made.error);
  DukanStoreEngine.linkProduct(item.id, made.product.id, businessId);
  fillShelf(businessId);
  return made.product.id;
}

/** Another word for a unit of the catalogue is that unit, and a new one joins the shop's own: what is bought is sold. */
function unitIdOf(businessId: string, name: string, actor: CatalogActor): string {
  const known = productCatalogEngine.getBusinessUnits(businessId).find(({ code }) => inUnit(1, name, code) === 1);
  if (known) return known.id;
  const allowDecimal = isMeasured(name) || isStrip(name);
  const made = productCatalogEngine.createUnit(businessId, { name, code: name, allowDecimal }, actor);
  if (!made.success) throw new Refused("INVALID", made.error);
  return made.unit.id;
}

/**
 * Changes a product; a new price, or the same one for another unit, is what the counter charges from the next bill on, too.
 * Where both had one unit, the counter gets the new one with it.
 */
export const changeProduct = (
  businessId: string,
  productId: string,
  changes: ProductChanges,
  actor: CatalogActor,
): ProductOutcome =>
  allOrNothing(() => {
    const itemNow = () => itemsByProduct(DukanStoreEngine.getState(businessId).stockOverrides).get(productId);
    const before = productCatalogEngine.getProductById(businessId, productId);
    const known = itemNow();
    const asked = before && known ? withUntyped(businessId, before, changes) : changes;
    const outcome = productCatalogEngine.updateProduct(businessId, productId, asked, actor);
    if (!outcome.success || !before || !known) return outcome;
    const { sellingPrice, purchasePrice, unitCode } = outcome.product;
    const isOtherPrice = sellingPrice !== before.sellingPrice;
    const isOtherUnit = unitCode !== before.unitCode;
    if (isOtherUnit && inUnit(1, known.unit, before.unitCode) === 1) {
      const sellingRate = isOtherPrice ? sellingPrice : known.sellingRate;
      const priced = { unit: unitCode, sellingRate, buyingRate: purchasePrice };
      const item = DukanStoreEngine.setUnit(known, priced, businessId);
      const isKnown = purchasePrice === before.purchasePrice || purchasePrice === costIn(item, unitCode);
      const buyingRate = isKnown ? item.buyingRate : purchasePrice;
      DukanStoreEngine.upsertStockItem({ ...item, buyingRate }, businessId);
      fileCosts(businessId, [known.id]);
    } else if (isOtherUnit || isOtherPrice) {
      const item = itemNow()!;
      const price = countedIn(item, sellingPrice, unitCode);
      if (price) DukanStoreEngine.upsertStockItem({ ...item, sellingRate: roundPrice(item.unit, price) }, businessId);
    }
    return outcome;
  });

/** Who converts the price to another unit means the same goods: cost and MRP go with it where nobody has typed them anew. */
function withUntyped(businessId: string, before: Product, changes: ProductChanges): ProductChanges {
  const { sellingPrice = before.sellingPrice, purchasePrice = before.purchasePrice, mrp = before.mrp } = changes;
  const unit = productCatalogEngine.getBusinessUnits(businessId).find(({ id }) => id === changes.unitId);
  const now = { unit: unit?.code ?? before.unitCode, price: Number(sellingPrice), cost: Number(purchasePrice) };
  const former = { unit: before.unitCode, price: before.sellingPrice, cost: before.purchasePrice };
  const size = sizeOfFormer(former, now);
  if (size === 1) return changes;
  return {
    ...changes,
    purchasePrice: roundCost(costOfOne(former, now)),
    mrp: mrp === before.mrp ? roundPrice(now.unit, before.mrp === before.sellingPrice ? now.price : mrp / size) : mrp,
  };
}

/** Pieces have a price of their own; half a paisa on a gram would be five rupees on the kilo. */
const roundPrice = (unit: string, price: number): number =>
  isMeasured(unit) ? roundHalfUp(price, 6) : roundPaise(price);

type ItemForm = Pick<StockItem, "name" | "category" | "unit" | "sellingRate" | "buyingRate" | "barcode" | "gstRate">;

const ofOneUnit: readonly string[] = ["unit", "sellingRate", "buyingRate"];

/** Saves what somebody has changed in an item's form since it was opened; all else is as it stands now. */
export function changeCounterItem(businessId: string, shown: StockItem, form: ItemForm): StockItem {
  const present = DukanStoreEngine.getState(businessId).stockOverrides[shown.id] ?? shown;
  const isTyped = (field: string) => form[field as keyof ItemForm] !== shown[field as keyof ItemForm];
  // Once another window has corrected the unit, price and cost go with it: all as they are now, or all as typed.
  const goTogether = present.unit !== shown.unit && ofOneUnit.some(isTyped);
  const typed = Object.fromEntries(
    Object.entries(form).filter(([field]) => isTyped(field) || (goTogether && ofOneUnit.includes(field))),
  );
  const priced: StockItem = { ...present, ...typed };
  const isOtherUnit = priced.unit !== present.unit;
  const counted = isOtherUnit ? DukanStoreEngine.setUnit(present, priced, businessId) : present;
  const next: StockItem = { ...counted, ...typed };
  if (isOtherUnit && "buyingRate" in typed) next.buyingRate = costOfOne(asPriced(present), asPriced(priced));
  if (isService(next.unit)) next.buyingRate = 0;
  const item = DukanStoreEngine.upsertStockItem(next, businessId);
  fileCosts(businessId, [item.id]);
  if (isOtherUnit || item.sellingRate !== present.sellingRate) filePrice(businessId, item.id);
  return item;
}

/** A price that was changed at the counter the catalogue tells, too; its MRP stays where somebody wrote another one. */
export function filePrice(businessId: string, itemId: string): void {
  const item = DukanStoreEngine.getState(businessId).stockOverrides[itemId];
  const product = productCatalogEngine.getProductById(businessId, item?.productId ?? "");
  const price = item && product && asCounted(item, item.sellingRate, product.unitCode);
  if (!price) return;
  const sellingPrice = roundPrice(product.unitCode, price);
  const mrp = product.mrp === product.sellingPrice ? sellingPrice : product.mrp;
  const { id = "counter", name } = currentActor();
  productCatalogEngine.updateProduct(businessId, product.id, { sellingPrice, mrp }, { id, name });
}

/** What the counter has learned of its goods' cost the catalogue says to all others. */
export function fileCosts(businessId: string, itemIds: readonly string[]): void {
  const { stockOverrides } = DukanStoreEngine.getState(businessId);
  const learned = itemIds.flatMap((itemId) => {
    const item = stockOverrides[itemId];
    const product = productCatalogEngine.getProductById(businessId, item?.productId ?? "");
    const purchasePrice = item && product && costIn(item, product.unitCode);
    if (!product || purchasePrice === undefined || purchasePrice === product.purchasePrice) return [];
    return [[product.id, { purchasePrice }] as const];
  });
  productCatalogEngine.setProductStocks(businessId, new Map(learned));
}

/**
 * The shop says how much one unit holds that its goods came in: they are on the shelf now, at what they cost. The counter
 * knows that of all that was bought since it keeps its purchases; of older goods the catalogue does.
 */
export function sayPackSize(businessId: string, { id, bought = [] }: StockItem, unit: string, size: number): void {
  DukanStoreEngine.setPackSize(id, unit, size, businessId);
  if (bought.length > 0) fileCosts(businessId, [id]);
  else fillShelf(businessId);
}

balances.subscribe((businessId) => fillShelf(businessId));
catalogBook.subscribe((businessId) => fillShelf(businessId));
// Two windows that look at once each put the same goods there.
counterBook.subscribe((businessId, books) => {
  if (areJoined(books)) fillShelf(businessId);
});
