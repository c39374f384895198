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
