/**
 * What a store can sell. The shop's own store sells from the counter's shelf, at the counter's prices, so that nothing is
 * sold twice; goods that were only ever put on that shelf are on offer, too. Another branch has its balances.
 */
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { isService, roundQuantity } from "../../shared/units.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { countedIn } from "../../utils/dukanStoreEngine/shelving.ts";
import { getGstBillingConfig, mayChargeGst } from "../../utils/gstBilling.ts";
import {
  PRODUCT_PLACEHOLDER_IMAGE,
  type Product,
  productCatalogEngine,
} from "../../utils/productCatalogEngine/index.ts";
import { itemsByProduct } from "../account/shelf.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { isOtherBranch, placeOf } from "../inventory/places.ts";
import type { StockBalance } from "../inventory/types.ts";
import { getOnlineStoreById, getProductVisibilityMap } from "./stores.ts";
import type { OnlineStore, StorefrontProduct } from "./types.ts";

export interface Good {
  /** Its `productId` is the catalogue's, or the counter's own id of a thing that the catalogue lacks. */
  product: StorefrontProduct;
  /** May be below zero, and has no end where it is work. */
  balance: number;
  isActive: boolean;
  isHidden: boolean;
  /** Known to the counter alone. */
  unfiled?: StockItem;
}

interface Shelf {
  /** The versions that it was worked out from. */
  from: readonly unknown[];
  goods: readonly Good[];
  /** By the id on offer, and by the one that a thing had at the counter before the catalogue knew it: carts keep that. */
  byId: ReadonlyMap<string, Good>;
  catalogue: readonly StorefrontProduct[];
}

const shelves = new Map<string, Shelf>();
const emptyStock: Readonly<Record<string, StockItem>> = {};

/** Worked out once for as long as nothing in it changes: a cart asks at every tap. */
function shelfOf(store: OnlineStore): Shelf {
  const { businessId, storeId, branchId } = store;
  const { products } = productCatalogEngine.exportCatalogSnapshot(businessId);
  const balances = inventoryEngine.getStockBalances(businessId);
  const isElsewhere = isDemonstrationBusiness(businessId) || isOtherBranch(businessId, branchId ?? "");
  const atCounter = isElsewhere ? emptyStock : DukanStoreEngine.getState(businessId).stockOverrides;
  const usualRate = mayChargeGst(businessId) ? getGstBillingConfig(businessId).defaultSlabPercent : undefined;
  const from = [store, products, balances, atCounter, getProductVisibilityMap(businessId, storeId), usualRate];
  const known = shelves.get(storeId);
  if (known?.from.every((version, at) => version === from[at])) return known;

  const goods = goodsOf(store, products, balances, atCounter, usualRate);
  const byId = new Map(goods.map((good) => [good.product.productId, good]));
  for (const { id, productId } of Object.values(atCounter)) {
    const good = productId && byId.get(productId);
    if (good && !byId.has(id)) byId.set(id, good);
  }
  const catalogue = goods.filter(({ isActive, isHidden }) => isActive && !isHidden).map(({ product }) => product);
  const shelf = { from, goods, byId, catalogue };
  shelves.set(storeId, shelf);
  return shelf;
}

