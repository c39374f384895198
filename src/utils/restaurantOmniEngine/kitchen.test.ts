import { afterEach, expect, test } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import { StaffActivityEngine } from "../staffActivityEngine.ts";
import {
  getTicketChanges,
  resolveOnlineOrderPlatform,
  RestaurantOmniEngine as restaurant,
  wantedOn,
  withoutSpareSlots,
} from "./index.ts";
import { line, newShop, orderOn, slotOf } from "./testRestaurant.ts";

afterEach(() => setClock());
const minutes = (count: number) => setClock(nowMs() + count * 60_000);

/** What the kitchen still has to make: "1:dal×2" for two of ticket 1. */
const toCook = (shop: string) =>
  restaurant
    .getActiveKots(shop)
    .flatMap((kot) =>
      wantedOn(kot).map(
        ({ name, portion, itemNote, qty }) =>
          `${kot.kotNumber}:${name}${portion === "HALF" ? " half" : ""}${itemNote ? ` (${itemNote})` : ""}×${qty}`,
      ),
    );

test("dishes that were billed without a ticket get one with the money, unless the cashier says that they need none", () => {
  const shop = newShop();
  const water = [line("water", 20)];
  restaurant.settleTableBill(shop, "T1", "CASH", { pendingDraftItems: [line("dal", 200)] });
  restaurant.settleTableBill(shop, "T2", "CASH", { pendingDraftItems: water, leavesUnsent: true });
  expect(toCook(shop)).toEqual(["1:dal×1"]);

  // Printed first, then sent, then paid: one ticket.
  restaurant.markBillPrinted(shop, "T3", [line("naan", 40, 2)]);
  restaurant.updateActiveTableItem(shop, "T3", 0, { qty: 3 });
  expect(toCook(shop)).toEqual(["1:dal×1"]);
  expect(restaurant.sendUnsentToKitchen(shop, "T3")).toMatchObject({ kotNumber: 2, items: [{ name: "naan", qty: 3 }] });
  expect(restaurant.sendUnsentToKitchen(shop, "T3")).toBeUndefined();
  restaurant.settleTableBill(shop, "T3", "CASH");
  expect(toCook(shop)).toEqual(["1:dal×1", "2:naan×3"]);

  // Each of two guests pays for himself; the food comes with the first money.
  const share = { dishId: "dal", portion: "FULL" as const, qty: 1 };
  restaurant.settleTableSplitBill(shop, "T4", [share], "CASH", { pendingDraftItems: [line("dal", 200, 2)] });
  restaurant.settleTableSplitBill(shop, "T4", [share], "CASH");
  expect(toCook(shop)).toEqual(["1:dal×1", "2:naan×3", "3:dal×2"]);
});

test("the kitchen hears what becomes of a ticket, and nothing that only concerns the bill", () => {
  const shop = newShop();
  restaurant.sendKotToKitchen(shop, "T1", [line("dal", 200, 2), line("tikka", 280)]);
  const change = (at: number, updates: object) => restaurant.updateActiveTableItem(shop, "T1", at, updates);
  const steps: [object, number, string[]][] = [
    [{ qty: 3 }, 0, ["1:dal×3", "1:tikka×1"]],
    [{ qty: 1 }, 0, ["1:dal×1", "1:tikka×1"]],
    [{ unitPrice: 1 }, 1, ["1:dal×1", "1:tikka×1"]],
    [{ itemNote: "Jain" }, 0, ["1:dal (Jain)×1", "1:tikka×1"]],
    [{ portion: "HALF", unitPrice: 120 }, 0, ["1:dal half (Jain)×1", "1:tikka×1"]],
  ];
  for (const [updates, at, expected] of steps) {
    change(at, updates);
    expect(toCook(shop), JSON.stringify(updates)).toEqual(expected);
  }
  expect(orderOn(shop, "T1")).toEqual(["dal×1", "tikka×1"]);

  // One more an hour later is an order of its own, and what is cooked can't become another dish.
  const [first] = restaurant.getActiveKots(shop);
  restaurant.bumpKotReady(shop, first!.id);
  change(0, { itemNote: "" });
  change(1, { qty: 2 });
  expect(toCook(shop)).toEqual(["1:dal half (Jain)×1", "1:tikka×1", "2:tikka×1"]);
  change(1, { qty: 0 });
  expect(toCook(shop)).toEqual(["1:dal half (Jain)×1"]);
  expect(getTicketChanges(shop).get(first!.id)).toContainEqual(expect.objectContaining({ name: "tikka", qty: -1 }));
});

