/** The menu's categories: six to begin with, then what the shop makes of them. */
import { changeRestaurant, loadState, type RestaurantDraft } from "./books.ts";
import { categoryKey, DEFAULT_MENU_CATEGORIES, distinctNames } from "./menuWords.ts";
import type { RestaurantOmniState } from "./types.ts";

export { DEFAULT_MENU_CATEGORIES as DEFAULT_RESTAURANT_MENU_CATEGORIES };

type Categorised = Pick<RestaurantOmniState, "menuCategories" | "customCategories" | "menu">;

export const categoriesOf = ({ menuCategories, customCategories, menu }: Categorised): string[] =>
  distinctNames([
    ...(menuCategories ?? [...DEFAULT_MENU_CATEGORIES, ...(customCategories ?? [])]),
    ...menu.map((dish) => dish.category),
  ]).filter((name) => categoryKey(name) !== "uncategorized");

export const getCategories = (businessId: string): string[] => categoriesOf(loadState(businessId));

export const isListed = (names: readonly string[], name: string): boolean =>
  names.some((known) => categoryKey(known) === categoryKey(name));

export function addCategory(businessId: string, categoryName: string): string[] {
  changeRestaurant(businessId, (books) => {
    const name = categoryName.trim();
    const names = categoriesOf(books.state);
    if (!name || isListed(names, name)) return;
    books.setCategories([...names, name], [...books.state.customCategories, name]);
  });
  return getCategories(businessId);
}

export function renameCategory(
  businessId: string,
  oldName: string,
  newName: string,
): { categories: string[]; updatedDishesCount: number } {
  const from = categoryKey(oldName);
  const to = newName.trim();
  if (!from || !to) return { categories: getCategories(businessId), updatedDishesCount: 0 };
  return changeRestaurant(businessId, (books) => {
    const renamed = categoriesOf(books.state).map((name) => (categoryKey(name) === from ? to : name));
    const categories = distinctNames(renamed);
    const updatedDishesCount = moveDishes(books, from, to);
    books.setCategories(categories, categories);
    return { categories, updatedDishesCount };
  });
}

function moveDishes(books: RestaurantDraft, from: string, to: string): number {
  const dishes = books.state.menu.filter((dish) => categoryKey(dish.category) === from);
  for (const dish of dishes) books.put("menu", { ...dish, category: to });
  return dishes.length;
}

export function reorderCategories(businessId: string, orderedCategories: string[]): string[] {
  return changeRestaurant(businessId, (books) => {
    const categories = distinctNames(orderedCategories);
    books.setCategories(categories, categories);
    return categories;
  });
}

/** Dishes of the category move to another one: the given, else the first that is left, else "General". */
export function deleteCategory(
  businessId: string,
  categoryName: string,
  reassignTo?: string,
): { categories: string[]; reassignedCount: number } {
  return changeRestaurant(businessId, (books) => {
    const gone = categoryKey(categoryName);
    const left = categoriesOf(books.state).filter((name) => categoryKey(name) !== gone);
    const hasDishes = books.state.menu.some((dish) => categoryKey(dish.category) === gone);
    const fallback = (reassignTo ?? left[0] ?? "").trim() || "General";
    const categories = hasDishes ? distinctNames([...left, fallback]) : left;
    const reassignedCount = hasDishes ? moveDishes(books, gone, fallback) : 0;
    books.setCategories(categories, categories);
    return { categories, reassignedCount };
  });
}
