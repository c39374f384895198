/** Five orders of the demonstration restaurant, one in each state of an evening. */
import { allBusinesses } from "../partner/books.ts";
import { SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID } from "../partner/index.ts";
import { orders } from "./books.ts";
import { type CreateRestaurantOrderInput, createRestaurantOrder, getDefaultOrderActor } from "./orders.ts";
import {
  acceptRestaurantOrder,
  completeRestaurantOrder,
  markRestaurantOrderReady,
  startPreparingRestaurantOrder,
} from "./steps.ts";

const outlet = { businessId: SEED_RESTAURANT_BUSINESS_ID, restaurantId: SEED_RESTAURANT_ID };
const way = [
  acceptRestaurantOrder,
  startPreparingRestaurantOrder,
  markRestaurantOrderReady,
  completeRestaurantOrder,
] as const;

const lines = (...dishes: readonly [quantity: number, itemId: string][]) =>
  dishes.map(([quantity, itemId]) => ({ quantity, itemId }));
const guest = (customerName: string, phone: string, isWalkIn = false) => ({ customerName, phone, isWalkIn });

const butterChicken = "item_butter_chicken_04";
const naan = "item_butter_naan_06";
const gulabJamun = "item_gulab_jamun_07";
const paneerTikka = "item_paneer_tikka_01";

type Sample = Omit<CreateRestaurantOrderInput, "businessId" | "restaurantId"> & { stepsTaken: number };

const samples: readonly Sample[] = [
  {
    orderSource: "QR",
    fulfillmentType: "DINE_IN",
    tableId: "tbl_04",
    tableName: "Table 4 (Indoor AC)",
    customer: guest("Ananya Dubey", "9826011001"),
    items: lines([2, butterChicken], [4, naan], [2, gulabJamun]),
    notes: { customerNote: "Gravy medium spicy, please", kitchenNote: "Table 4 first" },
    stepsTaken: 0,
  },
  {
    orderSource: "PHONE",
    fulfillmentType: "TAKEAWAY",
    customer: guest("Imran Qureshi", "9826011002"),
    items: lines([1, paneerTikka], [2, naan]),
    discountType: "PERCENTAGE",
    discountValue: 10,
    packagingCharge: 20,
    stepsTaken: 1,
  },
  {
    orderSource: "POS",
    fulfillmentType: "DINE_IN",
    tableId: "tbl_07",
    tableName: "Table 7 (Window)",
    customer: guest("Kavita Joshi", "9826011003"),
    items: lines([1, butterChicken], [1, paneerTikka]),
    stepsTaken: 2,
  },
  {
    orderSource: "ONLINE",
    fulfillmentType: "TAKEAWAY",
    customer: guest("Deepak Sahu", "9826011004"),
    items: lines([4, gulabJamun]),
    packagingCharge: 15,
    stepsTaken: 3,
  },
  {
    orderSource: "POS",
    fulfillmentType: "DINE_IN",
    tableId: "tbl_02",
    tableName: "Table 2 (Indoor AC)",
    customer: guest("Sunita Sharma", "9826011005", true),
    items: lines([2, butterChicken], [3, naan]),
    stepsTaken: 4,
  },
];

/** Call it once the stored documents are open, after the restaurant and its menu have got theirs. */
export function initializeSeedOrders(): void {
  const { businessId, restaurantId } = outlet;
  const isOwn = (order: typeof outlet) => order.businessId === businessId && order.restaurantId === restaurantId;
  if (orders.read(allBusinesses).some(isOwn)) return;
  const actor = getDefaultOrderActor(businessId, restaurantId);
  for (const { stepsTaken, ...sample } of samples) {
    const { order } = createRestaurantOrder({ ...outlet, ...sample, actor });
    if (order) for (const step of way.slice(0, stepsTaken)) step(order.orderId, businessId, restaurantId, actor);
  }
}
