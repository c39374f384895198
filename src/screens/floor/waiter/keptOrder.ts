/** The order being taken, kept while the waiter has the screen open: a phone loads the page anew after a long call. */
import type { TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";

interface OpenOrder {
  tableId: string;
  lines: readonly TableOrderItem[];
  note: string;
}

const keyOf = (businessId: string): string => `zr_waiter_order_${businessId}`;

export function keptOrder(businessId: string): OpenOrder | undefined {
  try {
    const order = JSON.parse(sessionStorage.getItem(keyOf(businessId)) ?? "null") as OpenOrder | null;
    return order?.lines?.length ? order : undefined;
  } catch {
    return undefined;
  }
}

export function keepOrder(businessId: string, order: OpenOrder | undefined): void {
  try {
    if (order) sessionStorage.setItem(keyOf(businessId), JSON.stringify(order));
    else sessionStorage.removeItem(keyOf(businessId));
  } catch {
    // Without a session store the order lasts as long as the page.
  }
}
