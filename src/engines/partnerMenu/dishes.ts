/*
 * Reads and changes the dishes of an outlet. The dishes of all outlets share one list, so a reader
 * narrows that list to one outlet or checks the owner of what it finds. A change asks for the
 * role's permission first, then makes sure that the record belongs to the actor's outlet, and
 * validates the input before anything is written, so a refusal leaves the list as it was. An edit
 * never alters a stored dish in place: it puts a new object where the old one stood and then logs
 * the change.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId, randomBase36 } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { toTwoDecimals } from "../../shared/money.ts";
import { addTo } from "../../utils/books/recordList.ts";
import { allBusinesses } from "../partner/books.ts";
import { dishes, inMenuOrder, ofOutlet } from "./books.ts";
import { getMenuCategoryById } from "./categories.ts";
import {
  assertMenuTenantAccess,
  invalid,
  isPrice,
  isVegType,
  logMenuChange,
  mayChangeMenu,
  nameOf,
  ownMenuOnly,
  ownRecord,
  priceOf,
} from "./rights.ts";
import type {
  MenuActor,
  MenuAvailability,
  MenuCustomizationGroup,
  MenuItem,
  MenuItemChanges,
  MenuItemPage,
  MenuItemQuery,
  MenuItemVariant,
  NewCustomizationGroup,
  NewMenuItem,
  NewMenuItemVariant,
  OutletRecord,
} from "./types.ts";

/** Every dish of the outlet, however many there are. */
export const getRestaurantMenuItems = (
  businessId: string,
  restaurantId: string,
  { includeArchived = false }: { includeArchived?: boolean } = {},
): MenuItem[] =>
  inMenuOrder(dishes, businessId, restaurantId).filter(({ isArchived }) => includeArchived || !isArchived);

/** Archived ones are found too; one of another outlet is refused. */
export function getMenuItemById(itemId: string, businessId: string, restaurantId: string): MenuItem | undefined {
  const dish = storedDish(itemId);
  // The look-up goes by id alone, over the dishes of all outlets, so ownership has to be checked
  // on the result. An unknown id throws nothing and gives undefined.
  if (dish) assertMenuTenantAccess(dish.businessId, dish.restaurantId, businessId, restaurantId);
  return dish;
}

/**
 * A dish must pass all filters at once, and the page is cut from the ordered result afterwards.
 * The total counts the matches before that cut, so a caller can work out the number of pages.
 * Without a query the answer is the first 50 dishes that are not archived.
 */
export function getMenuItems(businessId: string, restaurantId: string, query: MenuItemQuery = {}): MenuItemPage {
  const { isArchived = false, isActive } = query;
  // A page of 0 counts as 1, because (0 - 1) * limit would make slice count from the end of the
  // list. A limit of 0 becomes 50 in the same way.
  const page = query.page || 1;
  const limit = query.limit || 50;
  // A search made of blanks trims down to an empty string and then filters nothing.
  const wanted = query.search?.trim().toLowerCase();
  // A missing filter, an empty one and "ALL" let every dish through; any other value must match
  // exactly.
  const lets = (filter: string | undefined, value: string) => !filter || filter === "ALL" || filter === value;
  const found = inMenuOrder(dishes, businessId, restaurantId).filter(
    (dish) =>
      dish.isArchived === isArchived &&
      lets(query.categoryId, dish.categoryId) &&
      lets(query.foodType, dish.foodType) &&
      lets(query.availabilityStatus, dish.availabilityStatus) &&
      lets(query.publishState, dish.publishState) &&
      (isActive === undefined || dish.isActive === isActive) &&
      (!wanted || textsOf(dish).some((text) => text?.toLowerCase().includes(wanted))),
  );
  // Page 2 with a limit of 50 takes positions 50 to 99. A page past the end gives no items but
  // still the full total.
  return { items: found.slice((page - 1) * limit, page * limit), total: found.length, page, limit };
}

const textsOf = ({ name, description, shortDescription }: MenuItem) => [name, description, shortDescription];

/**
 * Rights, category, name, prices, variants and groups are checked in turn, and the first failure
 * throws before addTo is reached. Unless the input says otherwise, the dish starts as an active
 * draft.
 */
