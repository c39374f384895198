/** What the dish form holds as typed, and the dish it becomes. */
import { usualHalfPrice, usualMakingCost } from "../../../shared/dishPrices.ts";
import { suggestFoodIcon } from "../../../shared/foodIcons.ts";
import { parseAmount } from "../../../shared/money.ts";
import { dishCost, type MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import { homeOf, platesInStock } from "./menuRules.ts";

export interface DishFields {
  name: string;
  category: string;
  isVeg: boolean;
  supportsHalf: boolean;
  halfPrice: string;
  fullPrice: string;
  halfCost: string;
  fullCost: string;
  plates: string;
  isAvailable: boolean;
  photo: string | null;
  foodIcon: string;
  /** Chosen by hand; until then the icon follows the name. */
  isIconChosen: boolean;
}

export const newDishFields = (category: string): DishFields => ({
  name: "",
  category,
  isVeg: true,
  supportsHalf: false,
  halfPrice: "",
  fullPrice: "",
  halfCost: "",
  fullCost: "",
  plates: "25",
  isAvailable: true,
  photo: null,
  foodIcon: suggestFoodIcon("", category),
  isIconChosen: false,
});

export const fieldsOfDish = (dish: MenuDish, categories: readonly string[]): DishFields => ({
  name: dish.name,
  category: homeOf(dish, categories),
  isVeg: dish.isVeg,
  supportsHalf: dish.supportsHalf,
  halfPrice: String(dish.halfPrice ?? usualHalfPrice(dish.fullPrice)),
  fullPrice: String(dish.fullPrice),
  halfCost: String(dishCost(dish, "HALF")),
  fullCost: String(dishCost(dish, "FULL")),
  plates: String(platesInStock(dish)),
  isAvailable: dish.isAvailable,
  photo: dish.imageUrl ?? null,
  foodIcon: dish.foodIcon || suggestFoodIcon(dish.name, dish.category),
  isIconChosen: !!dish.foodIcon,
});

type DishInput = Omit<MenuDish, "id" | "sortOrder" | "updatedAt" | "listRank" | "stock">;

/** None without a name and a full price. Costs and the half price left empty follow from the full price. */
export function dishOfFields(fields: DishFields): DishInput | undefined {
  const name = fields.name.trim();
  const typed = (text: string) => Math.max(0, parseAmount(text));
  const fullPrice = typed(fields.fullPrice);
  if (!name || fullPrice <= 0) return undefined;
  const makingCost = typed(fields.fullCost) || usualMakingCost(fullPrice);
  const stockQty = typed(fields.plates);
  return {
    name,
    category: fields.category,
    isVeg: fields.isVeg,
    supportsHalf: fields.supportsHalf,
    halfPrice: fields.supportsHalf ? typed(fields.halfPrice) || usualHalfPrice(fullPrice) : undefined,
    halfMakingCost: fields.supportsHalf ? typed(fields.halfCost) || dishCost({ makingCost }, "HALF") : undefined,
    fullPrice,
    fullMakingCost: makingCost,
    makingCost,
    stockQty,
    isAvailable: stockQty > 0 && fields.isAvailable,
    imageUrl: fields.photo,
    foodIcon: fields.foodIcon || suggestFoodIcon(name, fields.category),
  };
}

/**
 * What an edit changes. Plates that nobody recounted and a switch that nobody touched stay out of it: the counter goes
 * on selling while the form is open, and what it sold must not come back as stock.
 */
export function dishChanges(before: DishFields, after: DishFields): Partial<DishInput> | undefined {
  const dish = dishOfFields(after);
  if (!dish || before.plates !== after.plates) return dish;
  const { stockQty: _, ...changes } = dish;
  if (before.isAvailable !== after.isAvailable) return changes;
  const { isAvailable: __, ...others } = changes;
  return others;
}
