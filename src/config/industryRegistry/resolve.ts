import type { IndustryType, IndustryWords } from "./types.ts";
import { DEFAULT_INDUSTRY, GENERAL_TRADES, INDUSTRY_WORDS } from "./words.ts";

/** Words by which a typed business category is recognised, also inside longer words; the first line that fits decides. */
const keywords: readonly [words: RegExp, industry: IndustryType][] = [
  [/CAR|AUTO|VEHICLE/, "USED_CAR_DEALER_AUTO"],
  [/MOBILE|PHONE|ELECTRONIC/, "MOBILE_ELECTRONICS"],
  [/JEWEL|GOLD|SILVER|SONA/, "JEWELLERY_SHOP"],
  [/PHARM|MEDIC|CHEMIST|HEALTH/, "MEDICAL_PHARMACY"],
  [/SHOE|FOOTWEAR|CHAPPAL/, "FOOTWEAR_SHOES"],
  [/CLOTH|GARMENT|KAPDA|APPAREL/, "CLOTHING_GARMENTS"],
  [/SALON|BEAUTY|PARLOUR|SPA/, "SALON_BEAUTY_PARLOUR"],
  [/COSMETIC|SHRINGAR|MAKEUP/, "COSMETICS_BEAUTY"],
  [/FURNITURE|WOOD/, "FURNITURE_WOODEN"],
  [/DECOR|SEAT|ACCESSOR/, "CAR_DECOR_DETAILING"],
  [/ESTATE|PROPERTY|REALTY|BROKER/, "REAL_ESTATE_BROKER"],
  [/SWEET|MITHAI|BAKERY|CAKE|NAMKEEN|HALWAI|FARSAN/, "SWEETS_BAKERY_FOOD"],
  [/RESTAURANT|CAFE|DHABA|KESTRAVA|KITCHEN|TIFFIN/, "RESTAURANT_CAFE_KESTRAVA"],
  [/BOUTIQUE|TAILOR|STITCH/, "BOUTIQUE_TAILORING"],
];

/** The kind of shop that a stored code or any typed category means; a general shop when nothing is recognised. */
export function resolveIndustryType(category?: string | null): IndustryType {
  const cleaned = String(category ?? "")
    .toUpperCase()
    .trim();
  if (Object.hasOwn(INDUSTRY_WORDS, cleaned)) return cleaned as IndustryType;
  return keywords.find(([words]) => words.test(cleaned))?.[1] ?? DEFAULT_INDUSTRY;
}

/** What a shop's screens call things, by the category that is stored of it. */
export const wordsOfTrade = (category: string): IndustryWords =>
  GENERAL_TRADES.get(category) ?? INDUSTRY_WORDS[resolveIndustryType(category)];
