/** The guests' side of a restaurant: scan the table's code, read the menu, order, change, confirm. No sign-in. */

import { nowIso } from "../../shared/clock.ts";
import { listOf } from "../../shared/lists.ts";
import type {
  MenuDish,
  QrOrderSession,
  RestaurantKot,
  RestaurantTableSlot,
} from "../../utils/restaurantOmniEngine/types.ts";
import { isAllowedAgain } from "../accounts/guessing.ts";
import { countedAddress } from "../http/clientAddress.ts";
import { type Call, created, type Route, refuse, routesOf } from "../http/route.ts";
import { ticketsOn } from "../restaurant/books/touched.ts";
import {
  confirmOrder,
  editOrder,
  findTable,
  placeOrder,
  readOrder,
  sessionAt,
  unknownTable,
} from "../restaurant/guestOrders.ts";
import {
  guestTicket,
  publicMenuOf,
  publicPlace,
  publicTable,
  publicTicket,
  sessionFor,
} from "../restaurant/guestView.ts";
import { photoAddress, photoVersion, readPhoto } from "../restaurant/photos.ts";
import { resolvePublicRestaurantTenant } from "../restaurant/publicRestaurants.ts";
import { placesFor } from "../turns.ts";

const route = routesOf("/api/public", "public");
const order = "/order/:tenantSlug/:tableId";

const enter = placesFor(4);

/** What one phone asks hundreds of times at once waits before the door, and not in front of every till's tickets. */
const fewAtOnce = (route: Route): Route => ({
  ...route,
  async handle(call) {
    const leave = await enter(countedAddress(call.request));
    try {
      return await route.handle(call);
    } finally {
      leave();
    }
  },
});

const routes: Route[] = [
  route("GET /menu/:tenantSlug/:tableId", "PUBLIC_MENU_FAILED", showMenu),
  route("GET /photo/:tenantSlug/:name/:version", "SERVER_ERROR", showPhoto),
  route(`POST ${order}`, "PUBLIC_ORDER_FAILED", place),
  route(`PUT ${order}`, "PUBLIC_ORDER_UPDATE_FAILED", edit),
  route(`POST ${order}/confirm`, "PUBLIC_ORDER_CONFIRM_FAILED", confirm),
];
export const publicMenuRoutes = routes.map(fewAtOnce);

const longestTableId = 40;

async function tableOf({ params }: Call, notFound = "Restaurant not found.") {
  const restaurant = await resolvePublicRestaurantTenant(params.tenantSlug ?? "");
  if (!restaurant) return refuse(404, "RESTAURANT_NOT_FOUND", notFound);
  const tableId = (params.tableId ?? "").trim();
  // "constructor" is a name that every object has: no till could send that table's bill.
  if (!tableId || tableId.length > longestTableId || tableId in {}) {
    return refuse(404, "TABLE_NOT_FOUND", "Table not found.");
  }
  return { restaurant, tableId };
}

async function showMenu(call: Call) {
  const notSynced = "Restaurant menu is not synced yet. Ask the restaurant counter to open Quenvo POS once.";
  const { restaurant, tableId } = await tableOf(call, notSynced);
  const { tenantId: id, slug, name, logoUrl, phone, address, gst, books } = restaurant;
  const table = findTable(books.state, tableId) ?? unknownTable(tableId);
  const { menuVersion, ...menu } = await publicMenuOf(books);
  await books.load({ keys: ticketsOn(table) });
  const openTickets = listOf<RestaurantKot>(books.state.kots).filter(
    (kot) => kot.tableId === table.id && kot.status !== "SERVED",
  );
  const { sessionId } = call.query;
  return {
    restaurant: {
      id,
      slug,
      name,
      logoUrl: photoAddress(id, logoName, logoUrl) ?? null,
      phone,
      address,
      ...(gst && { gst }),
    },
    table: {
      ...publicTable(table),
      code: table.code,
      seats: table.seats || 4,
      activeItemsCount: listOf(table.activeItems).length,
    },
    qrSession: sessionFor(sessionAt(table, sessionId), sessionId),
    serverNow: nowIso(),
    // The page asks every few seconds; the menu comes again only when it has changed.
    menuVersion,
    ...(call.query.menuVersion !== menuVersion && menu),
    tableActiveKots: openTickets.map(publicTicket),
  };
}

/** Stands where a dish's id stands in a photo's address. */
const logoName = "logo";

async function showPhoto({ params, response }: Call) {
  const restaurant = await resolvePublicRestaurantTenant(params.tenantSlug ?? "");
  const dishId = params.name ?? "";
  await restaurant?.books.load({ keys: [`menu/${dishId}`, `photos/${dishId}`] });
  const dish = listOf<MenuDish>(restaurant?.books.state.menu).find(({ id }) => id === dishId);
  const stored = dishId === logoName ? restaurant?.logoUrl : dish?.imageUrl;
  const photo = readPhoto(stored);
  if (!stored || !photo) return refuse(404, "PHOTO_NOT_FOUND", "There is no such photo.");
  const isCurrent = photoVersion(stored) === params.version;
  response
    .set({
      "Content-Type": photo.type,
      "Cache-Control": isCurrent ? "public, max-age=31536000, immutable" : "no-cache",
      // A drawing (SVG) opened by itself is a page, and must not act as one of ours.
      "Content-Security-Policy": "default-src 'none'; style-src 'unsafe-inline'; sandbox",
    })
    .send(photo.bytes);
  return undefined;
}

async function place(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { items } = call.body;
  if (!Array.isArray(items) || items.length === 0) {
    refuse(400, "EMPTY_CART", "Please select at least 1 dish before placing your order.");
  }
  await requireQuietTables(call, restaurant.tenantId);
  const { kot, table, session } = await placeOrder(restaurant.tenantId, tableId, readOrder(call.body));
  return created({ kot: guestTicket(kot), ...orderAnswer(table, session) });
}

/** More than any kitchen cooks for a hall full of guests on one Wi-Fi, or for a school class on its teacher's phone. */
const ordersAtOnce = 200;

async function requireQuietTables({ request }: Call, tenantId: string): Promise<void> {
  if (await isAllowedAgain(`orders at ${tenantId} from ${countedAddress(request)}`, ordersAtOnce)) return;
  refuse(
    429,
    "TOO_MANY_ORDERS",
    "The kitchen has got very many orders at once. Please ask the waiter, he takes yours.",
  );
}

async function edit(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { table, session } = await editOrder(restaurant.tenantId, tableId, readOrder(call.body));
  return orderAnswer(table, session);
}

const orderAnswer = (table: RestaurantTableSlot, session: QrOrderSession | undefined) => ({
  qrSession: sessionFor(session, session?.sessionId),
  serverNow: nowIso(),
  table: publicTable(table),
});

async function confirm(call: Call) {
  const { restaurant, tableId } = await tableOf(call);
  const { sessionId } = readOrder(call.body);
  const { table, session } = await confirmOrder(restaurant.tenantId, tableId, sessionId);
  return { qrSession: sessionFor(session, sessionId), serverNow: nowIso(), table: publicPlace(table) };
}
