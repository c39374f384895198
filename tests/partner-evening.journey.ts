/** A restaurant that begins to sell online: signed up, papers in, forty dishes, and thirty orders at two windows. */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { diceOf, seedsOf } from "../src/shared/testDice.ts";
import { openBeside, phone } from "./support/browser.ts";
import { keyboard } from "./support/hands.ts";
import { addCategory, addDish, becomePartner, openPortal, openTab } from "./support/partner.ts";
import { button } from "./support/restaurant.ts";
import { signUpShop } from "./support/shop.ts";

const patiently = { timeout: 60_000 };
const [seed] = seedsOf(1);

test(`the menu, thirty orders at two windows and the notebook agree (SEED=${seed})`, async () => {
  const dice = diceOf(seed!);
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const desk = await shop.open();
  await openPortal(desk);
  await becomePartner(desk);

  const dishes = await writeMenu(desk);
  const phoneDesk = await openBeside(desk);
  await openPortal(phoneDesk);
  const windows = [desk, phoneDesk];
  for (const page of windows) await openTab(page, "Live Orders & Billing");

  // Two people take orders at the same moment; each keeps the sums in a notebook.
  const notebook = new Map<string, { total: string; state: string }>();
  const placeOne = async (page: Page): Promise<void> => {
    await button(page, "New Order (POS)").click();
    const form = page.getByRole("dialog", { name: "Point of Sale & New Order" });
    let paise = 0;
    for (let line = 0; line <= dice.upTo(2); line++) {
      const dish = dice.pick(dishes)!;
      await form.getByRole("searchbox").fill(dish.name);
      await form.getByRole("article", { name: dish.name, exact: true }).getByRole("button").click();
      paise += dish.paise;
    }
    const total = rupees(paise);
    await button(form, `Place Restaurant Order (${total}) F8`)
      .or(form.getByText(`Place Restaurant Order (${total})`))
      .first()
      .click();
    const placed = page.getByRole("dialog", { name: /^ORD-/ });
    const number = (await placed.getByRole("heading", { name: /^ORD-/ }).innerText()).split(/\s/)[0]!;
    await placed.getByText(total).first().waitFor();
    expect(notebook.has(number)).toBe(false);
    notebook.set(number, { total, state: "PLACED" });
    await page.keyboard.press("Escape");
    await placed.waitFor({ state: "hidden" });
  };
  for (let round = 0; round < 15; round++) await Promise.all(windows.map(placeOne));
  expect([...notebook.keys()].sort()).toEqual(Array.from({ length: 30 }, (_, at) => `ORD-0000${two(at + 1)}`));

  // Some are refused, some broken off, the others go their way; in the middle one window is loaded anew.
  const steps = ["Accept", "Start Cooking", "Mark Ready", "Complete"];
  const states = ["PLACED", "CONFIRMED", "PREPARING", "READY", "COMPLETED"];
  const card = (page: Page, number: string) => page.getByRole("article", { name: number });
  for (const [at, number] of [...notebook.keys()].entries()) {
    if (at === 15) {
      await phoneDesk.reload();
      await openPortal(phoneDesk);
      await openTab(phoneDesk, "Live Orders & Billing");
    }
    const fate = at % 6;
    if (fate === 0) {
      await button(card(windows[at % 2]!, number), `Reject ${number}`).click();
      await button(windows[at % 2]!, "Confirm Rejection").click();
      notebook.get(number)!.state = "REJECTED";
    } else {
      const taken = 1 + dice.upTo(3);
      for (const [step, word] of steps.slice(0, taken).entries()) {
        // Each step at the other window: what one did, the other sees.
        await button(card(windows[(at + step) % 2]!, number), `${word} ${number}`).click();
      }
      // Seen there, it is on disk: a window that is loaded anew right after the tap would take it along.
      await button(card(windows[(at + taken) % 2]!, number), `${steps[taken - 1]} ${number}`).waitFor({
        state: "hidden",
      });
      notebook.get(number)!.state = states[taken]!;
      if (fate === 1 && taken < 4) {
        await button(card(desk, number), /.+/).first().click();
        await button(desk.getByRole("dialog", { name: new RegExp(number) }), "Cancel Order").click();
        await button(desk, "Confirm Cancellation").click();
        notebook.get(number)!.state = "CANCELLED";
      }
    }
  }

  // Everything gets dearer; what was ordered does not.
  await openTab(desk, "Menu & Catalog");
  await desk.getByRole("button", { name: `Edit Item Details: ${dishes[0]!.name}` }).click();
  await desk.getByRole("textbox", { name: "Base Item Price (₹)" }).fill("9999");
  await button(desk, "Save Changes").click();
  await desk.getByText("₹9,999.00").waitFor();

  for (const page of windows) {
    await openTab(page, "Live Orders & Billing");
    await button(page, "Detailed Table List View").click();
    await expect.poll(() => ordersIn(page), patiently).toEqual(Object.fromEntries(notebook));
  }
});

