/*
 * Keeps the categories of each outlet's menu: it reads, creates, changes, archives and reorders
 * them. Categories are never deleted here, only archived, so dishes that point to one still find
 * its record. All outlets share one stored list, which is why each function compares the owner
 * before it answers or changes a category. A change checks the permission first, writes the list
 * next and logs last.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { addTo } from "../../utils/books/recordList.ts";
import { allBusinesses } from "../partner/books.ts";
import { categories, dishes, inMenuOrder, ofOutlet } from "./books.ts";
import {
  assertMenuTenantAccess,
  invalid,
  isSameName,
  logMenuChange,
  mayChangeMenu,
  nameOf,
  ownMenuOnly,
  ownRecord,
} from "./rights.ts";
import type { MenuActor, MenuCategory, MenuCategoryChanges, NewMenuCategory, OutletRecord } from "./types.ts";

const longestName = 80;

/**
 * Leaves out archived categories unless asked for them. Inactive ones are included, so a caller
 * that shows the menu to guests has to look at `isActive` itself.
 */
export const getMenuCategories = (businessId: string, restaurantId: string, includeArchived = false): MenuCategory[] =>
  inMenuOrder(categories, businessId, restaurantId).filter(({ isArchived }) => includeArchived || !isArchived);

export const getRestaurantMenuCategories = (businessId: string, restaurantId: string): MenuCategory[] =>
  getMenuCategories(businessId, restaurantId);

/** Archived ones are found too; one of another outlet is refused. */
export function getMenuCategoryById(
  categoryId: string,
  businessId: string,
  restaurantId: string,
): MenuCategory | undefined {
  const category = storedCategory(categoryId);
  // An unknown id gives undefined, but a category of another outlet goes through the access check,
  // so the two cases end differently.
  if (category) assertMenuTenantAccess(category.businessId, category.restaurantId, businessId, restaurantId);
  return category;
}

export function createMenuCategory(input: NewMenuCategory, actor: MenuActor): MenuCategory {
  mayChangeMenu(actor, "menu.create", "create categories");
  ownMenuOnly(input, actor);
  const name = nameOf(input.name, "Category name is required.");
  if (name.length > longestName) throw invalid(`Category name cannot exceed ${longestName} characters.`);
  if (isNameTaken(name, input)) throw invalid(`A category with name "${name}" already exists for this restaurant.`);

  const { businessId, restaurantId, displayOrder } = input;
  const now = nowIso();
  // Archived categories count for the default place, because they keep their own `displayOrder`:
  // with 3 in use and 1 archived, the new one gets 5. A place of 0 that was sent is kept.
  const category: MenuCategory = {
    categoryId: newId("cat"),
    businessId,
    restaurantId,
    name,
    description: input.description?.trim() ?? "",
    image: input.image,
    displayOrder: displayOrder ?? getMenuCategories(businessId, restaurantId, true).length + 1,
    isActive: input.isActive ?? true,
    isArchived: false,
    createdAt: now,
    updatedAt: now,
  };
  addTo(categories, allBusinesses, [category]);
  logMenuChange(category, actor, "CATEGORY_CREATED", { categoryId: category.categoryId, name });
  return category;
}

export function updateMenuCategory(categoryId: string, changes: MenuCategoryChanges, actor: MenuActor): MenuCategory {
  mayChangeMenu(actor, "menu.update", "update categories");
  const before = ownRecord(storedCategory(categoryId), actor, `Category with ID ${categoryId} not found.`);
  const name = changes.name === undefined ? before.name : nameOf(changes.name, "Category name cannot be empty.");
  // The category's own id is left out of the comparison; otherwise sending its present name along
  // with another change would be refused as taken.
  if (changes.name !== undefined && isNameTaken(name, before, categoryId)) {
    throw invalid(`Another category with name "${name}" already exists.`);
  }

  // `image` is tested with `in` so that sending it as undefined removes the picture, while leaving
  // it out keeps the old one. An empty description clears the text.
  const after: MenuCategory = {
    ...before,
    name,
    description: changes.description?.trim() ?? before.description,
    image: "image" in changes ? changes.image : before.image,
    displayOrder: changes.displayOrder ?? before.displayOrder,
    isActive: changes.isActive ?? before.isActive,
    updatedAt: nowIso(),
  };
  categories.advance(allBusinesses, replaced(categories.read(allBusinesses), before, after));
  logMenuChange(after, actor, "CATEGORY_UPDATED", { categoryId, updates: changes });
  return after;
}

/** The category leaves the menu; its dishes stay as they are and wait for another one. */
export function archiveMenuCategory(
  categoryId: string,
  actor: MenuActor,
): { success: true; categoryId: string; affectedItemsCount: number } {
  mayChangeMenu(actor, "menu.delete", "archive categories");
  const before = ownRecord(storedCategory(categoryId), actor, `Category ${categoryId} not found.`);

  // It is made inactive as well, so code that looks only at `isActive` leaves it out too.
  const after = { ...before, isArchived: true, isActive: false, updatedAt: nowIso() };
  categories.advance(allBusinesses, replaced(categories.read(allBusinesses), before, after));
  const isOwn = ofOutlet(before.businessId, before.restaurantId);
  // The dishes are only counted, for the answer and the log; none of them is written.
  const affectedItemsCount = dishes
    .read(allBusinesses)
    .filter((dish) => isOwn(dish) && dish.categoryId === categoryId).length;
  logMenuChange(after, actor, "CATEGORY_ARCHIVED", { categoryId, categoryName: before.name, affectedItemsCount });
  return { success: true, categoryId, affectedItemsCount };
}

/** Each category takes the place that it has in the list; one that is not in the list keeps its own. */
export function reorderMenuCategories(
  categoryIds: readonly string[],
  businessId: string,
  restaurantId: string,
  actor: MenuActor,
): MenuCategory[] {
  mayChangeMenu(actor, "menu.update", "reorder categories");
  ownMenuOnly({ businessId, restaurantId }, actor);
  // Places start at 1, so ["b", "a"] gives b 1 and a 2. An id that comes twice takes its last
  // place.
  const places = new Map(categoryIds.map((categoryId, at) => [categoryId, at + 1]));
  const isOwn = ofOutlet(businessId, restaurantId);
  const updatedAt = nowIso();
  categories.advance(
    allBusinesses,
    categories.read(allBusinesses).map((category) => {
      const displayOrder = places.get(category.categoryId);
      // Because no place is 0, a falsy value can only mean that the category is not in the list.
      // The owner is compared too, so ids of another outlet change nothing.
      return displayOrder && isOwn(category) ? { ...category, displayOrder, updatedAt } : category;
    }),
  );
  // The count is the number of ids sent, which may be more than the number of categories that got
  // a place.
  logMenuChange({ businessId, restaurantId }, actor, "CATEGORY_REORDERED", { count: categoryIds.length });
  return getMenuCategories(businessId, restaurantId);
}

/**
 * Searches all outlets and archived categories too, so whoever calls it must check the owner
 * before using the result.
 */
const storedCategory = (categoryId: string): MenuCategory | undefined =>
  categories.read(allBusinesses).find((category) => category.categoryId === categoryId);

/** An archived category's name may be used again. */
const isNameTaken = (name: string, { businessId, restaurantId }: OutletRecord, exceptId?: string): boolean =>
  getMenuCategories(businessId, restaurantId).some(
    (category) => category.categoryId !== exceptId && isSameName(category.name, name),
  );
