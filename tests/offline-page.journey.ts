import { expect, test } from "vitest";
import { signUpShop } from "./support/shop.ts";

test("a counter that has been open once opens without a network, with its search and its screens", async () => {
  const shop = await signUpShop();
  const page = await shop.open("/app");
  const menu = page.getByRole("navigation", { name: "Primary Sidebar Navigation" });
  await menu.waitFor();
  await page.evaluate("navigator.serviceWorker.ready");

  await page.context().setOffline(true);
  await page.reload();
  await menu.waitFor();
  // Newer Chromiums take a page that is loaded anew for connected until they hear of a change.
  for (const isOffline of [false, true]) await page.context().setOffline(isOffline);
  await page.getByText("Offline Mode").waitFor();
  await page.keyboard.press("Control+k");
  await page.getByPlaceholder("Search page, grahak").fill("credit notes");
  await page.getByRole("option", { name: /Credit Notes/ }).waitFor();
  await page.keyboard.press("Enter");
  await page.getByRole("heading", { name: "Sales Returns & Credit Notes", exact: true }).waitFor();
  expect(await page.getByText("Sharma Stores").first().textContent()).toContain("Sharma Stores");
});
