/** What strangers get: a front page that weighs little, and a cookie choice that holds in every tab. */
import { expect, test } from "vitest";
import { openPage, phone } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

test("a shopkeeper on a phone tries the counter, asks for a demo and opens a shop", async () => {
  const page = await openPage("/?utm_source=ig", phone, { reducedMotion: "reduce" });
  await page.getByRole("button", { name: "One more Tyre & Screen Glass" }).click();
  await page.getByText("4,250.00").waitFor();
  expect(await page.evaluate("document.documentElement.scrollWidth <= innerWidth")).toBe(true);
  // Neither the shop's books nor its widgets.
  const loaded = await page.evaluate<string[]>("performance.getEntriesByType('resource').map(({ name }) => name)");
  expect(loaded.length).toBeGreaterThan(5);
  expect(loaded.filter((url) => /\/(shell|page|home)-/.test(url))).toEqual([]);

  await page.getByLabel("Aapka naam *").fill("Sunita");
  await page.getByLabel("Mobile number *").fill("98111 00071");
  await page.getByLabel("Dukaan ka naam *").fill("Sunita Stores");
  await page.getByRole("button", { name: "Free demo mangayein" }).click();
  await page.getByText("Thank you Sunita!").waitFor();

  await page.getByRole("link", { name: "Refund Policy" }).click();
  await page.getByRole("heading", { name: "Refund Policy", level: 1 }).waitFor();
  await expect.poll(() => page.title()).toBe("Refund Policy | Quenvo Rezu");
  await page.goBack();
  await page.getByRole("button", { name: "Nayi dukaan shuru karein" }).click();
  await page.getByRole("dialog", { name: "Apni dukan kholein" }).getByLabel("Shop name").waitFor();
});

test("whoever refuses cookies in one tab is measured in none", async () => {
  const first = await (await signUpShop()).open("/app?landing=1&utm_source=diwali");
  await first.getByRole("button", { name: "Accept All Cookies" }).click();
  const campaign = () => first.evaluate(`localStorage.getItem("festiqo_marketing_attribution_v1")`);
  expect(await campaign()).toContain("diwali");

  const second = await first.context().newPage();
  await second.goto("/app?landing=1");
  await second.getByRole("button", { name: "Contact" }).click();
  await second.getByRole("button", { name: "Cookie Settings" }).click();
  // It stands for a second, in which a busy machine may be elsewhere: the page itself looks out for it.
  const said = second.waitForFunction(() => document.body.textContent?.includes("All optional cookies rejected."));
  await second.getByRole("button", { name: "Reject Non-Essential" }).click();
  await said;

  // The other tab's storage follows a moment later.
  await expect.poll(campaign).toBeNull();
  await first.getByRole("button", { name: "Contact" }).click();
  await first.getByRole("button", { name: "Cookie Settings" }).click();
  await first.getByText("Current Status: REJECTED_NON_ESSENTIAL").waitFor();
  await first.getByRole("button", { name: "Close dialog" }).click();
  await first.getByRole("button", { name: "Merchant / Staff Portal" }).click();
  await first.getByRole("button", { name: /: account/ }).waitFor();
  await expect.poll(() => first.title()).toBe("Quenvo Rezu");
});
