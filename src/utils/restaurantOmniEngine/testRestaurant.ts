/** For tests: a restaurant of its own for each case, and lines to order. */
import { RestaurantOmniEngine } from "./index.ts";
import type { RestaurantTableSlot, TableOrderItem } from "./types.ts";

let opened = 0;
/** A business that no other test has touched. */
export const newShop = (): string => `restaurant-${++opened}`;

export const line = (
  dishId: string,
  unitPrice: number,
  qty = 1,
  more: Partial<TableOrderItem> = {},
): TableOrderItem => ({
  dishId,
  name: dishId,
  portion: "FULL",
  unitPrice,
  unitMakingCost: 10,
  qty,
  isVeg: true,
  ...more,
});

export const slotOf = (shop: string, tableId: string): RestaurantTableSlot =>
  RestaurantOmniEngine.getTables(shop).find(({ id }) => id === tableId)!;

/** "naan×3", one for each running line. */
export const orderOn = (shop: string, tableId: string): string[] =>
  slotOf(shop, tableId).activeItems.map(({ name, qty }) => `${name}×${qty}`);
