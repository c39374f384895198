/** One restaurant on a counter PC with two windows and on a phone, each in a real browser. */
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, expect, inject, test } from "vitest";
import { type ServedPage, servePage } from "../scripts/bench/support/browser.ts";
import type { TableOrderItem } from "../src/utils/restaurantOmniEngine/types.ts";
import { openPage, phone } from "./support/browser.ts";
import { type Shop, signUpShop } from "./support/shop.ts";

let served: ServedPage;
beforeAll(async () => {
  served = await servePage("tests/support/restaurantPage.ts");
});
afterAll(() => served.stop());

const addressFor = ({ session }: Shop) =>
  `${served.url}#${encodeURIComponent(JSON.stringify({ server: inject("serverUrl"), session }))}`;

const isReady = (page: Page) => page.waitForFunction(() => window.restaurant !== undefined);

async function openWindow(context: BrowserContext, shop: Shop): Promise<Page> {
  const page = await context.newPage();
  await page.goto(addressFor(shop));
  await isReady(page);
  return page;
}

/** Asked more often, the server would soon answer that these are too many requests: all windows of a shop share a login. */
const patiently = { interval: 1_000 };

const thali: TableOrderItem = {
  dishId: "thali",
  name: "Thali",
  portion: "FULL",
  unitPrice: 500,
  unitMakingCost: 200,
  qty: 1,
  isVeg: true,
};

test("a credit bill and its repayment count once in every window and on the phone", async () => {
  const shop = await signUpShop("Restaurant / Cafe", "Annapurna");
  const till = await openPage(addressFor(shop));
  await isReady(till);
  // On a busy PC the windows' calls to each other come late; here they never come.
  await till.context().addInitScript(() => Reflect.deleteProperty(window, "BroadcastChannel"));
  const office = await openWindow(till.context(), shop);
  const waiter = await openPage(addressFor(shop), phone);
  await isReady(waiter);

  const bill = await till.evaluate(
    async ([id, line]) => {
      const { engine, whenPushed } = window.restaurant!;
      // As the page does when it opens: a till that has not heard the server marks its bills' numbers.
      await engine.pullFromServer(id);
      engine.sendKotToKitchen(id, "T5", [line]);
      const guest = { customerName: "Asha", customerPhone: "9000000003" };
      const { billNumber } = engine.settleTableBill(id, "T5", "UDHAAR", guest);
      return { billNumber, isPushed: await whenPushed(id) };
    },
    [shop.id, thali] as const,
  );
  expect(bill).toEqual({ billNumber: "KV-1001", isPushed: true });
  const pull = (page: Page) => page.evaluate((id) => window.restaurant!.engine.pullFromServer(id), shop.id);
  await pull(office);

  const collected = await waiter.evaluate(async (id) => {
    const { engine, whenPushed } = window.restaurant!;
    await engine.pullFromServer(id);
    engine.recordKhataPayment(id, engine.getKhataCustomers(id)[0]!.id, 200);
    return whenPushed(id);
  }, shop.id);
  expect(collected).toBe(true);

  // Both windows of the counter ask at the same moment.
  await Promise.all([pull(till), pull(office)]);
  await Promise.all([till, office].map((page) => page.evaluate(() => window.restaurant!.whenSaved())));
  for (const page of [till, office, waiter]) {
    await page.waitForFunction((id) => {
      const { engine, counter } = window.restaurant!;
      const dues = [engine.getKhataCustomers(id), counter.getState(id).customers];
      return dues.every((accounts) => accounts.length === 1 && accounts[0]!.totalUdhaar === 300);
    }, shop.id);
  }
  expect((await shop.call("GET /api/tenants/omni-sync")).body.state).toMatchObject({
    bills: [{ billNumber: "KV-1001" }],
    khataCustomers: [{ totalUdhaar: 300 }],
  });
});

test("what was booked without a network reaches the server from the next window", async () => {
  const shop = await signUpShop("Restaurant / Cafe", "Annapurna");
  const till = await openPage(addressFor(shop));
  await isReady(till);
  const pull = (page: Page) => page.evaluate((id) => window.restaurant!.engine.pullFromServer(id), shop.id);
  await pull(till);
  await till.evaluate((id) => window.restaurant!.whenPushed(id), shop.id);

  await till.route("**/omni-sync*", (route) => route.abort());
  await till.evaluate(
    async ([id, line]) => {
      const { engine, whenSaved } = window.restaurant!;
      engine.sendKotToKitchen(id, "T1", [line]);
      engine.settleTableBill(id, "T1", "CASH");
      await whenSaved();
    },
    [shop.id, thali] as const,
  );
  const context = till.context();
  const next = await openWindow(context, shop);
  await till.close();
  await pull(next);
  await expect
    .poll(async () => (await shop.call("GET /api/tenants/omni-sync")).body.state.bills.length, patiently)
    .toBe(1);
});