test("a cooked plate that is billed as another portion and then taken off is wanted no more", () => {
  const shop = newShop();
  restaurant.sendKotToKitchen(shop, "T1", [line("dal", 200), line("naan", 40)]);
  restaurant.bumpKotReady(shop, restaurant.getActiveKots(shop)[0]!.id);
  restaurant.updateActiveTableItem(shop, "T1", 0, { portion: "HALF", unitPrice: 120 });
  expect(toCook(shop)).toEqual(["1:dal×1", "1:naan×1"]);
  restaurant.updateActiveTableItem(shop, "T1", 0, { qty: 0 });
  expect(toCook(shop)).toEqual(["1:naan×1"]);
});

test("of a dish on two tickets the kitchen makes what is billed, whichever of its plates are changed or taken off", () => {
  const half = { portion: "HALF", unitPrice: 120 } as const;
  const cases: [string, object[], string[], string[]][] = [
    ["all made half", [half], ["dal×4"], ["1:dal half×3", "2:dal half×1"]],
    ["one of them half", [{ ...half, qty: 1 }], ["dal×1"], ["2:dal half×1"]],
    ["half and full again", [half, { portion: "FULL", unitPrice: 200 }], ["dal×4"], ["1:dal×3", "2:dal×1"]],
    ["one more, half", [{ ...half, qty: 5 }, { qty: 2 }], ["dal×2"], ["1:dal half×2"]],
  ];
  for (const [what, updates, billed, cooked] of cases) {
    const shop = newShop();
    for (const qty of [3, 1]) restaurant.sendKotToKitchen(shop, "T1", [line("dal", 200, qty)]);
    for (const update of updates) restaurant.updateActiveTableItem(shop, "T1", 0, update);
    expect(orderOn(shop, "T1"), what).toEqual(billed);
    expect(toCook(shop), what).toEqual(cooked);
  }
});

test("a plate that is made half after it was sent costs half a plate, too", () => {
  const shop = newShop();
  const dish = {
    name: "Tikka",
    fullPrice: 240,
    supportsHalf: true,
    halfPrice: 140,
    makingCost: 100,
    halfMakingCost: 55,
  };
  const { id } = restaurant.addDish(shop, dish);
  restaurant.sendKotToKitchen(shop, "T1", [{ ...line("tikka", 240, 2), dishId: id, unitMakingCost: 100 }]);
  restaurant.updateActiveTableItem(shop, "T1", 0, { portion: "HALF", unitPrice: 140 });
  expect(restaurant.settleTableBill(shop, "T1", "CASH")).toMatchObject({ grossTotal: 280, makingCostTotal: 110 });
});

test("whatever is taken off an order or made cheaper stands in the owner's list with reason and amount", () => {
  const shop = newShop();
  restaurant.sendKotToKitchen(shop, "T5", [line("tikka", 280, 2), line("dal", 200)]);
  restaurant.bumpKotReady(shop, restaurant.getActiveKots(shop)[0]!.id);
  restaurant.updateActiveTableItem(shop, "T5", 0, { qty: 1, reason: "Thanda tha" });
  restaurant.updateActiveTableItem(shop, "T5", 0, { unitPrice: 1 });
  restaurant.updateActiveTableItem(shop, "T5", 0, { unitPrice: 280 });
  restaurant.updateActiveTableItem(shop, "T5", 1, { qty: 0, reason: "Nahi mangaya" });
  const reduced = StaffActivityEngine.getCachedActivities(shop).filter((entry) => entry.actionType === "ORDER_REDUCED");
  expect(reduced.map(({ actionSummary, amount }) => [actionSummary, amount]).reverse()).toEqual([
    ["Table 5: tikka 2 → 1 · KOT #1 READY · Thanda tha", 280],
    ["Table 5: tikka ₹280 → ₹1 · Reason nahi likha", 279],
    ["Table 5: 1× dal hataya · KOT #1 READY · Nahi mangaya", 200],
  ]);
});