export function createMenuItem(input: NewMenuItem, actor: MenuActor): MenuItem {
  mayChangeMenu(actor, "menu.create", "create menu items");
  ownMenuOnly(input, actor);
  const { businessId, restaurantId, categoryId, compareAtPrice, foodType = "VEG" } = input;
  // The category is looked up for the dish's own outlet, which ownMenuOnly has just matched to the
  // actor.
  if (!getMenuCategoryById(categoryId, businessId, restaurantId)) {
    throw invalid(`Referenced category ${categoryId} does not exist or belongs to another restaurant.`);
  }
  const name = nameOf(input.name, "Item name is required.");
  const price = priceOf(input.price, "Item base price must be a non-negative number.");
  // Both null and undefined mean that there is no compare-at price, so only a given value is
  // checked. A 0 passes here and is stored as undefined below.
  if (compareAtPrice !== undefined && compareAtPrice !== null && !isPrice(compareAtPrice)) {
    throw invalid("Compare-at price must be a non-negative number.");
  }
  const itemId = newId("item");
  const owner = { itemId, restaurantId, businessId };
  // This has to run before newVariant, which trims names and rounds prices without checking them.
  // The groups follow the same order.
  checkVariants(input.variants);
  const variants = (input.variants ?? []).map((variant, at) => newVariant(variant, at, owner));
  checkGroups(
    input.customizationGroups,
    (group) => `invalid limits (min: ${group.minSelection}, max: ${group.maxSelection})`,
  );
  const customizationGroups = (input.customizationGroups ?? []).map((group, at) => newGroup(group, at, owner));

  // An explicit status wins over the flag, and the stored flag is derived from the status so that
  // the two agree. An input with isAvailable true and "OUT_OF_STOCK" is therefore stored as not
  // available.
  const availabilityStatus = input.availabilityStatus ?? (input.isAvailable === false ? "OUT_OF_STOCK" : "AVAILABLE");
  const now = nowIso();
  // A missing or zero displayOrder becomes the number of the outlet's stored dishes plus one, so 7
  // dishes give 8. The tax rate uses ?? instead, which keeps a given 0.
  const dish: MenuItem = {
    itemId,
    businessId,
    restaurantId,
    categoryId,
    name,
    description: input.description?.trim() ?? "",
    shortDescription: input.shortDescription?.trim() ?? "",
    image: input.image,
    galleryImages: input.galleryImages ?? [],
    price,
    compareAtPrice: compareAtPrice ? toTwoDecimals(compareAtPrice) : undefined,
    foodType,
    isVeg: input.isVeg ?? isVegType(foodType),
    isAvailable: availabilityStatus === "AVAILABLE",
    availabilityStatus,
    isActive: input.isActive ?? true,
    isArchived: false,
    displayOrder:
      input.displayOrder || dishes.read(allBusinesses).filter(ofOutlet(businessId, restaurantId)).length + 1,
    taxRatePercent: input.taxRatePercent ?? 5,
    taxInclusive: input.taxInclusive ?? true,
    schedule: input.schedule ?? { isAlwaysAvailable: true },
    variants,
    customizationGroups,
    publishState: input.publishState ?? "DRAFT",
    createdAt: now,
    updatedAt: now,
  };
  addTo(dishes, allBusinesses, [dish]);
  logMenuChange(dish, actor, "ITEM_CREATED", { itemId, name, price, categoryId });
  return dish;
}

/** Changes only what the changes carry. */
export function updateMenuItem(itemId: string, changes: MenuItemChanges, actor: MenuActor): MenuItem {
  mayChangeMenu(actor, "menu.update", "update menu items");
  // An unknown id and a dish of another outlet both throw here, so what follows works on the
  // actor's own dish.
  const before = ownRecord(storedDish(itemId), actor, `Item with ID ${itemId} not found.`);

  // The order of the spreads matters: checked values lie over the stored ones, and the new time
  // comes last. If checkedChanges throws, nothing has been stored yet.
  const after = { ...before, ...checkedChanges(before, changes), updatedAt: nowIso() };
  dishes.advance(allBusinesses, replaced(dishes.read(allBusinesses), before, after));
  // A new price gets an entry of its own before the general one, so going from 340 to 360 logs two
  // entries. Sending the old price again logs only the general one.
  if (changes.price !== undefined && changes.price !== before.price) {
    logMenuChange(after, actor, "ITEM_PRICE_UPDATED", { itemId, oldPrice: before.price, newPrice: changes.price });
  }
  logMenuChange(after, actor, "ITEM_UPDATED", { itemId, updates: changes });
  return after;
}

