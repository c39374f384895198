import { expect, it } from "vitest";
import type { MenuDish, RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { dishChanges, dishOfFields, fieldsOfDish, newDishFields } from "./dishFields.ts";
import { menuCounts, menuSections, needsCare, platesSold } from "./menuRules.ts";

const dish = (name: string, category: string, more: Partial<MenuDish> = {}): MenuDish => ({
  id: name,
  name,
  category,
  isVeg: true,
  supportsHalf: false,
  fullPrice: 200,
  fullMakingCost: 80,
  makingCost: 80,
  stockQty: 25,
  isAvailable: true,
  foodIcon: "🍛",
  ...more,
});

const categories = ["Main Course", "Starters", "Beverages"];
const menu = [
  dish("Dal", "main course"),
  dish("Tikka", "Starters", { isAvailable: false }),
  dish("Loose", " "),
  dish("Kofta", "Main Course", { stockQty: 3 }),
  dish("Other", "UNCATEGORIZED"),
];

it("shows every dish once, under the category that it means", () => {
  const shown = (filter: Partial<Parameters<typeof menuSections>[2]>) =>
    menuSections(menu, categories, { category: "All", availability: "ALL", search: "", ...filter })
      .map(({ name, dishes }) => `${name}: ${dishes.map((one) => one.name)}`)
      .join(" | ");
  expect(shown({})).toBe("Main Course: Dal,Kofta | Starters: Tikka | Beverages:  | Uncategorized: Loose,Other");
  expect(shown({ availability: "OUT_OF_STOCK" })).toBe("Starters: Tikka");
  expect(shown({ search: " KO " })).toBe("Main Course: Kofta");
  expect(shown({ category: "Main Course", search: "zzz" })).toBe("Main Course: ");
  expect(shown({ category: "Uncategorized" })).toBe("Uncategorized: Loose,Other");
  expect(menuCounts(menu, categories)).toEqual({
    available: 4,
    outOfStock: 1,
    lowStock: 1,
    byCategory: { "Main Course": 2, Starters: 1, Uncategorized: 2 },
  });
  expect(menu.filter((one) => needsCare(one, one.category.trim() || "Uncategorized")).map(({ id }) => id)).toEqual([
    "Loose",
    "Kofta",
  ]);
});

it("counts the plates on today's approved bills", () => {
  const bill = (createdAt: string, qty: number, approvalStatus?: RestaurantBill["approvalStatus"]) =>
    ({ createdAt, approvalStatus, items: [{ dishId: "Dal", qty, portion: "HALF" }] }) as unknown as RestaurantBill;
  const at = (hour: number, day = 26) => new Date(2026, 11, day, hour).toISOString();
  const bills = [bill(at(0), 1), bill(at(23), 2, "APPROVED"), bill(at(12), 4, "REJECTED"), bill(at(23, 25), 8)];
  expect(platesSold(bills, "2026-12-26")).toEqual({ Dal: 3 });
  expect(platesSold(bills, "2026-12-25")).toEqual({ Dal: 8 });
});

it("fills in what the form leaves empty", () => {
  const fields = { ...newDishFields("Starters"), name: " Tikka ", fullPrice: "200" };
  expect(dishOfFields({ ...fields, supportsHalf: true })).toMatchObject({
    name: "Tikka",
    category: "Starters",
    halfPrice: 120,
    halfMakingCost: 44,
    stockQty: 25,
    isAvailable: true,
    fullPrice: 200,
    fullMakingCost: 80,
    makingCost: 80,
  });
  expect(dishOfFields({ ...fields, plates: "0" })).toMatchObject({ isAvailable: false, halfPrice: undefined });
  expect(dishOfFields({ ...fields, fullPrice: "0" })).toBeUndefined();
  expect(dishOfFields({ ...fields, name: "  " })).toBeUndefined();
});

it("leaves the stock alone when only a price is edited, since the counter sells on", () => {
  const before = fieldsOfDish(dish("Dal", "Main Course"), categories);
  const priced = dishChanges(before, { ...before, fullPrice: "220" });
  expect(priced).toMatchObject({ fullPrice: 220 });
  expect(priced).not.toHaveProperty("stockQty");
  expect(priced).not.toHaveProperty("isAvailable");
  expect(dishChanges(before, { ...before, plates: "10" })).toMatchObject({ stockQty: 10, isAvailable: true });
  expect(dishChanges(before, { ...before, isAvailable: false })).toMatchObject({ isAvailable: false });
});
