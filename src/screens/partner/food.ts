/** How food is shown everywhere in the portal. */
import type { FoodType } from "../../engines/partnerMenu/index.ts";
import { formatInr } from "../../shared/money.ts";
import type { VegKind } from "../../ui/kit/figures/VegMark.tsx";

export const vegKinds: Record<FoodType, VegKind> = { VEG: "veg", NON_VEG: "nonVeg", EGG: "egg", VEGAN: "vegan" };

export const paise = (amount: number): string => formatInr(amount, "paise");

/** "DINE_IN" reads "DINE IN". */
export const spaced = (code: string): string => code.replace("_", " ");
