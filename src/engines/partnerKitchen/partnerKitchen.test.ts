/** A Saturday evening in a partner kitchen: every dish is cooked once, and whatever is cancelled stays away. */
import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import type { KitchenActor } from "./index.ts";

const businessId = "biz_delhi_retail_01";
const restaurantId = "rest_delhi_spice_01";
const here = [businessId, restaurantId] as const;
const outlet = { businessId, restaurantId };
const naan = "item_butter_naan_06";
const paneer = "item_paneer_tikka_01";
const person = (role: string): KitchenActor => ({ id: role, email: `${role}@example.com`, role });
const cook = person("RESTAURANT_STAFF");
const manager = person("RESTAURANT_MANAGER");

async function openWindow() {
  const window = await openTestWindow(async () => ({
    ...(await import("../partner/index.ts")),
    ...(await import("../partner/savePartner.ts")),
    ...(await import("../partnerMenu/index.ts")),
    ...(await import("../partnerOrders/index.ts")),
    ...(await import("./index.ts")),
  }));
  window.restaurantEngine.initializeSeedData();
  window.restaurantMenuEngine.initSeedMenu();
  window.restaurantKitchenEngine.seedKitchenDefaults();
  const { restaurantOrderEngine: orders, restaurantKitchenEngine: kitchen } = window;
  return {
    ...window,
    orders,
    kitchen,
    place: (...itemIds: string[]) => {
      const mild = [{ groupId: "grp_paneer_tikka_spice", optionId: "opt_spice_mild" }];
      const items = itemIds.map((itemId) => ({
        itemId,
        quantity: 1,
        ...(itemId === paneer && { customizations: mild }),
      }));
      const { order, error } = orders.createRestaurantOrder({ ...outlet, items });
      if (!order) throw new Error(error);
      return order.orderId;
    },
    catchUp: () => window.catchUpWithOrders(...here, cook),
    active: () => kitchen.queryKitchenTickets(...here, { status: "ACTIVE" }).tickets,
    statusOf: (orderId: string) => orders.getRestaurantOrderById(orderId, ...here)?.orderStatus,
  };
}

beforeEach(newBrowser);
afterEach(() => setClock());

test("kitchen and orders are one thing seen twice", async () => {
  const { kitchen, orders, place, catchUp, active, statusOf } = await openWindow();
  const orderId = place(naan, paneer);
  expect(catchUp()).toBeUndefined();
  const [kot] = active();
  expect(kot).toMatchObject({ kotNumber: "KOT-000001", orderId, status: "QUEUED", stationName: "All Stations" });
  expect(kot!.items[1]).toMatchObject({ customizations: [{ optionName: "Mild" }] });
  // The guest has been waiting since he ordered, whenever a display was opened.
  expect(kot!.createdAt).toBe(orders.getRestaurantOrderById(orderId, ...here)!.createdAt);

  // What is written for the kitchen later on reaches the cook as well.
  orders.updateRestaurantOrderNotes(orderId, ...here, manager, { kitchenNote: "Kam tel" });
  expect(catchUp()).toBeUndefined();
  expect(active()[0]?.specialInstructions).toBe("Kam tel");

  // The cook begins before anybody has accepted the order.
  for (const { kotItemId } of kot!.items) kitchen.updateKotItemStatus(kot!.kotId, kotItemId, ...here, "READY", cook);
  expect([active()[0]?.status, statusOf(orderId)]).toEqual(["READY", "PLACED"]);
  orders.acceptRestaurantOrder(orderId, ...here, manager);
  catchUp();
  expect(statusOf(orderId)).toBe("READY");

  orders.completeRestaurantOrder(orderId, ...here, manager);
  catchUp();
  expect([active(), kitchen.getKitchenOrderTicket(kot!.kotId, ...here)?.status]).toEqual([[], "COMPLETED"]);
});

