import { expect, test } from "vitest";
import { addDays, istDayKey } from "../src/shared/days.ts";
import { openView as openViewOf } from "./support/browser.ts";
import { startDay } from "./support/counterDay.ts";
import { signUpShop } from "./support/shop.ts";

const monday = istDayKey(Date.now());

test("what is sold, bought, lent, paid and given back over a week is on each screen once, as on paper", async () => {
  const shop = await signUpShop("Kirana / Retail", "Mishra Kirana");
  const page = await shop.open("/terms");
  const clock = await startDay(page, `${monday}T10:00:00+05:30`);
  await page.goto("/app");
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const dialog = page.getByRole("dialog");
  const openView = (name: string) => openViewOf(page, name);
  const saved = (billNumber: string) => page.getByText(`${billNumber} saved`, { exact: true }).waitFor();
  const figures = () => page.getByRole("region", { name: "The day's figures" }).innerText();
  const shows = (...parts: string[]) =>
    expect
      .poll(async () => {
        const text = (await figures()).replace(/\s+/g, " ");
        return parts.filter((part) => !text.includes(part)).map((part) => `${part} is not in: ${text}`);
      })
      .toEqual([]);

  // Monday. Atta was first put on the shelf at the counter: 50 bags, bought at 200. Two are sold: 500 + GST 25 = 525.
  await button("Fast POS").click();
  await button("New item").click();
  await page.getByLabel("Item name").fill("Atta");
  await page.getByLabel("Price", { exact: true }).fill("250");
  await page.getByLabel("On the shelf").fill("50");
  await page.getByLabel("Buying price").fill("200");
  await button("Add to bill").click();
  await button("Atta").click();
  await button("Cash").click();
  await button("Save & Print").click();
  await saved("BILL-1001");

  // The back office buys ten more at 200 and 5 % GST, and pays the 2,100 in cash.
  await openView("Suppliers & Vendors");
  await button("New Supplier").first().click();
  await page.getByLabel("Supplier Display Name").fill("Agarwal Wholesale");
  await page.getByLabel("Primary Mobile").fill("9826011876");
  await page.getByText("Opening Balance").first().click();
  await page.getByLabel(/^Opening Balance Amount/).fill("900");
  await button("Create Supplier Record").click();
  await dialog.waitFor({ state: "hidden" });
  await openView("Purchases & Stock Inward");
  await button("New Purchase").first().click();
  await page.getByRole("combobox", { name: "Supplier" }).waitFor();
  await page.keyboard.type("agar");
  await page.getByRole("option", { name: /Agarwal/ }).waitFor();
  await page.keyboard.press("Enter");
  await page.waitForFunction(() => document.activeElement?.getAttribute("role") !== "combobox");
  for (const _ of ["bill number", "day"]) await page.keyboard.press("Enter");
  await page.keyboard.type("atta");
  await page.keyboard.press("Enter");
  await page.keyboard.type("10");
  for (const _ of ["quantity", "rate", "discount", "GST"]) await page.keyboard.press("Enter");
  await button("Finalize").click();
  await dialog.getByRole("button", { name: "Cash", exact: true }).click();
  await dialog.getByLabel("Payment Amount (₹)").fill("2100");
  await page.keyboard.press("Enter");
  await page.getByText("Purchase Finalized Successfully!").waitFor();
  await dialog.locator(":focus").filter({ hasText: "Close" }).waitFor();
  await page.keyboard.press("Enter");

  await button("Dashboard").click();
  // 525 − 2100 in the drawer. Profit: 500 − 2 × 200: goods on the shelf are no loss.
  await shows("Sales · 1 bill ₹525", "Galla -₹1,575", "Paisa gaya ₹2,100", "Est. profit ₹100");

  // Tuesday: the first customer brings his bags back. The money goes out today; yesterday stays as it was.
  await clock.setClock(`${addDays(monday, 1)}T11:00:00+05:30`);
  await button("Manage All Bills →").click();
  await button("Void BILL-1001").click();
  await page.getByLabel(/^Create Admin Security PIN/).fill("2580");
  await page.getByLabel(/^Confirm Admin Security PIN/).fill("2580");
  await button("Save PIN & Proceed").click();
  await page.getByLabel("Reason").fill("Sab wapas");
  await dialog.getByRole("button", { name: "Void BILL-1001" }).click();
  await button("Restore BILL-1001").waitFor();
  // And Agarwal gets 400 of the 900 that he was owed before.
  await openView("Suppliers & Vendors");
  await page.getByRole("row").filter({ hasText: "Agarwal" }).click();
  await button("Supplier ko paise dein").click();
  await page.getByLabel("Kitna diya (₹)").fill("400");
  await button("₹400 diya").click();
  await page.getByText("Agarwal Wholesale ko ₹400 diye").waitFor();
  await page.keyboard.press("Escape");

  await button("Dashboard").click();
  await shows("Sales · 0 bills ₹0", "Purana wapas -₹525", "Galla -₹2,500", "Paisa gaya ₹400");
  await page.getByRole("group", { name: "Day" }).getByRole("button", { name: "Yesterday" }).click();
  await shows("Sales · 1 bill ₹525", "Paisa gaya ₹2,100", "Est. profit ₹100");

  // 50 − 2 + 10 + 2 bags, the same number on both lists.
  await openView("Inventory & Stock");
  await page.getByRole("row", { name: "Atta" }).getByRole("button", { name: "60 Pc" }).waitFor();
  await page.getByRole("tab", { name: "Purchase stock" }).click();
  await page.getByRole("row").filter({ hasText: "Atta" }).getByText("60", { exact: true }).waitFor();

  // The evening closes on the drawer, and what was given back went out of it.
  await openView("Daily Closing Report");
  const closing = async () => (await page.locator("main, body").first().innerText()).replace(/\s+/g, " ");
  for (const line of [
    "Subah galla mein tha -₹1,575",
    "Kharcha (-) ₹400",
    "Purana wapas -₹525",
    "Raat ko galla mein -₹2,500",
  ]) {
    await expect.poll(closing).toContain(line);
  }

  const reads = async (view: string, ...lines: string[]) => {
    await openView(view);
    for (const line of lines) await expect.poll(closing).toContain(line);
  };
  const sell = async (bags: number, mode: string, bill: string, person?: [name: string, mobile: string]) => {
    await button("Fast POS").click();
    await page.getByRole("group", { name: "Tiles" }).getByRole("button", { name: "Atta" }).first().click();
    await page.getByTitle("Type the quantity").click();
    await page.getByLabel("How much Atta").fill(String(bags));
    await page.keyboard.press("Enter");
    await button(mode).click();
    if (person) {
      await page.getByPlaceholder("Customer name").fill(person[0]);
      await page.getByPlaceholder("Mobile").fill(person[1]);
    }
    await button("Save & Print").click();
    await saved(bill);
    await button("Dashboard").first().click();
  };
  const morning = (day: number) => clock.setClock(`${addDays(monday, day)}T10:00:00+05:30`);

  // Wednesday: Meena takes four bags on credit, 1,000 + GST 50. Tea costs 80: 1000 − 4 × 200 − 80 are earned.
  await morning(2);
  await sell(4, "Udhaar", "BILL-1002", ["Meena Joshi", "9826041211"]);
  await button("Kharcha").click();
  await page.getByLabel("Kitna Paisa Kharch Hua (₹)").fill("80");
  await button("Kharcha Darj Karein (₹80) →").click();
  await shows("Sales · 1 bill ₹1,050", "Galla -₹2,580", "Paisa gaya ₹80", "Udhaar baaki ₹1,050", "Est. profit ₹120");

  // Thursday: she brings 600.
  await morning(3);
  await button("Udhaar").click();
  await page.getByPlaceholder("Naam ya mobile likhein").click();
  await page.getByRole("option", { name: /^Meena Joshi/ }).click();
  await page.getByLabel("Kitna Paisa Mila (₹)").fill("600");
  await button("Khata Jama Karein (₹600) →").click();
  await page.getByText("Meena Joshi ke khate se ₹600 jama ho gaya hai.").waitFor();
  await shows("Sales · 0 bills ₹0", "Galla -₹1,980", "Udhaar baaki ₹450", "Est. profit ₹0");

  // Friday: a hotel buys twenty for cash, 5,000 + 250. In the evening the drawer is emptied: 5,250 − 1,980.
  await morning(4);
  await sell(20, "Cash", "BILL-1003");
  await shows("Sales · 1 bill ₹5,250", "Galla ₹3,270", "Est. profit ₹1,000");
  await page.getByRole("region", { name: "The day's figures" }).getByRole("button", { name: /Galla/ }).first().click();
  await dialog.getByRole("button", { name: "Clear Galla" }).click();
  await page.getByLabel(/^Enter Admin Security PIN/).fill("2580");
  await dialog.getByRole("button", { name: "Verify PIN & Clear" }).click();
  await page.getByText("₹3,270 Galla se clear ho gaya.").waitFor();
  await page.keyboard.press("Escape");
  await shows("Sales · 1 bill ₹5,250", "Galla ₹0");
  await reads(
    "Daily Closing Report",
    "Subah galla mein tha -₹1,980",
    "Galla khaali kiya (-) ₹3,270",
    "Raat ko galla mein ₹0",
  );

  // Saturday: two bags by UPI, 500 + 25. The drawer does not feel it.
  await morning(5);
  await sell(2, "UPI", "BILL-1004");
  await shows("Sales · 1 bill ₹525", "Galla ₹0", "UPI ₹525", "Est. profit ₹100");

  // Sunday: 60 − 4 − 20 − 2 bags, 1050 − 600 to come from Meena, 900 − 400 to go to Agarwal.
  await morning(6);
  await openView("Inventory & Stock");
  await page.getByRole("row", { name: "Atta" }).getByRole("button", { name: "34 Pc" }).waitFor();
  await reads("Suppliers & Vendors", "Total Payables ₹500");
  await reads("Customer Receivables", "₹450");
  await button("Dashboard").first().click();
  await shows("Sales · 0 bills ₹0", "Galla ₹0", "Udhaar baaki ₹450", "Paisa gaya ₹0");

  // The week: 525 − 525 + 1,050 + 5,250 + 525, of which 325 is GST; 26 bags at 200; 80 for tea.
  await openView("Profit & Loss");
  await button("More").click();
  await page.getByRole("menuitem", { name: "Custom" }).click();
  for (const [label, day] of [
    ["Start", monday],
    ["End", addDays(monday, 6)],
  ] as const) {
    await page.getByLabel(label, { exact: true }).fill(day.split("-").reverse().join("/"));
    await page.keyboard.press("Enter");
  }
  for (const line of [
    "Net Operating Revenue ₹6,500.00 Gross: ₹7,350",
    "Less: Purana wapas - ₹525.00",
    "COGS: ₹5,200",
    "Operating Expenses ₹80.00",
    "Operating Profit (EBIT) ₹1,220",
  ]) {
    await expect.poll(closing).toContain(line);
  }
});
