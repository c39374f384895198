import { expect, test } from "vitest";
import { INDUSTRY_BILLING_FIELDS } from "./billFields.ts";
import { ALL_INDUSTRY_PROFILES, INDUSTRY_PROFILES, resolveIndustryType } from "./index.ts";
import { normalizeShopCategory, SHOP_CATEGORIES, storedCategory } from "./shopCategories.ts";

test.each([
  [undefined, "KIRANA_GENERAL_RETAIL"],
  ["   ", "KIRANA_GENERAL_RETAIL"],
  ["Hardware store", "KIRANA_GENERAL_RETAIL"],
  ["constructor", "KIRANA_GENERAL_RETAIL"],
  ["STANDARD_RETAIL", "KIRANA_GENERAL_RETAIL"],
  [" car_decor_detailing ", "CAR_DECOR_DETAILING"],
  ["Car Decor", "USED_CAR_DEALER_AUTO"],
  ["Golden Bakery", "JEWELLERY_SHOP"],
  ["Bakery Cafe", "SWEETS_BAKERY_FOOD"],
  ["Spare Parts", "SALON_BEAUTY_PARLOUR"],
  ["Cloud Kitchen", "RESTAURANT_CAFE_KESTRAVA"],
  ["RESTAURANT", "RESTAURANT_CAFE_KESTRAVA"],
  ["Accessories", "CAR_DECOR_DETAILING"],
  ["Tailor", "BOUTIQUE_TAILORING"],
])("a shop that calls itself %j is a %s", (typed, industry) => expect(resolveIndustryType(typed)).toBe(industry));

test.each([
  ["SWEETS_BAKERY_FOOD", "Mithai, Bakery & Namkeen Store"],
  ["Sweet House", "Mithai, Bakery & Namkeen Store"],
  ["CAR_DECOR_DETAILING", "Car Decor & Detailing"],
  ["KIRANA_GENERAL_RETAIL", "Kirana / Retail"],
  ["Restaurant / Cafe", "Restaurant, Cafe & Dhaba"],
  ["RESTAURANT", "Restaurant, Cafe & Dhaba"],
  ["Garments / Footwear", "Garments / Footwear"],
  ["", "Services / Other"],
])("the console sorts a shop of %j under %s", (stored, name) => expect(normalizeShopCategory(stored)).toBe(name));

test("a trade chosen by its name is stored so that the shop gets that trade's screens", () => {
  for (const { value, label } of SHOP_CATEGORIES) {
    expect(storedCategory(label)).toBe(value);
    expect(resolveIndustryType(value)).toBe(value in INDUSTRY_PROFILES ? value : "KIRANA_GENERAL_RETAIL");
  }
});

test("every kind of shop has a code of its own and proposes one of its own units", () => {
  expect(ALL_INDUSTRY_PROFILES.map((profile) => profile.id)).toEqual(Object.keys(INDUSTRY_PROFILES));
  expect(new Set(ALL_INDUSTRY_PROFILES.map((profile) => profile.code)).size).toBe(15);
  expect(ALL_INDUSTRY_PROFILES.filter((profile) => !profile.units.includes(profile.defaultUnit))).toEqual([]);
  expect(INDUSTRY_PROFILES.KIRANA_GENERAL_RETAIL.defaultUnit).toBe("Packet");
  for (const profile of ALL_INDUSTRY_PROFILES) expect(resolveIndustryType(profile.id)).toBe(profile.id);
});

test("every choice on a bill starts at one of its options, and keys are unique within a kind of shop", () => {
  for (const [industry, fields] of Object.entries(INDUSTRY_BILLING_FIELDS)) {
    expect(new Set(fields.map((field) => field.key)).size, industry).toBe(fields.length);
    for (const field of fields)
      if (field.type === "select") expect(field.options, `${industry}.${field.key}`).toContain(field.defaultValue);
  }
});
