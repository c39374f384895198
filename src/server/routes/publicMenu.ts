/** The guests' side of a restaurant: scan the table's code, read the menu, order, change, confirm. No sign-in. */
import { nowIso } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { DEFAULT_MENU_CATEGORIES } from "../../utils/restaurantOmniEngine/menuWords.ts";
import { listOf } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { MenuDish, RestaurantKot, RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { type Call, created, type Route, refuse } from "../http/route.ts";
import {
  confirmOrder,
  editOrder,
  findTable,
  placeOrder,
  readOrder,
  sessionFor,
  unknownTable,
} from "../restaurant/guestOrders.ts";
import { resolvePublicRestaurantTenant } from "../restaurant/publicRestaurants.ts";
import { readOmniSnapshot } from "../restaurant/snapshots.ts";

const order = "/api/public/order/:tenantSlug/:tableId";

export const publicMenuRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/public/menu/:tenantSlug/:tableId",
    guard: "public",
    handle: showMenu,
    failureCode: "PUBLIC_MENU_FAILED",
  },
  { method: "POST", path: order, guard: "public", handle: place, failureCode: "PUBLIC_ORDER_FAILED" },
  { method: "PUT", path: order, guard: "public", handle: edit, failureCode: "PUBLIC_ORDER_UPDATE_FAILED" },
  {
    method: "POST",
    path: `${order}/confirm`,
    guard: "public",
    handle: confirm,
    failureCode: "PUBLIC_ORDER_CONFIRM_FAILED",
  },
];

const longestTableId = 40;
const largestOrder = 64 * 1024;

async function tableOf({ params, request }: Call, notFound = "Restaurant not found.") {
  const restaurant = await resolvePublicRestaurantTenant(params.tenantSlug ?? "");
  if (!restaurant) return refuse(404, "RESTAURANT_NOT_FOUND", notFound);
  const tableId = (params.tableId ?? "").trim();
  if (!tableId || tableId.length > longestTableId) return refuse(404, "TABLE_NOT_FOUND", "Table not found.");
  if (Number(request.get("content-length")) > largestOrder) {
    return refuse(413, "PAYLOAD_TOO_LARGE", "This order is too large. Please place a smaller one.");
  }
  return { restaurant, tableId };
}

async function showMenu(call: Call) {
  const notSynced = "Restaurant menu is not synced yet. Ask the restaurant counter to open Quenvo POS once.";
  const { restaurant, tableId } = await tableOf(call, notSynced);
  const { tenantId: id, slug, name, logoUrl, phone, address } = restaurant;
  const state = readOmniSnapshot(id)?.state;
  const table = findTable(state, tableId) ?? unknownTable(tableId);
  const menuVersion = versionOf(state?.menu);
  const openTickets = listOf<RestaurantKot>(state?.kots).filter(
    (kot) => kot.tableId === table.id && kot.status !== "SERVED",
  );
  return {
    restaurant: { id, slug, name, logoUrl, phone, address },
    table: {
      id: table.id,
      code: table.code,
      label: table.label,
      seats: table.seats || 4,
      status: table.status,
      activeItemsCount: listOf(table.activeItems).length,
      activeItems: listOf(table.activeItems),
    },
    qrSession: sessionFor(table.qrSession, call.query.sessionId),
    serverNow: nowIso(),
    // The page asks every few seconds; the menu with its photos comes again only when it has changed.
    menuVersion,
    ...(call.query.menuVersion !== menuVersion && {
      categories: categoriesOf(state),
      menu: listOf<MenuDish>(state?.menu).map(publicDish),
    }),
    tableActiveKots: openTickets.map(({ kotNumber, status, createdAt, qrConfirmed, qrConfirmedAt, items }) => ({
      kotNumber,
      status,
      createdAt,
      qrConfirmed: !!qrConfirmed,
      qrConfirmedAt,
      items,
    })),
  };
}

const versions = new WeakMap<object, string>();

function versionOf(menu: MenuDish[] | undefined): string {
  if (!menu) return "none";
  const version = versions.get(menu) ?? randomBase36(10);
  versions.set(menu, version);
  return version;
}

function categoriesOf(state: RestaurantOmniState | undefined): string[] {
  const listed = Array.isArray(state?.menuCategories)
    ? state.menuCategories
    : [...DEFAULT_MENU_CATEGORIES, ...listOf<string>(state?.customCategories)];
  const names = [...listed, ...listOf<MenuDish>(state?.menu).map((dish) => dish.category)];
  return [...new Set(names.map((name) => String(name ?? "").trim()).filter(Boolean))];
}

/** Making costs and stock are the shop's own business. */
const publicDish = (dish: MenuDish) => ({
  id: dish.id,
  name: dish.name,
  category: dish.category,
  isVeg: !!dish.isVeg,
  supportsHalf: !!dish.supportsHalf,
  halfPrice: dish.halfPrice,
  fullPrice: dish.fullPrice,
  isAvailable: dish.isAvailable !== false,
  ...(dish.imageUrl && { imageUrl: dish.imageUrl }),
  ...(dish.foodIcon && { foodIcon: dish.foodIcon }),
});

async function place(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { items } = call.body;
  if (!Array.isArray(items) || items.length === 0) {
    refuse(400, "EMPTY_CART", "Please select at least 1 dish before placing your order.");
  }
  const { kot, table } = await placeOrder(restaurant.tenantId, tableId, readOrder(call.body));
  const { id, label, status, activeItems } = table;
  return created({
    kot,
    qrSession: table.qrSession,
    serverNow: nowIso(),
    table: { id, label, status, activeItems },
  });
}

async function edit(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { table } = await editOrder(restaurant.tenantId, tableId, readOrder(call.body));
  const { id, label, status, activeItems, qrSession } = table;
  return { qrSession, serverNow: nowIso(), table: { id, label, status, activeItems } };
}

async function confirm(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { sessionId } = readOrder(call.body);
  const { table } = await confirmOrder(restaurant.tenantId, tableId, sessionId);
  const { id, label, status, qrSession } = table;
  return { qrSession: sessionFor(qrSession, sessionId), serverNow: nowIso(), table: { id, label, status } };
}
