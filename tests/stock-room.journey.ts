import { expect, test } from "vitest";
import { openView as openViewOf } from "./support/browser.ts";
import { keyboard, scan } from "./support/hands.ts";
import { signUpShop } from "./support/shop.ts";

const goods = [
  ["Chakki Atta 5 kg", "212"],
  ["Toor Dal", "148"],
  ["Cheeni", "41.5"],
  ["Sarson Tel 1 L", "142"],
  ["Chai Patti 500 g", "248"],
  ["Basmati Rice", "104"],
  ["Besan 500 g", "51"],
  ["Haldi Powder 100 g", "24.5"],
] as const;

test("a supplier's bill of eight lines is typed without a mouse, lands in stock and khata, and partly goes back", async () => {
  const shop = await signUpShop("Kirana / Retail", "Sharma Stores");
  const page = await shop.open("/app");
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const dialog = page.getByRole("dialog");
  const openView = (name: string) => openViewOf(page, name);

  await openView("Products & Categories");
  await button("Categories (0)").click();
  await page.getByLabel("Category Name").fill("Kirana");
  await page.keyboard.press("Enter");
  await page.getByText("Category created successfully.").waitFor();
  await page.keyboard.press("Escape");
  for (const [name, cost] of goods) {
    // An unknown code opens the form with it.
    if (name === "Cheeni") await scan(page, "8904120075316");
    else await button("Add Product").click();
    await page.getByLabel("Product Name").fill(name);
    await page.getByLabel("Purchase Price").fill(cost);
    await page.getByRole("textbox", { name: "Selling Price" }).fill(String(2 * Number(cost)));
    await page.keyboard.press("Enter");
    await dialog.waitFor({ state: "hidden" });
  }
  await scan(page, "8904120075316");
  await dialog.getByText("Cheeni").first().waitFor();
  await page.keyboard.press("Escape");

  await openView("Suppliers & Vendors");
  await button(/Add .*Supplier|New Supplier/)
    .first()
    .click();
  await page.getByLabel("Supplier Display Name").fill("Agarwal Wholesale");
  await page.getByLabel("Primary Mobile").fill("9826011876");
  await button("Create Supplier Record").click();
  await dialog.waitFor({ state: "hidden" });

  await openView("Purchases & Stock Inward");
  await button("New Purchase").first().click();
  const keys = keyboard(page);
  const press = page.keyboard.press.bind(page.keyboard);
  await page.getByRole("combobox", { name: "Supplier" }).waitFor();
  await page.keyboard.type("agar");
  await page.getByRole("option", { name: /Agarwal/ }).waitFor();
  await press("Enter");
  await page.waitForFunction(() => document.activeElement?.getAttribute("role") !== "combobox");
  await page.keyboard.type("AW/2612");
  await press("Enter");
  await press("Enter");
  for (const [name] of goods) {
    await page.keyboard.type(name.slice(0, 8).toLowerCase());
    await press("Enter");
    await page.keyboard.type("10");
    for (const _ of ["quantity", "rate", "discount", "GST"]) await press("Enter");
  }
  // 9,710 and 5 % GST: 10,195.50, rounded to 10,196.
  await page.getByText("₹9,710.00", { exact: true }).waitFor();
  await keys.press(button("Finalize"));
  await dialog.getByText("Outstanding payable after payment: ₹10,196").waitFor();
  await press("Enter");
  await page.getByText("Purchase Finalized Successfully!").waitFor();
  await dialog.locator("button:focus", { hasText: "Close" }).waitFor();
  await press("Enter");

  await button(/Return goods of/).click();
  await page.getByLabel("Return Qty, Cheeni").fill("4");
  await button("Process & Finalize Return").click();
  await dialog.waitFor({ state: "hidden" });

  // After a new start all of it is there, also on the dashboard of a shop that has not sold anything yet.
  await page.reload();
  await page.getByText("8 items", { exact: true }).waitFor();
  await openView("Inventory & Stock");
  const row = (name: string) => page.getByRole("row").filter({ hasText: name });
  expect(await row("Cheeni").innerText()).toContain("6 PCS");
  expect(await row("Toor Dal").innerText()).toContain("10 PCS");
  await openView("Suppliers & Vendors");
  // 4 × 41.50 and 5 % GST: 174.30, rounded to 174.
  await page.getByText("₹10,022").first().waitFor();
});
