/** What concerns a whole menu: changes to many dishes, the check before it goes live, its versions and its counts. */
import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { allBusinesses } from "../partner/books.ts";
import { getMenuAddons } from "./addons.ts";
import { dishes, manifestKey, manifests, ofOutlet } from "./books.ts";
import { getMenuCategories } from "./categories.ts";
import { getRestaurantMenuItems } from "./dishes.ts";
import { isPrice, isVegType, logMenuChange, mayChangeMenu, ownMenuOnly } from "./rights.ts";
import type { MenuActor, MenuItem, MenuManifest, MenuPermission } from "./types.ts";

/**
 * Errors decide both isValid and canPublish; warnings affect neither. The item counts leave
 * archived dishes out.
 */
export interface MenuPublishValidation {
  isValid: boolean;
  canPublish: boolean;
  totalCategories: number;
  activeCategories: number;
  totalItems: number;
  /** Dishes without any error. */
  validItems: number;
  errors: string[];
  warnings: string[];
}

/**
 * Derived from the function, so a count added to getMenuStats appears in this type by itself.
 */
export type MenuStats = ReturnType<typeof getMenuStats>;

/**
 * Pairs each action with the right it needs and the fields it lays over the chosen dishes. The
 * availability rows set flag and status together, because getMenuStats reads both.
 * "CHANGE_CATEGORY" has an empty effect, as its category is known only at the call.
 */
const bulkActions = {
  ACTIVATE: { permission: "menu.update", effect: { isActive: true } },
  DEACTIVATE: { permission: "menu.update", effect: { isActive: false } },
  SET_AVAILABLE: { permission: "menu.availability", effect: { isAvailable: true, availabilityStatus: "AVAILABLE" } },
  SET_OUT_OF_STOCK: {
    permission: "menu.availability",
    effect: { isAvailable: false, availabilityStatus: "OUT_OF_STOCK" },
  },
  SET_TEMP_UNAVAILABLE: {
    permission: "menu.availability",
    effect: { isAvailable: false, availabilityStatus: "TEMP_UNAVAILABLE" },
  },
  CHANGE_CATEGORY: { permission: "menu.update", effect: {} },
  ARCHIVE: { permission: "menu.delete", effect: { isArchived: true, isActive: false } },
} as const satisfies Record<string, { permission: MenuPermission; effect: Partial<MenuItem> }>;

/**
 * Taken from the keys of the table, so a new row there is at once an allowed action.
 */
export type MenuBulkAction = keyof typeof bulkActions;

export interface MenuBulkActionRequest {
  itemIds: readonly string[];
  action: MenuBulkAction;
  /** Where "CHANGE_CATEGORY" puts the dishes. */
  targetCategoryId?: string;
}

/**
 * Checks the right and the outlet once, then changes the chosen dishes in a single write. Ids that
 * are unknown or belong to another outlet are passed over without an error: three ids, one of them
 * from elsewhere, give an affectedCount of 2.
 */
export function applyMenuBulkAction(
  { itemIds, action, targetCategoryId }: MenuBulkActionRequest,
  businessId: string,
  restaurantId: string,
  actor: MenuActor,
): { affectedCount: number; action: MenuBulkAction } {
  // An action that the table lacks gets the right and the empty effect of "CHANGE_CATEGORY".
  const { permission, effect } = bulkActions[action] ?? bulkActions.CHANGE_CATEGORY;
  mayChangeMenu(actor, permission, "change these menu items");
  ownMenuOnly({ businessId, restaurantId }, actor);
  // As a set, repeated ids do no harm: a dish named twice is counted once.
  const wanted = new Set(itemIds);
  // A target category sent along with another action is ignored.
  const moved = action === "CHANGE_CATEGORY" && targetCategoryId ? { categoryId: targetCategoryId } : {};
  const affectedCount = changeDishes(businessId, restaurantId, ({ itemId }) => wanted.has(itemId), {
    ...effect,
    ...moved,
  });
  // This is logged even when no dish matched, with a count of 0.
  logMenuChange({ businessId, restaurantId }, actor, "MENU_BULK_ACTION", { action, affectedCount, itemIds });
  return { affectedCount, action };
}

/** Changes the outlet's dishes that are meant, and answers how many these are. */
function changeDishes(
  businessId: string,
  restaurantId: string,
  isMeant: (dish: MenuItem) => boolean,
  changes: Partial<MenuItem>,
): number {
  // The list holds the dishes of other outlets too, so each one is tested for its owner before the
  // caller's condition is asked.
  const isOwn = ofOutlet(businessId, restaurantId);
  // Taken once, so that dishes changed together carry the same time.
  const updatedAt = nowIso();
  let count = 0;
  // Dishes that are not meant go back as the same objects in the same places, since the whole list
  // is written again. A match counts even if it already had the new values, and its updatedAt
  // moves on as well.
  const after = dishes.read(allBusinesses).map((dish) => {
    if (!isOwn(dish) || !isMeant(dish)) return dish;
    count++;
    return { ...dish, ...changes, updatedAt };
  });
  // Without a match the list is not written at all.
  if (count > 0) dishes.advance(allBusinesses, after);
  return count;
}

