/** The stored menus. Each list holds the records of all partner restaurants of this device, under one key. */
import { defineRecordList, type RecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { allBusinesses, sharedFate } from "../partner/books.ts";
import type { MenuAddon, MenuCategory, MenuItem, MenuManifest, OutletRecord } from "./types.ts";

export const MENU_CATEGORIES_KEY = "tolvenu_menu_categories_v1";
export const MENU_ITEMS_KEY = "tolvenu_menu_items_v1";
export const MENU_ADDONS_KEY = "tolvenu_menu_addons_v1";
export const MENU_MANIFESTS_KEY = "tolvenu_menu_manifests_v1";

/** Open screens read the menu again, also when another window changed it. */
export const PARTNER_MENU_EVENT = "tolvenu:partner-menu-updated";

const menuList = <T extends object>(prefix: string): RecordList<T> =>
  defineRecordList<T>({ prefix, updatedEvent: PARTNER_MENU_EVENT, ...sharedFate });

export const categories = menuList<MenuCategory>(MENU_CATEGORIES_KEY);
export const dishes = menuList<MenuItem>(MENU_ITEMS_KEY);
export const addons = menuList<MenuAddon>(MENU_ADDONS_KEY);

export const manifestKey = ({ businessId, restaurantId }: OutletRecord): string => `${businessId}_${restaurantId}`;

/** By `manifestKey`. */
export const manifests = defineBook<Readonly<Record<string, MenuManifest>>>({
  keyOf: () => MENU_MANIFESTS_KEY,
  isKey: (key) => key === MENU_MANIFESTS_KEY,
  blank: () => ({}),
  ...sharedFate,
});

export const ofOutlet =
  (businessId: string, restaurantId: string) =>
  (record: OutletRecord): boolean =>
    record.businessId === businessId && record.restaurantId === restaurantId;

/** An outlet's records as its menu shows them; equal places keep the order in which they were made. */
export const inMenuOrder = <T extends OutletRecord & { displayOrder: number }>(
  list: RecordList<T>,
  businessId: string,
  restaurantId: string,
): T[] =>
  list
    .read(allBusinesses)
    .filter(ofOutlet(businessId, restaurantId))
    .sort((a, b) => a.displayOrder - b.displayOrder);
