/** Two tills of one restaurant that take money at the same moment, before either has heard of the other. */
import type { BrowserContextOptions, Page } from "playwright-core";
import { expect, test } from "vitest";
import { sumOf } from "../src/shared/money.ts";
import type { RestaurantOmniState } from "../src/utils/restaurantOmniEngine/types.ts";
import { counterPc } from "./support/browser.ts";
import { button, figures, openRestaurant, order, pin } from "./support/restaurant.ts";

/** Asked more often, the server would soon answer that these are too many requests. */
const patiently = { timeout: 60_000, interval: 1_000 };
const quiet: BrowserContextOptions = { serviceWorkers: "block", reducedMotion: "reduce" };

/** What happens meanwhile at this till reaches nobody, and it hears of nothing. */
async function withoutNews(page: Page, meanwhile: () => Promise<void>): Promise<void> {
  const books = "**/api/tenants/omni-sync*";
  await page.route(books, (route) => route.abort());
  await meanwhile();
  await page.unroute(books);
}

/** Looked for before it can come: it stands for some seconds, in which a busy machine may be elsewhere. */
const told = (page: Page, message: RegExp): Promise<void> => page.getByText(message).waitFor({ timeout: 240_000 });

const floorOf = (page: Page) => page.getByRole("region", { name: "Tables" });
const billOf = (page: Page) => page.getByRole("complementary", { name: "Order" });
const dialogOf = (page: Page) => page.getByRole("dialog");

async function sell(page: Page, table: string, dish: string): Promise<void> {
  await button(floorOf(page), table).click();
  await order(page, [[1, dish]]);
  await button(billOf(page), "Settle").click();
  await button(dialogOf(page), "Cash").click();
  await button(dialogOf(page), "Settle").click();
  await button(dialogOf(page), "Done").click();
}

/** One guest pays for one plate. */
async function splitOff(page: Page, dish: string, amount: string): Promise<void> {
  await button(dialogOf(page), `One more ${dish}`).click();
  await button(dialogOf(page), `Settle Split Bill (${amount}) & Print`).click();
  await dialogOf(page).getByText(`Settled — ${amount}`).waitFor();
  await page.keyboard.press("Escape");
}

async function clearDrawer(page: Page, amount: string): Promise<void> {
  await page.getByRole("region", { name: "The day's figures" }).getByText("Cash in drawer").click();
  await button(dialogOf(page), "Clear Galla").click();
  await page.getByLabel(/^Enter Admin Security PIN/).fill(pin);
  await button(dialogOf(page), "Verify PIN & Clear").click();
  await page.getByText(`${amount} Galla se clear ho gaya.`).waitFor();
}

test("two tills at one table and one drawer take each plate's price once and count each rupee once", async () => {
  const shop = await openRestaurant();
  const tills = await Promise.all([shop.open("/app", counterPc, quiet), shop.open("/app", counterPc, quiet)]);
  const [till, office] = tills;
  const books = async () => (await shop.call("GET /api/tenants/omni-sync")).body.state as RestaurantOmniState;
  const billsThere = (count: number) => expect.poll(async () => (await books()).bills.length, patiently).toBe(count);
  const go = async (view: string) => {
    for (const page of tills) await button(page, view).click();
  };
  /** On both screens, and by the server's books. */
  const everybodySees = async (sales: string, galla: string) => {
    await go("Dashboard");
    for (const page of tills) {
      await expect.poll(() => figures(page), patiently).toContain(sales);
      await expect.poll(() => figures(page), patiently).toContain(`Galla ${galla} Cash in drawer`);
    }
    const { bills, gallaClearances } = await books();
    const taken = sumOf(bills, (bill) => (bill.approvalStatus === "APPROVED" ? (bill.cashPaid ?? 0) : 0));
    const cleared = sumOf(gallaClearances, ({ clearedAmount }) => clearedAmount);
    // ₹1,000 of change were there before the first guest.
    expect(`Galla ₹${(1000 + taken - cleared).toLocaleString("en-IN")}`).toBe(`Galla ${galla}`);
  };

  // 240 + 60 and 5 % GST are 315. While the office has them on the screen, one guest pays for his Paneer at the till.
  await go("Naya Bill");
  await button(floorOf(till), "T5").click();
  await order(till, [
    [1, "Paneer Tikka", "Full"],
    [1, "Kulfi"],
  ]);
  await button(billOf(till), "Send KOT").click();
  await button(floorOf(office), "T5").click();
  await button(billOf(office), "Settle").click();
  await button(dialogOf(office), "Cash").click();
  await dialogOf(office).getByText("₹300 + GST ₹15").waitFor();
  const hasHeardOfPaneer = told(
    office,
    /1 × Paneer Tikka was already paid on KV-1\d+\. Your bill .* ₹63\. Give ₹252 back/,
  );
  await withoutNews(office, async () => {
    await button(billOf(till), "Split").click();
    await splitOff(till, "Paneer Tikka", "₹252");
    await billsThere(1);
    await button(dialogOf(office), "Settle").click();
    await button(dialogOf(office), "Done").waitFor();
  });
  await hasHeardOfPaneer;
  await everybodySees("Sales · 2 bills ₹315 Cash ₹315", "₹1,315");

  // Both take the money for the only Dal of table 6; the Kulfi stays on the table.
  await go("Naya Bill");
  await button(floorOf(till), "T6").click();
  await order(till, [
    [1, "Dal Makhani"],
    [1, "Kulfi"],
  ]);
  await button(billOf(till), "Send KOT").click();
  await button(floorOf(office), "T6").click();
  // Before that the office shows them as the till holds them.
  await billOf(office).getByText("Sent to kitchen").waitFor();
  for (const page of tills) await button(billOf(page), "Split").click();
  const hasHeardOfDal = told(office, /already billed on another till .* is void, .* Give ₹189 back/);
  await withoutNews(office, async () => {
    await splitOff(till, "Dal Makhani", "₹189");
    await billsThere(3);
    await splitOff(office, "Dal Makhani", "₹189");
  });
  await hasHeardOfDal;
  await everybodySees("Sales · 3 bills ₹504 Cash ₹504", "₹1,504");

  // The office empties the drawer and has not heard of the Kulfi that the till has just sold.
  await go("Naya Bill");
  await withoutNews(office, async () => {
    await sell(till, "T7", "Kulfi");
    await billsThere(5);
    await button(office, "Dashboard").click();
    await clearDrawer(office, "₹1,504");
  });
  await everybodySees("Sales · 4 bills ₹567", "₹63");

  // Then both empty it at once.
  await withoutNews(office, async () => {
    await clearDrawer(till, "₹63");
    await clearDrawer(office, "₹63");
  });
  await everybodySees("Sales · 4 bills ₹567", "₹0");
  const cleared = async () => (await books()).gallaClearances.map(({ clearedAmount }) => clearedAmount).sort();
  await expect.poll(cleared, patiently).toEqual([0, 1504, 63]);
});
