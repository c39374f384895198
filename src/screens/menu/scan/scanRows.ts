/** Dishes read from a menu card, corrected by hand, and what importing them will do to the menu. */
import { usualMakingCost } from "../../../shared/dishPrices.ts";
import { suggestFoodIcon } from "../../../shared/foodIcons.ts";
import { parseAmount, roundRupee } from "../../../shared/money.ts";
import { nameKey } from "../../../shared/phones.ts";
import type { MenuDish, MenuImportItem } from "../../../utils/restaurantOmniEngine/index.ts";
import { isSameCategory } from "../dishes/menuRules.ts";

/** A dish as the scan found it. */
export interface ScannedItem {
  name?: string;
  category?: string;
  isVeg?: boolean;
  supportsHalf?: boolean;
  halfPrice?: number | null;
  fullPrice?: number | null;
  makingCost?: number;
  fullMakingCost?: number;
  foodIcon?: string;
}

export interface ScanRow {
  id: string;
  name: string;
  category: string;
  isVeg: boolean;
  supportsHalf: boolean;
  halfPrice: string;
  fullPrice: string;
  makingCost: string;
  foodIcon: string;
}

const firstCategory = "Main Course";

export const rowsOfScan = (
  items: readonly ScannedItem[],
  scannedAt: number,
  categories: readonly string[],
): ScanRow[] =>
  items.map((item, place) => {
    const name = (item.name ?? "").trim();
    const printed = (item.category ?? "").trim() || firstCategory;
    // A card prints "STARTERS" for what the shop calls "Starters".
    const category = categories.find((known) => isSameCategory(known, printed)) ?? printed;
    const fullPrice = item.fullPrice || 150;
    return {
      id: `scan_${scannedAt}_${place}`,
      name,
      category,
      isVeg: !!item.isVeg,
      supportsHalf: !!item.supportsHalf && !!item.halfPrice,
      halfPrice: item.halfPrice ? String(item.halfPrice) : "",
      fullPrice: String(fullPrice),
      makingCost: String(item.makingCost || item.fullMakingCost || usualMakingCost(fullPrice)),
      foodIcon: item.foodIcon || suggestFoodIcon(name, category),
    };
  });

/** A corrected price takes the assumed cost along; a typed one stays. */
export function withFullPrice(row: ScanRow, fullPrice: string): Partial<ScanRow> {
  const assumed = (price: string) => String(usualMakingCost(parseAmount(price)));
  return row.makingCost === assumed(row.fullPrice) ? { fullPrice, makingCost: assumed(fullPrice) } : { fullPrice };
}

/** What the menu's import takes; none for a row without a name or a full price. */
export function itemOfRow(row: ScanRow): (MenuImportItem & { name: string; fullPrice: number }) | undefined {
  const name = row.name.trim();
  const category = row.category.trim() || firstCategory;
  const fullPrice = parseAmount(row.fullPrice);
  const halfPrice = parseAmount(row.halfPrice);
  const cost = parseAmount(row.makingCost);
  if (!name || fullPrice <= 0) return undefined;
  const supportsHalf = row.supportsHalf && halfPrice > 0;
  return {
    name,
    category,
    isVeg: row.isVeg,
    supportsHalf,
    ...(supportsHalf && { halfPrice }),
    fullPrice,
    ...(cost > 0 && { fullMakingCost: cost, makingCost: cost }),
    foodIcon: row.foodIcon || suggestFoodIcon(name, category),
  };
}

export type NewRates = Partial<Pick<MenuDish, "fullPrice" | "halfPrice" | "supportsHalf">>;

export type RowPlan =
  | { is: "new"; item: MenuImportItem }
  /** The dish is on the menu and costs something else there. */
  | { is: "rates"; dish: MenuDish; rates: NewRates }
  | { is: "known"; dish: MenuDish }
  /** The card names it a second time. */
  | { is: "twice" }
  | { is: "incomplete" };

/**
 * Row by row what an import does. No dish comes onto the menu twice: one of the same name is the same dish, first the
 * one in the same category, then one that the shop keeps elsewhere. Two dishes of one name in two categories stay two.
 */
export function importPlan(rows: readonly ScanRow[], menu: readonly MenuDish[]): RowPlan[] {
  const items = rows.map(itemOfRow);
  const firstPlace = new Map<string, number>();
  const isRepeated = items.map((item, place) => {
    if (!item) return false;
    const key = `${nameKey(item.category)}\n${nameKey(item.name)}`;
    if (!firstPlace.has(key)) firstPlace.set(key, place);
    return firstPlace.get(key) !== place;
  });

  const free = new Map<string, MenuDish[]>();
  for (const dish of menu) free.set(nameKey(dish.name), [...(free.get(nameKey(dish.name)) ?? []), dish]);
  const known = new Map<number, MenuDish>();
  const match = (isMatch: (dish: MenuDish, item: MenuImportItem) => boolean) =>
    items.forEach((item, place) => {
      if (!item || isRepeated[place] || known.has(place)) return;
      const namesakes = free.get(nameKey(item.name)) ?? [];
      const dish = namesakes.find((namesake) => isMatch(namesake, item));
      if (!dish) return;
      known.set(place, dish);
      namesakes.splice(namesakes.indexOf(dish), 1);
    });
  match((dish, item) => isSameCategory(dish.category, item.category));
  match(() => true);

  return items.map((item, place) => {
    if (!item) return { is: "incomplete" };
    if (isRepeated[place]) return { is: "twice" };
    const dish = known.get(place);
    if (!dish) return { is: "new", item };
    const rates = newRates(dish, item);
    return rates ? { is: "rates", dish, rates } : { is: "known", dish };
  });
}

/** A card that prints one price says nothing about half plates. */
function newRates(dish: MenuDish, { fullPrice, halfPrice }: MenuImportItem): NewRates | undefined {
  const full = Math.max(1, roundRupee(fullPrice ?? 0));
  const half = halfPrice && Math.max(1, roundRupee(halfPrice));
  const isHalfNew = !!half && (!dish.supportsHalf || dish.halfPrice !== half);
  if (full === dish.fullPrice && !isHalfNew) return undefined;
  return { fullPrice: full, ...(isHalfNew && { supportsHalf: true, halfPrice: half }) };
}

export const countPlans = (plans: readonly RowPlan[], is: RowPlan["is"]): number =>
  plans.filter((plan) => plan.is === is).length;
