/** A guest's calls to the restaurant; nobody is signed in, and the network is whatever the table has. */
import { nowMs } from "../../shared/clock.ts";
import { apiUrl } from "../../utils/apiAddress.ts";
import type {
  DishPortion,
  MenuDish,
  PublicOrderLine,
  QrOrderSession,
  RestaurantKot,
  RestaurantTableSlot,
} from "../../utils/restaurantOmniEngine/types.ts";

export interface TableAddress {
  tenantSlug: string;
  tableId: string;
}

export type PublicDish = Pick<
  MenuDish,
  | "id"
  | "name"
  | "category"
  | "isVeg"
  | "supportsHalf"
  | "halfPrice"
  | "fullPrice"
  | "isAvailable"
  | "imageUrl"
  | "foodIcon"
>;

export type OpenTicket = Pick<RestaurantKot, "kotNumber" | "status" | "createdAt" | "items">;

/** An order as the phone that placed it knows it. */
export interface GuestOrder extends Omit<QrOrderSession, "items"> {
  items: readonly Omit<PublicOrderLine, "unitMakingCost">[];
}

/** As the other phones at the table know it. */
export type SharedOrder = Omit<GuestOrder, "sessionId">;

export interface PublicTableMenu {
  restaurant: {
    name: string;
    logoUrl: string | null;
    phone: string | null;
    address: string | null;
    /** Put on every bill, unless the shop charges none. */
    gst?: { slabPercent: number; isInPrice: boolean };
  };
  table: Pick<RestaurantTableSlot, "id" | "label" | "status">;
  /** The table's last order. Only the phone that placed it also gets its `sessionId`. */
  qrSession: GuestOrder | SharedOrder | null;
  menuVersion?: string;
  /** Left out while the menu is still the version that the page has. */
  categories?: string[];
  menu?: PublicDish[];
  tableActiveKots: OpenTicket[];
}

export interface OrderBody {
  /** Names this order, so that the kitchen takes it once however often it is sent. */
  orderKey: string;
  sessionId?: string;
  items: { dishId: string; portion: DishPortion; qty: number }[];
  customerName?: string;
  customerPhone?: string;
  note?: string;
}

export interface OrderTaken {
  kot?: Pick<RestaurantKot, "kotNumber" | "items">;
  /** None when an order sent again was billed in the meantime. */
  qrSession: GuestOrder | null;
  table?: { label?: string };
}

/** What the server says no to, in its own words. */
export interface Refusal {
  success: false;
  error: string;
  message: string;
  qrSession?: PublicTableMenu["qrSession"];
}

/** Undefined when no answer came or none that can be read: then nobody knows what became of the call. */
export type Answer<T> = ({ success: true; serverAheadMs?: number } & T) | Refusal | undefined;

const pathOf = ({ tenantSlug, tableId }: TableAddress): string =>
  `${encodeURIComponent(tenantSlug)}/${encodeURIComponent(tableId)}`;

export async function askForMenu(table: TableAddress, sessionId?: string, menuVersion?: string) {
  const known = new URLSearchParams({ ...(sessionId && { sessionId }), ...(menuVersion && { menuVersion }) });
  const path = `/api/public/menu/${pathOf(table)}${known.size ? `?${known}` : ""}`;
  const answer = await ask<PublicTableMenu>("GET", path, undefined, menuVersion ? answerMs : firstMenuMs);
  return answer?.success ? withPhotosFromServer(answer) : answer;
}

/** The page itself may have come from elsewhere. */
function withPhotosFromServer<T extends PublicTableMenu>(answer: T): T {
  const addressOf = (photo: string) => (photo.startsWith("/api/") ? apiUrl(photo) : photo);
  const { restaurant, menu } = answer;
  return {
    ...answer,
    restaurant: { ...restaurant, logoUrl: restaurant.logoUrl && addressOf(restaurant.logoUrl) },
    ...(menu && {
      menu: menu.map((dish) => (dish.imageUrl ? { ...dish, imageUrl: addressOf(dish.imageUrl) } : dish)),
    }),
  };
}

export const sendOrder = (table: TableAddress, method: "POST" | "PUT", order: OrderBody) =>
  ask<OrderTaken>(method, `/api/public/order/${pathOf(table)}`, order);

export const confirmOrder = (table: TableAddress, sessionId: string) =>
  ask<{ qrSession: PublicTableMenu["qrSession"] }>("POST", `/api/public/order/${pathOf(table)}/confirm`, { sessionId });

/** The first menu shares a thin line with the code of the page; giving up would start it anew. */
const firstMenuMs = 60_000;
const answerMs = 20_000;

async function ask<T>(method: string, path: string, body?: object, longestMs = answerMs): Promise<Answer<T>> {
  const askedMs = nowMs();
  try {
    const response = await fetch(apiUrl(path), {
      method,
      ...(body && { body: JSON.stringify(body), headers: { "Content-Type": "application/json" } }),
      signal: AbortSignal.timeout(longestMs),
    });
    const answer = await response.json();
    if (response.ok && answer.success) {
      // The server read its clock somewhere between question and answer; on a slow line that is seconds.
      const serverMs = Date.parse(answer.serverNow);
      return { ...answer, ...(serverMs && { serverAheadMs: serverMs - (askedMs + nowMs()) / 2 }) };
    }
    // A server in trouble may have stored the order all the same.
    return response.status >= 500 ? undefined : { ...answer, success: false };
  } catch {
    return undefined;
  }
}
