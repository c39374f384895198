/** A restaurant to work in, and what people press at its counter. */
import type { BrowserContextOptions, Locator, Page } from "playwright-core";
import { PRINTER_PREFS_STORAGE_KEY } from "../../src/engines/printing/preferences.ts";
import { setAdminSecurityPin } from "../../src/utils/adminSecurityPinEngine.ts";
import type { StandInPrinter } from "../../src/utils/printing/testing/standInPrinter.ts";
import { RestaurantOmniEngine as restaurant } from "../../src/utils/restaurantOmniEngine/index.ts";
import { openPage } from "./browser.ts";
import { newMobile, registeredForGst, type Shop, signUpShop } from "./shop.ts";

export const pin = "2580";
const menu = [
  { name: "Paneer Tikka", fullPrice: 240, makingCost: 100, supportsHalf: true, halfPrice: 140 },
  { name: "Dal Makhani", fullPrice: 180, makingCost: 60 },
  { name: "Butter Naan", fullPrice: 45, makingCost: 10 },
  { name: "Lassi", fullPrice: 70, makingCost: 20 },
  { name: "Kulfi", fullPrice: 60, makingCost: 25 },
];

/** What the owner has done before the evening: the menu, the PIN, and ₹1,000 of change in the drawer. */
export async function openRestaurant(origin?: string): Promise<Shop> {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam", origin);
  for (const dish of menu) restaurant.addDish(shop.id, dish);
  restaurant.syncAdminSecurityPinMeta(shop.id, setAdminSecurityPin(shop.id, pin));
  restaurant.addGallaMoneyIn(shop.id, { amount: 1000, reason: "Khulle paise" });
  const { status } = await shop.call("POST /api/tenants/omni-sync", { state: restaurant.getState(shop.id) });
  if (status !== 200) throw new Error(`The server refused the restaurant's books: ${status}`);
  return shop;
}

export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole("button", { name, exact: true });

/** A dish's price: the only one, or "Half" and "Full". */
const price = (page: Page, name: string, portion = "") =>
  page.getByRole("article", { name, exact: true }).getByRole("button").filter({ hasText: portion }).last();

export async function order(
  page: Page,
  plates: readonly (readonly [count: number, name: string, portion?: string])[],
): Promise<void> {
  for (const [count, name, portion] of plates) {
    for (let plate = 0; plate < count; plate++) await price(page, name, portion).click();
  }
}

export const figures = async (page: Page): Promise<string> =>
  (await page.getByRole("region", { name: "The day's figures" }).innerText()).replace(/\s+/g, " ");

export const quiet: BrowserContextOptions = { serviceWorkers: "block", reducedMotion: "reduce" };

/** With a login that the owner has made, at the staff's own door; with a printer, at a counter that prints by itself. */
export async function signIn(
  shop: Shop,
  accessLevel: string,
  name: string,
  size: { width: number; height: number },
  printer?: StandInPrinter,
): Promise<Page> {
  const mobile = newMobile();
  const member = { name, phone: mobile, accessLevel, password: "4321" };
  const { status } = await shop.call("POST /api/tenants/staff", member);
  if (status !== 201) throw new Error(`No login for ${name}: ${status}`);
  const page = await openPage("/staff-login", size, quiet);
  if (printer) await setUpCounter(page, shop, printer);
  await page.getByLabel("Staff Mobile Number / Login ID / Email *").fill(mobile);
  await page.getByLabel("Password or 4-Digit PIN *").fill("4321");
  await button(page, "Open Meri Haziri & Duty Desk").click();
  return page;
}

function setUpCounter(page: Page, shop: Shop, printer: StandInPrinter): Promise<void> {
  const printing = {
    mode: "WIFI",
    wifiIp: "127.0.0.1",
    wifiPort: printer.port,
    lanPrinterChosen: true,
    autoPrintKot: true,
    autoPrintOnSave: true,
  };
  const kept = [{ name: PRINTER_PREFS_STORAGE_KEY, value: JSON.stringify(printing) }, registeredForGst(shop.id)];
  return page.evaluate((items) => {
    for (const { name, value } of items) localStorage.setItem(name, value);
  }, kept);
}
