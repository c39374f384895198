/**
 * Dishes: the later edit wins, and of what is on sale the later word; photos travel only when they changed, plates sold
 * anywhere are taken off.
 */
import { listOf } from "../../../shared/lists.ts";
import type { DishStock, MenuDish } from "../types.ts";
import { isSame, laterRecord } from "./records.ts";

export function joinDishes(stored: MenuDish, arrived: MenuDish): MenuDish {
  const latest = laterRecord(stored, arrived);
  const dish = { ...latest };
  // A dish without its photo says nothing about the photo; a removed one arrives as null.
  if (dish.imageUrl === undefined && stored.imageUrl !== undefined) dish.imageUrl = stored.imageUrl;
  const [there = "", here = ""] = [stored.availabilityChangedAt, arrived.availabilityChangedAt];
  if (there !== here) {
    const { isAvailable, availabilityChangedAt } = there > here ? stored : arrived;
    Object.assign(dish, { isAvailable, availabilityChangedAt });
  }
  const stock = joinStock(stored.stock, arrived.stock);
  return stock ? withStock(dish, stock) : dish;
}

function joinStock(a: DishStock | undefined, b: DishStock | undefined): DishStock | undefined {
  if (!a || !b) return a ?? b;
  if (a.countedAt !== b.countedAt) return a.countedAt > b.countedAt ? a : b;
  const sold = { ...a.sold };
  for (const [device, plates] of Object.entries(b.sold)) sold[device] = Math.max(sold[device] ?? plates, plates);
  return { ...b, sold };
}

/** Whether a copy knows of plates sold that another one lacks, or that it was taken off sale: the time of a dish tells of neither. */
export const knowsMoreOfSale = (dish: MenuDish, other: MenuDish | undefined): boolean =>
  !isSame(joinStock(other?.stock, dish.stock), other?.stock) ||
  (dish.availabilityChangedAt ?? "") > (other?.availabilityChangedAt ?? "");

export function withStock(dish: MenuDish, stock: DishStock): MenuDish {
  const sold = Object.values(stock.sold).reduce((sum, plates) => sum + plates, 0);
  const stockQty = Math.max(0, stock.counted - sold);
  return { ...dish, stock, stockQty, ...(stockQty === 0 && hasPlateCount({ stock }) && { isAvailable: false }) };
}

/** What a dish begins with when nobody says how many plates there are. */
export const usualPlates = 25;

/** Whether the plates left mean something; older books don't say who counted. */
export const hasPlateCount = ({ stock, stockQty }: Partial<Pick<MenuDish, "stock" | "stockQty">>): boolean =>
  stock?.isSet ?? (stock?.counted ?? stockQty ?? usualPlates) !== usualPlates;

export const stockCountOf = (dish: MenuDish): DishStock =>
  dish.stock ?? { counted: Number(dish.stockQty) || 0, countedAt: dish.updatedAt ?? "", sold: {} };

/** The stored order: by rank, dishes without one where they stand. */
export function inMenuOrder(menu: readonly MenuDish[]): MenuDish[] {
  let isOrdered = true;
  let last = Number.NEGATIVE_INFINITY;
  for (const dish of menu) {
    const rank = dish.listRank ?? last;
    if (rank < last) isOrdered = false;
    last = rank;
  }
  if (isOrdered) return menu as MenuDish[];
  return menu
    .map((dish, place) => ({ dish, rank: dish.listRank ?? place }))
    .sort((a, b) => a.rank - b.rank || (a.dish.id < b.dish.id ? -1 : 1))
    .map(({ dish }) => dish);
}

/** A rank before or after every dish of the menu. */
export const rankBefore = (menu: readonly MenuDish[]): number => Math.min(0, ...ranksOf(menu)) - 1;
export const rankAfter = (menu: readonly MenuDish[]): number => Math.max(-1, ...ranksOf(menu)) + 1;
const ranksOf = (menu: readonly MenuDish[]) => listOf<MenuDish>(menu).map((dish, place) => dish.listRank ?? place);
