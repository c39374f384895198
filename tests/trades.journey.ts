/** The first hour in each kind of shop: its own goods, a bill at either counter, and what paper and shelf say of them. */
import { expect, test } from "vitest";
import { SHOP_CATEGORIES } from "../src/config/industryRegistry/shopCategories.ts";
import { istDayKey } from "../src/shared/days.ts";
import { openView } from "./support/browser.ts";
import { startDay } from "./support/counterDay.ts";
import { signUpShop } from "./support/shop.ts";

interface Trade {
  /** The first is sold at both counters; without a unit it keeps the one that the form begins with. */
  goods: readonly (readonly [name: string, price: number, onShelf: string, unit?: string])[];
  /** What the register notes of the first. */
  details: Readonly<Record<string, string>>;
  /** How that stands on the customer's paper. */
  paper: string;
}

const trades: Readonly<Record<string, Trade>> = {
  KIRANA_GENERAL_RETAIL: {
    goods: [
      ["Cheeni", 45, "98.5 Kg", "Kg"],
      ["Chai Patti 250 g", 140, "100 Pc"],
      ["Sarson Tel", 165, "100 Litre", "Litre"],
      ["Gehu", 1400, "100 Boori", "Boori"],
    ],
    details: { "Loose Grams / ML": "500", "Batch Number": "B-994" },
    paper: "Cheeni Batch B-994 0.50 Kg",
  },
  MEDICAL_PHARMACY: {
    goods: [
      ["Dolo 650", 30, "98.6 Strip"],
      ["Cough Syrup", 95, "100 Bottle", "Bottle"],
      ["Vitamin C", 2, "100 Tablet", "Tablet"],
      ["Thermometer", 180, "100 Pc", "Pc"],
    ],
    details: { "Batch Number": "BT-2291", "Loose Tablets": "4/10" },
    paper: "Dolo 650 Batch BT-2291 0.40 Strip",
  },
  MOBILE_ELECTRONICS: {
    goods: [
      ["Nova X5 5G", 54_999, "0 Pc"],
      ["Back Cover", 299, "1 Pc"],
      ["Charger 33 W", 899, "1 Pc"],
      ["Screen Repair", 1500, "SERVICE", "Service"],
    ],
    details: { "Primary IMEI": "350000000000011", "RAM / Storage": "8GB/256GB" },
    paper: "Nova X5 5G IMEI 350000000000011 · 8GB/256GB",
  },
  USED_CAR_DEALER_AUTO: {
    goods: [
      ["Lehar Hatchback 2021", 540_000, "0 Gaadi", "Gaadi"],
      ["Toofan SUV 2020", 1_120_000, "1 Gaadi", "Gaadi"],
      ["Seat Cover", 4200, "1 Set", "Set"],
      ["RC Transfer", 3000, "SERVICE", "Service"],
    ],
    details: { "RC Number": "DL 01 AB 1234", "Chassis Number": "MA1AB2CD3EF456789" },
    paper: "Lehar Hatchback 2021 RC DL 01 AB 1234 · Chassis MA1AB2CD3EF456789",
  },
  CLOTHING_GARMENTS: {
    goods: [
      ["Banarasi Saree", 4500, "98 Pc"],
      ["Formal Shirt", 1499, "100 Pc"],
      ["Suit Length", 650, "100 Metre", "Metre"],
      ["Kurta Pyjama", 1800, "100 Set", "Set"],
    ],
    details: { "Fabric Material": "SILK", Size: "FREE_SIZE" },
    paper: "Banarasi Saree SILK · Size FREE SIZE",
  },
  FOOTWEAR_SHOES: {
    goods: [
      ["Sports Shoe", 1499, "98 Pair", "Pair"],
      ["Formal Derby", 2199, "100 Pair", "Pair"],
      ["Hawai Chappal", 149, "100 Pair", "Pair"],
      ["Shoe Polish", 85, "100 Pc"],
    ],
    details: { "Article Number": "ART-4521", "Shoe Size": "UK 8" },
    paper: "Sports Shoe Article ART-4521 · Size UK 8",
  },
  JEWELLERY_SHOP: {
    goods: [
      ["Sone ki Anguthi", 68_000, "0 Pc"],
      ["Chandi ki Payal", 4200, "1 Pair", "Pair"],
      ["Mangalsutra", 92_000, "1 Pc"],
      ["Polish", 300, "SERVICE", "Service"],
    ],
    details: { "Hallmark HUID": "AB12CD" },
    paper: "Sone ki Anguthi HUID AB12CD",
  },
  COSMETICS_BEAUTY: {
    goods: [
      ["Matte Lipstick", 399, "98 Pc"],
      ["Face Cream 50 g", 249, "100 Pc"],
      ["Kajal", 120, "100 Pc"],
      ["Gift Combo", 899, "100 Set", "Set"],
    ],
    details: { "Shade / Tone": "04 Rose Nude" },
    paper: "Matte Lipstick Shade 04 Rose Nude",
  },
  FURNITURE_WOODEN: {
    goods: [
      ["Sheesham Bed", 32_000, "0 Pc"],
      ["Dining Set", 45_500, "1 Set", "Set"],
      ["Plywood 18 mm", 95, "1 Sq.Ft", "Sq.Ft"],
      ["Home Fitting", 500, "SERVICE", "Service"],
    ],
    details: { "Size (W x H x D)": "72 x 36 x 30 inch" },
    paper: "Sheesham Bed Size 72 x 36 x 30 inch",
  },
  SALON_BEAUTY_PARLOUR: {
    goods: [
      ["Haircut", 250, "SERVICE"],
      ["Bridal Make-up", 15_000, "SERVICE", "Package"],
      ["Facial", 900, "SERVICE", "Session"],
      ["Hair Oil", 180, "100 Pc", "Pc"],
    ],
    details: { "Stylist / Beautician": "Pooja" },
    paper: "Haircut",
  },
  CAR_DECOR_DETAILING: {
    goods: [
      ["Android Screen", 8500, "98 Pc"],
      ["Seat Cover", 4200, "100 Set", "Set"],
      ["PPF", 9000, "100 Roll", "Roll"],
      ["Fitting", 800, "SERVICE", "Service"],
    ],
    details: { "Car Make & Model": "Toofan 2022" },
    paper: "Android Screen Toofan 2022",
  },
  REAL_ESTATE_BROKER: {
    goods: [
      ["Brokerage", 85_000, "SERVICE", "Service"],
      ["Plot Sector 57", 8_500_000, "1 Pc"],
      ["Flat Gomti Nagar", 4_200_000, "1 Flat", "Flat"],
      ["Registry", 15_000, "SERVICE", "Service"],
    ],
    details: { "Colony / Sector Location": "Sector 57, Gurugram" },
    paper: "Brokerage Sector 57, Gurugram",
  },
  BOUTIQUE_TAILORING: {
    goods: [
      ["Anarkali Suit", 3500, "0 Suit", "Suit"],
      ["Bridal Lehenga", 28_000, "1 Lehenga", "Lehenga"],
      ["Blouse Silai", 650, "SERVICE", "Service"],
      ["Lace", 40, "1 Metre", "Metre"],
    ],
    details: { Measurements: "L:42, C:38, W:34", "Fitting Trial Date": "2031-03-05" },
    paper: "Anarkali Suit Naap L:42, C:38, W:34 · Trial 5 Mar 2031",
  },
  SWEETS_BAKERY_FOOD: {
    goods: [
      ["Kaju Katli", 900, "98.75 Kg", "Kg"],
      ["Samosa", 15, "100 Pc"],
      ["Namkeen", 240, "100 Kg", "Kg"],
      ["Birthday Cake", 550, "100 Pc"],
    ],
    details: { "Net Weight": "250" },
    paper: "Kaju Katli 0.25 Kg",
  },
};

