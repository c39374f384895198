/*
 * Reads and changes the add-ons that an outlet offers with its dishes. Reading needs no actor,
 * while each change first checks the actor's permission and then that the menu is his own. All
 * outlets share one stored list, so a change writes that list anew and afterwards logs what was
 * done. Unfit input and missing rights stop a change before anything is written.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { replaced, without } from "../../shared/lists.ts";
import { addTo } from "../../utils/books/recordList.ts";
import { allBusinesses } from "../partner/books.ts";
import { addons, inMenuOrder } from "./books.ts";
import {
  invalid,
  isSameName,
  isVegType,
  logMenuChange,
  mayChangeMenu,
  nameOf,
  ownMenuOnly,
  ownRecord,
  priceOf,
} from "./rights.ts";
import type { MenuActor, MenuAddon, MenuAddonChanges, NewMenuAddon } from "./types.ts";

/** Active or not. */
export const getMenuAddons = (businessId: string, restaurantId: string): MenuAddon[] =>
  inMenuOrder(addons, businessId, restaurantId);

export const getRestaurantMenuAddons = getMenuAddons;

const priceSentence = "Add-on price must be a non-negative number.";

export function createMenuAddon(input: NewMenuAddon, actor: MenuActor): MenuAddon {
  mayChangeMenu(actor, "menu.create", "create add-ons");
  ownMenuOnly(input, actor);
  const { businessId, restaurantId } = input;
  const name = nameOf(input.name, "Add-on name is required.");
  const price = priceOf(input.price, priceSentence);
  const others = getMenuAddons(businessId, restaurantId);
  // Inactive add-ons hold on to their names too, as `getMenuAddons` returns them as well.
  if (others.some((other) => isSameName(other.name, name))) {
    throw invalid(`Add-on with name "${name}" already exists.`);
  }

  const now = nowIso();
  // `foodType` and `isVeg` fill in for each other: `isVeg: true` alone gives "VEG". If both are
  // sent, both are kept as sent. A missing or zero `displayOrder` puts the add-on last, so after 3
  // others it gets 4.
  const addon: MenuAddon = {
    addonId: newId("add"),
    restaurantId,
    businessId,
    name,
    price,
    foodType: input.foodType ?? (input.isVeg ? "VEG" : "NON_VEG"),
    isVeg: input.isVeg ?? isVegType(input.foodType),
    isActive: input.isActive ?? true,
    displayOrder: input.displayOrder || others.length + 1,
    createdAt: now,
    updatedAt: now,
  };
  addTo(addons, allBusinesses, [addon]);
  logMenuChange(addon, actor, "ADDON_CREATED", { addonId: addon.addonId, name, price });
  return addon;
}

export function updateMenuAddon(addonId: string, changes: MenuAddonChanges, actor: MenuActor): MenuAddon {
  mayChangeMenu(actor, "menu.update", "update add-ons");
  const before = ownRecord(storedAddon(addonId), actor, `Add-on ${addonId} not found.`);

  const { foodType = before.foodType } = changes;
  // Fields left out keep their value. A new `foodType` sent without `isVeg` sets `isVeg` anew, so
  // the two don't drift apart. Unlike at creation, a `displayOrder` of 0 is kept.
  const after: MenuAddon = {
    ...before,
    name: changes.name === undefined ? before.name : nameOf(changes.name, "Add-on name cannot be empty."),
    price: changes.price === undefined ? before.price : priceOf(changes.price, priceSentence),
    foodType,
    isVeg: changes.isVeg ?? (changes.foodType ? isVegType(foodType) : before.isVeg),
    isActive: changes.isActive ?? before.isActive,
    displayOrder: changes.displayOrder ?? before.displayOrder,
    updatedAt: nowIso(),
  };
  addons.advance(allBusinesses, replaced(addons.read(allBusinesses), before, after));
  logMenuChange(after, actor, "ADDON_UPDATED", { addonId, updates: changes });
  return after;
}

/** Gone for good; answers whether there was such an add-on. */
export function deleteMenuAddon(addonId: string, actor: MenuActor): boolean {
  mayChangeMenu(actor, "menu.delete", "delete add-ons");
  const addon = storedAddon(addonId);
  // An unknown id is no error here, unlike in `updateMenuAddon`, so deleting twice answers true
  // and then false.
  if (!addon) return false;
  ownMenuOnly(addon, actor);
  addons.advance(allBusinesses, without(addons.read(allBusinesses), addon));
  logMenuChange(addon, actor, "ADDON_DELETED", { addonId, name: addon.name });
  return true;
}

const storedAddon = (addonId: string): MenuAddon | undefined =>
  addons.read(allBusinesses).find((addon) => addon.addonId === addonId);
