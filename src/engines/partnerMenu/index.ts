/**
 * What a partner restaurant sells online. It has nothing to do with the dish list of the restaurant counter, and
 * publishing marks the records of this device only.
 */
import { createMenuAddon, deleteMenuAddon, getMenuAddons, getRestaurantMenuAddons, updateMenuAddon } from "./addons.ts";
import {
  archiveMenuCategory,
  createMenuCategory,
  getMenuCategories,
  getMenuCategoryById,
  getRestaurantMenuCategories,
  reorderMenuCategories,
  updateMenuCategory,
} from "./categories.ts";
import {
  archiveMenuItem,
  createMenuItem,
  getMenuItemById,
  getMenuItems,
  getRestaurantMenuItems,
  setMenuItemAvailability,
  updateMenuItem,
} from "./dishes.ts";
import {
  applyMenuBulkAction,
  getMenuFinancialSafetyReport,
  getMenuManifest,
  getMenuStats,
  publishMenu,
  unpublishMenu,
  validateMenuForPublish,
} from "./publishing.ts";
import { checkMenuPermission, getDefaultMenuActor } from "./rights.ts";
import { initSeedMenu } from "./samples.ts";

export {
  MENU_ADDONS_KEY,
  MENU_CATEGORIES_KEY,
  MENU_ITEMS_KEY,
  MENU_MANIFESTS_KEY,
  PARTNER_MENU_EVENT,
} from "./books.ts";
export type { MenuBulkAction, MenuPublishValidation, MenuStats } from "./publishing.ts";
export { isVegType } from "./rights.ts";
export type * from "./types.ts";

export const restaurantMenuEngine = {
  initSeedMenu,
  checkMenuPermission,
  getDefaultMenuActor,

  getMenuCategories,
  getMenuCategoryById,
  getRestaurantMenuCategories,
  createMenuCategory,
  updateMenuCategory,
  archiveMenuCategory,
  reorderMenuCategories,

  getMenuAddons,
  getRestaurantMenuAddons,
  createMenuAddon,
  updateMenuAddon,
  deleteMenuAddon,

  getMenuItems,
  getMenuItemById,
  getRestaurantMenuItems,
  createMenuItem,
  updateMenuItem,
  archiveMenuItem,
  setMenuItemAvailability,
  applyMenuBulkAction,

  validateMenuForPublish,
  publishMenu,
  unpublishMenu,
  getMenuManifest,
  getMenuStats,
  getMenuFinancialSafetyReport,
};
