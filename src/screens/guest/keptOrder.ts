/** What the phone remembers of a table, so that a page opened again goes on where it was. */
import { nowMs } from "../../shared/clock.ts";
import { ordinaryStore } from "../../utils/documents/ordinaryStore.ts";
import type { Cart } from "./cart.ts";
import type { GuestOrder, TableAddress } from "./requests.ts";

export interface GuestDetails {
  name: string;
  phone: string;
  note: string;
}

const keyOf = ({ tenantSlug, tableId }: TableAddress): string => `zr_qr_session_${tenantSlug}_${tableId}`;

/** The order that the kitchen has taken: it can still be changed. */
export function keptOrder(table: TableAddress): GuestOrder | null {
  try {
    const order = JSON.parse(ordinaryStore.get(keyOf(table)) ?? "null");
    return Array.isArray(order?.items) ? order : null;
  } catch {
    return null;
  }
}

export function keepOrder(table: TableAddress, order: GuestOrder | null): void {
  if (order) ordinaryStore.set(keyOf(table), JSON.stringify(order));
  else ordinaryStore.remove(keyOf(table));
}

/** An order that the kitchen has not answered yet. */
export interface OrderUnderWay {
  orderKey: string;
  cart: Cart;
  guest: GuestDetails;
  sentMs: number;
}

const wayKeyOf = ({ tenantSlug, tableId }: TableAddress): string => `zr_qr_sending_${tenantSlug}_${tableId}`;

/** Longer ago it belongs to another meal, and its key to a bill that is paid. */
const sameMealMs = 15 * 60_000;

export function orderUnderWay(table: TableAddress): OrderUnderWay | undefined {
  try {
    const order: OrderUnderWay | null = JSON.parse(ordinaryStore.get(wayKeyOf(table)) ?? "null");
    const isFresh = !!order && Math.abs(nowMs() - order.sentMs) < sameMealMs;
    return isFresh && Array.isArray(order.cart) && order.orderKey ? order : undefined;
  } catch {
    return undefined;
  }
}

export function keepOrderUnderWay(table: TableAddress, order: Omit<OrderUnderWay, "sentMs"> | undefined): void {
  if (order) ordinaryStore.set(wayKeyOf(table), JSON.stringify({ ...order, sentMs: nowMs() }));
  else ordinaryStore.remove(wayKeyOf(table));
}
