/** Orders that came by WhatsApp: the kitchen has their ticket, and the counter puts them on a parcel slot to bill them. */

import { isSameDay } from "../../shared/days.ts";
import { trimmed } from "../../shared/given.ts";
import { Refused } from "../../shared/refused.ts";
import { changeRestaurant, loadState, type RestaurantDraft, shopNowMs } from "./books.ts";
import { freeCounterSlot } from "./counterSlots.ts";
import { dishCost } from "./lines.ts";
import { findById } from "./merge/records.ts";
import { addPart, changeSlot } from "./slots.ts";
import type { RestaurantOmniState, RestaurantTableSlot, TableOrderItem, WhatsAppOrder } from "./types.ts";

const slotWith = (state: RestaurantOmniState, order: WhatsAppOrder): RestaurantTableSlot | undefined =>
  state.tables.find((slot) => slot.orderParts?.some((part) => part.id === order.id));

/** Those still to be billed and on no slot yet. One handed over today without a bill stays in sight. */
export function getWaitingWhatsAppOrders(businessId: string): WhatsAppOrder[] {
  const state = loadState(businessId);
  return (state.whatsappOrders ?? []).filter((order) => {
    const kot = findById(state.kots, order.id);
    if (!kot || kot.offTableAt || slotWith(state, order)) return false;
    return kot.status !== "SERVED" || isSameDay(kot.createdAt, shopNowMs(state));
  });
}

/** Its lines and prices on a free parcel slot, without a second ticket; billing the slot serves the first one. */
export function takeWhatsAppOrder(businessId: string, orderId: string): RestaurantTableSlot {
  return changeRestaurant(businessId, (books) => {
    const order = books.find("whatsappOrders", orderId);
    if (!order) throw new Refused("INVALID", "Yeh WhatsApp order ab nahi hai.");
    const there = slotWith(books.state, order);
    if (there) return there;
    const slot = { ...freeCounterSlot(books, "PARCEL"), status: "OCCUPIED" as const };
    const part = { id: order.id, kotNumber: order.kotNumber, lines: order.items.map((item) => lineOf(books, item)) };
    return changeSlot(books, addPart(books, slot, part), {
      startedAt: order.createdAt,
      customerName: trimmed(order.customerName),
      customerPhone: trimmed(order.customerPhone),
    });
  });
}

function lineOf(books: RestaurantDraft, item: WhatsAppOrder["items"][number]): TableOrderItem {
  const dish = books.find("menu", item.dishId);
  return {
    dishId: item.dishId,
    name: item.name,
    portion: "FULL",
    unitPrice: item.unitPrice,
    unitMakingCost: dish ? dishCost(dish, "FULL") : 0,
    qty: item.qty,
    isVeg: dish?.isVeg ?? true,
  };
}
