/** The phone remembers its order at a table, so that a page opened again can still change it. */
import { ordinaryStore } from "../../utils/documents/ordinaryStore.ts";
import type { GuestOrder, TableAddress } from "./requests.ts";

const keyOf = ({ tenantSlug, tableId }: TableAddress): string => `zr_qr_session_${tenantSlug}_${tableId}`;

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
