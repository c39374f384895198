/** Plates sold of each dish, and the rates that its row can change. */
import { usualMakingCost } from "../../../shared/dishPrices.ts";
import { parseAmount, roundRupee } from "../../../shared/money.ts";
import { nameKey } from "../../../shared/phones.ts";
import {
  type MenuDish,
  type NewDish,
  type RestaurantBill,
  sellsHalf,
} from "../../../utils/restaurantOmniEngine/index.ts";

export interface DishSalesRow {
  key: string;
  name: string;
  isVeg: boolean;
  /** Missing: not sold by the half. */
  halfPrice: number | undefined;
  fullPrice: number | undefined;
  halfPlates: number;
  fullPlates: number;
  totalPlates: number;
  menuDishId?: string;
}

/** Most sold first. A dish that has left the menu keeps the prices it was sold at. */
export function dishSales(bills: readonly RestaurantBill[], menu: readonly MenuDish[]): DishSalesRow[] {
  const byId = new Map(menu.map((dish) => [dish.id, dish]));
  const byName = new Map(menu.map((dish) => [nameKey(dish.name), dish]));
  const rows = new Map<string, DishSalesRow>();
  for (const line of bills.flatMap(({ items }) => items)) {
    const dish = byId.get(line.dishId) ?? byName.get(nameKey(line.name));
    const key = dish?.id ?? `sold_${nameKey(line.name)}`;
    const row: DishSalesRow = rows.get(key) ?? {
      key,
      name: dish?.name ?? line.name,
      isVeg: dish?.isVeg ?? line.isVeg,
      halfPrice: dish && sellsHalf(dish) ? dish.halfPrice : undefined,
      fullPrice: dish?.fullPrice,
      halfPlates: 0,
      fullPlates: 0,
      totalPlates: 0,
      ...(dish && { menuDishId: dish.id }),
    };
    const plates = Number(line.qty) || 0;
    if (line.portion === "HALF") row.halfPlates += plates;
    else row.fullPlates += plates;
    row.totalPlates += plates;
    if (!dish && line.portion === "HALF") row.halfPrice ??= line.unitPrice;
    if (!dish && line.portion !== "HALF") row.fullPrice ??= line.unitPrice;
    rows.set(key, row);
  }
  return [...rows.values()].sort((a, b) => b.totalPlates - a.totalPlates);
}

export interface Rates {
  half: number | undefined;
  full: number;
}

/** What is typed, else the present rate. A dish that is sold whole gets a half plate only when a rate is typed for it. */
export function typedRates(row: Pick<DishSalesRow, "halfPrice" | "fullPrice">, half: string, full: string): Rates {
  const rate = (typed: string, present: number | undefined, usual: number) =>
    Math.max(1, roundRupee(isNumber(typed) ? parseAmount(typed) : (present ?? usual)));
  const hasHalf = row.halfPrice !== undefined || isNumber(half);
  return { half: hasHalf ? rate(half, row.halfPrice, 100) : undefined, full: rate(full, row.fullPrice, 180) };
}

const isNumber = (typed: string): boolean =>
  typed.trim() !== "" && Number.isFinite(Number(typed.replace(/[₹,\s]/g, "")));

export const rateChanges = ({ half, full }: Rates): Partial<MenuDish> => ({
  fullPrice: full,
  ...(half !== undefined && { supportsHalf: true, halfPrice: half }),
});

/** The dish for the menu, when something was sold that is not on it. */
export const newDishOf = ({ name, isVeg }: Pick<DishSalesRow, "name" | "isVeg">, rates: Rates): NewDish => ({
  name,
  category: /thali/i.test(name) ? "Combos" : "Main Course",
  isVeg,
  ...rateChanges(rates),
  makingCost: usualMakingCost(rates.full),
  stockQty: 25,
  isAvailable: true,
});
