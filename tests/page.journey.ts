import { expect, test } from "vitest";
import { phone } from "./support/browser.ts";
import { signUpShop } from "./support/shop.ts";

test("an owner who has signed up finds the shop open, on the counter's PC and on a phone", async () => {
  const shop = await signUpShop();
  for (const size of [undefined, phone]) {
    const page = await shop.open("/app", size);
    const faults: string[] = [];
    page.on("pageerror", (error) => faults.push(error.message));
    await page.getByText("Sharma Stores").first().waitFor({ state: "attached" });
    expect(await page.evaluate("document.documentElement.scrollWidth <= innerWidth")).toBe(true);
    expect(faults).toEqual([]);
  }
});

test("the phone preview lays the page out for a phone, keeps every layer on its glass, and goes without a trace", async () => {
  const page = await (await signUpShop()).open();
  const press = (name: string | RegExp, role: "button" | "menuitem" = "button") =>
    page.getByRole(role, { name }).first().click();
  const width = (selector: string) => page.locator(selector).first().boundingBox();
  await press(/: account/);
  await press("Phone preview", "menuitem");
  await page.getByText("390 × 844px · Standalone Mode").waitFor();
  await press("Kharcha");
  const glass = await width("[data-glass]");
  const dialog = await width('[aria-modal="true"]');
  expect(dialog!.width).toBeLessThanOrEqual(390);
  for (const side of ["x", "y"] as const) expect(dialog![side]).toBeGreaterThanOrEqual(glass![side]);
  expect(dialog!.y + dialog!.height).toBeLessThanOrEqual(glass!.y + glass!.height + 1);
  await page.keyboard.press("Escape");

  await press("Desktop View");
  await page.getByRole("button", { name: "Collapse Sidebar" }).waitFor();
  expect(await page.locator("[data-preview], [data-glass]").count()).toBe(0);
});