test("a shop's outlet, its menu and its orders come back on a new PC from the shop's backup, and its numbers go on", async () => {
  const openShop = () =>
    openTestWindow(async () => ({
      ...(await import("../backup/index.ts")),
      ...(await import("../partner/index.ts")),
      ...(await import("../partnerMenu/index.ts")),
      ...(await import("../partnerOrders/index.ts")),
    }));
  const shop = "biz_swad";
  const old = await openShop();
  const signUp = { ownerName: "Neha", ownerEmail: "neha@example.in", ownerPhone: "9811100077", password: "paneer1" };
  const joined = old.restaurantEngine.signupRestaurantPartner({ ...signUp, restaurantName: "Swad", businessId: shop });
  if (!joined.success) throw new Error(joined.error);
  const own = { businessId: shop, restaurantId: joined.session.restaurant.id };
  const owner = { id: "u1", email: "neha@example.in", role: "RESTAURANT_OWNER", ...own };
  const { categoryId } = old.restaurantMenuEngine.createMenuCategory({ ...own, name: "Mains" }, owner);
  const { itemId } = old.restaurantMenuEngine.createMenuItem({ ...own, categoryId, name: "Dal", price: 180 }, owner);
  const order = (program: typeof old) =>
    program.restaurantOrderEngine.createRestaurantOrder({ ...own, items: [{ itemId, quantity: 1 }] });
  expect(order(old).order?.orderNumber).toBe("ORD-000001");
  const { metadata } = await old.createBackup({ businessId: shop });
  const backupPackage = (await old.backupStorage.getBackup(metadata.backupId, shop))!;

  newBrowser();
  const fresh = await openShop();
  const restore = { backupPackage, targetBusinessId: shop, confirmationToken: shop };
  expect(await fresh.executeRestore(restore)).toMatchObject({ status: "COMPLETED" });
  expect(fresh.restaurantEngine.getRestaurantByBusinessId(shop)).toMatchObject({ restaurantName: "Swad" });
  expect(order(fresh).order).toMatchObject({ orderNumber: "ORD-000002", pricingSnapshot: { grandTotal: 180 } });

  // A second shop of the same device gets an outlet of its own, with the same menu, and the first one keeps its own.
  for (let time = 0; time < 2; time++) {
    const other = { backupPackage, targetBusinessId: "biz_other", confirmationToken: "biz_other" };
    expect(await fresh.executeRestore(other)).toMatchObject({ status: "COMPLETED" });
  }
  const ordersOf = (businessId: string) => {
    const outlets = fresh.restaurantEngine.getRestaurantsByBusinessId(businessId);
    return outlets.map(({ id }) => fresh.restaurantOrderEngine.listRestaurantOrders(businessId, id).total);
  };
  expect([ordersOf(shop), ordersOf("biz_other")]).toEqual([[2], [1]]);
  const [copy] = fresh.restaurantEngine.getRestaurantsByBusinessId("biz_other");
  const there = { businessId: "biz_other", restaurantId: copy!.id };
  const [dish] = fresh.restaurantMenuEngine.getRestaurantMenuItems(there.businessId, there.restaurantId);
  expect(
    fresh.restaurantOrderEngine.createRestaurantOrder({ ...there, items: [{ itemId: dish!.itemId, quantity: 1 }] }),
  ).toMatchObject({ order: { orderNumber: "ORD-000002", pricingSnapshot: { grandTotal: 180 } } });
});

test("a cancelled order leaves the kitchen and stays away; a cancelled ticket does not come back", async () => {
  const { kitchen, orders, place, catchUp, active } = await openWindow();
  const first = place(naan);
  const second = place(naan);
  catchUp();
  orders.cancelRestaurantOrder(first, ...here, manager, "CUSTOMER_REQUEST");
  // Staff may not cancel tickets by hand, but nobody cooks for an order that is gone.
  catchUp();
  expect(active().map(({ orderId }) => orderId)).toEqual([second]);
  const { kotId } = active()[0]!;
  expect(kitchen.cancelKot(kotId, ...here, "Flour is out", cook).error).toMatch(/^Permission denied/);
  expect(kitchen.cancelKot(kotId, ...here, "  ", manager).error).toMatch(/mandatory/);
  kitchen.cancelKot(kotId, ...here, " Flour is out ", manager);
  catchUp();
  expect(active()).toEqual([]);
  expect(kitchen.getKitchenOrderTicket(kotId, ...here)?.cancelReason).toBe("Flour is out");
});