test("a table settled at the same moment in two windows and on the phone is billed once", async () => {
  const shop = await signUpShop("Restaurant / Cafe", "Annapurna");
  const till = await openPage(addressFor(shop));
  await isReady(till);
  const office = await openWindow(till.context(), shop);
  const waiter = await openPage(addressFor(shop), phone);
  await isReady(waiter);
  const pages = [till, office, waiter];
  await till.evaluate(
    async ([id, line]) => {
      const { engine, whenPushed } = window.restaurant!;
      engine.sendKotToKitchen(id, "T5", [line]);
      await whenPushed(id);
    },
    [shop.id, thali] as const,
  );
  const countedIn = (page: Page) =>
    page.evaluate(async (id) => {
      const { engine } = window.restaurant!;
      await engine.pullFromServer(id);
      const { todayBillsCount, todaySelling } = engine.getDashboardStats(id);
      const isBusy = engine.getTables(id).some((slot) => slot.activeItems.length > 0);
      return { todayBillsCount, todaySelling, isBusy };
    }, shop.id);
  for (const page of pages) {
    await expect.poll(() => countedIn(page), patiently).toEqual({ todayBillsCount: 0, todaySelling: 0, isBusy: true });
  }

  const heard = pages.map((page) =>
    page.evaluate(
      () =>
        new Promise<string>((resolve) =>
          window.addEventListener("quenvo:toast", (event) => resolve((event as CustomEvent).detail), { once: true }),
        ),
    ),
  );
  const settled = await Promise.all(
    pages.map((page) => page.evaluate((id) => window.restaurant!.engine.settleTableBill(id, "T5", "CASH").id, shop.id)),
  );
  expect(await Promise.race(heard)).toMatch(/^Table 5 was already billed on another till.*is void/);
  for (const page of pages) {
    const once = { todayBillsCount: 1, todaySelling: 500, isBusy: false };
    await expect.poll(() => countedIn(page), patiently).toEqual(once);
  }
  const { bills } = (await shop.call("GET /api/tenants/omni-sync")).body.state;
  expect(bills.map(({ id }: { id: string }) => id).sort()).toEqual(settled.sort());
});

test("what a waiter orders while the till settles is paid next, and a paid parcel is cooked", async () => {
  const shop = await signUpShop("Restaurant / Cafe", "Annapurna");
  const till = await openPage(addressFor(shop));
  const waiter = await openPage(addressFor(shop), phone);
  for (const page of [till, waiter]) await isReady(page);
  const order = (page: Page, wait = true) =>
    page.evaluate(
      async ([id, line, isAwaited]) => {
        const { engine, whenPushed } = window.restaurant!;
        engine.sendKotToKitchen(id, "T5", [line]);
        if (isAwaited) await whenPushed(id);
      },
      [shop.id, thali, wait] as const,
    );
  const settle = (page: Page) =>
    page.evaluate((id) => window.restaurant!.engine.settleTableBill(id, "T5", "CASH").grossTotal, shop.id);
  const platesOn = (page: Page) =>
    page.evaluate(async (id) => {
      const { engine } = window.restaurant!;
      await engine.pullFromServer(id);
      const slot = engine.getTables(id).find((table) => table.id === "T5")!;
      return slot.activeItems.reduce((sum, line) => sum + line.qty, 0);
    }, shop.id);

  await order(till);
  await expect.poll(() => platesOn(waiter), patiently).toBe(1);
  const [paid] = await Promise.all([settle(till), order(waiter, false)]);
  expect(paid).toBe(500);
  for (const page of [till, waiter]) await expect.poll(() => platesOn(page), patiently).toBe(1);
  expect(await settle(till)).toBe(500);
  for (const page of [till, waiter]) await expect.poll(() => platesOn(page), patiently).toBe(0);

  await till.evaluate(
    ([id, line]) => window.restaurant!.engine.settleTableBill(id, "PARCEL", "CASH", { pendingDraftItems: [line] }),
    [shop.id, thali] as const,
  );
  const cooking = () =>
    waiter.evaluate(async (id) => {
      const { engine } = window.restaurant!;
      await engine.pullFromServer(id);
      return engine.getActiveKots(id).map((kot) => [kot.tableId, kot.status]);
    }, shop.id);
  // Whoever pays first eats all the same.
  const plates = [
    ["T5", "NEW"],
    ["T5", "NEW"],
    ["PARCEL", "NEW"],
  ];
  await expect.poll(cooking, patiently).toEqual(plates);
});