test("the board is worked by thumb: one column at a time, and the next step within reach", async () => {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const page = await shop.open("/app", phone, { hasTouch: true, isMobile: true });
  await openPortal(page);
  await becomePartner(page);
  await openTab(page, "Menu & Catalog");
  await addCategory(page, "Mains");
  await addDish(page, "Dal Makhani", "180");

  await openTab(page, "Live Orders & Billing");
  await button(page, "New Order (POS)").tap();
  await page.getByRole("article", { name: "Dal Makhani" }).getByRole("button").tap();
  await button(page, "Order →").tap();
  await page.getByText("Place Restaurant Order (₹180.00)").tap();
  const order = page.getByRole("dialog", { name: /^ORD-000001/ });
  for (const step of ["Accept Order", "Start Preparing", "Mark Food Ready", "Complete Fulfillment"]) {
    const key = button(order, step);
    const place = (await key.boundingBox())!;
    // The lower half is where a thumb reaches.
    expect(place.y).toBeGreaterThan(phone.height / 2);
    expect(place.x + place.width).toBeLessThanOrEqual(phone.width);
    await key.tap();
  }
  await button(order, "Close").first().tap();
  await button(page, "Fulfilled Today (1)").tap();
  await page.getByRole("article", { name: "ORD-000001" }).waitFor();
});

test("an order goes its way by keys alone, and what the kitchen finishes is ready on the board of the other window", async () => {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const desk = await shop.open();
  await openPortal(desk);
  await becomePartner(desk);
  await openTab(desk, "Menu & Catalog");
  await addCategory(desk, "Mains");
  await addDish(desk, "Dal Makhani", "180");
  await openTab(desk, "Live Orders & Billing");

  const hands = keyboard(desk);
  await hands.press(button(desk, "New Order (POS)"));
  const search = desk.getByRole("searchbox", { name: "Search catalog items..." });
  await search.pressSequentially("dal");
  await search.press("Enter");
  await desk.keyboard.press("Enter");
  await desk.getByText("Place Restaurant Order (₹180.00)").waitFor();
  // A stray Escape drops no order.
  await desk.keyboard.press("Escape");
  await desk.getByRole("dialog", { name: "This order is not placed yet" }).waitFor();
  await desk.keyboard.press("Enter");
  await desk.getByRole("dialog", { name: "This order is not placed yet" }).waitFor({ state: "hidden" });
  await desk.keyboard.press("F8");
  await desk.getByRole("dialog", { name: /^ORD-000001/ }).waitFor();
  await desk.keyboard.press("Escape");
  await hands.press(button(desk, "Accept ORD-000001"));
  await button(desk, "Start Cooking ORD-000001").waitFor();

  const kitchen = await openBeside(desk);
  await openPortal(kitchen);
  const ticket = kitchen.getByRole("article", { name: /ORD-000001/ });
  await button(ticket, "Start Preparation").click();
  // Seen there, it is saved: until then a press counts as the first one's double.
  await button(desk, "Mark Ready ORD-000001").waitFor();
  await button(ticket, "Mark Ready").click();
  await hands.press(button(desk, "Complete ORD-000001"));
  await desk.getByText(/^Fulfilled at/).waitFor();
  await ticket.waitFor({ state: "hidden" });
});

const two = (number: number) => String(number).padStart(2, "0");
const rupees = (paise: number) =>
  `₹${(paise / 100).toLocaleString("en-IN", { minimumFractionDigits: 2, maximumFractionDigits: 2 })}`;

/** Forty dishes at prices that make odd paise. */
async function writeMenu(page: Page): Promise<{ name: string; paise: number }[]> {
  await openTab(page, "Menu & Catalog");
  await addCategory(page, "Mains");
  const dishes = Array.from({ length: 40 }, (_, at) => ({ name: `Thali ${two(at + 1)}`, paise: 4505 + at * 1337 }));
  for (const { name, paise } of dishes) await addDish(page, name, String(paise / 100));
  await button(page, "Publish Catalog").click();
  await button(page, "Publish Menu Now").click();
  await page.getByText("Manifest Version #1.").waitFor();
  await button(page, "Cancel").click();
  await page.getByText("All Categories (40)").waitFor();
  return dishes;
}

/** Each order of the list with its sum and its state. */
const ordersIn = (page: Page): Promise<Record<string, { total: string; state: string }>> =>
  page.getByRole("table", { name: "Orders" }).evaluate((table) =>
    Object.fromEntries(
      [...table.querySelectorAll("tbody tr")].map((row) => {
        const cells = [...row.querySelectorAll("td")].map((cell) => cell.textContent?.trim());
        return [cells[0], { total: cells[5], state: cells[6] }];
      }),
    ),
  ) as Promise<Record<string, { total: string; state: string }>>;
