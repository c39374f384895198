/** The orders that partner restaurants have taken, as others look them up. */
import { withoutHoles } from "../../shared/lists.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

export const ORDERS_STORAGE_KEY = "tolvenu_restaurant_orders_v1";

export interface RestaurantOrder {
  orderId: string;
  orderNumber: string;
  businessId: string;
  restaurantId: string;
  orderStatus: string;
  orderSource: string;
  fulfillmentType: string;
  tableName?: string;
  customerSnapshot: { customerId?: string; customerName: string; phone?: string };
  restaurantSnapshot: { restaurantName: string };
  pricingSnapshot: { grandTotal: number };
  items: readonly { itemName: string }[];
  createdAt: string;
}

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
  const { startDate = "", endDate, search = "" } = filters;
  const page = filters.page || 1;
  const limit = filters.limit || 50;
  const wanted = search.trim() && search.toLowerCase();
  const lets = (filter: string | undefined, value: string) => !filter || filter === "ALL" || filter === value;
  const found = readOrders()
    .filter((order) => order.businessId === businessId && order.restaurantId === restaurantId)
    .filter(
      (order) =>
        lets(filters.status, order.orderStatus) &&
        lets(filters.orderSource, order.orderSource) &&
        lets(filters.fulfillmentType, order.fulfillmentType) &&
        order.createdAt >= startDate &&
        (!endDate || order.createdAt <= endDate) &&
        (!wanted || textsOf(order).some((text) => text?.toLowerCase().includes(wanted))),
    )
    .sort((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt));
  return { orders: found.slice((page - 1) * limit, page * limit), total: found.length, page, limit };
}

const textsOf = ({ orderNumber, customerSnapshot, tableName, items }: RestaurantOrder) => [
  ...[orderNumber, customerSnapshot?.customerName, customerSnapshot?.phone, tableName],
  ...(items ?? []).map(({ itemName }) => itemName),
];

function readOrders(): RestaurantOrder[] {
  try {
    return withoutHoles(JSON.parse(safeStorage.getItem(ORDERS_STORAGE_KEY) ?? "[]"));
  } catch (error) {
    console.error(`Error reading ${ORDERS_STORAGE_KEY}:`, error);
    return [];
  }
}
