/** The shop's books in a real browser, through everything that happens to a window at a counter. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { BrowserContext, Page } from "playwright-core";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { openBrowser, type ServedPage, servePage } from "../scripts/bench/support/browser.ts";

/**
 * The browser's profile. The last test opens it a second time after the crash, which is how saved
 * data can be found again.
 */
const folder = mkdtempSync(join(tmpdir(), "documents-journey-"));
let served: ServedPage;
let browser: BrowserContext;
let shopNumber = 0;
let shop = "";

beforeAll(async () => {
  served = await servePage("scripts/bench/support/shopPage.ts");
  browser = await openBrowser(folder);
});
// The browser goes first, since it still uses the folder that is deleted last.
afterAll(async () => {
  await browser.close();
  await served.stop();
  rmSync(folder, { recursive: true, force: true });
});
beforeEach(() => {
  // A fresh shop for each test, because all of them share one profile and would otherwise see each
  // other's bills.
  shop = `shop${++shopNumber}`;
});

async function openWindow(url = served.url): Promise<Page> {
  const page = await browser.newPage();
  await page.goto(url);
  // A loaded page may not have set `window.shop` yet, and the helpers below rely on it.
  await page.waitForFunction(() => window.shop !== undefined);
  return page;
}
const sell = (page: Page, customer: string) =>
  page.evaluate(([id, name]) => window.shop?.sell(id, name).billNumber, [shop, customer] as const);
/**
 * Names in the order of the books, newest bill first.
 */
const buyers = (page: Page) =>
  page.evaluate((id) => window.shop!.engine.getState(id).bills.map(({ customerName }) => customerName), shop);
const whenSaved = (page: Page) => page.evaluate(() => window.shop!.whenSaved());

test("a bill rung up just before the tab closes or moves on is there tomorrow", async () => {
  const closing = await openWindow();
  // Deliberately not followed by `whenSaved`: the tab closes without waiting for the store.
  await sell(closing, "Asha");
  await closing.close();

  const leaving = await openWindow();
  // The page goes in the very task that made the bill, before the store could answer.
  await leaving.evaluate((id) => {
    window.shop!.sell(id, "Ravi");
    location.href = "about:blank";
  }, shop);
  await leaving.waitForURL("about:blank");

  const tomorrow = await openWindow();
  expect(await buyers(tomorrow)).toEqual(["Ravi", "Asha"]);
  await tomorrow.close();
});

test("two windows that sell at once keep every bill and stock move, and go on with one line of numbers", async () => {
  const till = await openWindow();
  const office = await openWindow();
  await till.evaluate((id) => window.shop!.fill(id, { days: 1, billsADay: 1, items: 1, customers: 0 }), shop);
  // Both windows must know the first bill before they start to sell against each other.
  await expect.poll(() => buyers(office)).toHaveLength(1);

  const sellMany = (page: Page, name: string) =>
    page.evaluate(
      async ([id, customer]) => {
        for (let sale = 0; sale < 40; sale++) {
          window.shop!.sell(id, `${customer} ${sale}`);
          // After every third sale the window rests for 0 to 6 ms, for example 3 ms after sale 3
          // and 2 ms after sale 9. This lets the other window's changes come in between.
          if (sale % 3 === 0) await new Promise((rest) => setTimeout(rest, sale % 7));
        }
        return window.shop!.whenSaved();
      },
      [shop, name] as const,
    );
  expect(await Promise.all([sellMany(till, "Asha"), sellMany(office, "Ravi")])).toEqual([
    { saved: true },
    { saved: true },
  ]);

  const books = (page: Page) => page.evaluate((id) => window.shop!.engine.getState(id), shop);
  // The whole state is compared as text, so even the order of bills and keys has to agree in both
  // windows.
  await expect.poll(async () => JSON.stringify(await books(till)) === JSON.stringify(await books(office))).toBe(true);
  const { bills, stockOverrides } = await books(till);
  // One bill from `fill` and 40 from each window. Stock falls by 80, one piece for each of those
  // later sales.
  expect(new Set(bills.map(({ id }) => id)).size).toBe(81);
  expect(stockOverrides.stk_0?.availableQty).toBe(100_000 - 80);
  const next = [await sell(till, "Meena"), "", ""];
  // The office has to receive Meena's bill before it sells, or it could not count on from its
  // number.
  await expect.poll(() => buyers(office)).toHaveLength(82);
  next[1] = await sell(office, "Imran");
  // Distinct numbers must grow by two, so both new ones differ from each other and from all
  // before. The bills rung up at the same time are not required to have distinct numbers here.
  expect(new Set([...bills.map(({ billNumber }) => billNumber), next[0], next[1]]).size).toBeGreaterThan(
    new Set(bills.map(({ billNumber }) => billNumber)).size + 1,
  );
  await till.close();
  await office.close();
});

