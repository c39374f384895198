/*
 * Stores books with holes and missing lists, then reads, deletes and restores through the public
 * engines. It shows that no reader stumbles and that the bill survives the way through the recycle
 * bin.
 */
import { expect, test } from "vitest";
import { DukanStoreEngine as counter } from "../dukanStoreEngine/index.ts";
import { safeStorage } from "../safeStorage.ts";
import { getRestaurantOmniStorageKey, RestaurantOmniEngine as restaurant } from "./index.ts";

test("records that lack their lists neither stop the drawer nor get lost when they are deleted", () => {
  const shop = "rebuilt-shop";
  const createdAt = new Date().toISOString();
  const bill = { id: "b1", billNumber: "KV-1", tableLabel: "T1", grossTotal: 300, paymentMode: "CASH", createdAt };
  const books = {
    tables: [{ id: "T1", label: "Table 1", slotType: "TABLE", status: "VACANT" }, null],
    menu: [null],
    kots: [],
    kitchenExpenses: [null],
    bills: [bill],
    eventOrders: [{ id: "e1", bookingNumber: "EVT-1", totalAmount: 100 }],
  };
  // Written straight to the storage key before the first engine call, so that loading meets the
  // raw records.
  safeStorage.setItem(getRestaurantOmniStorageKey(shop), JSON.stringify(books));
  expect(restaurant.getTables(shop)).toHaveLength(1);
  expect(restaurant.getCarriedGallaBalance(shop).carriedGallaCash).toBe(300);
  expect(restaurant.getMenu(shop)).toEqual([]);
  restaurant.softDeleteBill(shop, "b1");
  counter.restoreFromRecycleBin(counter.getRecycleBin(shop)[0]!.id, shop);
  // The bill was stored without `items`; it comes back with an empty list.
  expect(restaurant.getBills(shop)).toMatchObject([{ billNumber: "KV-1", items: [] }]);
});
