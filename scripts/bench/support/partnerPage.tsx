/** A partner restaurant after a busy year: finished orders by the thousand, sixty open ones, and a menu of 300 dishes. */
import "../../../src/ui/page/styles.css";
import { allBusinesses } from "../../../src/engines/partner/books.ts";
import { restaurantEngine } from "../../../src/engines/partner/index.ts";
import { restaurantMenuEngine } from "../../../src/engines/partnerMenu/index.ts";
import { orders } from "../../../src/engines/partnerOrders/books.ts";
import {
  restaurantOrderEngine as engine,
  orderAndSave,
  type RestaurantOrder,
} from "../../../src/engines/partnerOrders/index.ts";
import RestaurantOrdersBoard from "../../../src/screens/partner/orders/OrdersTab.tsx";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { timeOpening } from "./timeOpening.tsx";

const outletOf = (businessId: string) => {
  const profile = restaurantEngine.getRestaurantByBusinessId(businessId);
  if (!profile) throw new Error(`${businessId} has no outlet`);
  return profile;
};

const partnerShop = {
  async fill(businessId: string, finished: number, open: number, dishes: number) {
    const signedUp = restaurantEngine.signupRestaurantPartner({
      businessId,
      ownerName: "Neha Verma",
      ownerEmail: `${businessId}@example.in`,
      ownerPhone: `98${String(Date.now()).slice(-8)}`,
      restaurantName: "Swad Sangam",
      password: "secret123",
    });
    if (!signedUp.success) throw new Error(signedUp.message);
    const restaurantId = outletOf(businessId).id;
    const outlet = { businessId, restaurantId };
    const actor = restaurantMenuEngine.getDefaultMenuActor(businessId, restaurantId);
    const { categoryId } = restaurantMenuEngine.createMenuCategory({ ...outlet, name: "Mains" }, actor);
    for (let at = 1; at <= dishes; at++) {
      restaurantMenuEngine.createMenuItem({ ...outlet, categoryId, name: `Dish ${at}`, price: at }, actor);
    }
    if (finished + open === 0) return whenSaved();
    const items = restaurantMenuEngine
      .getRestaurantMenuItems(businessId, restaurantId)
      .slice(0, 4)
      .map(({ itemId }) => ({ itemId, quantity: 2 }));
    const { order } = engine.createRestaurantOrder({ ...outlet, items });
    if (!order) throw new Error("No order to copy");
    const copy = (at: number): RestaurantOrder => {
      const isOpen = at < open;
      const time = new Date(Date.now() - (isOpen ? at * 60_000 : 86_400_000 + at * 600_000)).toISOString();
      return {
        ...structuredClone(order),
        orderId: `rord_${businessId}_${at}`,
        orderNumber: `ORD-${String(finished + open - at).padStart(6, "0")}`,
        orderStatus: isOpen ? (["PLACED", "CONFIRMED", "PREPARING", "READY"] as const)[at % 4]! : "COMPLETED",
        createdAt: time,
        updatedAt: time,
        completedAt: isOpen ? undefined : time,
      };
    };
    const made = Array.from({ length: finished + open }, (_, at) => copy(at));
    const others = orders.read(allBusinesses).filter((known) => known.businessId !== businessId);
    orders.advance(allBusinesses, [...made, ...others]);
    return whenSaved();
  },

  timeBoard: (businessId: string) =>
    timeOpening(
      <RestaurantOrdersBoard profile={outletOf(businessId)} session={null} onOpenTestRunner={() => undefined} />,
    ),

  /** Milliseconds until an order of the menu's last dish is placed and saved. */
  async timeOrder(businessId: string): Promise<number> {
    const restaurantId = outletOf(businessId).id;
    const start = performance.now();
    const last = restaurantMenuEngine.getRestaurantMenuItems(businessId, restaurantId).at(-1)!;
    const items = [{ itemId: last.itemId, quantity: 1 }];
    const placed = await orderAndSave(() => engine.createRestaurantOrder({ businessId, restaurantId, items }));
    if (!placed.success) throw new Error(placed.error);
    return performance.now() - start;
  },
};

declare global {
  interface Window {
    partnerShop?: typeof partnerShop;
  }
}

await openDocuments();
window.partnerShop = partnerShop;
