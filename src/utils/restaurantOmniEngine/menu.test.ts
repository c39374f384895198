import { expect, test } from "vitest";
import { hasPlateCount, type MenuDish, RestaurantOmniEngine as restaurant } from "./index.ts";
import { line, newShop } from "./testRestaurant.ts";

const names = (shop: string) => restaurant.getMenu(shop).map(({ name }) => name);

function menuOf(...dishes: string[]) {
  const shop = newShop();
  restaurant.bulkImportMenuDishes(
    shop,
    dishes.map((name) => ({ name, fullPrice: 100 })),
  );
  const idOf = (name: string) => restaurant.getMenu(shop).find((dish) => dish.name === name)!.id;
  return { shop, idOf };
}

test("dishes get their costs, stock and icon from what is given", () => {
  const shop = newShop();
  const dish = restaurant.addDish(shop, {
    name: " Paneer Tikka ",
    fullPrice: 240,
    supportsHalf: true,
    halfPrice: 140,
    makingCost: 100,
  });
  expect(dish).toMatchObject({
    name: "Paneer Tikka",
    halfMakingCost: 55,
    fullMakingCost: 100,
    stockQty: 25,
    foodIcon: "🍗",
  });
  expect(restaurant.updateDish(shop, dish.id, { stockQty: 0 })).toMatchObject({ isAvailable: false, makingCost: 100 });
  expect(restaurant.updateDish(shop, dish.id, { stockQty: 0, isAvailable: true })?.isAvailable).toBe(true);
  expect(restaurant.updateDish(shop, "none", {})).toBeNull();

  const items = [
    { name: "Chai" },
    { name: " " },
    { name: "Naan", fullPrice: 40.5, category: "Breads", halfPrice: 20, supportsHalf: true },
  ];
  expect(restaurant.bulkImportMenuDishes(shop, items)).toEqual({ addedCount: 2, categoriesAdded: ["Breads"] });
  expect(restaurant.getMenu(shop).slice(1)).toMatchObject([
    { name: "Chai", fullPrice: 1, makingCost: 0, category: "Main Course" },
    { name: "Naan", fullPrice: 41, makingCost: 16, halfMakingCost: 9 },
  ]);
});

test("at no plates left a dish is sold out where its owner counts it, and only there", () => {
  const shop = newShop();
  const sellAll = (dish: MenuDish) => {
    restaurant.settleTableBill(shop, "T1", "CASH", { pendingDraftItems: [line(dish.id, 100, dish.stockQty)] });
    return restaurant.getMenu(shop).find(({ id }) => id === dish.id)!;
  };
  const uncounted = sellAll(restaurant.addDish(shop, { name: "Chai", fullPrice: 10 }));
  expect([uncounted.stockQty, uncounted.isAvailable, hasPlateCount(uncounted)]).toEqual([0, true, false]);
  expect(restaurant.updateDish(shop, uncounted.id, { fullPrice: 12 })?.isAvailable).toBe(true);

  const counted = sellAll(restaurant.addDish(shop, { name: "Rasmalai", fullPrice: 60, stockQty: 4 }));
  expect([counted.stockQty, counted.isAvailable]).toEqual([0, false]);
  // Switched on again, there is more of it than anybody has counted.
  restaurant.toggleDishAvailability(shop, counted.id);
  expect(sellAll({ ...counted, stockQty: 2 }).isAvailable).toBe(true);
});

test("a dragged dish takes the place of the one it is dropped on", () => {
  const down = menuOf("A", "B", "C");
  restaurant.moveMenuDishRelative(down.shop, down.idOf("A"), down.idOf("C"));
  expect(names(down.shop)).toEqual(["B", "C", "A"]);
  const up = menuOf("A", "B", "C");
  restaurant.moveMenuDishRelative(up.shop, up.idOf("C"), up.idOf("A"));
  expect(names(up.shop)).toEqual(["C", "A", "B"]);
  restaurant.reorderMenuDishes(up.shop, [up.idOf("B"), "none", up.idOf("B")]);
  expect(names(up.shop)).toEqual(["B", "C", "A"]);
  const moved = restaurant.moveDishToCategory(up.shop, up.idOf("A"), "Desserts", up.idOf("B"));
  expect(moved).toMatchObject({ dish: { category: "Desserts" }, menu: [{ name: "A" }, { name: "B" }, { name: "C" }] });
  expect(moved.categories.at(-1)).toBe("Desserts");
});

test("categories are one whatever their case; their dishes never get lost", () => {
  const { shop, idOf } = menuOf("Soup");
  expect(restaurant.getCategories(shop)).toHaveLength(6);
  expect(restaurant.addCategory(shop, "chinese")).toHaveLength(6);
  restaurant.moveDishToCategory(shop, idOf("Soup"), "Starters");
  expect(restaurant.renameCategory(shop, "starters", "Chinese")).toMatchObject({ updatedDishesCount: 1 });
  expect(restaurant.getCategories(shop)).toEqual(["Main Course", "Chinese", "Combos", "Beverages", "Roti/Rice"]);
  expect(restaurant.deleteCategory(shop, "CHINESE")).toMatchObject({ reassignedCount: 1 });
  expect(restaurant.getMenu(shop)[0]!.category).toBe("Main Course");
  for (const category of restaurant.getCategories(shop)) restaurant.deleteCategory(shop, category, " ");
  expect(restaurant.getCategories(shop)).toEqual(["General"]);
});
