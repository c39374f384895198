/** What a guest has picked and not yet sent. */
import { billTotals, COUNTERS } from "../../shared/bill.ts";
import { isInCategory } from "../../ui/dishes/isDishFound.ts";
import { sellsHalf } from "../../utils/restaurantOmniEngine/lines.ts";
import type { DishPortion } from "../../utils/restaurantOmniEngine/types.ts";
import type { GuestOrder, PublicDish, PublicTableMenu } from "./requests.ts";

export interface CartLine {
  dishId: string;
  name: string;
  portion: DishPortion;
  unitPrice: number;
  qty: number;
  isVeg: boolean;
}

export type Cart = readonly CartLine[];

export const portionWords: Record<DishPortion, string> = { HALF: "Half", FULL: "Full" };

type Plates = Pick<CartLine, "dishId" | "portion" | "qty">;

const isSame = (a: Omit<Plates, "qty">, b: Omit<Plates, "qty">): boolean =>
  a.dishId === b.dishId && a.portion === b.portion;

export const lineOf = (dish: PublicDish, portion: DishPortion): CartLine => ({
  dishId: dish.id,
  name: dish.name,
  portion,
  unitPrice: priceOf(dish, portion),
  qty: 1,
  isVeg: dish.isVeg,
});

const priceOf = (dish: PublicDish, portion: DishPortion): number =>
  Number(portion === "HALF" && sellsHalf(dish) ? dish.halfPrice : dish.fullPrice) || 0;

/** The cart with so many plates more; a line without plates leaves it. */
export function withPlates(cart: Cart, line: CartLine, more = line.qty): Cart {
  const there = cart.find((other) => isSame(other, line));
  if (!there) return more > 0 ? [...cart, { ...line, qty: more }] : cart;
  return cart.map((other) => (other === there ? { ...there, qty: there.qty + more } : other)).filter(hasPlates);
}

const hasPlates = ({ qty }: CartLine): boolean => qty > 0;

/** What is left of the cart when these plates are ordered already. */
export const without = (cart: Cart, ordered: readonly Plates[]): Cart =>
  cart.map((line) => ({ ...line, qty: line.qty - platesOf(ordered, line.dishId, line.portion) })).filter(hasPlates);

export const joined = (cart: Cart, more: Cart): Cart => more.reduce((sum, line) => withPlates(sum, line), cart);
export const cartOf = (order: GuestOrder): Cart => joined([], order.items);

export function platesOf(lines: readonly Plates[], dishId: string, portion: DishPortion): number {
  let plates = 0;
  for (const line of lines) if (isSame(line, { dishId, portion })) plates += line.qty;
  return plates;
}

export const countOf = (lines: readonly { qty: number }[]): number => lines.reduce((sum, { qty }) => sum + qty, 0);
type Gst = PublicTableMenu["restaurant"]["gst"];

/** What the till will ask for. */
export const estimateOf = (cart: Cart, gst: Gst) =>
  billTotals(
    cart.map(({ unitPrice, qty }) => ({ price: unitPrice, quantity: qty })),
    { gst },
    COUNTERS.toTheRupee,
  );

/** The bill will carry the menu's prices of now, so the cart does too. */
export function withPricesOf(cart: Cart, menu: readonly PublicDish[]): Cart {
  const dishes = new Map(menu.map((dish) => [dish.id, dish]));
  return cart.map((line) => {
    const dish = dishes.get(line.dishId);
    return dish ? { ...line, unitPrice: priceOf(dish, line.portion) } : line;
  });
}

/** The dishes of a category whose name or category holds the text that was typed. */
export function findDishes(menu: readonly PublicDish[], category: string, typed: string): readonly PublicDish[] {
  const text = typed.trim().toLowerCase();
  if (category === "All" && !text) return menu;
  return menu.filter(
    (dish) => isInCategory(dish, category) && `${dish.name}\n${dish.category}`.toLowerCase().includes(text),
  );
}
