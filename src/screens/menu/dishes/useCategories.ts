/** The menu's categories: which one is shown, which one a new dish begins in, and how both follow a change of the list. */
import { useState } from "react";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { everyCategory, isSameCategory } from "./menuRules.ts";

export type Categories = ReturnType<typeof useCategories>;

export function useCategories(businessId: string, say: (text: string) => unknown) {
  const [shown, show] = useState(everyCategory);
  const [forNewDish, setForNewDish] = useState("Main Course");

  return {
    shown,
    show,
    forNewDish,

    /** False when there was nothing to add. */
    add(typed: string): boolean {
      const name = typed.trim();
      if (!name) return false;
      const listed = asListed(RestaurantOmniEngine.addCategory(businessId, name), name);
      setForNewDish(listed);
      show(listed);
      say(`Category "${name}" added!`);
      return true;
    },

    reorder(names: readonly string[]) {
      RestaurantOmniEngine.reorderCategories(businessId, [...names]);
      say("Category order updated!");
    },

    rename(old: string, typed: string) {
      const name = typed.trim();
      if (!name || name === old) return;
      const { categories, updatedDishesCount } = RestaurantOmniEngine.renameCategory(businessId, old, name);
      const listed = asListed(categories, name);
      if (shown === old) show(listed);
      if (forNewDish === old) setForNewDish(listed);
      const dishes = updatedDishesCount > 0 ? ` (${updatedDishesCount} dishes updated)` : "";
      say(`Renamed "${old}" to "${name}"${dishes}!`);
    },

    remove(name: string, receiving: string) {
      const { categories, reassignedCount } = RestaurantOmniEngine.deleteCategory(businessId, name, receiving);
      if (shown === name) show(everyCategory);
      if (forNewDish === name) setForNewDish(categories[0] ?? "General");
      const dishes = reassignedCount > 0 ? ` (${reassignedCount} dishes moved to "${receiving}")` : "";
      say(`Deleted category "${name}"${dishes}.`);
    },
  };
}

/** A name given in other letters than a category already has means that category. */
const asListed = (categories: readonly string[], name: string): string =>
  categories.find((category) => isSameCategory(category, name)) ?? name;