/**
 * Builds the fields to lay over the stored dish. A change that is undefined leaves its key out,
 * which is how the stored value survives the spread in updateMenuItem.
 */
function checkedChanges(before: MenuItem, changes: MenuItemChanges): Partial<MenuItem> {
  const checked: Partial<MenuItem> = {};
  if (changes.name !== undefined) checked.name = nameOf(changes.name, "Item name cannot be empty.");
  if (changes.categoryId !== undefined) {
    // The outlet comes from the stored dish, not from the changes.
    if (!getMenuCategoryById(changes.categoryId, before.businessId, before.restaurantId)) {
      throw invalid(`Target category ${changes.categoryId} not found.`);
    }
    checked.categoryId = changes.categoryId;
  }
  if (changes.price !== undefined) checked.price = priceOf(changes.price, "Price must be a non-negative number.");
  // Null clears the price. The key has to be present with undefined, because a key left out would
  // keep the old value.
  if (changes.compareAtPrice === null) checked.compareAtPrice = undefined;
  else if (changes.compareAtPrice !== undefined) {
    checked.compareAtPrice = priceOf(changes.compareAtPrice, "Compare price must be a non-negative number.");
  }
  // The flag follows the new food type, but an isVeg in the same changes still wins, since
  // takenAsTheyAre is spread over these fields at the end.
  if (changes.foodType !== undefined) {
    checked.foodType = changes.foodType;
    checked.isVeg = isVegType(changes.foodType);
  }
  // An empty string removes the image, while undefined leaves it alone.
  if (changes.image !== undefined) checked.image = changes.image || undefined;
  if (changes.description !== undefined) checked.description = changes.description.trim();
  if (changes.shortDescription !== undefined) checked.shortDescription = changes.shortDescription.trim();
  // Either field is enough to set both, and the status takes precedence. A lone isAvailable of
  // false gives "OUT_OF_STOCK"; a status of "TEMP_UNAVAILABLE" gives isAvailable false.
  if (changes.availabilityStatus !== undefined || changes.isAvailable !== undefined) {
    checked.availabilityStatus = changes.availabilityStatus ?? (changes.isAvailable ? "AVAILABLE" : "OUT_OF_STOCK");
    checked.isAvailable = checked.availabilityStatus === "AVAILABLE";
  }
  // These two checks only pass or throw. The lists themselves go in through plainFields, and each
  // replaces the stored list as a whole.
  checkVariants(changes.variants);
  checkGroups(changes.customizationGroups, () => "invalid selection limits");
  return { ...checked, ...takenAsTheyAre(changes) };
}

/**
 * The satisfies clause makes the compiler refuse a name that MenuItemChanges does not have.
 */
const plainFields = [
  "isVeg",
  "galleryImages",
  "isActive",
  "displayOrder",
  "taxRatePercent",
  "taxInclusive",
  "schedule",
  "publishState",
  "variants",
  "customizationGroups",
] as const satisfies readonly (keyof MenuItemChanges)[];

/**
 * Comparing with undefined, not testing for truth, lets isActive false and a tax rate of 0
 * through.
 */
const takenAsTheyAre = (changes: MenuItemChanges): Partial<MenuItem> =>
  Object.fromEntries(
    plainFields.filter((field) => changes[field] !== undefined).map((field) => [field, changes[field]]),
  );

/** Hides the dish for good; answers whether there was such a dish. */
export function archiveMenuItem(itemId: string, actor: MenuActor): boolean {
  mayChangeMenu(actor, "menu.delete", "archive menu items");
  const before = storedDish(itemId);
  if (!before) return false;
  // A dish of another outlet throws here; only an unknown id is answered with false.
  ownMenuOnly(before, actor);
  // The record stays in the list, so getMenuItemById and includeArchived still reach it. Archiving
  // the same dish again answers true once more.
  const after = { ...before, isArchived: true, isActive: false, updatedAt: nowIso() };
  dishes.advance(allBusinesses, replaced(dishes.read(allBusinesses), before, after));
  logMenuChange(after, actor, "ITEM_ARCHIVED", { itemId, name: before.name });
  return true;
}

/**
 * Goes by "menu.availability", not by the "menu.update" that a full edit needs. The status follows
 * the flag unless the caller passes one, such as "TEMP_UNAVAILABLE" together with false.
 */
