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
