import { afterEach, expect, test } from "vitest";
import { profitIn } from "../../../engines/account/profit.ts";
import { setClock } from "../../../shared/clock.ts";
import {
  type MenuDish,
  type RestaurantBill,
  type RestaurantTableSlot,
  RestaurantOmniEngine as restaurant,
  type TableOrderItem,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { kitchenStockRows } from "../stockBreakdown.ts";
import { dishSales, newDishOf, rateChanges, typedRates } from "./dishSales.ts";
import { dayRecords, restaurantFigures } from "./restaurantDay.ts";
import { tableTile } from "./tableTiles.ts";

afterEach(() => setClock());

const line = (name: string, qty = 1, unitPrice = 50): TableOrderItem => ({
  dishId: name,
  name,
  portion: "FULL",
  unitPrice,
  unitMakingCost: 10,
  qty,
  isVeg: true,
});
const dal = line("Dal");
const naan = line("Naan", 4, 20);
const rice = line("Rice");

test.each<[string, Partial<RestaurantTableSlot>, string[]]>([
  ["free", {}, ["VACANT", "Empty • ₹0", "Ready"]],
  [
    "with three dishes",
    { status: "OCCUPIED", activeItems: [dal, naan, rice] },
    ["RUNNING", "Order: Dal x1, Naan x4 +1", "6 Items • ₹180"],
  ],
  ["with dishes not yet sent", { heldDraftItems: [dal] }, ["HOLD", "Order: Dal x1", "1 Item • ₹50"]],
  ["on hold", { isOnHold: true, activeItems: [dal] }, ["HOLD", "Order: Dal x1", "1 Item • ₹50"]],
  [
    "running and picking more",
    { activeItems: [dal], heldDraftItems: [rice] },
    ["RUNNING", "Order: Dal x1, Rice x1", "2 Items • ₹100"],
  ],
  [
    "booked",
    { status: "BOOKED", bookedGuestName: "Verma", bookedTimeSlot: "8 PM" },
    ["BOOKED", "Verma · 8 PM", "Booked"],
  ],
  ["booked, yet in use", { status: "BOOKED", activeItems: [dal] }, ["RUNNING", "Order: Dal x1", "1 Item • ₹50"]],
])("a table %s says so", (_, fields, expected) => {
  const {
    badge,
    line: order,
    foot,
  } = tableTile({ status: "VACANT", activeItems: [], ...fields } as RestaurantTableSlot);
  expect([badge, order, foot]).toEqual(expected);
});

test("the day's figures are those of the restaurant's own books, and a day started anew begins at nothing", () => {
  const shop = "figures";
  setClock(new Date(2026, 11, 26, 13).getTime());
  restaurant.sendKotToKitchen(shop, "T1", [dal, naan]);
  restaurant.settleTableBill(shop, "T1", "CASH");
  restaurant.sendKotToKitchen(shop, "T2", [rice]);
  restaurant.settleTableBill(shop, "T2", "UDHAAR", { customerName: "Ravi", customerPhone: "9826041210" });
  restaurant.sendKotToKitchen(shop, "T3", [rice]);
  restaurant.rejectBill(shop, restaurant.settleTableBill(shop, "T3", "UPI").id, "Wrong table");
  const spent = { category: "SABZI_DAIRY", categoryLabel: "Sabzi" } as const;
  restaurant.addKitchenExpense(shop, { ...spent, amount: 30, note: "paid by UPI" });
  const paid = { createdAt: new Date(2026, 11, 26, 13).toISOString(), text: "", upi: 0 };
  restaurant.syncOtherMoney(shop, [
    { id: "bijli", purpose: "EXPENSE", cash: -40, ...paid },
    { id: "vendor", purpose: "PURCHASE", cash: -500, ...paid },
  ]);

  const figuresOn = (selected: string) => restaurantFigures(shop, { selected, today: "2026-12-26" });
  const day = figuresOn("2026-12-26");
  expect(day).toMatchObject({ count: 2, sales: 180, cash: 130, upi: 0, udhaar: 50, spent: 70, spentInCash: 40 });
  expect(restaurant.getDashboardStats(shop)).toMatchObject({
    todaySelling: day.sales,
    todayBillsCount: day.count,
  });
  expect(figuresOn("2026-12-25").count).toBe(0);

  setClock(new Date(2026, 11, 26, 14).getTime());
  restaurant.startNewDashboardDay(shop, "Asha");
  expect(figuresOn("2026-12-26")).toMatchObject({ count: 0, sales: 0, spent: 0 });
  // Until midnight each bill is under one of the two.
  expect(figuresOn("2026-12-25")).toEqual(day);
  const billsOn = (selected: string) =>
    dayRecords(restaurant.getState(shop), { selected, today: "2026-12-26" }).bills.length;
  expect([billsOn("2026-12-26"), billsOn("2026-12-25")]).toEqual([0, 2]);
  expect(restaurant.getCarriedGallaBalance(shop).carriedGallaCash).toBe(130 - 40 - 500);
});

test("an older bill that is paid in another way is no sale, and what is given back for it no negative one", () => {
  const shop = "refunds";
  setClock(new Date(2026, 11, 25, 13).getTime());
  restaurant.sendKotToKitchen(shop, "T1", [dal, naan]);
  const { id } = restaurant.settleTableBill(shop, "T1", "CASH");
  setClock(new Date(2026, 11, 26, 13).getTime());
  restaurant.sendKotToKitchen(shop, "T2", [rice]);
  restaurant.settleTableBill(shop, "T2", "CASH");
  const figuresOn = (selected: string) => restaurantFigures(shop, { selected, today: "2026-12-26" });
  restaurant.updateBill(shop, id, { paymentMode: "UPI" });
  expect(figuresOn("2026-12-26")).toMatchObject({ sales: 50, cash: 50, upi: 130, paidOtherwise: 130, refunds: 0 });
  for (const [minute, change] of [
    () => restaurant.updateBill(shop, id, { paymentMode: "CASH" }),
    () => restaurant.rejectBill(shop, id, "wapas"),
  ].entries()) {
    setClock(new Date(2026, 11, 26, 13, minute + 1).getTime());
    change();
  }
  expect(figuresOn("2026-12-26")).toMatchObject({ count: 1, sales: 50, cash: 50, refunds: 130 });
  expect(figuresOn("2026-12-25")).toMatchObject({ count: 1, sales: 130, cash: 130, refunds: 0 });
  // What came back is no sale of the quick counter either.
  const sold = { billedSales: 50, billedAtTables: 50, givenBack: 130 };
  expect(profitIn(shop, "2026-12-26", "2026-12-26")).toMatchObject(sold);
});

test("plates are counted by dish, wherever the dish has gone since", () => {
  const menu = [{ id: "Dal", name: "Dal Makhani", isVeg: true, supportsHalf: true, halfPrice: 30, fullPrice: 50 }];
  const bill = { items: [dal, { ...dal, portion: "HALF", qty: 2 }, naan, line("Old Kheer", 1, 70)] };
  const rows = dishSales([bill, { items: [dal] }] as RestaurantBill[], menu as MenuDish[]);
  expect(rows.map(({ name, halfPlates, fullPlates }) => [name, halfPlates, fullPlates])).toEqual([
    ["Dal Makhani", 2, 2],
    ["Naan", 0, 4],
    ["Old Kheer", 0, 1],
  ]);
  expect(rows[2]).toMatchObject({ fullPrice: 70, halfPrice: undefined });
  expect(rows[2]!.menuDishId).toBeUndefined();
});

test("a dish sold whole gets a half plate only when its rate is typed", () => {
  const water = { halfPrice: undefined, fullPrice: 40 };
  expect(rateChanges(typedRates(water, "", "45"))).toEqual({ fullPrice: 45 });
  expect(rateChanges(typedRates(water, "25", ""))).toEqual({ fullPrice: 40, supportsHalf: true, halfPrice: 25 });
  const dish = { halfPrice: 90, fullPrice: undefined };
  expect(typedRates(dish, "abc", "")).toEqual({ half: 90, full: 180 });
  expect(typedRates(dish, "0", "0.4")).toEqual({ half: 1, full: 1 });
  const thali = newDishOf({ name: "Veg THALI", isVeg: true }, { half: undefined, full: 150 });
  expect(thali).toMatchObject({ category: "Combos", makingCost: 60, stockQty: 25 });
  expect(thali.supportsHalf).toBeUndefined();
});

test("a dish without a plate count is ready or not", () => {
  const dish = (isAvailable: boolean, stockQty?: number) =>
    ({ id: "d", name: "Dal", category: "Main", isAvailable, stockQty }) as MenuDish;
  const soldFromUsual = { ...dish(true, 3), stock: { counted: 25, countedAt: "", sold: { till: 22 }, isSet: false } };
  const rows = kitchenStockRows(
    [],
    [dish(true), dish(false), soldFromUsual, dish(true, 5), dish(true, 6), dish(false, 6)],
  );
  expect(rows.map(({ qtyDisplay, unit, status }) => `${qtyDisplay} ${unit} ${status}`)).toEqual([
    "Ready Status IN_STOCK",
    "0 Status OUT_OF_STOCK",
    "Ready Status IN_STOCK",
    "5 Plates LOW_STOCK",
    "6 Plates IN_STOCK",
    "6 Plates OUT_OF_STOCK",
  ]);
});
