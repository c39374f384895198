/** Everything that a shop or a kitchen has on its shelves, as one list. */
import type { RawMaterial } from "../../engines/rawMaterials/kitchenInventoryTypes.ts";
import { nameOfMaterial } from "../../engines/rawMaterials/kitchenStockRules.ts";
import { piecesOf, type StockState, stateOnShelf, stockStateOf } from "../../ui/shop/stockHealth.ts";
import type { StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { hasPlateCount, type MenuDish } from "../../utils/restaurantOmniEngine/index.ts";

export interface StockBreakdownRow {
  id: string;
  name: string;
  category: string;
  qtyDisplay: string;
  unit: string;
  status: StockState;
  targetView: string;
}

const lowPlates = 5;

export const shopStockRows = (businessId: string, items: readonly StockItem[]): StockBreakdownRow[] =>
  items.flatMap((item) => {
    const status = stateOnShelf(businessId, item);
    if (!status) return [];
    return {
      id: `ret_${item.id}`,
      name: item.name,
      category: item.category,
      qtyDisplay: String(piecesOf(item)),
      unit: item.unit,
      status,
      targetView: "inventory",
    };
  });

export const kitchenStockRows = (
  materials: readonly RawMaterial[],
  dishes: readonly MenuDish[],
): StockBreakdownRow[] => [...materials.map(materialRow), ...dishes.map(dishRow)];

function materialRow(material: RawMaterial): StockBreakdownRow {
  const quantity = piecesOf(material);
  return {
    id: `raw_${material.id}`,
    name: nameOfMaterial(material),
    category: "Raw Material (Kachha Maal)",
    qtyDisplay: String(quantity),
    unit: material.unit,
    status: stockStateOf(quantity, material.minAlertQty),
    targetView: "restaurant-menu:KACHHA_MAAL",
  };
}

/** A dish without a plate count is simply ready or not. */
function dishRow(dish: MenuDish): StockBreakdownRow {
  const isCounted = hasPlateCount(dish);
  const plates = isCounted ? Math.max(0, dish.stockQty) : dish.isAvailable ? 1 : 0;
  const status = dish.isAvailable ? stockStateOf(plates, isCounted ? lowPlates : 0) : "OUT_OF_STOCK";
  return {
    id: `dish_${dish.id}`,
    name: dish.name,
    category: `Ready Menu · ${dish.category}`,
    qtyDisplay: isCounted ? String(plates) : dish.isAvailable ? "Ready" : "0",
    unit: isCounted ? "Plates" : "Status",
    status,
    targetView: "restaurant-menu:READY_MENU",
  };
}