export function setMenuItemAvailability(
  itemId: string,
  isAvailable: boolean,
  actor: MenuActor,
  status: MenuAvailability = isAvailable ? "AVAILABLE" : "OUT_OF_STOCK",
): MenuItem {
  mayChangeMenu(actor, "menu.availability", "change item availability");
  const before = ownRecord(storedDish(itemId), actor, `Item ${itemId} not found.`);
  const after = { ...before, isAvailable, availabilityStatus: status, updatedAt: nowIso() };
  dishes.advance(allBusinesses, replaced(dishes.read(allBusinesses), before, after));
  logMenuChange(after, actor, "ITEM_AVAILABILITY_CHANGED", { itemId, isAvailable, status });
  return after;
}

const storedDish = (itemId: string): MenuItem | undefined =>
  dishes.read(allBusinesses).find((dish) => dish.itemId === itemId);

/**
 * Throws at the first variant with a blank name, a repeated name or a bad price. A missing list
 * counts as empty and passes.
 */
function checkVariants(variants: readonly NewMenuItemVariant[] = []): void {
  const names = new Set<string>();
  for (const variant of variants) {
    const name = nameOf(variant.name, "Variant name cannot be empty.");
    // Names are compared trimmed and in lower case, so "Half" and " half " clash.
    if (names.has(name.toLowerCase())) throw invalid(`Duplicate variant name "${name}" found in item.`);
    names.add(name.toLowerCase());
    if (!isPrice(variant.price)) throw invalid(`Variant "${name}" price must be a non-negative number.`);
  }
}

/**
 * The caller words the complaint about limits through fault: creating a dish quotes the two
 * numbers, updating one does not.
 */
function checkGroups(
  groups: readonly NewCustomizationGroup[] = [],
  fault: (group: NewCustomizationGroup) => string,
): void {
  for (const group of groups) {
    const name = nameOf(group.name, "Customization group name is required.");
    const { minSelection, maxSelection } = group;
    // Equal limits are allowed, so 1 and 1 passes while 2 and 1 is refused.
    if (minSelection < 0 || maxSelection < 0 || minSelection > maxSelection) {
      throw invalid(`Customization group "${name}" has ${fault(group)}.`);
    }
    // A choice that lowers the price would make the dish free, and no screen would show why.
    const free = group.options.find(({ price }) => !isPrice(price));
    // A missing price is refused as well; a choice that costs nothing has to say 0.
    if (free) throw invalid(`Option "${free.name}" price must be a non-negative number.`);
  }
}

/**
 * What each variant and group repeats from its dish, so that it names its dish and outlet by
 * itself.
 */
interface VariantOwner extends OutletRecord {
  itemId: string;
}

/**
 * Relies on checkVariants having passed the variant. A given id is kept, and since the position
 * counts from 0, the first variant without an order gets 1.
 */
const newVariant = (variant: NewMenuItemVariant, at: number, owner: VariantOwner): MenuItemVariant => ({
  variantId: variant.variantId ?? newId("var"),
  ...owner,
  name: variant.name.trim(),
  price: toTwoDecimals(variant.price),
  compareAtPrice: variant.compareAtPrice ? toTwoDecimals(variant.compareAtPrice) : undefined,
  displayOrder: variant.displayOrder || at + 1,
  isActive: variant.isActive ?? true,
  isAvailable: variant.isAvailable ?? true,
});

/**
 * Relies on checkGroups having passed the group. Options keep the fields they came with, and the
 * two lines after the spread only fill gaps. A generated option id contains the option's position,
 * so options of one group made in the same millisecond still differ.
 */
const newGroup = (group: NewCustomizationGroup, at: number, owner: VariantOwner): MenuCustomizationGroup => ({
  groupId: group.groupId ?? newId("grp"),
  ...owner,
  name: group.name.trim(),
  selectionType: group.selectionType ?? "SINGLE",
  minSelection: group.minSelection,
  maxSelection: group.maxSelection,
  displayOrder: group.displayOrder || at + 1,
  isRequired: group.isRequired ?? false,
  isActive: group.isActive ?? true,
  options: group.options.map((option, place) => ({
    ...option,
    optionId: option.optionId ?? `opt_${nowMs()}_${place}_${randomBase36(6)}`,
    isAvailable: option.isAvailable ?? true,
  })),
  linkedAddonIds: group.linkedAddonIds ?? [],
});