/**
 * Reads the menu and changes nothing, so it can also be called just to show what is lacking.
 * Inactive dishes are checked along with the active ones, so a fault in a dish that is switched
 * off also stops publishing.
 */
export function validateMenuForPublish(businessId: string, restaurantId: string): MenuPublishValidation {
  const categories = getMenuCategories(businessId, restaurantId);
  const items = getRestaurantMenuItems(businessId, restaurantId);
  const activeCategories = categories.filter(({ isActive }) => isActive).length;
  const categoryIds = new Set(categories.map(({ categoryId }) => categoryId));
  // Holds one list per dish, empty for a dish without faults. A dish with two faults thus adds two
  // errors but lowers validItems by one.
  const faults = items.map((dish) => faultsOf(dish, categoryIds));

  const errors = faults.flat();
  // Errors about the whole menu go ahead of those about single dishes. The one about categories is
  // put in last and so stands first.
  if (items.length === 0) errors.unshift("Menu requires at least one menu item before publishing.");
  if (activeCategories === 0) errors.unshift("Menu requires at least one active category before publishing.");
  const warnings = items
    .filter(({ image }) => !image)
    .map(({ name }) => `Item "${name}" does not have a display photo (recommended).`);
  const validItems = faults.filter((found) => found.length === 0).length;
  const isValid = errors.length === 0;
  return {
    isValid,
    canPublish: isValid && activeCategories > 0 && validItems > 0,
    totalCategories: categories.length,
    activeCategories,
    totalItems: items.length,
    validItems,
    errors,
    warnings,
  };
}

/**
 * Collects all faults of a dish instead of stopping at the first, so that one check shows
 * everything there is to mend. The category is tested here again because it may have gone since
 * the dish was saved.
 */
function faultsOf({ itemId, name, price, categoryId, variants = [] }: MenuItem, categoryIds: Set<string>): string[] {
  const faults: string[] = [];
  if (!name?.trim()) faults.push(`Item ID ${itemId} has no name.`);
  if (!isPrice(price)) faults.push(`Item "${name}" has invalid or negative price (${price}).`);
  if (!categoryIds.has(categoryId)) {
    faults.push(`Item "${name}" is assigned to an archived or non-existent category.`);
  }
  for (const variant of variants) {
    if (!isPrice(variant.price)) faults.push(`Variant "${variant.name}" in item "${name}" has an invalid price.`);
  }
  return faults;
}

/**
 * Validation comes before any write, so a refused menu keeps its dishes as they were. The dishes
 * are marked before the manifest is built, because the manifest needs their number.
 */
export function publishMenu(businessId: string, restaurantId: string, actor: MenuActor): MenuManifest {
  mayChangeMenu(actor, "menu.publish", "publish the menu");
  ownMenuOnly({ businessId, restaurantId }, actor);
  const { canPublish, errors, activeCategories, totalItems } = validateMenuForPublish(businessId, restaurantId);
  if (!canPublish) {
    throw new Refused("MENU_NOT_READY", `Cannot publish menu due to validation errors: ${errors.join("; ")}`);
  }
  // Inactive dishes keep the publishState they had, yet they are part of totalItems. A menu of 7
  // dishes with one inactive gives a total of 7 and a published count of 6.
  const isOnSale = ({ isActive, isArchived }: MenuItem) => isActive && !isArchived;
  const publishedItemsCount = changeDishes(businessId, restaurantId, isOnSale, { publishState: "PUBLISHED" });
  const now = nowIso();
  const manifest = nextManifest(businessId, restaurantId, {
    publishStatus: "PUBLISHED",
    publishedAt: now,
    publishedBy: actor.email,
    lastModified: now,
    totalCategories: activeCategories,
    totalItems,
    publishedItemsCount,
  });
  const { version } = manifest;
  logMenuChange(manifest, actor, "MENU_PUBLISHED", { version, publishedItemsCount });
  return manifest;
}

/**
 * Asks for the same right as publishing but runs no validation, so a menu with faults can still be
 * taken down.
 */
export function unpublishMenu(businessId: string, restaurantId: string, actor: MenuActor): MenuManifest {
  mayChangeMenu(actor, "menu.publish", "unpublish the menu");
  ownMenuOnly({ businessId, restaurantId }, actor);
  // Inactive dishes are marked too, unlike in publishMenu, so the count that comes back is also
  // the total of the menu.
  const isOnMenu = ({ isArchived }: MenuItem) => !isArchived;
  const totalItems = changeDishes(businessId, restaurantId, isOnMenu, { publishState: "UNPUBLISHED" });
  const manifest = nextManifest(businessId, restaurantId, {
    publishStatus: "UNPUBLISHED",
    lastModified: nowIso(),
    totalCategories: getMenuCategories(businessId, restaurantId).length,
    totalItems,
    publishedItemsCount: 0,
  });
  logMenuChange(manifest, actor, "MENU_UNPUBLISHED", { version: manifest.version });
  return manifest;
}

