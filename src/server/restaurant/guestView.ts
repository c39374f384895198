/** What a guest may know. Every answer to a guest's page is put together from the fields named here. */

import { createHash } from "node:crypto";
import { only } from "../../shared/given.ts";
import { listOf } from "../../shared/lists.ts";
import { categoryKey, DEFAULT_MENU_CATEGORIES, distinctNames } from "../../utils/restaurantOmniEngine/menuWords.ts";
import { wantedOn } from "../../utils/restaurantOmniEngine/ticketLines.ts";
import type {
  MenuDish,
  PublicOrderLine,
  QrOrderSession,
  RestaurantKot,
  RestaurantMeta,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
} from "../../utils/restaurantOmniEngine/types.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import { photoAddress } from "./photos.ts";
import { workedOut } from "./workedOut.ts";

const pricedLine = only("dishId", "name", "portion", "unitPrice", "qty", "isVeg");
const ticketLine = only("dishId", "name", "portion", "qty", "isVeg");
export const publicPlace = only("id", "label", "status");
const ticket = only("kotNumber", "status", "createdAt", "qrConfirmedAt");
const ownTicket = only("id", "tableId", "tableLabel", "orderType", "waiterName", "orderSource", "note");
const sharedSession = only("startedAt", "editExpiresAt", "status", "kotNumber", "confirmedAt");
const ownSession = only("sessionId", "customerName", "customerPhone", "note");

export const publicTable = (table: RestaurantTableSlot) => ({
  ...publicPlace(table),
  activeItems: listOf<TableOrderItem>(table.activeItems).map(pricedLine),
});

export const publicTicket = (kot: RestaurantKot) => ({
  ...ticket(kot),
  qrConfirmed: !!kot.qrConfirmed,
  // What the waiter took off or changed since, too.
  items: wantedOn(kot).map(ticketLine),
});

/** For the guest who sent it. */
export const guestTicket = (kot: RestaurantKot) => ({ ...ownTicket(kot), ...publicTicket(kot) });

/** Names and numbers are for the phone that placed the order; others at the table see what was ordered. */
export function sessionFor(session: QrOrderSession | null | undefined, sessionId: string | undefined) {
  if (!session) return null;
  return {
    ...sharedSession(session),
    ...(sessionId && session.sessionId === sessionId && ownSession(session)),
    items: listOf<PublicOrderLine>(session.items).map(pricedLine),
  };
}

const dishFields = only("id", "name", "category", "halfPrice", "fullPrice");

export interface PublicGst {
  slabPercent: number;
  isInPrice: boolean;
}

/** The tax that the till puts on a bill, so that a guest reckons with the same sum. */
export function publicGst({ gstBilling }: RestaurantMeta): PublicGst | undefined {
  if (!gstBilling?.gstEnabledDefault || !(gstBilling.defaultSlabPercent > 0)) return undefined;
  return { slabPercent: gstBilling.defaultSlabPercent, isInPrice: gstBilling.taxPreference === "INCLUSIVE" };
}

const publicDish = (tenantId: string) => (dish: MenuDish) => {
  const imageUrl = photoAddress(tenantId, dish.id, dish.imageUrl);
  return {
    ...dishFields(dish),
    isVeg: !!dish.isVeg,
    supportsHalf: !!dish.supportsHalf,
    isAvailable: dish.isAvailable !== false,
    ...(imageUrl && { imageUrl }),
    ...(dish.foodIcon && { foodIcon: dish.foodIcon }),
  };
};

interface PublicMenu {
  /** Changes with what guests see of the menu, and not with every plate sold. */
  menuVersion: string;
  categories: string[];
  menu: ReturnType<ReturnType<typeof publicDish>>[];
}

export async function publicMenuOf({ shop, head }: OpenBooks): Promise<PublicMenu> {
  const make = (books: Partial<RestaurantOmniState>): PublicMenu => {
    const shown = { categories: categoriesOf(books), menu: listOf<MenuDish>(books.menu).map(publicDish(shop)) };
    const menuVersion = createHash("sha1").update(JSON.stringify(shown)).digest("base64url").slice(0, 12);
    return { menuVersion, ...shown };
  };
  return head ? workedOut(shop, head, ["menu", "photos", "categories"], make) : make({});
}

function categoriesOf(state: Partial<RestaurantOmniState>): string[] {
  const listed = Array.isArray(state.menuCategories)
    ? state.menuCategories
    : [...DEFAULT_MENU_CATEGORIES, ...listOf<string>(state.customCategories)];
  const ofDishes = listOf<MenuDish>(state.menu).map(({ category }) => category);
  const used = new Set(ofDishes.map(categoryKey));
  // A category without a dish would open an empty page.
  return distinctNames([...listed, ...ofDishes]).filter((name) => used.has(categoryKey(name)));
}
