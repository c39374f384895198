/** An evening at a partner restaurant: prices that hold, steps that nobody skips, and two people at two windows. */
import { beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import type { CreateRestaurantOrderInput } from "./index.ts";

const businessId = "biz_delhi_retail_01";
const restaurantId = "rest_delhi_spice_01";
const outlet = { businessId, restaurantId };
const naan = { itemId: "item_butter_naan_06", quantity: 2 };

async function openWindow() {
  const window = await openTestWindow(async () => ({
    ...(await import("../partner/index.ts")),
    ...(await import("../partnerMenu/index.ts")),
    ...(await import("./index.ts")),
    ...(await import("../../shared/clock.ts")),
  }));
  window.restaurantEngine.initializeSeedData();
  window.restaurantMenuEngine.initSeedMenu();
  return window;
}
type Window = Awaited<ReturnType<typeof openWindow>>;

const place = (window: Window, given: Partial<CreateRestaurantOrderInput> = {}) =>
  window.orderAndSave(() => window.restaurantOrderEngine.createRestaurantOrder({ ...outlet, items: [naan], ...given }));

const numbersIn = ({ listRestaurantOrders }: Window) =>
  listRestaurantOrders(businessId, restaurantId)
    .orders.map(({ orderNumber }) => orderNumber)
    .sort();

beforeEach(newBrowser);

test("the sample evening holds one order in each state, at the menu's prices, and is not served twice", async () => {
  const { restaurantOrderEngine: engine } = await openWindow();
  engine.initializeSeedOrders();
  engine.initializeSeedOrders();
  const { orders } = engine.listRestaurantOrders(businessId, restaurantId);
  expect(
    orders
      .map(({ orderNumber, orderStatus, pricingSnapshot }) => [orderNumber, orderStatus, pricingSnapshot.grandTotal])
      .sort(),
  ).toEqual([
    ["ORD-000001", "PLACED", 1440],
    ["ORD-000002", "CONFIRMED", 461],
    ["ORD-000003", "PREPARING", 790],
    ["ORD-000004", "READY", 495],
    ["ORD-000005", "COMPLETED", 1125],
  ]);
  expect(engine.getRestaurantOrderStats(businessId, restaurantId)).toMatchObject({
    totalOrders: 5,
    todayOrdersCount: 5,
    todayVolume: 4311,
    completedCount: 1,
  });
  // Tax lies in what is left after the discount.
  const cart = engine.validateAndSnapshotCart(businessId, restaurantId, [naan], "FIXED", 45);
  expect(cart).toMatchObject({ taxSnapshot: { totalTaxAmount: 5 } });
});

test("orders placed in two windows at once get numbers of their own; one sent twice stays one", async () => {
  const desk = await openWindow();
  await desk.whenSaved();
  const phone = await openWindow();

  const placed = await Promise.all([place(desk), place(phone), place(desk), place(phone)]);
  const twice = { idempotencyKey: "tap" };
  const [one, again] = await Promise.all([place(desk, twice), place(phone, twice)]);

  expect(placed.every(({ success }) => success)).toBe(true);
  expect(again.order?.orderId).toBe(one.order?.orderId);
  const all = ["ORD-000001", "ORD-000002", "ORD-000003", "ORD-000004", "ORD-000005"];
  for (const window of [desk, phone, await openWindow()])
    await eventually(() => expect(numbersIn(window)).toEqual(all));
});

test("of two people who press at once one takes the step, the other is told", async () => {
  const desk = await openWindow();
  const { order } = await place(desk);
  const phone = await openWindow();
  const press = (window: Window, step: "acceptRestaurantOrder" | "rejectRestaurantOrder") =>
    window.orderAndSave(() => {
      const engine = window.restaurantOrderEngine;
      const actor = engine.getDefaultOrderActor(businessId, restaurantId);
      return engine[step](order!.orderId, businessId, restaurantId, actor, "RESTAURANT_BUSY");
    });

  const outcomes = await Promise.all([press(desk, "acceptRestaurantOrder"), press(phone, "rejectRestaurantOrder")]);

  expect(outcomes.filter(({ success }) => success)).toHaveLength(1);
  expect(outcomes.find(({ success }) => !success)?.error).toMatch(/^Invalid order status transition from/);
  const stateIn = ({ restaurantOrderEngine: engine }: Window) => {
    const stored = engine.getRestaurantOrderById(order!.orderId, businessId, restaurantId)!;
    return [stored.orderStatus, stored.timeline.length];
  };
  const end = [outcomes.find(({ success }) => success)?.order?.orderStatus, 2];
  for (const window of [desk, phone, await openWindow()]) await eventually(() => expect(stateIn(window)).toEqual(end));
});

test("an order that the device has no room for is not placed, leaves no trace, and can be placed once there is room", async () => {
  const desk = await openWindow();
  await desk.whenSaved();
  const traces = () => desk.restaurantEngine.getRestaurantAuditLogs(businessId).length;
  const before = traces();
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  const refused = await place(desk);
  expect(refused).toMatchObject({ success: false, error: expect.stringContaining("could not save") });
  expect([numbersIn(desk), traces()]).toEqual([[], before]);

  full.mockRestore();
  await eventually(() => expect(desk.savingTrouble()).toBeNull());
  expect((await place(desk)).order?.orderNumber).toBe("ORD-000001");
});

test("a partner of another restaurant moves, notes and places nothing, whatever ids are sent", async () => {
  const { restaurantOrderEngine: engine } = await openWindow();
  const { order } = engine.createRestaurantOrder({ ...outlet, items: [naan] });
  const denied = { success: false, error: "Order not found or tenant access denied." };
  const ids = [order!.orderId, businessId, restaurantId] as const;
  for (const elsewhere of [{ businessId: "biz_other" }, { restaurantId: "rest_other" }]) {
    const stranger = { id: "u", email: "u@example.in", role: "RESTAURANT_OWNER", ...elsewhere };
    expect(engine.acceptRestaurantOrder(...ids, stranger)).toEqual(denied);
    expect(engine.updateRestaurantOrderNotes(...ids, stranger, { kitchenNote: "free" })).toEqual(denied);
    expect(engine.createRestaurantOrder({ ...outlet, items: [naan], actor: stranger })).toMatchObject({
      success: false,
    });
  }
  expect(engine.getRestaurantOrderById(ids[0], "biz_other", restaurantId)).toBeUndefined();
  expect(engine.getRestaurantOrderById(...ids)).toBe(order);
});

test("the board keeps the open order of last night among hundreds of finished ones, and an old one is still found", async () => {
  const { restaurantOrderEngine: engine, setClock } = await openWindow();
  const actor = engine.getDefaultOrderActor(businessId, restaurantId);
  const order = (customerName: string) =>
    engine.createRestaurantOrder({ ...outlet, items: [naan], customer: { customerName } }).order!;
  const cancel = ({ orderId }: { orderId: string }) =>
    engine.cancelRestaurantOrder(orderId, businessId, restaurantId, actor, "CUSTOMER_REQUEST");

  // Half past midnight: in London it is still the evening before.
  setClock(new Date(2026, 11, 26, 23, 50).getTime());
  order("Waiting");
  cancel(order("Long gone"));
  setClock(new Date(2026, 11, 27, 0, 30).getTime());
  for (let at = 0; at < 60; at++) cancel(order(`Guest ${at}`));

  const names = (search?: string) =>
    engine.listOrdersAtWork(businessId, restaurantId, { search }).map((found) => found.customerSnapshot.customerName);
  expect(names()).toHaveLength(61);
  expect(names().at(-1)).toBe("Waiting");
  expect(names("long GONE")).toEqual(["Long gone"]);
  expect(engine.getRestaurantOrderStats(businessId, restaurantId)).toMatchObject({
    todayOrdersCount: 60,
    todayVolume: 0,
    placedCount: 1,
  });
});
