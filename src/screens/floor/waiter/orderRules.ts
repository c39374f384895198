/** What a waiter sees of floor and menu, and what the order in hand comes to. */
import { sumOf } from "../../../shared/money.ts";
import { isDishFound, isInCategory } from "../../../ui/dishes/isDishFound.ts";
import {
  type DishPortion,
  type MenuDish,
  type RestaurantTableSlot,
  resolveTableFloorZone,
  type TableOrderItem,
} from "../../../utils/restaurantOmniEngine/index.ts";

export type TableFilter = "ALL" | "VACANT" | "BUSY" | "BOOKED";

/** Parcel and online counters stand in no dining zone, so only "ALL" shows them. */
export function findTables(tables: readonly RestaurantTableSlot[], status: TableFilter, zone: string) {
  return tables.filter((slot) => {
    if (zone !== "ALL" && resolveTableFloorZone(slot) !== zone) return false;
    const isBusy = slot.status === "OCCUPIED" || slot.status === "BILL_PRINTED";
    return status === "ALL" || (status === "BUSY" ? isBusy : slot.status === status);
  });
}

export type Diet = "ALL" | "VEG" | "NON_VEG";

export interface DishFilter {
  category: string;
  diet: Diet;
  search: string;
}

export function findDishes(menu: readonly MenuDish[], { category, diet, search }: DishFilter): MenuDish[] {
  const text = search.trim().toLowerCase();
  return menu.filter(
    (dish) =>
      isInCategory(dish, category) && (diet === "ALL" || dish.isVeg === (diet === "VEG")) && isDishFound(dish, text),
  );
}

export const totalOf = (lines: readonly TableOrderItem[]): number =>
  sumOf(lines, ({ unitPrice, qty }) => unitPrice * qty);

export const platesOf = (lines: readonly TableOrderItem[], dishId?: string, portion?: DishPortion): number =>
  sumOf(
    lines.filter((line) => (!dishId || line.dishId === dishId) && (!portion || line.portion === portion)),
    ({ qty }) => qty,
  );

/** One plate more or less; the last one takes the line away. */
export function stepped(
  lines: readonly TableOrderItem[],
  dishId: string,
  portion: DishPortion,
  by: 1 | -1,
): TableOrderItem[] {
  const place = lines.findLastIndex((line) => line.dishId === dishId && line.portion === portion);
  const line = lines[place];
  if (!line) return [...lines];
  return line.qty + by > 0 ? lines.with(place, { ...line, qty: line.qty + by }) : lines.toSpliced(place, 1);
}