test("the kitchen reads the table's note also when its dishes are paid before they are sent", () => {
  const shop = newShop();
  const draftItems = [line("dal", 200, 2)];
  const options = { pendingDraftItems: draftItems };
  for (const id of ["T1", "T2"]) restaurant.saveTableHeldOrder(shop, id, { draftItems, draftNote: "No peanuts" });
  restaurant.settleTableBill(shop, "T1", "CASH", options);
  restaurant.settleTableSplitBill(shop, "T2", [line("dal", 200)], "CASH", options);
  expect(restaurant.getActiveKots(shop).map(({ note }) => note)).toEqual(["No peanuts", "No peanuts"]);
  expect(slotOf(shop, "T2").draftNote, "said once").toBe("");
});

test("the kitchen's list holds what somebody waits for", () => {
  const shop = newShop();
  setClock(new Date("2026-12-26T23:30:00").getTime());
  const order = (table: string) => restaurant.sendKotToKitchen(shop, table, [line(table, 100)]).kot.id;
  const names = () => restaurant.getActiveKots(shop).map(({ items }) => items[0]!.name);
  const ids = ["T1", "T2", "T3", "PARCEL"].map(order);
  restaurant.bumpKotReady(shop, ids[0]!);
  restaurant.bumpKotReady(shop, ids[3]!);
  for (const table of ["T1", "T2", "PARCEL"]) restaurant.settleTableBill(shop, table, "CASH");
  minutes(20); // paid a moment ago, or not at all
  expect(names()).toEqual(["T1", "T2", "T3", "PARCEL"]);
  minutes(20); // past midnight; the guests of table 1 have long been served
  expect(names()).toEqual(["T2", "T3", "PARCEL"]);
  minutes(60);
  expect(names()).toEqual(["T3", "PARCEL"]);
  minutes(600);
  expect(names()).toEqual([]);
});

test("an order of a platform is cooked and counts for the one that was named, from the form and from its place", () => {
  const shop = newShop();
  const items = [line("biryani", 210)];
  restaurant.recordOnlinePlatformOrder(shop, { platform: "ZOMATO", externalOrderId: "#12", items });
  restaurant.recordOnlinePlatformOrder(shop, { platform: "ZOMATO", items, leavesUnsent: true });
  restaurant.sendKotToKitchen(shop, "ONLINE", [line("naan", 40)]);
  const named = { platform: "ZOMATO", externalOrderId: "13" } as const;
  expect(restaurant.settleTableBill(shop, "ONLINE", "UPI", named)).toMatchObject({ tableLabel: "Zomato #13" });
  expect(restaurant.getBills(shop).map(resolveOnlineOrderPlatform)).toEqual(["ZOMATO", "ZOMATO", "ZOMATO"]);
  expect(restaurant.getActiveKots(shop).map(({ tableLabel }) => tableLabel)).toEqual([
    "Zomato #12",
    "Online Delivery (Zomato/Swiggy)",
  ]);
});

test("the next parcel customer has a place of his own", () => {
  const shop = newShop();
  const next = () => restaurant.openCounterSlot(shop, "PARCEL").id;
  expect(next()).toBe("PARCEL");
  restaurant.saveTableHeldOrder(shop, "PARCEL", { draftItems: [line("dal", 200)] });
  expect([next(), next()]).toEqual(["PARCEL_2", "PARCEL_2"]);
  restaurant.sendKotToKitchen(shop, "PARCEL_2", [line("naan", 40)]);
  restaurant.settleTableBill(shop, "PARCEL_2", "CASH");
  expect(orderOn(shop, "PARCEL_2")).toEqual([]);
  expect([next(), restaurant.getTables(shop).length]).toEqual(["PARCEL_2", 15]);

  const shown = (openId?: string) =>
    withoutSpareSlots(restaurant.getTables(shop), openId).flatMap(({ id, slotType }) =>
      slotType === "PARCEL" ? id : [],
    );
  expect(shown()).toEqual(["PARCEL", "PARCEL_2"]);
  restaurant.settleTableBill(shop, "PARCEL", "CASH", { pendingDraftItems: [line("dal", 200)] });
  expect([shown(), shown("PARCEL_2")]).toEqual([["PARCEL"], ["PARCEL", "PARCEL_2"]]);
});
