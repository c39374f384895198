import { expect, test } from "vitest";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { drawerOn } from "./drawer.ts";
import { followPartyMoney } from "./partyMoney.ts";

const asha = { id: "u1", name: "Asha" };

test("a party's advance lies in the counter's drawer until the order is cancelled or deleted", () => {
  const shop = newId("party");
  DukanStoreEngine.joinBooks(shop);
  const cash = () => {
    followPartyMoney(shop, asha);
    const { netCashBalance } = DukanStoreEngine.getSummary(shop);
    // The evening closes on what lies there.
    expect(drawerOn(shop, todayKey())).toMatchObject({ opening: 0, closing: netCashBalance });
    return netCashBalance;
  };
  const book = (advanceAmount: number) =>
    RestaurantOmniEngine.createEventOrder(shop, {
      hostName: "Meena",
      hostPhone: "",
      eventType: "SHAADI",
      eventDate: "2027-01-10",
      menuItems: [{ itemName: "Laddu", quantity: 10, rate: 400, unit: "Kg" }],
      advanceAmount,
    });
  const first = book(500);
  expect([cash(), cash()]).toEqual([500, 500]);
  RestaurantOmniEngine.recordEventPayment(shop, first.id, { amount: 300, mode: "UPI" });
  const second = book(200);
  expect(cash()).toBe(700);
  RestaurantOmniEngine.updateEventOrder(shop, first.id, { status: "CANCELLED" });
  expect([cash(), DukanStoreEngine.getSummary(shop).netUpiBalance]).toEqual([200, 0]);
  RestaurantOmniEngine.deleteEventOrder(shop, second.id);
  expect(cash()).toBe(0);
});
