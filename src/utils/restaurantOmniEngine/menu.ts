/** Dishes of the menu: prices, costs, plates in stock, order. */
import { usualMakingCost } from "../../shared/dishPrices.ts";
import { suggestFoodIcon } from "../../shared/foodIcons.ts";
import { positive } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { roundRupee } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import type { RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { changeRestaurant, loadState, type RestaurantDraft } from "./books.ts";
import { categoriesOf, DEFAULT_RESTAURANT_MENU_CATEGORIES, getCategories, isListed } from "./categories.ts";
import { dishCost } from "./lines.ts";
import { categoryKey } from "./menuWords.ts";
import { hasPlateCount, rankAfter, rankBefore, usualPlates } from "./merge/dishes.ts";
import type { MenuImportItem, NewDish } from "./payloads.ts";
import { moveToRecycleBin } from "./recycleBin.ts";
import { pushServerImmediate } from "./sync.ts";
import type { MenuDish } from "./types.ts";

/** A stored list keeps its order; dishes with a `sortOrder` stand at that place. */
function inDisplayOrder(menu: readonly MenuDish[]): MenuDish[] {
  const places = new Map(menu.map((dish, place) => [dish, dish.sortOrder ?? place]));
  return [...menu].sort((a, b) => places.get(a)! - places.get(b)!);
}

export const getMenu = (businessId: string): MenuDish[] => inDisplayOrder(loadState(businessId).menu);

export function addDish(businessId: string, payload: NewDish): MenuDish {
  return changeRestaurant(businessId, (books) => {
    const name = payload.name.trim();
    const fullMakingCost = positive(payload.fullMakingCost ?? payload.makingCost);
    const supportsHalf = !!payload.supportsHalf;
    const stockQty = payload.stockQty === undefined ? usualPlates : positive(payload.stockQty);
    return books.add("menu", {
      id: newId("dish", 3),
      name,
      category: payload.category ?? "",
      isVeg: payload.isVeg ?? true,
      supportsHalf,
      ...(supportsHalf && {
        halfPrice: payload.halfPrice,
        halfMakingCost: positive(payload.halfMakingCost ?? dishCost({ fullMakingCost }, "HALF")),
      }),
      fullPrice: payload.fullPrice ?? 0,
      fullMakingCost,
      makingCost: fullMakingCost,
      stockQty,
      stock: { counted: stockQty, countedAt: books.now, sold: {}, isSet: stockQty > 0 && stockQty !== usualPlates },
      isAvailable: payload.isAvailable ?? true,
      ...(payload.imageUrl && { imageUrl: payload.imageUrl }),
      foodIcon: payload.foodIcon || suggestFoodIcon(name, payload.category),
      listRank: rankBefore(books.state.menu),
    });
  });
}

export function updateDish(businessId: string, dishId: string, updates: Partial<MenuDish>): MenuDish | null {
  const updated = changeRestaurant(businessId, (books) => {
    const dish = books.find("menu", dishId);
    if (!dish) return null;
    const makingCost = updates.fullMakingCost ?? updates.makingCost;
    const fullMakingCost = makingCost === undefined ? (dish.fullMakingCost ?? dish.makingCost) : positive(makingCost);
    const next: MenuDish = { ...dish, ...updates, id: dish.id, fullMakingCost, makingCost: fullMakingCost };
    next.halfMakingCost = updates.halfMakingCost === undefined ? dish.halfMakingCost : positive(updates.halfMakingCost);
    // A removed photo has to say so: a dish without one leaves the others' photo alone.
    if ("imageUrl" in updates && !updates.imageUrl) next.imageUrl = null;
    next.stockQty = updates.stockQty === undefined ? dish.stockQty : positive(updates.stockQty);
    if (updates.stockQty !== undefined) {
      // None, and on sale all the same: the owner does not count it.
      const isSet = next.stockQty > 0 || !updates.isAvailable;
      next.stock = { counted: next.stockQty, countedAt: stampAfter(books.now, dish.stock?.countedAt), sold: {}, isSet };
    }
    const isSoldOut = next.stockQty === 0 && hasPlateCount(next);
    next.isAvailable = updates.isAvailable ?? (isSoldOut ? false : dish.isAvailable);
    if (next.isAvailable !== dish.isAvailable) {
      next.availabilityChangedAt = stampAfter(books.now, dish.availabilityChangedAt);
    }
    return books.put("menu", next);
  });
  if (updated) pushServerImmediate(businessId);
  return updated;
}

export const toggleDishAvailability = (businessId: string, dishId: string): MenuDish | null =>
  changeRestaurant(businessId, (books) => {
    const dish = books.find("menu", dishId);
    if (!dish) return null;
    const availabilityChangedAt = stampAfter(books.now, dish.availabilityChangedAt);
    const next: MenuDish = { ...dish, isAvailable: !dish.isAvailable, availabilityChangedAt };
    // There is more of it than was counted, and nobody has said how much.
    if (next.isAvailable && next.stockQty === 0) {
      const countedAt = stampAfter(books.now, dish.stock?.countedAt);
      next.stock = { counted: 0, countedAt, sold: {}, isSet: false };
    }
    return books.note("menu", next);
  });

export function softDeleteMenuDish(businessId: string, dishId: string, deletedBy = "Owner"): RecycleBinEntry | null {
  const entry = moveToRecycleBin(businessId, "MENU_ITEM", dishId, deletedBy, (dish) => ({
    title: `${dish.name} (${dish.category})`,
    subtitle: `${dish.isVeg ? "Veg" : "Non-Veg"} · Full ₹${dish.fullPrice}`,
    amount: dish.fullPrice,
  }));
  if (entry) pushServerImmediate(businessId);
  return entry;
}

export function reorderMenuDishes(businessId: string, orderedDishIds: string[]): MenuDish[] {
  const menu = changeRestaurant(businessId, (books) => {
    const shown = inDisplayOrder(books.state.menu);
    const named = [...new Set(orderedDishIds)].flatMap((id) => shown.find((dish) => dish.id === id) ?? []);
    return storeOrder(books, [...named, ...shown.filter((dish) => !named.includes(dish))]);
  });
  pushServerImmediate(businessId);
  return menu;
}

/** Only dishes that change their place are written, so that only they travel. */
function storeOrder(books: RestaurantDraft, menu: readonly MenuDish[]): MenuDish[] {
  const ordered = menu.map((dish, place) =>
    dish.sortOrder === place && dish.listRank === place
      ? dish
      : books.put("menu", { ...dish, sortOrder: place, listRank: place }),
  );
  books.state.menu = ordered;
  return ordered;
}

/** The dragged dish takes the place that the target had. */
function moved(menu: readonly MenuDish[], draggedId: string, targetId: string): MenuDish[] | undefined {
  const from = menu.findIndex((dish) => dish.id === draggedId);
  const to = menu.findIndex((dish) => dish.id === targetId);
  if (from < 0 || to < 0 || from === to) return undefined;
  return menu.toSpliced(from, 1).toSpliced(to, 0, menu[from]!);
}

export function moveMenuDishRelative(businessId: string, draggedId: string, targetId: string): MenuDish[] {
  const menu = getMenu(businessId);
  const order = moved(menu, draggedId, targetId);
  return order
    ? reorderMenuDishes(
        businessId,
        order.map((dish) => dish.id),
      )
    : menu;
}

export function moveDishToCategory(
  businessId: string,
  dishId: string,
  targetCategory: string,
  insertBeforeDishId?: string,
): { dish: MenuDish | null; menu: MenuDish[]; categories: string[] } {
  const isMoved = changeRestaurant(businessId, (books) => {
    const dish = books.find("menu", dishId);
    if (!dish) return false;
    const category = targetCategory.trim() || "Uncategorized";
    const categories = categoriesOf(books.state);
    books.put("menu", { ...dish, category });
    if (categoryKey(category) !== "uncategorized" && !isListed(categories, category)) {
      books.setCategories([...categories, category], [...categories, category]);
    }
    const order = insertBeforeDishId && moved(books.state.menu, dishId, insertBeforeDishId);
    if (order) storeOrder(books, order);
    return true;
  });
  if (isMoved) pushServerImmediate(businessId);
  const menu = getMenu(businessId);
  const dish = menu.find(({ id }) => id === dishId) ?? null;
  return { dish, menu, categories: getCategories(businessId) };
}

export function bulkImportMenuDishes(
  businessId: string,
  items: MenuImportItem[],
): { addedCount: number; categoriesAdded: string[] } {
  const imported = changeRestaurant(businessId, (books) => {
    const known = new Set([...DEFAULT_RESTAURANT_MENU_CATEGORIES, ...books.state.customCategories]);
    const categoriesAdded: string[] = [];
    let addedCount = 0;
    for (const item of items) {
      const dish = importedDish(item, addedCount, rankAfter(books.state.menu));
      if (!dish) continue;
      books.add(
        "menu",
        { ...dish, stock: { counted: dish.stockQty, countedAt: books.now, sold: {}, isSet: false } },
        { atEnd: true },
      );
      addedCount++;
      if (known.has(dish.category)) continue;
      known.add(dish.category);
      categoriesAdded.push(dish.category);
    }
    if (categoriesAdded.length > 0) {
      books.setCategories(books.state.menuCategories, [...books.state.customCategories, ...categoriesAdded]);
    }
    return { addedCount, categoriesAdded };
  });
  if (imported.addedCount > 0) pushServerImmediate(businessId);
  return imported;
}

function importedDish(item: MenuImportItem, position: number, listRank: number): MenuDish | undefined {
  const name = item.name?.trim();
  const price = Number(item.fullPrice) || 0;
  if (!name || !Number.isFinite(price)) return undefined;
  const category = item.category?.trim() || "Main Course";
  const fullPrice = Math.max(1, roundRupee(price));
  const supportsHalf = !!item.supportsHalf && Number(item.halfPrice) > 0;
  const cost = Number(item.fullMakingCost ?? item.makingCost);
  const fullMakingCost = cost > 0 && Number.isFinite(cost) ? roundRupee(cost) : usualMakingCost(fullPrice);
  const halfCost = Number(item.halfMakingCost);
  return {
    id: `${newId("dish", 5)}_${position}`,
    name,
    category,
    isVeg: item.isVeg !== false,
    supportsHalf,
    ...(supportsHalf && {
      halfPrice: Math.max(1, roundRupee(Number(item.halfPrice))),
      halfMakingCost: halfCost > 0 ? roundRupee(halfCost) : dishCost({ fullMakingCost }, "HALF"),
    }),
    fullPrice,
    fullMakingCost,
    makingCost: fullMakingCost,
    stockQty: usualPlates,
    isAvailable: true,
    ...(item.imageUrl && { imageUrl: item.imageUrl }),
    foodIcon: item.foodIcon || suggestFoodIcon(name, category),
    listRank,
  };
}