test("finished tickets go after 500, but never one whose order is still open", async () => {
  const { kitchen, place, catchUp } = await openWindow();
  const unaccepted = place(naan);
  catchUp();
  const finish = (orderId: string) => {
    const [kot] = kitchen.createKitchenOrderTickets({ ...outlet, orderId }).kots!;
    kitchen.startKotPreparation(kot!.kotId, ...here, cook);
    kitchen.completeKot(kot!.kotId, ...here, cook);
  };
  finish(unaccepted);
  const { orders } = await openWindowAgain();
  for (let count = 0; count < 502; count++) {
    const orderId = place(naan);
    finish(orderId);
    orders.cancelRestaurantOrder(orderId, ...here, manager, "OTHER");
  }
  const { tickets } = kitchen.queryKitchenTickets(...here);
  expect(tickets.length).toBeLessThanOrEqual(502);
  expect(tickets.at(-1)?.orderId).toBe(unaccepted);
  expect(catchUp()).toBeUndefined();
  expect(kitchen.queryKitchenTickets(...here, { status: "ACTIVE" }).total).toBe(0);

  async function openWindowAgain() {
    return { orders: (await import("../partnerOrders/index.ts")).restaurantOrderEngine };
  }
});

test("an outlet keeps one default station, one rule for each dish, and no dish without a place", async () => {
  const { kitchen, presentStation, restaurantMenuEngine, place, catchUp, active } = await openWindow();
  const station = (code: string, more: object = {}) =>
    kitchen.createKitchenStation({ ...outlet, name: code, code, ...more }, manager);
  expect(station(" grill ").error).toBe("Station code ' grill ' already exists in this restaurant.");
  expect(kitchen.createKitchenStation({ ...outlet, name: "X", code: "X" }).error).toMatch(/^Permission denied/);
  const wok = station("wok", { targetSlaMinutes: 25 }).station!;
  const route = (stationId: string) =>
    kitchen.configureKitchenItemRouting({ ...outlet, stationId, itemId: paneer }, manager);
  route("station_seed_tandoor_02");
  route(wok.stationId);
  expect(kitchen.listKitchenItemRoutings(...here).filter(({ itemId }) => itemId === paneer)).toHaveLength(1);

  place(paneer, naan);
  catchUp();
  const [kot] = active();
  expect([kot!.targetSlaMinutes, kot!.items.map(({ stationName }) => stationName)]).toEqual([
    25,
    ["wok", "Main Kitchen (General)"],
  ]);
  // What an update may not carry: another shop's kitchen would have the station.
  kitchen.updateKitchenStation(wok.stationId, ...here, { businessId: "biz_other", isDefault: true }, manager);
  expect(kitchen.deleteKitchenStation(wok.stationId, ...here, manager).error).toMatch(/default/);
  kitchen.updateKitchenStation("station_seed_main_01", ...here, { isDefault: true }, manager);
  expect(kitchen.deleteKitchenStation(wok.stationId, ...here, manager).success).toBe(true);
  const all = kitchen.listKitchenStations(...here, true);
  expect(all.filter(({ isDefault }) => isDefault).map(({ code }) => code)).toEqual(["MAIN_KITCHEN"]);
  expect(presentStation(all, kot!.items[0]!)).toMatchObject({ stationName: "Main Kitchen (General)", isMoved: true });
  const cookedAt = () => kitchen.resolveKitchenStationForItem({ itemId: paneer }, ...here).station.code;
  expect(cookedAt()).toBe("MAIN_KITCHEN");
  const { categoryId } = restaurantMenuEngine.getRestaurantMenuItems(...here).find(({ itemId }) => itemId === paneer)!;
  kitchen.configureKitchenItemRouting({ ...outlet, stationId: "station_seed_tandoor_02", categoryId }, manager);
  expect(cookedAt()).toBe("TANDOOR");
  route("station_seed_main_01");
  expect(cookedAt()).toBe("MAIN_KITCHEN");
});

test("another business's cook reaches no ticket, whatever ids he sends", async () => {
  const { kitchen, place, catchUp, active } = await openWindow();
  place(naan);
  catchUp();
  const { kotId } = active()[0]!;
  const stranger = { ...manager, businessId: "biz_other" };
  expect(() => kitchen.startKotPreparation(kotId, ...here, stranger)).toThrow(/Cross-tenant/);
  expect(() => kitchen.startKotPreparation(kotId, "biz_other", restaurantId, stranger)).toThrow(/Cross-tenant/);
  expect(active()[0]?.status).toBe("QUEUED");
});