function goodsOf(
  store: OnlineStore,
  products: readonly Product[],
  balances: readonly StockBalance[],
  atCounter: Readonly<Record<string, StockItem>>,
  /** Of GST, where a product has none of its own; none at all for a shop that may not charge it. */
  usualRate: number | undefined,
): Good[] {
  const { businessId, storeId } = store;
  const hidden = getProductVisibilityMap(businessId, storeId);
  const place = placeOf(businessId, locationOf(store));
  const stock = new Map(
    balances
      .filter(({ locationId }) => placeOf(businessId, locationId) === place)
      .map(({ productId, currentStock }) => [productId, currentStock]),
  );
  const items = Object.values(atCounter);
  const linked = itemsByProduct(atCounter);
  const filed = products
    .filter(({ status }) => status !== "ARCHIVED")
    .map((product): Good => {
      const item = linked.get(product.id);
      const unit = item?.unit || product.unitCode || "PCS";
      const balance = inStock(unit, item?.availableQty ?? stock.get(product.id) ?? 0);
      return {
        product: {
          ...shown(store, product.id, balance),
          name: product.name,
          description: product.description,
          category: product.categoryName || "General",
          sku: product.sku,
          barcode: product.barcode,
          sellingPrice: item?.sellingRate || product.sellingPrice || 0,
          taxRate: usualRate === undefined ? 0 : (product.taxConfig?.gstRate ?? 0),
          isTaxInPrice: product.taxConfig?.isInclusiveOfTax || undefined,
          unit,
          imageUrl: product.imageUrl === PRODUCT_PLACEHOLDER_IMAGE ? "" : (product.imageUrl ?? ""),
        },
        balance,
        isActive: product.status === "ACTIVE",
        isHidden: (hidden[product.id] ?? hidden[item?.id ?? ""]) === "HIDDEN",
      };
    });
  const unfiled = items
    .filter((item) => !item.productId && item.sellingRate > 0)
    .map((item): Good => {
      const { id, name, category, barcode = "", sellingRate, unit } = item;
      const balance = inStock(unit, item.availableQty);
      const texts = { name, description: "", category: category || "General", sku: "", barcode, imageUrl: "" };
      // The rate that it will have as a product, once it has been ordered.
      const taxRate = usualRate === undefined ? 0 : (item.gstRate ?? usualRate);
      return {
        product: { ...shown(store, id, balance), ...texts, sellingPrice: sellingRate, taxRate, unit },
        balance,
        isActive: true,
        isHidden: hidden[id] === "HIDDEN",
        unfiled: item,
      };
    });
  return [...filed, ...unfiled];
}

/** Work never runs out. */
const inStock = (unit: string, count: number): number => (isService(unit) ? Number.POSITIVE_INFINITY : count);

const shown = ({ businessId, branchId }: OnlineStore, productId: string, balance: number) =>
  ({
    productId,
    businessId,
    branchId,
    storefrontVisibility: "VISIBLE",
    availableStock: Math.max(0, balance),
    isAvailable: balance > 0,
  }) as const;

/** Where a store's goods leave from. */
export const locationOf = ({ businessId, branchId }: OnlineStore): string =>
  branchId || inventoryEngine.getDefaultStockLocation(businessId).id;

export const findGood = (store: OnlineStore, productId: string): Good | undefined => shelfOf(store).byId.get(productId);

/** All that the owner may show or hide. */
export const goodsOnOffer = (store: OnlineStore): readonly Good[] =>
  shelfOf(store).goods.filter(({ isActive }) => isActive);

const nothing: readonly StorefrontProduct[] = [];

export function getStorefrontCatalog(businessId: string, storeId: string): readonly StorefrontProduct[] {
  const store = getOnlineStoreById(businessId, storeId);
  if (!store || store.status === "ARCHIVED" || store.status === "SUSPENDED") return nothing;
  return shelfOf(store).catalogue;
}

export const getStorefrontProduct = (
  businessId: string,
  storeId: string,
  productId: string,
): StorefrontProduct | null => {
  const store = getOnlineStoreById(businessId, storeId);
  const product = store && findGood(store, productId)?.product;
  return product && getStorefrontCatalog(businessId, storeId).includes(product) ? product : null;
};

/** The counter may sell by the kilo what the catalogue counts in grams. */
export function inCatalogueUnits(businessId: string, productId: string, quantity: number, unit: string): number {
  const product = productCatalogEngine.getProductById(businessId, productId);
  const { packs } = itemsByProduct(DukanStoreEngine.getState(businessId).stockOverrides).get(productId) ?? {};
  return roundQuantity(
    (product && countedIn({ unit, ...(packs && { packs }) }, quantity, product.unitCode)) ?? quantity,
  );
}
