/** What a tap or a drop on the menu does to the books, and what the screen says about it. */
import { formatInr } from "../../../shared/money.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import type { DishPortion, MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { isSameCategory, uncategorized } from "./menuRules.ts";

export type DishActions = ReturnType<typeof dishActions>;

export function dishActions(businessId: string, say: (text: string) => unknown, deletedBy: () => string) {
  const dishOf = (id: string) => RestaurantOmniEngine.getMenu(businessId).find((dish) => dish.id === id);
  const moveBeside = (dishId: string, neighbourId: string) => {
    RestaurantOmniEngine.moveMenuDishRelative(businessId, dishId, neighbourId);
    say("Menu sequence order updated!");
  };

  return {
    moveBeside,

    switchDish({ id }: MenuDish) {
      const dish = RestaurantOmniEngine.toggleDishAvailability(businessId, id);
      if (dish) say(`${dish.name}: ${dish.isAvailable ? "🟢 Available on POS" : "🔴 Out of Stock (POS Blocked)"}`);
    },

    /** A new rate never switches a dish on or off, whatever its plates. */
    price({ id }: MenuDish, portion: DishPortion, price: number) {
      const dish = dishOf(id);
      const field = portion === "HALF" ? "halfPrice" : "fullPrice";
      if (!dish || price <= 0 || dish[field] === price) return;
      RestaurantOmniEngine.updateDish(businessId, id, { [field]: price, isAvailable: dish.isAvailable });
      say(`${dish.name}: ${portion === "HALF" ? "Half" : "Full"} ${formatInr(price)}`);
    },

    /** Chosen from the dish's own list of categories. */
    chooseCategory({ id, name }: MenuDish, category: string) {
      const target = category.trim() || uncategorized;
      RestaurantOmniEngine.moveDishToCategory(businessId, id, target);
      say(`Moved "${name}" to "${target}".`);
    },

    dropIntoCategory: (dishId: string, category: string) => moveInto(dishId, category),

    /** Takes the place of the dish it is dropped on, in that dish's category. */
    dropOnDish(dishId: string, placeId: string, placeCategory: string) {
      if (dishId === placeId) return;
      const dish = dishOf(dishId);
      if (!dish) return;
      if (isSameCategory(dish.category || uncategorized, placeCategory)) moveBeside(dishId, placeId);
      else moveInto(dishId, placeCategory, placeId);
    },

    remove({ id, name }: MenuDish) {
      if (!RestaurantOmniEngine.softDeleteMenuDish(businessId, id, deletedBy())) return;
      restSpot();
      say(`Moved "${name}" to Recycle Bin (Restorable anytime).`);
    },
  };

  function moveInto(dishId: string, category: string, placeId?: string) {
    const before = dishOf(dishId);
    if (!before) return;
    const target = category.trim() || uncategorized;
    const { dish } = RestaurantOmniEngine.moveDishToCategory(businessId, dishId, target, placeId);
    if (!dish) return;
    if (!isSameCategory(before.category, target)) say(`Moved "${dish.name}" into "${target}" & saved!`);
    else if (placeId) say(`Updated position of "${dish.name}" inside "${target}".`);
  }
}
