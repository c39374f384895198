import { categoryKey } from "../../utils/restaurantOmniEngine/menuWords.ts";
import type { MenuDish } from "../../utils/restaurantOmniEngine/types.ts";

/** By name or category; `text` is trimmed and in lower case. A dish from an old backup may have no category. */
export const isDishFound = ({ name, category }: Pick<MenuDish, "name" | "category">, text: string): boolean =>
  name.toLowerCase().includes(text) || (category ?? "").toLowerCase().includes(text);

/** Every dish is in "All". A menu card that was read in may write "STARTERS" where the shop says "Starters". */
export const isInCategory = (dish: Pick<MenuDish, "category">, category: string): boolean =>
  category === "All" || categoryKey(dish.category) === categoryKey(category);

/** The categories to choose from, "All" first; one without a dish would open an empty list. */
export function categoriesWithDishes(categories: readonly string[], menu: readonly MenuDish[]): string[] {
  const used = new Set(menu.map(({ category }) => categoryKey(category)));
  return ["All", ...categories.filter((name) => used.has(categoryKey(name)))];
}
