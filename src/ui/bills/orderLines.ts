/** What taps do to the lines of an order: one more plate, half instead of full. */
import { halfPlateShare, usualHalfPrice } from "../../shared/dishPrices.ts";
import { roundRupee } from "../../shared/money.ts";
import { addLine, dishCost, dishPrice, joinNotes, sellsHalf } from "../../utils/restaurantOmniEngine/lines.ts";
import type { DishPortion, MenuDish, TableOrderItem } from "../../utils/restaurantOmniEngine/types.ts";

/** One plate of a dish. */
export const dishLine = (dish: MenuDish, portion: DishPortion): TableOrderItem => ({
  dishId: dish.id,
  name: dish.name,
  portion,
  unitPrice: dishPrice(dish, portion),
  unitMakingCost: dishCost(dish, portion),
  qty: 1,
  isVeg: dish.isVeg,
});

/** Equal lines become one again after a change of price or portion; both notes reach the kitchen. */
export const joined = (lines: readonly TableOrderItem[]): TableOrderItem[] =>
  lines.reduce<TableOrderItem[]>((sum, line) => addLine(sum, line, joinNotes), []);

/** Half becomes full and back; `dish` is missing when it has left the menu. */
export function otherPortion(line: TableOrderItem, dish: MenuDish | undefined): TableOrderItem {
  const portion = line.portion === "FULL" ? "HALF" : "FULL";
  if (!dish) {
    const price = portion === "HALF" ? line.unitPrice * halfPlateShare : line.unitPrice / halfPlateShare;
    return { ...line, portion, unitPrice: Math.max(1, roundRupee(price)) };
  }
  const unitPrice = portion === "HALF" && !sellsHalf(dish) ? usualHalfPrice(dish.fullPrice) : dishPrice(dish, portion);
  return { ...line, portion, unitPrice, unitMakingCost: dishCost(dish, portion) };
}
