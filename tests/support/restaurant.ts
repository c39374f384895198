/** A restaurant to work in, and what people press at its counter. */
import type { Locator, Page } from "playwright-core";
import { setAdminSecurityPin } from "../../src/utils/adminSecurityPinEngine.ts";
import { RestaurantOmniEngine as restaurant } from "../../src/utils/restaurantOmniEngine/index.ts";
import { type Shop, signUpShop } from "./shop.ts";

export const pin = "2580";
const menu = [
  { name: "Paneer Tikka", fullPrice: 240, makingCost: 100, supportsHalf: true, halfPrice: 140 },
  { name: "Dal Makhani", fullPrice: 180, makingCost: 60 },
  { name: "Butter Naan", fullPrice: 45, makingCost: 10 },
  { name: "Lassi", fullPrice: 70, makingCost: 20 },
  { name: "Kulfi", fullPrice: 60, makingCost: 25 },
];

/** What the owner has done before the evening: the menu, the PIN, and ₹1,000 of change in the drawer. */
export async function openRestaurant(): Promise<Shop> {
  const shop = await signUpShop("Restaurant, Cafe & Dhaba", "Swad Sangam");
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
