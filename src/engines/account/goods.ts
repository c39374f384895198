/** All that a shop sells from its shelf, each thing once: the catalogue's products, and what only the counter knows. */
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { parseAmount, sumOf } from "../../shared/money.ts";
import { isService } from "../../shared/units.ts";
import {
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
  type StockItem,
} from "../../utils/dukanStoreEngine/index.ts";
import { countedIn } from "../../utils/dukanStoreEngine/shelving.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { isOtherBranch } from "../inventory/places.ts";
import type { StockBalance, StockMovement } from "../inventory/types.ts";
import { countedShelf, itemsByProduct } from "./shelf.ts";

type Described = "id" | "name" | "sku" | "barcode" | "categoryId" | "categoryName" | "unitCode" | "status";
type Valued = "currentStock" | "minStock" | "reorderLevel" | "purchasePrice" | "sellingPrice" | "taxConfig";
export type ShopGoods = Partial<Pick<Product, Described | Valued>> &
  Pick<Product, "id" | "name"> & {
    /** Of what only the counter knows, where it has a rate of its own. */
    gstRate?: number | undefined;
  };

const onlyAtCounter = oncePerVersion((shelf: Readonly<Record<string, StockItem>>): readonly ShopGoods[] =>
  Object.values(shelf)
    .filter(({ productId }) => !productId)
    .map(({ id, name, barcode, category, unit, availableQty, minStockLevel, buyingRate, sellingRate, gstRate }) => ({
      id,
      name,
      barcode,
      categoryName: category,
      unitCode: unit,
      currentStock: availableQty,
      minStock: minStockLevel,
      purchasePrice: buyingRate,
      sellingPrice: sellingRate,
      gstRate,
    })),
);

/** Each thing with what lies of it in the shop, or at one place, and with what it costs, by one unit. */
export function goodsOf(businessId: string, locationId?: string): readonly ShopGoods[] {
  const stocked = asStocked(businessId, locationId);
  const products = productCatalogEngine.getBusinessProducts(businessId).map(stocked);
  // A demonstration's counter and catalogue show two samples of one shelf.
  if (isDemonstrationBusiness(businessId) || (locationId && isOtherBranch(businessId, locationId))) return products;
  const others = onlyAtCounter(DukanStoreEngine.getState(businessId).stockOverrides);
  return [...products, ...leftOver(businessId).map(stocked), ...others];
}

/** Archived, and sold at the counter until nothing of it is left. It never runs low, as nobody buys it again. */
function leftOver(businessId: string): readonly Product[] {
  const shelf = countedShelf(businessId);
  return productCatalogEngine
    .exportCatalogSnapshot(businessId)
    .products.filter(({ id, status }) => status === "ARCHIVED" && (shelf.get(id)?.availableQty ?? 0) > 0);
}

/** What can run out, and what money lies in: work is neither. */
export const stockedGoodsOf = (businessId: string, locationId?: string): readonly ShopGoods[] =>
  goodsOf(businessId, locationId).filter(({ unitCode }) => !isService(unitCode));

const byProduct = oncePerVersion((balances: readonly StockBalance[]) =>
  groupedBy(balances, ({ productId }) => productId),
);

/** The shelf counts what people sell from it, the back office what lies elsewhere, and the catalogue what never moved. */
export function asStocked(businessId: string, locationId?: string): (goods: ShopGoods) => ShopGoods {
  const places = byProduct(inventoryEngine.getStockBalances(businessId));
  const shelf = countedShelf(businessId);
  return (goods) => {
    const shelved = shelf.get(goods.id);
    const balances = places.get(goods.id) ?? [];
    if (!shelved && balances.length === 0) return goods;
    if (locationId) return { ...goods, currentStock: inventoryEngine.stockAt(businessId, goods.id, locationId) };
    if (!shelved) return { ...goods, currentStock: sumOf(balances, ({ currentStock }) => currentStock) };
    const { unit: unitCode, availableQty, buyingRate: purchasePrice, sellingRate = goods.sellingPrice } = shelved;
    return { ...goods, unitCode, currentStock: availableQty, purchasePrice, sellingPrice: sellingRate };
  };
}

export interface Sold {
  units: number;
  /** When the last one went; empty when none did. */
  lastAt: string;
}
type SoldById = ReadonlyMap<string, Sold>;

function addSold(sold: Map<string, Sold>, id: string, units: number, at: string): void {
  const known = sold.get(id);
  if (!known) sold.set(id, { units, lastAt: at });
  else {
    known.units += units;
    if (at > known.lastAt) known.lastAt = at;
  }
}

const soldByOffice = oncePerVersion((movements: readonly StockMovement[]): SoldById => {
  const sold = new Map<string, Sold>();
  for (const { movementType, productId, quantity, createdAt } of movements) {
    if (movementType === "SALE") addSold(sold, productId, quantity || 0, createdAt);
    else if (movementType === "SALES_RETURN") addSold(sold, productId, 0 - (quantity || 0), "");
  }
  return sold;
});

/** Plain loops: a year of bills has 200,000 lines, and each new one asks again. */
const soldAtCounter = oncePerVersion((bills: readonly QuickBill[]): SoldById => {
  const sold = new Map<string, Sold>();
  for (const bill of bills) {
    if (!isCounterBillCounted(bill)) continue;
    for (const { id, quantity } of bill.items) addSold(sold, id, parseAmount(quantity), bill.createdAt);
  }
  return sold;
});

/** How much of a thing was ever sold, over the counter and from the back office. */
export function soldOf(businessId: string): (goods: ShopGoods) => Sold {
  const { bills, stockOverrides } = DukanStoreEngine.getState(businessId);
  const atCounter = soldAtCounter(bills);
  const byOffice = soldByOffice(inventoryEngine.getStockMovements(businessId));
  const itemOf = itemsByProduct(stockOverrides);
  return ({ id, unitCode }) => {
    const office = byOffice.get(id) ?? noneSold;
    const item = itemOf.get(id);
    const counter = atCounter.get(item?.id ?? id) ?? noneSold;
    const units = (item && countedIn(item, counter.units, unitCode ?? item.unit)) ?? counter.units;
    const [, lastAt = ""] = [office.lastAt, counter.lastAt].sort();
    return { units: office.units + units, lastAt };
  };
}

const noneSold: Sold = { units: 0, lastAt: "" };