/**
 * The part of a manifest that publishing and unpublishing decide for themselves; nextManifest adds
 * the rest.
 */
type Published = Omit<MenuManifest, "menuId" | "businessId" | "restaurantId" | "name" | "version" | "validationErrors">;

/**
 * Takes over only the menuId from the stored manifest and counts its version up by one.
 * Publishing, unpublishing and publishing again gives versions 1, 2 and 3. Other fields are not
 * carried along, so an unpublished manifest has no publishedAt.
 */
function nextManifest(businessId: string, restaurantId: string, published: Published): MenuManifest {
  const before = storedManifest(businessId, restaurantId);
  const manifest: MenuManifest = {
    ...manifestHead(businessId, restaurantId, before?.menuId),
    version: (before?.version ?? 0) + 1,
    ...published,
    validationErrors: [],
  };
  // One object holds the manifests of all outlets by key, so the others have to be spread in
  // beside the new one.
  manifests.advance(allBusinesses, {
    ...manifests.read(allBusinesses),
    [manifestKey(manifest)]: manifest,
  });
  return manifest;
}

/** The stored one; before the first publishing, what the dishes say. */
export function getMenuManifest(businessId: string, restaurantId: string): MenuManifest {
  const stored = storedManifest(businessId, restaurantId);
  if (stored) return stored;
  const items = getRestaurantMenuItems(businessId, restaurantId);
  // One published dish is enough for the status "PUBLISHED". The sample menu, whose 7 dishes are
  // all marked so, is reported as published in version 1 before anybody calls publishMenu. This
  // answer is not stored.
  const publishedItemsCount = items.filter(({ publishState }) => publishState === "PUBLISHED").length;
  return {
    ...manifestHead(businessId, restaurantId),
    version: 1,
    publishStatus: publishedItemsCount > 0 ? "PUBLISHED" : "DRAFT",
    lastModified: nowIso(),
    totalCategories: getMenuCategories(businessId, restaurantId).length,
    totalItems: items.length,
    publishedItemsCount,
    validationErrors: [],
  };
}

/**
 * Gives undefined until the outlet's menu has been published or unpublished for the first time.
 */
const storedManifest = (businessId: string, restaurantId: string): MenuManifest | undefined =>
  manifests.read(allBusinesses)[manifestKey({ businessId, restaurantId })];

/**
 * The default id also applies when undefined is passed, which nextManifest relies on for a first
 * manifest. A restaurant "r1" gets "menu_r1".
 */
const manifestHead = (businessId: string, restaurantId: string, menuId = `menu_${restaurantId}`) => ({
  menuId,
  businessId,
  restaurantId,
  name: "Master Restaurant Menu",
});

/**
 * The counts overlap and need not add up to the total. A dish that is "TEMP_UNAVAILABLE" counts as
 * out of stock because its flag is false, vegan dishes count as vegetarian, and an unpublished
 * dish is neither a draft nor published.
 */
export function getMenuStats(businessId: string, restaurantId: string) {
  const categories = getMenuCategories(businessId, restaurantId);
  const items = getRestaurantMenuItems(businessId, restaurantId);
  const count = (isCounted: (dish: MenuItem) => boolean) => items.filter(isCounted).length;
  return {
    totalCategories: categories.length,
    activeCategories: categories.filter(({ isActive }) => isActive).length,
    totalItems: items.length,
    activeItems: count(({ isActive }) => isActive),
    availableItems: count(({ isAvailable }) => isAvailable),
    outOfStockItems: count(
      ({ isAvailable, availabilityStatus }) => !isAvailable || availabilityStatus === "OUT_OF_STOCK",
    ),
    draftItems: count(({ publishState }) => publishState === "DRAFT"),
    publishedItems: count(({ publishState }) => publishState === "PUBLISHED"),
    totalAddons: getMenuAddons(businessId, restaurantId).length,
    vegItemsCount: count(({ foodType }) => isVegType(foodType)),
    nonVegItemsCount: count(({ foodType }) => foodType === "NON_VEG"),
    eggItemsCount: count(({ foodType }) => foodType === "EGG"),
  };
}

/** What menu operations do to the books: nothing. */
export const getMenuFinancialSafetyReport = () => ({
  isFinanciallySafe: true,
  invoicesCreated: 0,
  ledgerMutations: 0,
  journalEntries: 0,
  bankMovements: 0,
});