test.each([
  [8, {}, "WARNING", 80],
  [10, {}, "WARNING", 100],
  [10.1, {}, "DELAYED", 101],
  [45, {}, "DELAYED", 300],
  [7, {}, "ON_TIME", 70],
  [3000, { status: "CANCELLED", cancelledAt: 4 }, "ON_TIME", 40],
  [3000, { status: "COMPLETED", completedAt: 9 }, "WARNING", 90],
] as const)("after %d minutes of 10 a ticket %j is %s", async (minutes, ends, delayStatus, slaPercentUsed) => {
  const { kitchen } = await openWindow();
  const createdMs = Date.parse("2026-12-26T13:00:00Z");
  const at = (minute: unknown) => new Date(createdMs + Number(minute) * 60_000).toISOString();
  const times = Object.fromEntries(
    Object.entries(ends).map(([name, value]) => [name, name === "status" ? value : at(value)]),
  );
  const kot = { status: "PREPARING", createdAt: at(0), targetSlaMinutes: 10, ...times } as const;
  const found = kitchen.computeKotSlaMetrics(kot as never, createdMs + minutes * 60_000);
  expect(found).toMatchObject({ delayStatus, slaPercentUsed });
});

test.each(seedsOf(3))("two displays and a board at once cook each dish exactly once (seed %d)", async (seed) => {
  const board = await openWindow();
  await board.whenSaved();
  const displays = [await openWindow(), await openWindow()];
  const { pick, upTo } = diceOf(seed);
  const jobs: Promise<unknown>[] = [];
  let placed = 0;
  while (placed < 15 || jobs.length < 90) {
    const display = pick(displays)!;
    const { kitchen } = display;
    const kot = pick(display.active());
    const open = board.orders.listOrdersAtWork(...here).filter(board.isOpenOrder);
    const orderId = pick(open)?.orderId ?? "";
    const atBoard: (() => unknown)[] = [
      () => board.place(naan, paneer),
      () => board.orders.acceptRestaurantOrder(orderId, ...here, manager),
      () => board.orders.acceptRestaurantOrder(orderId, ...here, manager),
      () => board.orders.completeRestaurantOrder(orderId, ...here, manager),
      () => board.orders.cancelRestaurantOrder(orderId, ...here, manager, "OTHER"),
    ];
    const atKitchen: (() => unknown)[] = kot
      ? [
          () => kitchen.startKotPreparation(kot.kotId, ...here, cook),
          () => kitchen.markKotReady(kot.kotId, ...here, cook),
          () => kitchen.updateKotItemStatus(kot.kotId, pick(kot.items)!.kotItemId, ...here, "READY", cook),
        ]
      : [() => undefined];
    const isNew = placed < 15 && upTo(2) === 0;
    if (isNew) placed++;
    if (isNew || upTo(1)) jobs.push(board.savePartner(isNew ? atBoard[0]! : pick(atBoard.slice(1))!));
    else jobs.push(display.kitchenAndSave(...here, cook, pick(atKitchen)!));
    // Often the next one presses before this is done.
    if (upTo(1)) await jobs.at(-1);
  }
  await Promise.all(jobs);
  for (const display of displays) await display.kitchenAndSave(...here, cook, () => undefined);

  const last = await openWindow();
  const { orders } = last.orders.listRestaurantOrders(...here, { limit: 100 });
  const { tickets } = last.kitchen.queryKitchenTickets(...here);
  expect(orders).toHaveLength(15);
  expect(new Set(tickets.map(({ orderId }) => orderId)).size).toBe(tickets.length);
  expect(new Set(tickets.map(({ kotNumber }) => kotNumber)).size).toBe(tickets.length);
  const allowed: Record<string, string[]> = {
    PLACED: ["QUEUED", "PREPARING", "READY"],
    CONFIRMED: ["QUEUED"],
    PREPARING: ["PREPARING"],
    READY: ["READY"],
    COMPLETED: ["COMPLETED"],
    CANCELLED: ["CANCELLED"],
  };
  for (const { orderId, orderStatus } of orders) {
    const kot = tickets.find((ticket) => ticket.orderId === orderId);
    // Cancelled before the kitchen heard of it.
    if (!kot && orderStatus === "CANCELLED") continue;
    expect(allowed[orderStatus], `${orderStatus} with ${kot?.status}`).toContain(kot?.status);
  }
});
