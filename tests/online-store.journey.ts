import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openBeside, openView, phone } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });
const says = (page: Page, text: string | RegExp) => page.getByText(text).first().waitFor();

async function putOnShelf(page: Page, name: string, price: string, pieces: string): Promise<void> {
  await button(page, "Fast POS").first().click();
  await button(page, /^(New item|Pehla item jodein)$/)
    .first()
    .click();
  await page.getByLabel("Item name").fill(name);
  await page.getByLabel("Price", { exact: true }).fill(price);
  await page.getByLabel("On the shelf").fill(pieces);
  await button(page, "Add to bill").click();
}

async function openStore(page: Page): Promise<void> {
  await openView(page, "Online Store");
  await button(page, "Online store kholein").click();
  await button(page, "Create Store").click();
  await says(page, "Koi order ruka nahi hai");
}

const consents = [
  "I agree to Terms & Conditions",
  "I acknowledge Privacy Policy",
  "I accept Refund & Cancellation Policy",
  "I acknowledge Payment & Billing Policy",
];

async function answerAll(page: Page, name: string, mobile: string): Promise<void> {
  await page.getByLabel("Full name *").fill(name);
  await page.getByLabel("Mobile number *").fill(mobile);
  for (const consent of consents) {
    const tick = page.getByLabel(consent, { exact: true });
    expect(await tick.isChecked()).toBe(false);
    await tick.check();
  }
}

async function answerAddress(page: Page): Promise<void> {
  await page.getByLabel("House, street *").fill("12 MG Road");
  await page.getByLabel("City *").fill("Indore");
  await page.getByLabel("PIN code *").fill("452001");
}

test("from an empty shop to the first delivered order, on a phone", async () => {
  const page = await (await signUpShop()).open("/app", phone);
  await putOnShelf(page, "Desi Ghee 500 ml", "340", "9");
  await openStore(page);
  await button(page, "Storefront").click();
  await button(page, "Add Desi Ghee 500 ml").click();
  await button(page, "One more Desi Ghee 500 ml").click();
  await button(page, "View Cart →").click();
  await button(page, "Checkout").click();

  // An untouched form orders nothing.
  await button(page, "Place Order").click();
  await says(page, "Apna naam likhein");
  await answerAll(page, "Ravi Kumar", "9826012345");
  // Without a mouse, typing goes on in the next question.
  await button(page, "Aage").press("Enter");
  await page.getByLabel("House, street *").and(page.locator(":focus")).waitFor();
  await button(page, "Place Order").click();
  await says(page, "Ghar aur gali likhein");
  await answerAddress(page);
  await button(page, "Place Order").click();
  await says(page, "Your order is with the shop.");
  expect(await page.evaluate("document.documentElement.scrollWidth <= innerWidth")).toBe(true);

  await openView(page, "Online Store");
  await button(page, /Ravi Kumar/).click();
  for (const step of ["Packing shuru", "Ready hai", "Delivered, cash mila"]) await button(page, step).click();
  await says(page, /Mil gaya/);

  // Whoever guesses the number learns where the order is, and not whose it is.
  await openView(page, "Online Storefront");
  await says(page, "7 in stock");
  await button(page, "Track order").click();
  await page.getByLabel("Order number").fill(`ord-onl-${new Date().getFullYear()}-0001`);
  await button(page, "Track").click();
  await says(page, "Your order is with you.");
  const told = await page.getByRole("dialog").innerText();
  for (const secret of ["Ravi", "98260", "MG Road"]) expect(told).not.toContain(secret);
  await page.keyboard.press("Escape");
  await button(page, "Home").click();
  await button(page, /^Galla/)
    .filter({ hasText: "680" })
    .waitFor();

  // He brings it back: the order stands among the bills.
  await openView(page, "Bills History & Recycle Bin");
  await page.getByText("Ravi Kumar (Online order)").click();
  await button(page, "Return").click();
  await page.getByLabel(/^Create Admin Security PIN/).fill("2580");
  await page.getByLabel(/^Confirm Admin Security PIN/).fill("2580");
  await button(page, "Save PIN & Proceed").click();
  await page.getByLabel("Reason").fill("Dabba phoota tha");
  await button(page, /^Return ORD-ONL-/).click();
  await says(page, /wapas ho gaya/);
  await openView(page, "Online Storefront");
  await says(page, "9 in stock");
  await button(page, "Track order").click();
  await page.getByLabel("Order number").fill(`ord-onl-${new Date().getFullYear()}-0001`);
  await button(page, "Track").click();
  await says(page, "Your order went back to the shop.");
  await page.keyboard.press("Escape");
  await button(page, "Home").click();
  await says(page, "Aaj ke Kul Bills: 0 · Today's Total Collection: ₹0");

  // Without the terms that customers agree to, the store takes no order, and says so in words.
  await openView(page, "Legal Management");
  await button(page, /^Payment and Billing Policy/).click();
  await button(page, "Archive").click();
  await button(page, "Archive and stop orders").click();
  await openView(page, "Online Storefront");
  await button(page, "Add Desi Ghee 500 ml").click();
  await button(page, "View Cart →").click();
  await button(page, "Checkout").click();
  await answerAll(page, "Ravi Kumar", "9826012345");
  await button(page, "Aage").click();
  await answerAddress(page);
  await button(page, "Place Order").click();
  await says(page, "Abhi online order nahi ho sakta.");
});

test("the last piece goes to one of two customers, at the price of the moment, and comes back once", async () => {
  const first = await (await signUpShop()).open();
  await putOnShelf(first, "Kaju 1 kg", "900", "1");
  await openStore(first);
  const second = await openBeside(first);
  const both = [first, second];
  for (const page of both) {
    await openView(page, "Online Storefront");
    await button(page, "Add Kaju 1 kg").click();
    await button(page, "Pickup").click();
  }

  // It becomes dearer while it lies in both carts.
  const owner = await openBeside(first);
  await openView(owner, "Inventory & Stock");
  await owner.getByText("Kaju 1 kg").first().click();
  await owner.getByLabel("Price", { exact: true }).fill("950");
  await button(owner, "Save").click();
  for (const page of both) await page.getByLabel("Your cart").getByText("₹950").first().waitFor();

  for (const [at, page] of both.entries()) {
    await button(page, "Checkout").click();
    await answerAll(page, `Customer ${at}`, `982601111${at}`);
  }
  await Promise.all(both.map((page) => button(page, "Place Order").click()));
  const answers = await Promise.all(
    both.map(async (page) => {
      const answer = page.getByText(/Your order is with the shop|Insufficient stock/).first();
      await answer.waitFor();
      return answer.innerText();
    }),
  );
  expect(answers.sort()).toEqual([expect.stringContaining("Insufficient stock"), "Your order is with the shop."]);

  await openView(owner, "Online Store");
  await button(owner, "Reject").click();
  await button(owner, "Reject order").click();
  await openView(owner, "Online Storefront");
  await says(owner, "1 in stock");
});
