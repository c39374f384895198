/** The trades offered when a shop opens its account; the fifth is one trade whose text holds a comma. */
export const SHOP_CATEGORIES = [
  "Kirana / Retail",
  "Pharmacy / Medical",
  "Electronics & Mobile",
  "Garments / Footwear",
  "Restaurant, Cafe & Dhaba",
  "Hardware / Sanitary",
  "Wholesale / Distributor",
  "Services / Other",
] as const;

/** Which of them a shop belongs to, from the text that it was opened with and the code of its industry. */
export function normalizeShopCategory(category: unknown, industryCode?: unknown): string {
  const label = String(category ?? "").trim();
  const code = String(industryCode ?? "")
    .trim()
    .toUpperCase();
  if (/restaurant|cafe|dhaba|bakery|sweet|food|hotel/i.test(label)) return "Restaurant, Cafe & Dhaba";
  const isOnlyCode = label === "" || label.toUpperCase() === code;
  return (isOnlyCode && labelsOfCodes[code]) || label || "Services / Other";
}

const labelsOfCodes: Record<string, string> = {
  RESTAURANT: "Restaurant, Cafe & Dhaba",
  RESTAURANT_CAFE_KESTRAVA: "Restaurant, Cafe & Dhaba",
  MOBILE_ELECTRONICS: "Electronics & Mobile",
  USED_CAR_DEALER_AUTO: "Used Car / Auto Dealer",
  SERVICES: "Services / Other",
};
