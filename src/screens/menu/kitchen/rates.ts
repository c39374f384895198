/** Today's rates as typed on the rate sheet, and what they change. An emptied field keeps the old rate. */
import { parseAmount } from "../../../shared/money.ts";
import { dishCost, type MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";

/** What somebody typed into a dish's row; a field that nobody touched is missing. */
export interface TypedRates {
  full?: string;
  half?: string;
  cost?: string;
}

export type DishRates = Pick<MenuDish, "fullPrice" | "halfPrice" | "fullMakingCost" | "makingCost">;

const rateOf = <Old>(typed: string | undefined, old: Old): number | Old =>
  typed?.trim() ? Math.max(0, parseAmount(typed)) : old;

/** None when the row says what the dish costs already. */
export function dishRates(dish: MenuDish, typed: TypedRates): DishRates | undefined {
  const cost = dishCost(dish, "FULL");
  const fullPrice = rateOf(typed.full, dish.fullPrice);
  const halfPrice = dish.supportsHalf ? rateOf(typed.half, dish.halfPrice) : dish.halfPrice;
  const makingCost = rateOf(typed.cost, cost);
  if (fullPrice === dish.fullPrice && halfPrice === dish.halfPrice && makingCost === cost) return undefined;
  return { fullPrice, halfPrice, fullMakingCost: makingCost, makingCost };
}

/** The materials whose rate was typed and not left empty. */
export const materialRates = (typed: Readonly<Record<string, string>>): { materialId: string; lastRate: string }[] =>
  Object.entries(typed).flatMap(([materialId, lastRate]) => (lastRate.trim() ? [{ materialId, lastRate }] : []));
