/** A restaurant that sells online: from the sign-up to a Saturday evening with the order board and the kitchen apart. */
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { diceOf, seedsOf } from "../src/shared/testDice.ts";
import { counterPc, openBeside } from "./support/browser.ts";
import { button } from "./support/restaurant.ts";
import { signUpShop } from "./support/shop.ts";

const fill = async (within: Page | Locator, fields: Record<string, string>) => {
  for (const [label, text] of Object.entries(fields)) await within.getByLabel(label, { exact: true }).fill(text);
};
const openTab = (page: Page, name: string) => page.getByRole("tab", { name, exact: true }).click();
const dialogOf = (page: Page) => page.getByRole("dialog");

async function openPortal(page: Page): Promise<void> {
  await page.getByRole("region", { name: "Pehla din" }).waitFor();
  await page.keyboard.press("Control+k");
  const search = page.getByRole("dialog", { name: "Search" });
  await search.getByRole("combobox").fill("Restaurant Partner Portal");
  await search.getByRole("option", { name: "Restaurant Partner Portal" }).first().click();
  await search.waitFor({ state: "hidden" });
}

async function signUp(page: Page): Promise<void> {
  await button(page, "Start Restaurant Onboarding").click();
  await fill(dialogOf(page), {
    "Owner Full Name *": "Neha Verma",
    "Restaurant Brand Name *": "Swad Sangam",
    "Email Address *": "neha@example.com",
    "10-Digit Mobile Number *": "9811100077",
    "Outlet City *": "Bhopal",
    "State *": "Madhya Pradesh",
    "Password (min 6 characters) *": "paneer1",
  });
  await page.keyboard.press("Enter");
}

/** What is typed in each step; the third one is refused until it is whole. */
const steps: readonly Record<string, string>[] = [
  {},
  { "Short Description / Tagline": "Ghar ka swad" },
  { "Legal Entity / Company Name (as per PAN/GST) *": "Swad Sangam Foods" },
  { "Address Line 1 *": "12, MP Nagar", "PIN Code *": "462011" },
  {},
  { "Bank Name *": "Sample Bank", "Bank Account Number *": "50100012345678", "IFSC Code *": "hdfc0000123" },
  {},
  {},
];

async function onboard(page: Page): Promise<void> {
  for (const [at, fields] of steps.entries()) {
    await page.getByText(`Step ${at + 1} of 9`).waitFor();
    if (at === 3) {
      await button(page, "Next Step").click();
      await page.getByText("Complete address with City, State and PIN is required").waitFor();
    }
    await fill(page, fields);
    // Kept with the step, as everything before it.
    if (at === 6) await page.getByRole("checkbox", { name: "SUNDAY" }).uncheck();
    await button(page, "Next Step").click();
  }
  await page.getByText("Sample Bank (HDFC0000123)").waitFor();
  await button(page, "Submit Application for Review").click();
  await page.getByText("The application waits for the platform's review.").waitFor();
}

async function writeMenu(page: Page): Promise<void> {
  await openTab(page, "Menu & Catalog");
  await button(page, /^Manage Categories/).click();
  await fill(dialogOf(page), { "Category Name": "Mains" });
  await button(dialogOf(page), "Add Category").click();
  await dialogOf(page).getByText("Active Menu Categories (1)").waitFor();
  await button(dialogOf(page), "Done").click();
  for (const [name, price] of [
    ["Dal Tadka", "180"],
    ["Butter Naan", "45"],
  ] as const) {
    await button(page, "Add New Item").first().click();
    await dialogOf(page)
      .getByLabel(/^Dish Name/)
      .fill(name);
    await dialogOf(page)
      .getByLabel(/^Base Item Price/)
      .fill(price);
    await button(dialogOf(page), "Create Menu Item").click();
    await dialogOf(page).waitFor({ state: "hidden" });
  }
}

async function order(page: Page, table: string): Promise<void> {
  await button(page, /New Order \(POS\)/).click();
  await dialogOf(page).getByLabel("Table / Seat:").fill(table);
  for (const dish of ["Dal Tadka", "Butter Naan"]) {
    await dialogOf(page).getByRole("region", { name: "Menu" }).getByText(dish, { exact: true }).click();
  }
  await page.keyboard.press("F8");
  await dialogOf(page).getByText(table).first().waitFor();
  await page.keyboard.press("Escape");
  await dialogOf(page).waitFor({ state: "hidden" });
}

