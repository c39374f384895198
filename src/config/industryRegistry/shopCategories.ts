/** The trades that a shop can be opened as, and how the console sorts the shops that there are. */
import type { IndustryType } from "./types.ts";
import { GENERAL_TRADES, INDUSTRY_WORDS } from "./words.ts";

/** Names under which shops told their trade before each kind of shop could be chosen. They are counted together. */
const olderNames: { readonly [Industry in IndustryType]?: string } = {
  KIRANA_GENERAL_RETAIL: "Kirana / Retail",
  MEDICAL_PHARMACY: "Pharmacy / Medical",
  MOBILE_ELECTRONICS: "Electronics & Mobile",
};

/**
 * What is stored, and what people read. It is the code that is stored, because a name can mean another trade:
 * "Car Decor" holds the word for a dealer in cars.
 */
export const SHOP_CATEGORIES: readonly { value: string; label: string }[] = [
  ...Object.keys({ ...olderNames, ...INDUSTRY_WORDS }).map((code) => ({ value: code, label: nameOf(code)! })),
  ...[...GENERAL_TRADES.keys()].map((label) => ({ value: label, label })),
];

/** Those of the console: among its shops are some from the time when clothes and shoes were one trade. */
export const CONSOLE_CATEGORIES: readonly string[] = [
  ...SHOP_CATEGORIES.map(({ label }) => label),
  "Garments / Footwear",
];

/** The name of the trade that a shop belongs to, from the text or code that it was opened with. */
export function normalizeShopCategory(category: unknown): string {
  const text = String(category ?? "").trim();
  const name = nameOf(text.toUpperCase());
  if (name || CONSOLE_CATEGORIES.includes(text)) return name ?? text;
  if (/restaurant|cafe|dhaba|food|hotel/i.test(text)) return INDUSTRY_WORDS.RESTAURANT_CAFE_KESTRAVA.name;
  if (/bakery|sweet|mithai/i.test(text)) return INDUSTRY_WORDS.SWEETS_BAKERY_FOOD.name;
  return text === "" || text === "SERVICES" ? "Services / Other" : text;
}

/** What to store for a trade that was chosen by its name. */
export const storedCategory = (category: string): string =>
  SHOP_CATEGORIES.find(({ label }) => label === normalizeShopCategory(category))?.value ?? category;

function nameOf(code: string): string | undefined {
  if (!Object.hasOwn(INDUSTRY_WORDS, code)) return undefined;
  const industry = code as IndustryType;
  return olderNames[industry] ?? INDUSTRY_WORDS[industry].name;
}
