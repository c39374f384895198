import { expect, test } from "vitest";
import { restaurantEngine } from "../../../engines/partner/index.ts";
import { type MenuItem, restaurantMenuEngine as menu } from "../../../engines/partnerMenu/index.ts";
import { changesOf, draftOf, faultIn, newDishOf, newGroup, newVariant } from "./dishDraft.ts";
import { openingLine } from "./openingLine.ts";

const outlet = { businessId: "biz_test_editor", restaurantId: "rest_editor" };
const actor = menu.getDefaultMenuActor(outlet.businessId, outlet.restaurantId);
const category = menu.createMenuCategory({ ...outlet, name: "Mains" }, actor);
const blank = draftOf(undefined, [category]);

test("a dish edited while the kitchen sold it out stays sold out, and an emptied price or photo is gone", () => {
  const draft = {
    ...blank,
    name: "Dal",
    price: "180",
    compareAtPrice: "200",
    image: "https://photos.example.in/dal.jpg",
  };
  const dish = menu.createMenuItem(newDishOf(draft, outlet), actor);
  expect(dish).toMatchObject({
    categoryId: category.categoryId,
    foodType: "VEG",
    taxRatePercent: 5,
    publishState: "DRAFT",
  });

  const opened = draftOf(dish, [category]);
  menu.setMenuItemAvailability(dish.itemId, false, actor);
  const changes = changesOf(opened, { ...opened, name: "Dal Tadka", compareAtPrice: "", image: " " });
  expect(changes).toEqual({ name: "Dal Tadka", compareAtPrice: null, image: null });
  const saved = menu.updateMenuItem(dish.itemId, changes, actor);
  expect(saved).toMatchObject({
    name: "Dal Tadka",
    price: 180,
    availabilityStatus: "OUT_OF_STOCK",
    isAvailable: false,
  });
  expect([saved.compareAtPrice, saved.image]).toEqual([undefined, undefined]);
});

test("sizes and choices come back as they were typed, and no choice may cost less than nothing", () => {
  const owner = { ...outlet, itemId: "" };
  const half = { ...newVariant({ ...blank, price: "90" }, owner), name: "Half" };
  const dish = menu.createMenuItem(
    newDishOf({ ...blank, name: "Rajma", price: "90", variants: [half], groups: [newGroup(blank, owner)] }, outlet),
    actor,
  );
  expect(dish.variants).toMatchObject([{ name: "Half", price: 90, itemId: dish.itemId }]);
  expect(dish.customizationGroups).toMatchObject([{ name: "Spice Level", isRequired: true, minSelection: 1 }]);

  const opened = draftOf(dish, [category]);
  expect(changesOf(opened, draftOf(dish, [category]))).toEqual({});
  const [group] = dish.customizationGroups as NonNullable<MenuItem["customizationGroups"]>;
  const free = { ...group!, options: [{ optionId: "o", name: "Less", price: -500 }] };
  expect(() => menu.updateMenuItem(dish.itemId, { customizationGroups: [free] }, actor)).toThrow("non-negative");
});

test.each([
  [{}, "BASIC", "Dish / item name is required."],
  [{ name: "A" }, "BASIC", "Please enter a valid non-negative base price."],
  [{ name: "A", price: "1", variants: [newVariant(blank, { ...outlet, itemId: "" })] }, "VARIANTS", "All variants"],
  [
    {
      name: "A",
      price: "1",
      variants: [{ ...newVariant(blank, { ...outlet, itemId: "" }), name: "Half", price: "" }],
    },
    "VARIANTS",
    'Variant "Half" has an invalid price.',
  ],
  [
    { name: "A", price: "1", groups: [{ ...newGroup(blank, { ...outlet, itemId: "" }), minSelection: "2" }] },
    "CUSTOMIZATIONS",
    'Group "Spice Level" has min selection (2) greater than max selection (1).',
  ],
] as const)("what is missing opens its tab %#", (typed, tab, sentence) => {
  expect(faultIn({ ...blank, ...typed })).toMatchObject({ tab, sentence: expect.stringContaining(sentence) });
});

test("a new dish joins the category that is listed", () => {
  const breads = { ...category, categoryId: "cat_breads" };
  expect(draftOf(undefined, [category, breads], "cat_breads").categoryId).toBe("cat_breads");
  expect(draftOf(undefined, [category, breads], "ALL").categoryId).toBe(category.categoryId);
});

test("the preview knows whether the restaurant is open, also after midnight", () => {
  const usual = restaurantEngine.getDefaultBusinessHours();
  const late = { ...usual, SATURDAY: { ...usual.SATURDAY, openTime: "18:00", closeTime: "02:00" } };
  const closed = { ...usual, SUNDAY: { ...usual.SUNDAY, isOpen: false } };
  const at = (day: number, hour: number) => new Date(2026, 11, day, hour, 30); // 26 Dec 2026 is a Saturday
  expect(openingLine(usual, true, at(26, 12))).toBe("Open Now (09:00 AM - 11:00 PM)");
  expect(openingLine(usual, false, at(26, 12))).toBe("Closed Now (09:00 AM - 11:00 PM)");
  expect(openingLine(usual, true, at(26, 23))).toBe("Closed Now (09:00 AM - 11:00 PM)");
  expect(openingLine(late, true, at(27, 1))).toBe("Open Now (06:00 PM - 02:00 AM)");
  expect(openingLine(closed, true, at(27, 12))).toBe("Closed Today");
});
