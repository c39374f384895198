/** A busy restaurant's books: 300 bills a day, 500 dishes, regular guests with udhaar. Always the same. */
import { createInitialState } from "../../../src/utils/restaurantOmniEngine/floor.ts";
import type {
  RestaurantBill,
  RestaurantKot,
  RestaurantOmniState,
} from "../../../src/utils/restaurantOmniEngine/types.ts";

export const billsADay = 300;
const dayMs = 24 * 3600 * 1000;
const dish = {
  category: "Main Course",
  isVeg: true,
  supportsHalf: false,
  fullPrice: 240,
  fullMakingCost: 90,
  makingCost: 90,
  stockQty: 25,
  isAvailable: true,
  foodIcon: "🍛",
};
const photo = `data:image/jpeg;base64,${"A".repeat(27_000)}`;

export interface RestaurantSize {
  days: number;
  dishes: number;
  photos: number;
}

/** Its newest bill is an hour old. */
export function booksOfRestaurant(businessId: string, { days, dishes, photos }: RestaurantSize): RestaurantOmniState {
  const count = days * billsADay;
  const last = Date.now() - 3600 * 1000;
  const numbers = Array.from({ length: count }, (_, number) => number);
  const timeOf = (number: number) => new Date(last - (count - number) * (dayMs / billsADay)).toISOString();
  return {
    ...createInitialState(businessId),
    bills: numbers.map((number) => billAt(number, timeOf(number))).reverse(),
    kots: numbers.map((number) => ticketAt(number, timeOf(number))),
    menu: Array.from({ length: dishes }, (_, number) => ({
      ...dish,
      id: `dish_${number}`,
      name: `Dish ${number}`,
      ...(number < photos && { imageUrl: photo }),
    })),
  };
}

export function billAt(number: number, at: string): RestaurantBill {
  const line = {
    name: "Paneer Butter Masala",
    portion: "FULL",
    unitPrice: 240,
    unitMakingCost: 96,
    isVeg: true,
  } as const;
  return {
    id: `rb_${number}`,
    billNumber: `KV-${1001 + number}`,
    tableLabel: "Table 5",
    orderType: "DINE_IN",
    items: [1, 2, 3].map((dish) => ({ ...line, dishId: `dish_${(number % 90) + dish}`, qty: dish })),
    subTotalBeforeDiscount: 1440,
    discountAmount: 0,
    roundOffAdjustment: 0,
    grossTotal: 1440,
    makingCostTotal: 576,
    gstEnabled: false,
    gstSlabPercent: 0,
    gstAmount: 0,
    cgstAmount: 0,
    sgstAmount: 0,
    paymentMode: "CASH",
    cashPaid: 1440,
    upiPaid: 0,
    cardPaid: 0,
    udhaarAmount: 0,
    udhaarApplied: false,
    createdByRole: "OWNER",
    createdByName: "Asha",
    actorLabel: "Admin (Asha)",
    approvalStatus: "APPROVED",
    approvedBy: "Asha",
    approvedAt: at,
    createdAt: at,
    updatedAt: at,
    isToday: false,
    closedParts: [`kot_${number}`],
  };
}

export const ticketAt = (number: number, at: string): RestaurantKot => ({
  id: `kot_${number}`,
  kotNumber: number,
  tableId: "T5",
  tableLabel: "Table 5",
  orderType: "DINE_IN",
  waiterName: "Ravi",
  orderSource: "WAITER",
  status: "SERVED",
  servedAt: at,
  offTableAt: at,
  items: [{ dishId: "dish_1", name: "Paneer Butter Masala", portion: "FULL", qty: 2, isVeg: true }],
  createdAt: at,
  updatedAt: at,
});

/** What a till sends when it settles a table: the bill, its ticket, the table and the plates it took. */
export function settlement(number: number, device: string): Partial<RestaurantOmniState> {
  const at = new Date().toISOString();
  const bill = billAt(number, at);
  const kot = ticketAt(number, at);
  const id = `${device}_${number}`;
  const table = createInitialState("").tables[4]!;
  return {
    bills: [{ ...bill, id: `rb_${id}`, closedParts: [`kot_${id}`] }],
    kots: [{ ...kot, id: `kot_${id}` }],
    tables: [{ ...table, freedAt: at, updatedAt: at }],
    menu: bill.items.map(({ dishId, qty }) => ({
      ...dish,
      id: dishId,
      name: dishId,
      stock: { counted: 1_000_000, countedAt: "2026-01-01T00:00:00.000Z", sold: { [device]: number * qty } },
    })),
  };
}
