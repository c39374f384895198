/*
 * Checks that `useKitchen` turns two orders into tickets when the second is placed in answer to
 * the first kitchen event after the first order.
 */
import { act, renderHook, waitFor } from "@testing-library/react";
import { expect, test } from "vitest";
import { restaurantEngine } from "../../../engines/partner/index.ts";
import { restaurantKitchenEngine as kitchen, PARTNER_KITCHEN_EVENT } from "../../../engines/partnerKitchen/index.ts";
import { restaurantMenuEngine } from "../../../engines/partnerMenu/index.ts";
import { restaurantOrderEngine } from "../../../engines/partnerOrders/index.ts";
import { useKitchen } from "./useKitchen.ts";

const outlet = ["biz_delhi_retail_01", "rest_delhi_spice_01"] as const;
const [businessId, restaurantId] = outlet;

/**
 * The seeds must be laid before this runs: a refused order has no `order` to read the id from.
 */
function place(): string {
  const items = [{ itemId: "item_butter_naan_06", quantity: 1 }];
  return restaurantOrderEngine.createRestaurantOrder({ businessId, restaurantId, items }).order!.orderId;
}

test("an order that comes while the kitchen takes over the one before it is cooked, too", async () => {
  restaurantEngine.initializeSeedData();
  restaurantMenuEngine.initSeedMenu();
  const { result } = renderHook(() => useKitchen(...outlet, kitchen.getDefaultKitchenActor(...outlet)));
  const orders: string[] = [];
  // Set up before the first order so as not to miss its event. Without `once`, each further
  // kitchen event would place another order.
  window.addEventListener(PARTNER_KITCHEN_EVENT, () => orders.push(place()), { once: true });
  act(() => void orders.push(place()));
  await waitFor(() => {
    // Waits for the second order first; comparing sorted ids leaves the display order out of it.
    expect(orders).toHaveLength(2);
    expect(result.current.tickets.map(({ orderId }) => orderId).sort()).toEqual(orders.toSorted());
  });
});
