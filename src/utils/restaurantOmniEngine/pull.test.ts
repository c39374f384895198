/** What a pull makes of a whole document, as a server sends it that counts no revisions. */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { eventually } from "../../shared/testEventually.ts";
import { storeAuthSession } from "../authSession.ts";
import { RestaurantOmniEngine as restaurant } from "./index.ts";
import { whenPushed } from "./sync.ts";
import { line, newShop, orderOn, slotOf } from "./testRestaurant.ts";
import type { RestaurantOmniState } from "./types.ts";
import { OMNI_BROADCAST_CHANNEL } from "./windows.ts";

let served: unknown;
const asked: string[] = [];
// The engine looks for a window when it is imported.
vi.hoisted(() => vi.stubGlobal("window", new EventTarget()));
beforeAll(() => {
  vi.stubGlobal("fetch", async (url: string, { method = "GET" }: RequestInit = {}) => {
    asked.push(`${method} ${url}`);
    return method === "GET" ? Response.json({ success: true, state: served }) : Response.json({}, { status: 500 });
  });
});
afterAll(() => vi.unstubAllGlobals());

const ticket = (kotNumber: number, status: string, id = `kot_${kotNumber}`) => ({
  id,
  kotNumber,
  tableId: "T5",
  status,
  orderSource: "QR_CUSTOMER",
  createdAt: new Date(Date.now() + 1_000).toISOString(),
  items: [{ dishId: "kulfi", name: "kulfi", portion: "FULL", qty: 1, isVeg: true }],
});

test("nothing is asked while nobody is signed in", async () => {
  expect(await restaurant.pullFromServer(newShop())).toBe(false);
  expect(asked).toEqual([]);
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "x" } } as never);
});

/** A copy of the books as the server would have them, with some fields changed. */
function serve(shop: string, changes: (state: RestaurantOmniState) => Partial<RestaurantOmniState> | object) {
  const { deviceSync: _, khataEntries: __, ...state } = restaurant.getState(shop);
  const tables = state.tables.map(({ orderParts: _, freedAt: __, updatedAt: ___, ...slot }) => slot);
  const plain = { ...state, tables } as RestaurantOmniState;
  served = { ...plain, ...changes(plain) };
}
const withT5 = (state: RestaurantOmniState, fields: object) =>
  state.tables.map((slot) => (slot.id === "T5" ? { ...slot, ...fields } : slot));

test("a table takes a guest's order from the server, and its own stays", async () => {
  const shop = newShop();
  const { kot } = restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200, 2)]);
  serve(shop, (state) => ({
    kots: [...state.kots, ticket(8, "NEW")],
    tables: withT5(state, { activeKotNumbers: [1, 8], activeItems: [line("dal", 200, 2), line("kulfi", 60)] }),
  }));
  const rung: number[] = [];
  const ring = (event: Event) => rung.push((event as CustomEvent).detail.kot.kotNumber);
  window.addEventListener("quenvo:qr-order-alert", ring);
  const otherWindow = new BroadcastChannel(OMNI_BROADCAST_CHANNEL);
  const hears = new Promise((resolve) => {
    otherWindow.onmessage = ({ data }) => data.detail && resolve(data);
  });
  expect(await restaurant.pullFromServer(shop)).toBe(true);
  expect(await restaurant.pullFromServer(shop)).toBe(false);
  expect(rung).toEqual([8]);
  // The cashier looks at another window than the one that asks.
  vi.stubGlobal("document", Object.assign(new EventTarget(), { visibilityState: "hidden" }));
  serve(shop, (state) => ({
    kots: [...state.kots, ticket(9, "NEW")],
    tables: withT5(state, { activeKotNumbers: [1, 8, 9], activeItems: [line("dal", 200, 2), line("kulfi", 60, 2)] }),
  }));
  expect(await restaurant.pullFromServer(shop)).toBe(true);
  vi.stubGlobal("document", undefined);
  expect(rung).toEqual([8, 9]);
  expect(await hears).toMatchObject({ name: "quenvo:qr-order-alert", detail: { kot: { kotNumber: 9 } } });
  otherWindow.close();
  expect(slotOf(shop, "T5")).toMatchObject({ status: "OCCUPIED", activeKotNumbers: [1, 8, 9] });
  expect(orderOn(shop, "T5")).toEqual(["dal×2", "kulfi×2"]);

  // Settled on another device.
  serve(shop, (state) => ({
    kots: state.kots.map((known) => ({ ...known, status: "SERVED" })),
    tables: withT5(state, { status: "VACANT", activeKotNumbers: [], activeItems: [] }),
  }));
  await restaurant.pullFromServer(shop);
  expect(slotOf(shop, "T5")).toMatchObject({ status: "VACANT", activeItems: [] });
  expect(kot.kotNumber).toBe(1);
});

test("a shop that nobody has touched sends nothing, and an empty floor on the server gets its tables", async () => {
  const shop = newShop();
  served = null;
  const before = asked.length;
  expect(await whenPushed(shop)).toBe(true);
  expect(asked.slice(before)).toEqual(["GET /api/tenants/omni-sync?recent=1"]);
  serve(shop, () => ({ tables: [] }));
  await restaurant.pullFromServer(shop);
  const { tables, deviceSync } = restaurant.getState(shop);
  expect(slotOf(shop, "T5").status).toBe("VACANT");
  expect(Object.keys(deviceSync!.unsent)).toEqual(tables.map(({ id }) => `tables/${id}`));
});

test("numbers only grow, the later clearance holds, and the shop's own header stays", async () => {
  const shop = newShop();
  restaurant.syncRestaurantMeta(shop, { name: "Annapurna", address: "" });
  serve(shop, () => ({
    nextBillNumber: 101,
    nextKotNumber: 40,
    restaurantMeta: { name: "Old Name", address: "Home", phone: "98", gallaClearedAtIso: "2026-12-30T11:00:00.000Z" },
  }));
  await restaurant.pullFromServer(shop);
  expect(restaurant.getState(shop)).toMatchObject({
    nextBillNumber: 1001,
    nextKotNumber: 40,
    restaurantMeta: { name: "Annapurna", address: "", phone: "98", gallaClearedAtIso: "2026-12-30T11:00:00.000Z" },
  });
});

test("what one window of a device has just fetched, the others do not ask for", async () => {
  const shop = newShop();
  serve(shop, () => ({}));
  const otherWindow = new BroadcastChannel(OMNI_BROADCAST_CHANNEL);
  const told = new Promise((resolve) => {
    otherWindow.onmessage = ({ data }) => data.type === "OMNI_PULLED" && resolve(data);
  });
  const asks = async () => {
    const before = asked.length;
    await restaurant.followServer(shop);
    return asked.length - before;
  };
  // Its own news keeps no window from asking again.
  expect([await asks(), await asks()]).toEqual([1, 1]);
  otherWindow.postMessage(await told);
  await eventually(async () => expect(await asks()).toBe(0));
  // The other window has been closed.
  setClock(Date.now() + 5_000);
  expect(await asks()).toBe(1);
  setClock();
  otherWindow.close();
});

test("an answer that is no restaurant's document changes nothing", async () => {
  const shop = newShop();
  const before = restaurant.getState(shop);
  for (served of [undefined, "all of it", { tables: [] }, { tables: "T1", kots: [] }]) {
    expect(await restaurant.pullFromServer(shop)).toBe(false);
  }
  expect(restaurant.getState(shop)).toBe(before);
});
