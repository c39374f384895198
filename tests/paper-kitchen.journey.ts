/** An evening with paper only in the kitchen: two tills, a waiter without a network and a guest who changes his mind. */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { type StandInPrinter, startStandInPrinter } from "../src/utils/printing/testing/standInPrinter.ts";
import type { TableOrderItem } from "../src/utils/restaurantOmniEngine/types.ts";
import { counterPc, openPage, phone } from "./support/browser.ts";
import { startDay } from "./support/counterDay.ts";
import { button, openRestaurant, order, quiet, signIn } from "./support/restaurant.ts";

let printer: StandInPrinter;
beforeAll(async () => {
  printer = await startStandInPrinter();
});
afterAll(() => printer.stop());

const patiently = { timeout: 60_000 };
/** Asked more often, the server would soon answer that these are too many requests. */
const calmly = { timeout: 60_000, interval: 1_000 };

/** What the cook reads, all slips together: "Kulfi" 3, and later 2 of them cancelled. */
function platesOnPaper(): Record<string, number> {
  const plates: Record<string, number> = {};
  for (const slip of printer.slips().filter((text) => text.includes("KOT-"))) {
    for (const [, count, change = "", name = ""] of slip.matchAll(/^\|(\d+)x +(CANCEL |EXTRA )?([A-Z][a-z]+)/gm)) {
      plates[name] = (plates[name] ?? 0) + (change === "CANCEL " ? -Number(count) : Number(count));
    }
  }
  return plates;
}

