/** One tablet, several people: what each of them booked reaches the server by the session of somebody who may book it. */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { clearStaffSession, storeStaffSession } from "../authSession.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "./index.ts";
import { whenPushed } from "./sync.ts";
import { line, newShop } from "./testRestaurant.ts";
import type { RestaurantOmniState } from "./types.ts";

const sent: Partial<RestaurantOmniState>[] = [];
let notTaken: string[] = [];
let whileItTravels = () => {};
let isDatabaseAway = false;
let revision = 1;
// The engine looks for a window when it is imported.
vi.hoisted(() => vi.stubGlobal("window", new EventTarget()));
beforeAll(() => {
  vi.stubGlobal("fetch", async (url: string, { method = "GET", body }: RequestInit = {}) => {
    if (!url.includes("omni-sync")) return Response.json({ success: true });
    if (isDatabaseAway) return Response.json({ error: "DB_UNAVAILABLE" }, { status: 503 });
    if (method === "POST") {
      sent.push(JSON.parse(String(body)).state);
      whileItTravels();
    }
    const state = { tables: [], kots: [] };
    return Response.json({ success: true, isPartial: true, serverId: "s", revision: ++revision, state, notTaken });
  });
});
afterAll(() => vi.unstubAllGlobals());

const signIn = (role: string, allowedModules: string[]) =>
  storeStaffSession({ token: role, user: { id: role, role, allowedModules }, tenant: { id: "x" } } as never);
const sentOf = (list: "kitchenExpenses" | "kots") =>
  sent.flatMap((state) => (state[list] as object[] | undefined) ?? []).length;

const isBehind = (shop: string) => OfflineSyncEngine.getSnapshot().behind.has(shop);

test("a waiter's session leaves the cashier's expense waiting, and hers brings it once", async () => {
  const shop = newShop();
  const payload = { category: "SABZI_DAIRY", categoryLabel: "Milk", amount: 300, note: "" } as const;
  signIn("STAFF_WAITER", ["TABLES"]);
  restaurant.addKitchenExpense(shop, payload);
  restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200, 2)]);
  expect(await whenPushed(shop)).toBe(true);
  expect([sentOf("kots"), sentOf("kitchenExpenses")]).toEqual([1, 0]);

  // The owner has taken the right away, and the page has not heard of it yet.
  signIn("STAFF_CASHIER", ["PAYMENTS_EXPENSES"]);
  notTaken = [`kitchenExpenses/${restaurant.getKitchenExpenses(shop)[0]!.id}`];
  expect(await whenPushed(shop)).toBe(true);
  expect(sentOf("kitchenExpenses")).toBe(1);
  expect(isBehind(shop), "the header says that something is still to go").toBe(true);
  notTaken = [];
  await whenPushed(shop);
  expect(sentOf("kitchenExpenses")).toBe(1);
  signIn("STAFF_CASHIER", ["POS_BILLING", "PAYMENTS_EXPENSES"]);
  for (let round = 0; round < 2; round++) await whenPushed(shop);
  expect([sentOf("kitchenExpenses"), isBehind(shop)]).toEqual([2, false]);
});

test("a deletion that a waiter's session could not bring goes at once when the owner signs in before the answer is there", async () => {
  const shop = newShop();
  signIn("STAFF_WAITER", ["TABLES"]);
  const { id } = restaurant.addDish(shop, { name: "Dal" });
  restaurant.softDeleteMenuDish(shop, id);
  sent.length = 0;
  whileItTravels = () => {
    notTaken = sent.length === 1 ? [`deletedIds/${id}`] : [];
    signIn("OWNER", []);
  };
  await whenPushed(shop);
  whileItTravels = () => {};
  expect(sent.map(({ deletedIds = {} }) => id in deletedIds)).toEqual([true, true]);
});

test("what an earlier window could not send is not called synced while the server can't take it", async () => {
  const shop = newShop();
  clearStaffSession();
  restaurant.addGallaMoneyIn(shop, { amount: 500, reason: "" });
  signIn("STAFF_CASHIER", ["POS_BILLING", "PAYMENTS_EXPENSES"]);
  isDatabaseAway = true;
  await restaurant.pullFromServer(shop);
  await eventually(() => expect(isBehind(shop)).toBe(true));
  isDatabaseAway = false;
  // Another window may be the one that asks for news.
  await eventually(() => expect(isBehind(shop)).toBe(false));
});

test("what waits for the cashier is no unfinished work of the waiter who signs in after her", async () => {
  const shop = newShop();
  signIn("STAFF_CASHIER", ["POS_BILLING", "PAYMENTS_EXPENSES"]);
  isDatabaseAway = true;
  restaurant.addGallaMoneyIn(shop, { amount: 500, reason: "" });
  expect([await whenPushed(shop), isBehind(shop)]).toEqual([false, true]);
  isDatabaseAway = false;
  signIn("STAFF_WAITER", ["TABLES"]);
  await restaurant.pullFromServer(shop);
  expect(isBehind(shop)).toBe(false);
});
