/** Orders as others look them up. A list of years costs no more than a look through it. */
import { madeOn, todayKey } from "../../shared/days.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { allBusinesses } from "../partner/books.ts";
import { orders } from "./books.ts";
import type { RestaurantOrder, RestaurantOrderStatus } from "./types.ts";

/** "ALL" or nothing lets every one through. */
export interface RestaurantOrderFilters {
  status?: string;
  orderSource?: string;
  fulfillmentType?: string;
  /** Compared with the order's time as texts: a bare day begins at its midnight. */
  startDate?: string;
  endDate?: string;
  search?: string;
  page?: number;
  limit?: number;
}

export interface RestaurantOrderPage {
  orders: RestaurantOrder[];
  total: number;
  page: number;
  limit: number;
}

/** Newest first, one page of them. */
export function listRestaurantOrders(
  businessId: string,
  restaurantId: string,
  filters: RestaurantOrderFilters = {},
): RestaurantOrderPage {
  const page = filters.page || 1;
  const limit = filters.limit || usualPage;
  const found = matchingOrders(businessId, restaurantId, filters);
  return { orders: found.slice((page - 1) * limit, page * limit), total: found.length, page, limit };
}

const usualPage = 50;

/**
 * What board and kitchen work on: every order that is still open, those that ended today, and enough of the older ones
 * to look something up.
 */
export function listOrdersAtWork(
  businessId: string,
  restaurantId: string,
  filters: RestaurantOrderFilters = {},
): RestaurantOrder[] {
  const midnight = new Date(`${todayKey()}T00:00:00`).toISOString();
  return matchingOrders(businessId, restaurantId, filters).filter(
    (order, at) => at < usualPage || isOpenOrder(order) || endedAt(order) >= midnight,
  );
}

const ended = new Set<RestaurantOrderStatus>(["COMPLETED", "CANCELLED", "REJECTED"]);

const endedAt = ({ completedAt, rejectedAt, cancelledAt, updatedAt }: RestaurantOrder): string =>
  completedAt ?? rejectedAt ?? cancelledAt ?? updatedAt;

export const isOpenOrder = ({ orderStatus }: RestaurantOrder): boolean => !ended.has(orderStatus);

export const getRestaurantOrderById = (
  orderId: string,
  businessId: string,
  restaurantId: string,
): RestaurantOrder | undefined =>
  orders
    .read(allBusinesses)
    .find(
      (order) => order.orderId === orderId && order.businessId === businessId && order.restaurantId === restaurantId,
    );

/** All of an outlet's orders, newest first. */
const ordersOf = (businessId: string, restaurantId: string): readonly RestaurantOrder[] =>
  ordersIn(orders.read(allBusinesses), businessId, restaurantId);

const ordersIn = oncePerVersions((all: readonly RestaurantOrder[], businessId: string, restaurantId: string) =>
  all
    .filter((order) => order.businessId === businessId && order.restaurantId === restaurantId)
    .sort((a, b) => (a.createdAt === b.createdAt ? 0 : a.createdAt < b.createdAt ? 1 : -1)),
);

function matchingOrders(businessId: string, restaurantId: string, filters: RestaurantOrderFilters) {
  const { startDate = "", endDate, search = "" } = filters;
  const wanted = search.trim().toLowerCase();
  const lets = (filter: string | undefined, value: string) => !filter || filter === "ALL" || filter === value;
  return ordersOf(businessId, restaurantId).filter(
    (order) =>
      lets(filters.status, order.orderStatus) &&
      lets(filters.orderSource, order.orderSource) &&
      lets(filters.fulfillmentType, order.fulfillmentType) &&
      order.createdAt >= startDate &&
      (!endDate || order.createdAt <= endDate) &&
      (!wanted || textsOf(order).some((text) => text?.toLowerCase().includes(wanted))),
  );
}

const textsOf = ({ orderNumber, customerSnapshot, tableName, items }: RestaurantOrder) => [
  orderNumber,
  customerSnapshot?.customerName,
  customerSnapshot?.phone,
  tableName,
  ...(items ?? []).map(({ itemName }) => itemName),
];

export type RestaurantOrderStats = ReturnType<typeof getRestaurantOrderStats>;

/** Today is the device's own day. */
export function getRestaurantOrderStats(businessId: string, restaurantId: string) {
  const all = ordersOf(businessId, restaurantId);
  const counts = new Map<RestaurantOrderStatus, number>();
  for (const { orderStatus } of all) counts.set(orderStatus, (counts.get(orderStatus) ?? 0) + 1);
  const count = (status: RestaurantOrderStatus) => counts.get(status) ?? 0;
  const ofToday = madeOn(all, todayKey());
  return {
    totalOrders: all.length,
    todayOrdersCount: ofToday.length,
    todayVolume: ofToday
      .filter(({ orderStatus }) => orderStatus !== "CANCELLED" && orderStatus !== "REJECTED")
      .reduce((sum, { pricingSnapshot }) => roundPaise(sum + pricingSnapshot.grandTotal), 0),
    placedCount: count("PLACED"),
    confirmedCount: count("CONFIRMED"),
    preparingCount: count("PREPARING"),
    readyCount: count("READY"),
    completedCount: count("COMPLETED"),
    cancelledCount: count("CANCELLED"),
    rejectedCount: count("REJECTED"),
  };
}

/** For whoever knows an order by its id or number only: the newest one of any of the business's outlets. */
export const findOrderOfBusiness = (businessId: string, orderRef: string): RestaurantOrder | undefined =>
  orders
    .read(allBusinesses)
    .find((order) => order.businessId === businessId && [order.orderId, order.orderNumber].includes(orderRef));