test("on a full device a bill is never called saved, stays readable, and is saved once there is room", async () => {
  // Another name of the same server: a site whose room the browser has not measured yet.
  const site = served.url.replace("127.0.0.1", "localhost");
  const page = await openWindow(site);
  const device = await browser.newCDPSession(page);
  // Some 6,000 bills are about to be written into room for 100,000 bytes.
  await device.send("Storage.overrideQuotaForOrigin", { origin: new URL(site).origin, quotaSize: 100_000 });
  // The list lives in the page and is read through the handle at the end. It must listen before
  // the first save fails.
  const toasts = await page.evaluateHandle(() => {
    const seen: string[] = [];
    window.addEventListener("quenvo:toast", (event) => seen.push((event as CustomEvent<string>).detail));
    return seen;
  });
  const size = { days: 30, billsADay: 200, items: 500, customers: 100 };
  expect(await page.evaluate(([id, all]) => window.shop!.fill(id, all), [shop, size] as const)).toMatchObject({
    saved: false,
  });
  await sell(page, "Asha");
  expect(await whenSaved(page)).toMatchObject({ saved: false });
  expect((await buyers(page))[0]).toBe("Asha");
  // Two saves have failed by now, yet the shopkeeper is told once.
  expect(await toasts.jsonValue()).toEqual([expect.stringContaining("not saved")]);

  // Without `quotaSize` the limit is lifted. No further sale follows, so the waiting bills have to
  // be saved by the page's own retry.
  await device.send("Storage.overrideQuotaForOrigin", { origin: new URL(site).origin });
  await expect.poll(() => page.evaluate(() => window.shop!.savingTrouble()), { timeout: 60_000 }).toBeNull();
  await page.close();
  const next = await openWindow(site);
  expect((await buyers(next))[0]).toBe("Asha");
  await next.close();
});

test("a damaged document is kept aside, and what was saved outlives a browser that is killed", async () => {
  const key = `zr_${shop}_dukan_store_v1`;
  const first = await openWindow();
  // JSON cut off in the middle, as a broken write would leave it. The reload makes the page read
  // it.
  await first.evaluate((name) => localStorage.setItem(name, '{"bills":[{"id":"b1"'), key);
  await first.reload();
  await first.waitForFunction(() => window.shop !== undefined);
  await sell(first, "Asha");
  expect(await whenSaved(first)).toEqual({ saved: true });

  const crash = await browser.newCDPSession(first);
  // The browser dies before it can answer, so the rejected call is expected. Closing the dead
  // browser may fail in the same way.
  await crash.send("Browser.crash" as never).catch(() => {});
  await browser.close().catch(() => {});
  // Assigned to the shared variable, so that `afterAll` closes this browser and not the dead one.
  browser = await openBrowser(folder);
  const next = await openWindow();
  expect(await buyers(next)).toEqual(["Asha"]);
  expect(await next.evaluate((name) => window.shop!.safeStorage.getItem(`${name}_damaged`), key)).toBe(
    '{"bills":[{"id":"b1"',
  );
});
