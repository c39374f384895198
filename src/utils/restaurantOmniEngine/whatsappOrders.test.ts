/*
 * Follows WhatsApp orders from their arrival, over a parcel slot, to the paid bill, and checks
 * what a held table reports. The tests work on the stored state of one shop, so what an earlier
 * test booked is still there for the next one. Kitchen tickets are looked up by id, which is why
 * each order gets a number of its own.
 */
import { expect, test } from "vitest";
import { nowIso } from "../../shared/clock.ts";
import { type RestaurantKot, RestaurantOmniEngine as restaurant, saveState } from "./index.ts";

const shop = "wa";

/**
 * Writes the ticket and the priced order under one id, because the waiting list finds an order's
 * ticket by that id. Two plates at 240 make a total of 480.
 */
function orderArrives(number: number, unitPrice: number): void {
  const state = restaurant.getState(shop);
  const kot: RestaurantKot = {
    id: `kot_wa_${number}`,
    kotNumber: number,
    tableId: "whatsapp_order",
    tableLabel: "WhatsApp Order (Suresh)",
    orderType: "PARCEL",
    orderSource: "QR_CUSTOMER",
    createdAt: nowIso(),
    status: "NEW",
    items: [{ dishId: "thali", name: "Thali", portion: "FULL", qty: 2, isVeg: true }],
  };
  const order = {
    id: kot.id,
    orderNumber: `WA-${number}`,
    kotNumber: number,
    customerName: "Suresh",
    customerPhone: "919826011876",
    total: unitPrice * 2,
    createdAt: kot.createdAt,
    status: "NEW",
    items: [{ dishId: "thali", name: "Thali", qty: 2, unitPrice }],
  };
  const whatsappOrders = [order, ...(state.whatsappOrders ?? [])];
  saveState(shop, { ...state, kots: [...state.kots, kot], whatsappOrders }, true, false);
}

const ticket = (id: string) => restaurant.getState(shop).kots.find((kot) => kot.id === id);

test("a WhatsApp order is billed from a parcel slot without a second ticket, and each has a slot of its own", () => {
  orderArrives(101, 240);
  orderArrives(102, 150);
  expect(restaurant.getWaitingWhatsAppOrders(shop)).toHaveLength(2);

  const first = restaurant.takeWhatsAppOrder(shop, "kot_wa_101");
  expect(first).toMatchObject({ id: "PARCEL", status: "OCCUPIED", customerName: "Suresh", activeKotNumbers: [101] });
  // Taking the same order again answers the slot that already holds it, so a repeated tap occupies
  // no second slot.
  expect(restaurant.takeWhatsAppOrder(shop, "kot_wa_101").id).toBe("PARCEL");
  expect(restaurant.takeWhatsAppOrder(shop, "kot_wa_102").id).toBe("PARCEL_2");
  expect(restaurant.getState(shop).kots).toHaveLength(2);
  expect(restaurant.getWaitingWhatsAppOrders(shop)).toEqual([]);

  expect(restaurant.settleTableBill(shop, "PARCEL", "UPI").grossTotal).toBe(480);
  // Paid, and still to be cooked.
  expect(ticket("kot_wa_101")).toMatchObject({ status: "NEW", isPaid: true });
  // Settling PARCEL must not touch the order that sits on PARCEL_2.
  expect(ticket("kot_wa_102")?.status).toBe("NEW");
  expect(restaurant.getWaitingWhatsAppOrders(shop)).toEqual([]);
});

test("an order handed over without a bill can still be billed", () => {
  orderArrives(103, 90);
  restaurant.markKotServed(shop, "kot_wa_103");
  // The ticket is SERVED but was created today, which keeps 103 in the list. Order 102 is missing
  // because it still sits on its slot.
  expect(restaurant.getWaitingWhatsAppOrders(shop).map(({ kotNumber }) => kotNumber)).toEqual([103]);
});

test("leaving a table marks its order as held and claims nothing about its dishes", () => {
  const line = { dishId: "dal", name: "Dal", portion: "FULL", unitPrice: 180, unitMakingCost: 0, qty: 1 } as const;
  restaurant.saveTableHeldOrder(shop, "T3", { draftItems: [{ ...line, isVeg: true }] });
  const picked = restaurant.getTables(shop).find(({ id }) => id === "T3")!;
  const left = restaurant.saveTableHeldOrder(shop, "T3", { draftItems: picked.heldDraftItems!, explicitHold: true })!;
  expect(left.isOnHold).toBe(true);
  // The same dishes are handed back unchanged, so the hold may not move the time of their last
  // change.
  expect(left.heldChangedAt).toBe(picked.heldChangedAt);
});
