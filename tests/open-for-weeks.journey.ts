/** A restaurant whose page nobody loads again from Monday to Sunday, over the end of the year. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type RunningServer, startServer } from "../server.ts";
import { setClock } from "../src/shared/clock.ts";
import { addDays } from "../src/shared/days.ts";
import { openView } from "./support/browser.ts";
import { startDay } from "./support/counterDay.ts";
import { addCategory, addDish, becomePartner, openPortal, openTab } from "./support/partner.ts";
import { button, openRestaurant, order, quiet } from "./support/restaurant.ts";

const folder = mkdtempSync(join(tmpdir(), "weeks-"));
let server: RunningServer;
beforeAll(async () => {
  const databaseUrl = `pglite:${join(folder, "postgres")}`;
  server = await startServer({ port: 0, databaseUrl, dataFolder: join(folder, "data"), withDuties: false });
});
afterAll(async () => {
  setClock();
  await server.stop();
  rmSync(folder, { recursive: true, force: true });
});

const staff = "Team & Staff Access Permissions";
const closing = "Daily Closing Report";
const khata = "Customers & CRM";
const patiently = { timeout: 60_000 };
const monday = "2026-12-28";
const at = (day: number, time: string) => `${addDays(monday, day)}T${time}:00+05:30`;

test("every entry of a week stands on its day, on a page that is never loaded again", async () => {
  /** The server goes by its own clock, and its tills by the server's. */
  const moveServer = (time: string) => {
    const ahead = Date.parse(time) - Date.now();
    setClock(() => Date.now() + ahead);
  };
  moveServer(at(0, "10:00"));
  const shop = await openRestaurant(server.url);
  const page = await shop.open("/terms", undefined, quiet);
  const clock = await startDay(page, at(0, "10:00"));
  await page.goto("/app");
  const moveTo = async (time: string) => {
    moveServer(time);
    await clock.setClock(time);
    // An answer that came between the two has put the page's time off, until the next one.
    const minutesOff = async () => {
      const shown = await page.locator("header time").first().innerText();
      return Math.abs(Date.parse(`${shown.replace(",", "")} GMT+0530`) - Date.parse(time)) / 60_000;
    };
    await expect.poll(minutesOff, patiently).toBeLessThan(5);
  };
  /** Without the seconds that a ticket has waited. */
  const textOf = async (where: Page) =>
    (await where.locator("main").innerText()).replace(/ \d\ds /g, " ").replace(/\s+/g, " ");

  await openPortal(page);
  await becomePartner(page);
  await openTab(page, "Menu & Catalog");
  await addCategory(page, "Mains");
  await addDish(page, "Thali", "100");
  await openView(page, staff);
  await button(page, "Add staff").first().click();
  await page.getByLabel("Name").fill("Raju Yadav");
  await page.getByRole("textbox", { name: "Salary" }).fill("9000");
  await button(page, "Save staff").click();

  const floor = page.getByRole("region", { name: "Tables" });
  const bill = page.getByRole("complementary", { name: "Order" });
  const dialog = page.getByRole("dialog");
  /** 60 and 5 % GST for each plate: a day more, a plate more, so that no day's sum is another one's. */
  const sell = async (day: number) => {
    await button(page, "Dashboard").first().click();
    await button(page, "Naya Bill").click();
    await button(floor, "T5").click();
    await order(page, [[day + 1, "Kulfi"]]);
    await button(bill, "Settle").click();
    if (day === 2) {
      await dialog.getByLabel("Customer name").fill("Ramesh Verma");
      await dialog.getByLabel("Mobile", { exact: true }).fill("9826041200");
    }
    await button(dialog, day === 2 ? "Udhaar" : "Cash").click();
    await button(dialog, "Settle").click();
    await button(dialog, "Done").click();
  };
  const spend = async (amount: number) => {
    await button(page, "Dashboard").first().click();
    await button(page, "Kharcha").first().click();
    await page.getByRole("heading", { name: "Payment & Expenses" }).waitFor();
    await button(page, "Kharcha").first().click();
    await dialog.getByLabel("Amount (₹)").fill(String(amount));
    await button(dialog, "Save Kharcha").click();
    await dialog.waitFor({ state: "hidden" });
  };
  const orderOnline = async () => {
    await openPortal(page);
    await openTab(page, "Live Orders & Billing");
    await button(page, "New Order (POS)").click();
    await dialog.getByRole("article", { name: "Thali" }).getByRole("button").click();
    await dialog.getByText("Place Restaurant Order (₹100.00)").click();
    await page.getByRole("dialog", { name: /^ORD-/ }).waitFor();
    await page.keyboard.press("Escape");
  };

  /** What stands open over the night after each day, and what it says five minutes past midnight. */
  const nights: [open: () => Promise<void>, says: RegExp][] = [
    [() => button(page, "Dashboard").first().click(), /Sales · 0 bills ₹ ?0/],
    [() => openView(page, staff), /1 Not marked/],
    [() => openView(page, closing), /Total Bills 0 Total Sales ₹0/],
    [orderOnline, /₹0.00 Today's Volume/],
    [() => openView(page, khata), /Aaj jama mila ₹0/],
    [orderOnline, /₹0.00 Today's Volume/],
  ];
  for (let day = 0; day < 7; day++) {
    await moveTo(at(day, "13:00"));
    await sell(day);
    await spend(10 * (day + 1));
    await openView(page, staff);
    await button(page, "Mark 1 Present").click();
    if (day === 4) {
      await openView(page, khata);
      await page.getByText("Ramesh Verma").first().click();
      await page.getByRole("button", { name: /Paise Jama Karein/ }).click();
      await dialog.getByRole("textbox").first().fill("50");
      await button(dialog, "Receive ₹50").click();
      await dialog.waitFor({ state: "hidden" });
    }
    const night = nights[day];
    if (!night) break;
    await moveTo(at(day, "23:55"));
    await night[0]();
    await expect.poll(() => textOf(page), patiently).not.toMatch(night[1]);
    await moveTo(at(day + 1, "00:05"));
    await expect.poll(() => textOf(page), patiently).toMatch(night[1]);
  }

  for (let day = 0; day < 7; day++) {
    const report = async () => {
      const { body } = await shop.call(`GET /api/tenants/closing-report?date=${addDays(monday, day)}`);
      const { totalSales, newUdhaarGiven, kitchenExpensesTotal, udhaarRecovered } = body.report;
      return { totalSales, newUdhaarGiven, kitchenExpensesTotal, udhaarRecovered };
    };
    // The last entries may still be on their way to the server, which a login may ask 120 times a minute.
    await expect.poll(report, { ...patiently, interval: 1000 }).toEqual({
      totalSales: 63 * (day + 1),
      newUdhaarGiven: day === 2 ? 189 : 0,
      kitchenExpensesTotal: 10 * (day + 1),
      udhaarRecovered: day === 4 ? 50 : 0,
    });
  }

  await openView(page, staff);
  // Four days of December at ₹300, and three of January.
  await expect.poll(() => textOf(page), patiently).toContain("Raju Yadav ₹300/day · Cashier P H PL A UL 3 ₹2,100 Pay");

  // Whoever opens the counter anew reads the same.
  const anew = await clock.openAnew();
  const saysTheSame = () =>
    expect
      .poll(async () => [await textOf(page), await textOf(anew)], patiently)
      .toSatisfy(([stood, now]) => stood === now);
  const screens = ["Dashboard & Dukan", staff, closing, khata, "Reports & Analytics", "Daily Kitchen / Shop Kharcha"];
  for (const screen of screens) {
    for (const each of [page, anew]) await openView(each, screen);
    await saysTheSame();
  }
  for (const each of [page, anew]) await openPortal(each);
  for (const tab of ["Kitchen Display (KDS)", "Live Orders & Billing", "Overview & Stats"]) {
    for (const each of [page, anew]) await openTab(each, tab);
    await saysTheSame();
  }
});
