import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { addDays, istDayKey } from "../src/shared/days.ts";
import { spanText } from "../src/ui/kit/hooks/days.ts";
import { startDay } from "./support/counterDay.ts";
import { keyboard, scan } from "./support/hands.ts";
import { signUpShop } from "./support/shop.ts";

const today = istDayKey(Date.now());

test("a kirana's day adds up: on the dashboard, in the register and on paper", async () => {
  const shop = await signUpShop("Kirana / Retail", "Gupta Kirana");
  const page = await shop.open("/terms", undefined, { hasTouch: true });
  const day = await startDay(page, `${today}T10:00:00+05:30`);
  const confirmed = followSync(page);
  await page.goto("/app");
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const saved = (billNumber: string) => page.getByText(`${billNumber} saved`, { exact: true }).waitFor();

  // The shelf is empty: the first customer's things go onto it while they are rung up.
  await button("Fast POS").tap();
  for (const [name, price] of [
    ["Chakki Aata 5 kg", "250"],
    ["Chai Patti 250 g", "140"],
    ["Parle-G 8901719104046", "10"],
  ] as const) {
    await button("New item").tap();
    await page.getByLabel("Item name").fill(name);
    await page.getByLabel("Price", { exact: true }).fill(price);
    await button("Add to bill").tap();
  }
  // 2 × 250 + 140 + 10 = 650, and 5 % GST = 32.50: 682.50, rounded to 683.
  await button("Chakki Aata 5 kg").tap();
  await button("Cash").tap();
  await button("Save & Print").tap();
  await saved("BILL-1001");

  // By keys alone: 140 + 7 = 147, by UPI.
  const keys = keyboard(page);
  await keys.type(page.getByPlaceholder("Search item"), "chai");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Enter");
  await keys.press(button("UPI"));
  await keys.press(button("Save & Print"));
  await saved("BILL-1002");

  // Three packets under the scanner: 30 + 1.50 = 31.50, rounded to 32; 12 in cash, 20 by UPI.
  for (let packet = 0; packet < 3; packet++) await scan(page, "8901719104046");
  await page.getByText("3 pieces", { exact: true }).waitFor();
  await button("Split").tap();
  await page.getByLabel("Cash", { exact: true }).fill("12");
  await page.getByLabel("UPI", { exact: true }).fill("20");
  await button("Save & Print").tap();
  await saved("BILL-1003");

  // 2 × 250 = 500, and GST 25: 525, all of it on Ramesh's khata.
  await button("Chakki Aata 5 kg").tap();
  await button("Chakki Aata 5 kg").tap();
  await button("Udhaar").tap();
  await button("Save & Print").tap();
  await page.getByText("₹525 Udhaar ke liye Customer Name aur 10-digit Mobile dalein!").waitFor();
  await page.getByPlaceholder("Customer name").fill("Ramesh Verma");
  await page.getByPlaceholder("Mobile").fill("9826041200");
  await button("Save & Print").tap();
  await saved("BILL-1004");

  // Out of the drawer: 80 for tea, and 150 of the 400 that the sugar costs.
  await button("Dashboard").tap();
  await button("Kharcha").tap();
  await page.getByLabel("Kitna Paisa Kharch Hua (₹)").fill("80");
  await button("Kharcha Darj Karein (₹80) →").tap();
  await button("Rashan").tap();
  await page.getByLabel("Supplier Name").fill("Jain Traders");
  await page.getByLabel("Product / Samaan Name").fill("Cheeni");
  await page.getByLabel("Qty").fill("10");
  await page.getByLabel("Rate (₹)").fill("40");
  await page.getByLabel("Paid Now").fill("150");
  await button("Save Rashan Entry").tap();
  await page.getByText("Bill ₹400 (Udhaar ₹250)").waitFor();

  // Into the drawer: 200 of what Ramesh owes.
  await button("Udhaar").tap();
  await page.getByPlaceholder("Naam ya mobile likhein").tap();
  await page.getByRole("option", { name: /^Ramesh Verma/ }).tap();
  await page.getByLabel("Kitna Paisa Mila (₹)").fill("200");
  await button("Khata Jama Karein (₹200) →").tap();
  await page.getByText("Ramesh Verma ke khate se ₹200 jama ho gaya hai.").waitFor();

  // A line that breaks off while the server answers would leave open what it has confirmed.
  const confirmedBills = () => confirmed().filter((label) => label.startsWith("Bill "));
  const confirmedSoFar = [
    "Bill BILL-1001 (₹683)",
    "Bill BILL-1002 (₹147)",
    "Bill BILL-1003 (₹32)",
    "Bill BILL-1004 (₹525)",
  ];
  await expect.poll(confirmedBills).toEqual(confirmedSoFar);

  // Hours without internet, billed from the dialog behind F2: 140 + 7 = 147 in cash, then 250 + 12.50 = 262.50 by UPI.
  await page.context().setOffline(true);
  await button("Sync: Offline: billing chalti rahegi").waitFor();
  await page.keyboard.press("F2");
  const quick = page.getByRole("dialog");
  await quick.getByRole("button", { name: "Chai Patti 250 g" }).tap();
  await quick.getByRole("button", { name: /^Cash/ }).tap();
  await quick.getByRole("button", { name: /Generate Bill/ }).tap();
  await quick.getByRole("button", { name: /Thermal Print/ }).tap();
  await day.setClock(`${today}T15:00:00+05:30`);
  await quick.getByRole("button", { name: "+ Agla Naya Bill Banayein" }).tap();
  await quick.getByRole("button", { name: "Chakki Aata 5 kg" }).tap();
  await quick.getByRole("button", { name: /UPI/ }).tap();
  await quick.getByRole("button", { name: /Generate Bill/ }).tap();
  await quick.getByRole("button", { name: /Thermal Print/ }).tap();
  await quick.getByRole("button", { name: "Close" }).tap();
  expect(confirmed()).not.toContain("Bill BILL-1005 (₹147)");
  await page.context().setOffline(false);
  await button("Sync: Sab is device par save hai").waitFor();
  await expect.poll(confirmedBills).toEqual([...confirmedSoFar, "Bill BILL-1005 (₹147)", "Bill BILL-1006 (₹262.5)"]);

  // The second customer took two packets of tea: 280 + 14 = 294. The third brought everything back.
  await button("Manage All Bills →").tap();
  await button("Edit BILL-1002").tap();
  await page.getByLabel(/^Create Admin Security PIN/).fill("2580");
  await page.getByLabel(/^Confirm Admin Security PIN/).fill("2580");
  await button("Save PIN & Proceed").tap();
  await button("One more Chai Patti 250 g").tap();
  await button("Save & Regenerate").tap();
  await button("Print Slip").tap();
  await button("Close").tap();
  await button("Void BILL-1003").tap();
  await page.getByLabel(/^Enter Admin Security PIN/).fill("2580");
  await button("Verify PIN & Void").tap();
  await page.getByLabel("Reason").fill("Sab wapas");
  await page.getByRole("dialog").getByRole("button", { name: "Void BILL-1003" }).tap();
  await button("Restore BILL-1003").waitFor();

  // In cash 683 + 147 = 830, by UPI 294 + 262.50 = 556.50, on the khata 525: together 1,911.50.
  await page.getByText("Total sale: ₹1,911.50").waitFor();
  const printed = async () => (await day.slips()).map((slip) => /Grand Total\s*:\s*(\S+)/.exec(slip)?.[1]);
  await expect.poll(printed).toEqual(["₹683", "₹147", "₹32", "₹525", "₹147", "₹262.50", "₹294"]);

  await button("Dashboard").tap();
  const figures = () => page.getByRole("region", { name: "The day's figures" }).innerText();
  const shows = (...lines: string[]) =>
    expect.poll(async () => (await figures()).replace(/\s+/g, " ")).toBe(lines.join(" "));
  // The drawer: 830 + 200 of Ramesh − 80 − 150 = 800. He owes 525 − 200 = 325. Profit: 1,911.50 less 91 of GST, less
  // 1,456 for the goods (four fifths of their price, while nobody has typed another cost), less the tea.
  const standing = ["Galla ₹800 Cash in drawer", "UPI ₹556.50"];
  await shows(
    "Sales · 5 bills ₹1,911.50 Cash ₹830 UPI ₹556.50 Udhaar ₹525",
    ...standing,
    "₹556.50 today Paisa gaya ₹230 ₹230 galla se Udhaar baaki ₹325 ₹200 mila today Est. profit ₹284.50 16% margin",
  );

  // The closing says the same, and so does the shelf, on which each item began with 100.
  const open = async (view: string) => {
    await page.keyboard.press("Control+k");
    await page.getByPlaceholder("Search page, grahak, bill, item").fill(view);
    await page.getByRole("option", { name: view }).first().tap();
  };
  await open("Daily Closing Report");
  const closes = async (...lines: string[]) => {
    for (const line of lines) await page.getByText(line, { exact: true }).first().waitFor();
  };
  const evening = ["₹800", "₹556.50", "Total Sales ₹1,911.50", "Est. Profit ₹284.50"];
  await closes(...evening);
  await open("Reports & Analytics");
  for (const sum of ["GST ₹91", "Round off ₹0.50", "Net sales ₹1,911.50", "Cash aur bank ₹1,356.50"]) {
    await page.getByRole("row", { name: sum }).first().waitFor();
  }
  await open("Inventory & Stock");
  for (const [item, left] of [
    ["Chakki Aata 5 kg", 95],
    ["Chai Patti 250 g", 96],
    ["Parle-G 8901719104046", 99],
  ]) {
    await page
      .getByRole("row", { name: String(item) })
      .getByRole("button", { name: `${left} Pc` })
      .waitFor();
  }
  await button("Dashboard").tap();

  // Midnight: the day begins at nothing, while drawer, account and khata go on.
  await day.setClock(`${addDays(today, 1)}T00:00:01+05:30`);
  await shows(
    "Sales · 0 bills ₹0 Cash ₹0 UPI ₹0 Udhaar ₹0",
    ...standing,
    "₹0 today Paisa gaya ₹0 ₹0 galla se Udhaar baaki ₹325 1 customer Est. profit ₹0 0% margin",
  );
  await page.getByRole("group", { name: "Day" }).getByRole("button", { name: "Yesterday" }).tap();
  await shows(
    "Sales · 5 bills ₹1,911.50 Cash ₹830 UPI ₹556.50 Udhaar ₹525",
    "Galla abhi ₹800 Cash in drawer UPI abhi ₹556.50",
    "₹556.50 that day Paisa gaya ₹230 ₹230 galla se Udhaar baaki abhi ₹325 ₹200 mila that day Est. profit ₹284.50 16% margin",
  );

  // In the morning the first customer brings everything back. His money goes out today; the day that is over keeps its
  // closing, and as many bills on every line.
  await button("Manage All Bills →").tap();
  await button("Void BILL-1001").tap();
  await page.getByLabel(/^Enter Admin Security PIN/).fill("2580");
  await button("Verify PIN & Void").tap();
  await page.getByLabel("Reason").fill("Sab wapas");
  await page.getByRole("dialog").getByRole("button", { name: "Void BILL-1001" }).tap();
  await button("Restore BILL-1001").waitFor();
  await open("Daily Closing Report");
  await page.getByRole("row", { name: "Purana wapas -₹683" }).waitFor();
  await page.getByRole("row", { name: "Raat ko galla mein ₹117" }).waitFor();
  await page.getByRole("group", { name: "Total Sales" }).getByRole("button", { name: "Yesterday" }).tap();
  await closes(...evening, `Itemized Bills Settled on ${spanText(today, today)} (5)`);
});

/** What the server has confirmed, each entry as often as it did. */
function followSync(page: Page): () => string[] {
  const confirmed: string[] = [];
  page.on("response", async (response) => {
    if (!response.url().endsWith("/api/sync/batch")) return;
    // The line may break off, or the page close, while the answer is read.
    const { syncedIds = [] } = await response.json().catch(() => ({}));
    const { items } = response.request().postDataJSON() as { items: { queueId: string; label: string }[] };
    confirmed.push(...items.filter(({ queueId }) => syncedIds.includes(queueId)).map(({ label }) => label));
  });
  return () => confirmed;
}