test("each plate is cooked once, billed once and explained, with paper only in the kitchen", async () => {
  const shop = await openRestaurant();
  const [till, second, waiter] = await Promise.all([
    signIn(shop, "CASHIER", "Meena Joshi", counterPc, printer),
    signIn(shop, "CASHIER", "Kiran Rao", counterPc, printer),
    signIn(shop, "WAITER", "Ravi Kumar", phone),
  ]);
  for (const desk of [till, second]) await button(desk, "Open Touch POS & Billing").click();
  const choose = (desk: Page, table: string) => button(desk.getByRole("region", { name: "Tables" }), table).click();
  const pay = async (desk: Page, table: string) => {
    await choose(desk, table);
    await button(desk.getByRole("complementary", { name: "Order" }), "Settle").click();
    await button(desk.getByRole("dialog"), "Settle & Print").click();
    await button(desk.getByRole("dialog"), "Done").click();
  };

  // Table 1 pays before anybody has told the kitchen.
  await choose(till, "T1");
  await order(till, [[2, "Dal Makhani"]]);
  await pay(till, "T1");
  await expect.poll(platesOnPaper, patiently).toEqual({ Dal: 2 });

  // The waiter's phone has lost the network for ten minutes; he goes on.
  const watch = await startDay(waiter, new Date().toISOString());
  await waiter.reload();
  await button(waiter, "Table 3").waitFor();
  await waiter.context().setOffline(true);
  const carry = async (table: string, dish: Parameters<typeof order>[1][number]) => {
    await waiter.getByRole("tab", { name: "1. Tables" }).click();
    await button(waiter, table).click();
    await order(waiter, [dish]);
    await button(waiter, "Create & Send KOT").click();
    await waiter.getByText(/Internet aate hi kitchen ko milega/).waitFor();
  };
  await carry("Table 3", [2, "Paneer Tikka", "Full"]);

  // The guest at table 2 wants three kulfis, and then only one.
  const guest = await openPage(`/order/${shop.session.tenant.slug}/T2`, phone, quiet);
  await order(guest, [[3, "Kulfi"]]);
  await button(guest, "View Cart & Order →").click();
  await button(guest, "Place Order (5m Editable)").click();
  await expect.poll(platesOnPaper, patiently).toEqual({ Dal: 2, Kulfi: 3 });
  await button(guest, "Add / Edit / Remove Items").click();
  for (let plate = 0; plate < 2; plate++) await button(guest.getByRole("dialog"), "One less Kulfi").click();
  await button(guest, "Save Edited Order").click();
  await expect.poll(platesOnPaper, patiently).toEqual({ Dal: 2, Kulfi: 1 });

  // The other till sends two lassis for table 4 while no server answers it. The printer gets them later, and says so.
  await choose(second, "T4");
  await order(second, [[2, "Lassi"]]);
  await second.route("**/api/**", (route) => route.abort());
  await button(second, "Send KOT").click();
  await second.getByText(/^KOT #\d+ \(Table 4\) print nahi hua/).waitFor();
  expect(await second.getByText(/sent to Kitchen for Table 4/).count()).toBe(0);
  await second.unroute("**/api/**");
  await expect.poll(platesOnPaper, patiently).toEqual({ Dal: 2, Kulfi: 1, Lassi: 2 });
  expect(printer.slips().find((slip) => slip.includes("Lassi"))).toContain("(DER SE)");

  // What one till holds for table 6 the other one sends, too, before it has heard that it was sent.
  await choose(till, "T6");
  await order(till, [[2, "Kulfi"]]);
  await choose(second, "T6");
  const bills = [till, second].map((desk) => desk.getByRole("complementary", { name: "Order" }));
  await bills[1]!.getByText("2 items").first().waitFor(patiently);
  const books = "**/api/tenants/omni-sync*";
  await second.route(books, (route) => route.abort());
  for (const bill of bills) await button(bill, "Send KOT").click();
  await second.unroute(books);
  await expect.poll(() => printer.slips().join(), patiently).toContain("CANCEL Kulfi (FULL), pehle 4, ab 2");
  await expect.poll(platesOnPaper, patiently).toEqual({ Dal: 2, Kulfi: 3, Lassi: 2 });
  await choose(second, "T4");

  // One lassi is sent back, and the till says why.
  await button(second, "One less Lassi").click();
  await button(second.getByRole("dialog"), "Guest ne mana kiya").click();
  await button(second.getByRole("dialog"), "₹70 Kam Karein").click();

  await watch.setClock(new Date(Date.now() + 10 * 60_000).toISOString());
  await carry("Table 5", [3, "Butter Naan"]);
  expect(platesOnPaper()).not.toHaveProperty("Butter");
  // Both tills print them, as the server keeps silent until then; one of the two takes its paper back.
  const areOnPaperTwice = expect.poll(platesOnPaper, patiently).toMatchObject({ Paneer: 4 });
  for (const desk of [till, second]) {
    await desk.route("**/api/tenants/omni-sync", async (route) => {
      if (route.request().postData()?.includes("Paneer Tikka")) await areOnPaperTwice;
      await route.continue();
    });
  }
  await waiter.context().setOffline(false);
  await areOnPaperTwice;
  const wanted = { Butter: 3, Dal: 2, Kulfi: 3, Lassi: 1, Paneer: 2 };
  await expect.poll(platesOnPaper, patiently).toEqual(wanted);

  await pay(till, "T2");
  await pay(second, "T4");
  await pay(till, "T3");
  await pay(second, "T5");
  await pay(till, "T6");
  const billed = async () => {
    const { bills } = (await shop.call("GET /api/tenants/omni-sync")).body.state;
    const lines = (bills as { items: TableOrderItem[] }[]).flatMap(({ items }) => items);
    const plates: Record<string, number> = {};
    for (const { name, qty } of lines) plates[name.split(" ")[0]!] = (plates[name.split(" ")[0]!] ?? 0) + qty;
    return plates;
  };
  await expect.poll(billed, calmly).toEqual(wanted);
  // Paid, and nothing is cooked a second time.
  expect(platesOnPaper()).toEqual(wanted);

  // The owner reads who took what off, and hears of the waiter's ticket although his phone was cut off.
  const deeds = async () => {
    const { activities } = (await shop.call("GET /api/tenants/staff-activity")).body;
    return (activities as { actionType: string; staffName: string; actionSummary: string; amount?: number }[])
      .filter(({ actionType, staffName }) => actionType === "ORDER_REDUCED" || staffName === "Ravi Kumar")
      .filter(({ actionType }) => ["ORDER_REDUCED", "KOT_SENT"].includes(actionType))
      .map(
        ({ staffName, actionSummary, amount = 0 }) => `${staffName}: ${actionSummary.replace(/#\d+/, "#")}, ₹${amount}`,
      )
      .sort();
  };
  await expect
    .poll(deeds, calmly)
    .toEqual([
      "Kiran Rao: Table 4: Lassi 2 → 1 · KOT # NEW · Guest ne mana kiya, ₹70",
      ...["Table 3", "Table 5"].map(
        (table) => `Ravi Kumar: Sent KOT # (${table}) with 1 item(s) · Waiter: Ravi Kumar, ₹0`,
      ),
    ]);
});
