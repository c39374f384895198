import type { PettyExpense } from "./types.ts";

/** What of its price usually remains of goods whose buying price nobody typed; every other profit is worked out. */
export const dayMarginRatio = 0.24;

/** The goods are in the margin already: a sack of sugar bought today is no second cost of what today sold. */
export const isGoodsBought = ({ category }: Pick<PettyExpense, "category">): boolean => category === "SAMAN_PURCHASE";
