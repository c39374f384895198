/** How the menu is sorted, filtered and counted on its screen. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { oncePerVersion } from "../../../shared/lists.ts";
import { isDishFound } from "../../../ui/dishes/isDishFound.ts";
import { hasPlateCount, type MenuDish, type RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { categoryKey } from "../../../utils/restaurantOmniEngine/menuWords.ts";

export const everyCategory = "All";
export const uncategorized = "Uncategorized";

export type Availability = "ALL" | "AVAILABLE" | "OUT_OF_STOCK";

export interface MenuFilter {
  /** `everyCategory`, `uncategorized` or a category's name. */
  category: string;
  availability: Availability;
  search: string;
}

export interface MenuSection {
  name: string;
  dishes: MenuDish[];
}

export const isSameCategory = (a: string | undefined, b: string | undefined): boolean =>
  categoryKey(a) === categoryKey(b);

/** The category as the shop's list spells it; a dish outside the list is uncategorized. */
export const homeOf = (dish: Pick<MenuDish, "category">, categories: readonly string[]): string =>
  categories.find((name) => isSameCategory(name, dish.category)) ?? uncategorized;

/** Every dish in its section, the sections in the shop's order and dishes in menu order. */
export function menuSections(
  menu: readonly MenuDish[],
  categories: readonly string[],
  { category, availability, search }: MenuFilter,
): MenuSection[] {
  const text = search.trim().toLowerCase();
  const sections = new Map([...categories, uncategorized].map((name) => [name, [] as MenuDish[]]));
  for (const dish of menu) {
    const isWanted =
      (availability === "ALL" || dish.isAvailable === (availability === "AVAILABLE")) && isDishFound(dish, text);
    if (isWanted) sections.get(homeOf(dish, categories))!.push(dish);
  }
  if (category !== everyCategory) return [{ name: category, dishes: sections.get(category) ?? [] }];
  const showsEmpty = !text && availability === "ALL";
  return [...sections]
    .map(([name, dishes]) => ({ name, dishes }))
    .filter(({ name, dishes }) => dishes.length > 0 || (showsEmpty && name !== uncategorized));
}

export interface MenuCounts {
  available: number;
  outOfStock: number;
  lowStock: number;
  /** Dishes of each category, the uncategorized ones among them. */
  byCategory: Record<string, number>;
}

export function menuCounts(menu: readonly MenuDish[], categories: readonly string[]): MenuCounts {
  const counts: MenuCounts = { available: 0, outOfStock: 0, lowStock: 0, byCategory: {} };
  for (const dish of menu) {
    if (dish.isAvailable) counts.available++;
    else counts.outOfStock++;
    if (dish.stockQty >= 1 && isRunningOut(dish)) counts.lowStock++;
    const home = homeOf(dish, categories);
    counts.byCategory[home] = (counts.byCategory[home] ?? 0) + 1;
  }
  return counts;
}

const soldByDay = oncePerVersion((_bills: readonly RestaurantBill[]) => new Map<DayKey, Record<string, number>>());

/** Plates of each dish on the day's approved bills; a half plate counts like a full one. */
export function platesSold(bills: readonly RestaurantBill[], day: DayKey): Readonly<Record<string, number>> {
  const days = soldByDay(bills);
  let sold = days.get(day);
  if (!sold) {
    sold = {};
    for (const { approvalStatus, items } of madeOn(bills, day)) {
      if (approvalStatus && approvalStatus !== "APPROVED") continue;
      for (const { dishId, qty } of items) sold[dishId] = (sold[dishId] ?? 0) + qty;
    }
    days.set(day, sold);
  }
  return sold;
}

export const platesInStock = (dish: Pick<MenuDish, "stockQty">): number => dish.stockQty ?? 25;

/** Only where somebody has counted. */
export const isRunningOut = (dish: MenuDish): boolean => hasPlateCount(dish) && platesInStock(dish) <= 5;

export const needsCare = (dish: MenuDish, home: string): boolean =>
  dish.isAvailable && (home === uncategorized || isRunningOut(dish));
