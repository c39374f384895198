/** Whoever sees little, hears the page or uses keys alone gets the same shop: no screen has a serious fault for them. */
import axe, { type AxeResults } from "axe-core";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { RestaurantOmniEngine as restaurant } from "../src/utils/restaurantOmniEngine/index.ts";
import { counterPc, openPage, phone } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

/** Each view by the name under which the search finds it, with a text that it shows when it is there. */
const screens: Record<string, readonly (readonly [view: string, text: string])[]> = {
  "Kirana / Retail": [
    ["POS Billing & New Bill", "Bill khaali hai"],
    ["Bills History & Recycle Bin", "Abhi koi bill nahi hai"],
    ["Products & Categories", "Categories (0)"],
    ["Customer Udhaar Khata", "Koi udhaar khata nahi mila"],
    ["Daily Closing Report", "Total Net Balance"],
    ["Team & Staff Access", "Abhi staff register khaali hai"],
    ["Shop Profile & Business Settings", "Phone on bills"],
  ],
  "Restaurant, Cafe & Dhaba": [
    ["POS Billing & New Bill", "Chicken Curry"],
    ["Waiter Table & Order App", "Tap Table to Take Order"],
    ["Table Management & Reservations", "Ready for walk-in order or booking"],
    ["Menu & Items", "Showing on POS"],
    ["Live Kitchen Display", "Kitchen khaali hai"],
  ],
};

// Faults are gathered over all screens and compared at the end, so one run names every fault that
// it found. The trades run side by side, each with its own shop.
test.concurrent.each(Object.entries(screens))("a %s shuts nobody out", async (trade, views) => {
  const shop = await signUpShop(trade, "Swad Sangam");
  const isRestaurant = trade.startsWith("Restaurant");
  if (isRestaurant) {
    // The dishes are added to the engine in the test's own process. The call below sends that
    // state to the server, before the page opens and the guest looks for Chicken Curry.
    restaurant.addDish(shop.id, { name: "Paneer Tikka", fullPrice: 240, supportsHalf: true, halfPrice: 140 });
    restaurant.addDish(shop.id, { name: "Chicken Curry", fullPrice: 320, isVeg: false });
    await shop.call("POST /api/tenants/omni-sync", { state: restaurant.getState(shop.id) });
  }
  const page = await shop.open("/app", undefined, { reducedMotion: "reduce" });
  await page.getByRole("region", { name: "Pehla din" }).waitFor();
  const faults = await faultsOf(page, "Dashboard");
  for (const [view, text] of views) {
    await page.keyboard.press("Control+k");
    const search = page.getByRole("dialog", { name: "Search" });
    await search.getByRole("combobox").fill(view);
    // The search looks the same for each view, so it is examined once, on the first round.
    if (view === views[0]?.[0]) faults.push(...(await faultsOf(page, "Search")));
    await search.getByRole("option", { name: view }).first().click();
    // The closing dialog must be gone first, or its own text could be taken for the view's and its
    // faults be counted under the wrong screen.
    await search.waitFor({ state: "hidden" });
    await page.getByText(text).first().waitFor();
    faults.push(...(await faultsOf(page, view)));
    // This text belongs to the retail billing view alone, so the restaurant's till is not
    // measured.
    if (text === "Bill khaali hai") faults.push(...(await hiddenAt(page, "Save & Print")));
  }
  if (isRestaurant) {
    // A guest's phone at table T2, opened apart from the shop's own page.
    const guest = await openPage(`/order/${shop.session.tenant.slug}/T2`, phone, { reducedMotion: "reduce" });
    await guest.getByRole("article", { name: "Chicken Curry" }).getByRole("button").click();
    faults.push(...(await faultsOf(guest, "Guest's menu")));
    await guest.getByRole("button", { name: "View Cart & Order" }).click();
    faults.push(...(await faultsOf(guest, "Guest's cart")));
  }
  expect(faults).toEqual([]);
});

/** The key that closes a bill must be seen on a small screen that Windows enlarges by a quarter, and in letters twice as large. */
async function hiddenAt(page: Page, key: string): Promise<string[]> {
  const hidden: string[] = [];
  for (const [width, height, letters] of [
    [1093, 545, 100],
    [counterPc.width, counterPc.height, 200],
  ] as const) {
    await page.setViewportSize({ width, height });
    // Percent on the root element enlarges whatever is sized in `rem`, as larger letters in the
    // browser's settings would.
    await page.evaluate((size) => document.documentElement.style.setProperty("font-size", `${size}%`), letters);
    const box = await page.getByRole("button", { name: key, exact: true }).boundingBox();
    // The whole key has to fit: at a height of 545, a key that starts at 500 and is 60 high ends
    // at 560 and counts as hidden. A key that is not drawn has no box and counts too.
    if (!box || box.y + box.height > height) hidden.push(`${key} at ${width} × ${height}, letters ${letters} %`);
  }
  // The same page goes on to the next view, which must be examined at normal size.
  await page.evaluate(() => document.documentElement.style.removeProperty("font-size"));
  await page.setViewportSize(counterPc);
  return hidden;
}

/**
 * Returns one line for each faulty element, not for each broken rule, with its HTML cut to 160
 * characters. Minor and moderate findings are left out.
 */
async function faultsOf(page: Page, screen: string): Promise<string[]> {
  // The script stays in a page until it loads anew, so it is put in only where it is missing. The
  // guest's page needs its own.
  if (!(await page.evaluate("'axe' in window"))) await page.evaluate(axe.source);
  const { violations } = (await page.evaluate("axe.run(document, { resultTypes: ['violations'] })")) as AxeResults;
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) => nodes.map(({ html }) => `${screen}: ${id} at ${html.slice(0, 160)}`));
}
