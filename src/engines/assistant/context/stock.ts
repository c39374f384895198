import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { roundHalfUp, sumOf } from "../../../shared/money.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { asCounted } from "../../../utils/dukanStoreEngine/shelving.ts";
import { hasPlateCount, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { stockedGoodsOf } from "../../account/goods.ts";
import { itemsByProduct } from "../../account/shelf.ts";
import { analyzeInventory } from "../../analytics/standing.ts";
import { inventoryEngine } from "../../inventory/index.ts";
import { isOtherBranch, placeOf } from "../../inventory/places.ts";
import { KitchenInventoryEngine } from "../../rawMaterials/kitchenInventoryEngine.ts";
import { nameOfMaterial } from "../../rawMaterials/kitchenStockRules.ts";
import { asksForUnsold } from "../intents.ts";
import { hasKitchen } from "./channels.ts";
import type { Group } from "./group.ts";
import { namedIn } from "./named.ts";

export interface StockedItem {
  id: string;
  name: string;
  stock: number;
  /** At this many it is low. */
  minStock: number;
  /** At which it is sold; a kitchen's raw material at which it was bought. */
  price: number;
}

const usualThreshold = 10;

/** All that the shop stocks, each thing once: of the catalogue, of the counter's shelf alone, and of a kitchen. */
function stockOf(businessId: string, branchId: string | undefined): StockedItem[] {
  const isElsewhere = !!branchId && isOtherBranch(businessId, branchId);
  const hasShelf = !isElsewhere && !isDemonstrationBusiness(businessId);
  const onShelf = hasShelf ? DukanStoreEngine.getState(businessId).stockOverrides : {};
  const shelfOf = itemsByProduct(onShelf);
  const places = new Map<string, number>();
  for (const { productId, locationId, currentStock } of inventoryEngine.getStockBalances(businessId)) {
    // The shelf has taken in what lies in the shop's own places.
    if (shelfOf.has(productId) && !isOtherBranch(businessId, locationId)) continue;
    if (branchId && placeOf(businessId, locationId) !== placeOf(businessId, branchId)) continue;
    places.set(productId, (places.get(productId) ?? 0) + currentStock);
  }
  const goods = stockedGoodsOf(businessId, branchId).map((product): StockedItem => {
    const { id, name, status, currentStock = 0, minStock, reorderLevel, sellingPrice, unitCode = "" } = product;
    const shelf = shelfOf.get(id) ?? onShelf[id];
    const balance = places.get(id);
    const elsewhere = (shelf && balance && asCounted(shelf, balance, unitCode)) || 0;
    return {
      id,
      name,
      stock: shelf ? roundHalfUp(shelf.availableQty + elsewhere, 6) : (balance ?? currentStock),
      minStock: status === "ARCHIVED" ? 0 : (shelf?.minStockLevel ?? (minStock || reorderLevel || usualThreshold)),
      price: shelf?.sellingRate || sellingPrice || 0,
    };
  });
  return isElsewhere ? goods : [...goods, ...materialsOf(businessId), ...platesOf(businessId)];
}

function materialsOf(businessId: string): StockedItem[] {
  if (!hasKitchen(businessId)) return [];
  return KitchenInventoryEngine.getState(businessId).materials.map((material) => ({
    id: material.id,
    name: nameOfMaterial(material),
    stock: material.availableQty,
    minStock: material.minAlertQty,
    price: material.lastRate,
  }));
}

/** A dish shows how many plates are left from five on. */
const lastPlates = 5;
const platesOf = (businessId: string): StockedItem[] =>
  RestaurantOmniEngine.getMenu(businessId)
    .filter(hasPlateCount)
    .map(({ id, name, stockQty, fullPrice }) => ({
      id,
      name,
      stock: stockQty,
      minStock: lastPlates,
      price: fullPrice,
    }));

/** In stock here and hardly ever sold, as the analytics judge it. */
function unsoldOf(businessId: string, items: readonly StockedItem[]): StockedItem[] {
  const { deadStockProducts, slowMovingProducts } = analyzeInventory(businessId).inventory;
  const unsold = new Set([...deadStockProducts, ...slowMovingProducts].map(({ productId }) => productId));
  return items.filter(({ id, stock }) => stock > 0 && unsold.has(id));
}

export const inventory = {
  rights: ["inventory.product.view", "inventory.stock.view", "reports.view"],
  refusal: "You do not have permission to view product inventory and stock levels.",
  source: {
    sourceEngine: "Inventory & Stock Engine",
    sourceMetric: "Authoritative Stock Ledger & Low Stock Detector",
    reportLink: "stock-summary",
  },
  standing: "Real-time Live Stock",
  isByBranch: true,
  read({ businessId, branchId, question }) {
    const items = stockOf(businessId, branchId);
    const low = items.filter(({ stock, minStock }) => stock <= minStock);
    const shown = ({ id, name, stock, minStock }: StockedItem) => ({ id, name, stock, minStock });
    return {
      totalProductsCount: items.length,
      totalInventoryValuation: sumOf(items, ({ stock, price }) => Math.max(0, stock) * price),
      isKitchen: hasKitchen(businessId),
      lowStockCount: low.length,
      lowStockItems: low.slice(0, 8).map(shown),
      askedItems: namedIn(question, items).slice(0, 5).map(shown),
      unsoldItems: asksForUnsold(question) ? unsoldOf(businessId, items).map(shown) : undefined,
    };
  },
} as const satisfies Group;