test("every kind of shop that works at a counter has its hour here", () => {
  const codes = SHOP_CATEGORIES.map(({ value }) => value).filter((value) => value === value.toUpperCase());
  expect(Object.keys(trades).toSorted()).toEqual(
    codes.filter((code) => code !== "RESTAURANT_CAFE_KESTRAVA").toSorted(),
  );
});

test.concurrent.for(Object.entries(trades))("%s", async ([code, { goods, details, paper }], { expect }) => {
  const shop = await signUpShop(code, "Mehta and Sons");
  const page = await shop.open("/terms");
  const day = await startDay(page, `${istDayKey(Date.now())}T11:00:00+05:30`);
  await page.goto("/app");
  const button = (name: string | RegExp) => page.getByRole("button", { name, exact: true });
  const first = goods[0]![0];

  await button("Fast POS").click();
  await button("New item").click();
  const dialog = page.getByRole("dialog");
  for (const [name, price, , unit] of goods) {
    await dialog.getByLabel("Item name").fill(name);
    await dialog.getByLabel("Price", { exact: true }).fill(String(price));
    if (unit) await dialog.getByLabel("Unit").selectOption(unit);
    await button("Save, agla item").click();
    if (unit) await dialog.getByLabel("Unit").selectOption({ index: 0 });
  }
  await dialog.getByRole("button", { name: "Close" }).click();
  const tile = page.getByRole("group", { name: "Tiles" }).getByRole("button", { name: first });
  await tile.first().click();
  await button("Cash").click();
  await button("Save & Print").click();
  await page.getByText("BILL-1001 saved", { exact: true }).waitFor();

  await button("Detailed GST register").click();
  const extras = page.getByRole("region", { name: "Item details" });
  await extras.waitFor();
  // Where most things are sold without details, they stand folded.
  if ((await extras.locator("details[open]").count()) === 0) await extras.getByText("Item details").click();
  for (const [label, value] of Object.entries(details)) {
    const field = extras.getByLabel(label).first();
    const isChoice = await field.evaluate((element) => element.tagName === "SELECT");
    await (isChoice ? field.selectOption(value) : field.fill(value));
    // A day's calendar lies over the tiles until its field is left.
    await field.press("Tab");
  }
  await tile.first().click();
  await button("Bill banayein").click();
  await button(/^Print Slip/).click();
  await expect.poll(async () => (await day.slips()).length).toBe(2);
  const [quick = "", detailed = ""] = (await day.slips()).map((slip) => slip.replace(/\s+/g, " "));
  expect(quick).toContain(first);
  expect(detailed).toContain(paper);

  await openView(page, "Inventory & Stock");
  for (const [name, , onShelf] of goods) {
    const row = page.getByRole("row", { name });
    await expect.poll(() => row.innerText()).toContain(onShelf);
    expect(await row.innerText()).not.toContain("LOW STOCK");
  }
});