test("a new partner hands in the outlet, and the kitchen cooks what the board accepts, each plate once", async () => {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const board = await shop.open("/app", counterPc, { reducedMotion: "reduce" });
  await openPortal(board);
  await signUp(board);
  await onboard(board);
  await openTab(board, "Operating Schedule");
  expect(await board.getByRole("checkbox", { name: "SUNDAY" }).isChecked()).toBe(false);
  // Another tab asks before it drops a form.
  await openTab(board, "Restaurant Profile");
  await fill(board, { "Owner Full Name *": "N. Verma", "City *": "Indore", "PIN Code *": "452001" });
  await openTab(board, "Menu & Catalog");
  await button(board, "Keep Editing").click();
  await button(board, "Save Profile Information").click();
  await board.getByText("Restaurant profile details updated successfully!").waitFor();
  await writeMenu(board);

  const kitchen = await openBeside(board);
  await openPortal(kitchen);
  await kitchen.getByText("No queued tickets").waitFor();

  await openTab(board, "Live Orders & Billing");
  for (const table of ["Table 1", "Table 2", "Table 3"]) await order(board, table);
  const ticket = (number: number) => kitchen.getByRole("article", { name: new RegExp(`ORD-00000${number}`) });
  const card = (number: number) => board.getByRole("article", { name: `ORD-00000${number}` });
  for (const number of [1, 2, 3]) await ticket(number).waitFor();

  // Refused at the board, gone from the kitchen.
  await button(board, "Reject ORD-000003").click();
  await button(dialogOf(board), "Confirm Rejection").click();
  await ticket(3).waitFor({ state: "detached" });

  // Dish by dish; the last one makes the order ready.
  await button(board, /^Accept.* ORD-000001$/).click();
  await ticket(1)
    .getByRole("button", { name: /Dal Tadka/ })
    .click();
  await button(card(1), /^Mark Ready/).waitFor();
  await ticket(1)
    .getByRole("button", { name: /Butter Naan/ })
    .click();
  await button(card(1), /^Complete/).waitFor();

  // Nothing comes back or is lost when the display starts anew.
  await kitchen.reload();
  await openPortal(kitchen);
  await ticket(2).waitFor();
  expect(await kitchen.getByRole("article").count()).toBe(2);
  await button(card(1), /^Complete/).click();
  await ticket(1).waitFor({ state: "detached" });
  await openTab(kitchen, "Kitchen History & Logs");
  const rows = kitchen.getByRole("table", { name: "Kitchen tickets" }).locator("tbody tr");
  await expect
    .poll(() => rows.allInnerTexts().then((texts) => texts.map(statusIn)))
    .toEqual(["CANCELLED", "QUEUED", "COMPLETED"]);
});

const [seed] = seedsOf(1);
/** `ORDERS=200` plays a whole evening, by itself, so that its times count. */
const evening = Number(process.env.ORDERS ?? 12);

test(`two displays and a board, worked and loaded anew in any order, cook each dish once (SEED=${seed})`, async () => {
  const dice = diceOf(seed!);
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
  const board = await shop.open("/app", counterPc, { reducedMotion: "reduce" });
  await openPortal(board);
  await signUp(board);
  await writeMenu(board);
  const displays = [await openBeside(board), await openBeside(board)];
  for (const display of displays) await openPortal(display);
  await openTab(board, "Live Orders & Billing");

  const ticket = (display: Page, number: string) => display.getByRole("article", { name: new RegExp(number) });
  const toCook = new Map<string, { left: string[]; isAccepted: boolean }>();
  const gone: string[] = [];
  const goneAfterMs: number[] = [];
  const cancel = async (number: string) => {
    await ticket(board, number).getByRole("button").first().click();
    await button(dialogOf(board), "Cancel Order").click();
    await button(dialogOf(board), "Confirm Cancellation").click();
    const start = performance.now();
    await Promise.all(displays.map((display) => ticket(display, number).waitFor({ state: "detached" })));
    goneAfterMs.push(performance.now() - start);
    await dialogOf(board).waitFor({ state: "hidden" });
  };

  for (let placed = 0; placed < evening || toCook.size > 0; ) {
    if (placed < evening && (toCook.size < 3 || dice.upTo(4) === 0)) {
      await order(board, `Table ${++placed}`);
      const number = `ORD-${String(placed).padStart(6, "0")}`;
      toCook.set(number, { left: ["Dal Tadka", "Butter Naan"], isAccepted: false });
      continue;
    }
    const number = dice.pick([...toCook.keys()])!;
    const known = toCook.get(number)!;
    const display = dice.pick(displays)!;
    const chance = dice.upTo(9);
    if (chance === 0) {
      await display.reload();
      await openPortal(display);
    } else if (chance === 1) {
      await cancel(number);
      toCook.delete(number);
      gone.push(number);
    } else if (!known.isAccepted) {
      await button(board, `Accept ${number}`).click();
      known.isAccepted = true;
    } else {
      const [dish] = known.left.splice(dice.upTo(known.left.length - 1), 1);
      const row = ticket(display, number).getByRole("button", { name: new RegExp(dish!) });
      expect(await row.getAttribute("aria-pressed")).toBe("false");
      await row.click();
      await row.and(display.locator("[aria-pressed=true]")).waitFor();
      if (known.left.length > 0) continue;
      // The last dish makes the order ready, and nobody cooks it again.
      await button(board, `Complete ${number}`).click();
      await Promise.all(displays.map((each) => ticket(each, number).waitFor({ state: "detached" })));
      toCook.delete(number);
      gone.push(number);
    }
  }
  for (const display of displays) {
    expect(await display.getByRole("article").count()).toBe(0);
    await openTab(display, "Kitchen History & Logs");
    const rows = display.getByRole("table", { name: "Kitchen tickets" }).locator("tbody tr");
    const numbers = async () => (await rows.allInnerTexts()).map((row) => /ORD-\d+/.exec(row)?.[0]).sort();
    // The first page of it has the newest fifty.
    await expect.poll(numbers).toEqual(gone.toSorted().slice(-50));
  }
  const median = goneAfterMs.sort((a, b) => a - b)[goneAfterMs.length >> 1] ?? 0;
  // Beside other tests one window may stand for seconds; what never comes fails above.
  if (process.env.ORDERS) expect(median).toBeLessThan(1000);
});

const statusIn = (row: string) => /CANCELLED|QUEUED|COMPLETED|PREPARING|READY/.exec(row)?.[0];
