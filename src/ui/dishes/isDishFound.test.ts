import { expect, test } from "vitest";
import { categoriesWithDishes, isInCategory } from "./isDishFound.ts";

test("dishes of a category are found however their menu card has spelled it", () => {
  const menu = [{ category: "STARTERS" }, { category: "Starters " }, { category: "Rolls" }] as never;
  expect(categoriesWithDishes(["Main Course", "Starters", "Rolls"], menu)).toEqual(["All", "Starters", "Rolls"]);
  expect((menu as { category: string }[]).map((dish) => isInCategory(dish, "Starters"))).toEqual([true, true, false]);
});
