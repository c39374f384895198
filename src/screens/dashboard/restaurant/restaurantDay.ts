/** One day of a restaurant, from its counted bills and its kitchen's spending. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { roundPaise } from "../../../shared/money.ts";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import {
  isBillCountedInTotals,
  type RestaurantBill,
  RestaurantOmniEngine,
  type RestaurantOmniState,
  resolveOnlineOrderPlatform,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { startedAnewAt, yesterdayGoesOnUntil } from "../dayStart.ts";

/** After "Start New Day" only what came later counts today; what came before it stands with yesterday until midnight. */
export function dayRecords(books: RestaurantOmniState, day: BusinessDay) {
  const { selected, today } = day;
  const from = startedAnewAt(books.restaurantMeta, day);
  const until = yesterdayGoesOnUntil(books.restaurantMeta, day);
  const bills = [
    ...(until ? madeOn(books.bills, today).filter(({ createdAt }) => createdAt < until) : []),
    ...madeOn(books.bills, selected).filter(({ createdAt }) => createdAt >= from),
  ];
  return { startedAt: from, bills: bills.filter(isBillCountedInTotals) };
}

/** With what was changed today of earlier days, and with the bills of the quick counter. */
export function restaurantFigures(businessId: string, day: BusinessDay) {
  const { restaurantMeta } = RestaurantOmniEngine.getState(businessId);
  const figures = figuresOf(businessId, day.selected, startedAnewAt(restaurantMeta, day));
  const until = yesterdayGoesOnUntil(restaurantMeta, day);
  if (!until) return figures;
  const whole = figuresOf(businessId, day.today);
  const later = figuresOf(businessId, day.today, until);
  const fields = Object.keys(figures) as (keyof typeof figures)[];
  const sums = fields.map((field) => [field, roundPaise(figures[field] + whole[field] - later[field])]);
  return Object.fromEntries(sums) as typeof figures;
}

function figuresOf(businessId: string, day: DayKey, after = "") {
  const { expenses, other } = RestaurantOmniEngine.getFigures(businessId, day, day, after);
  return {
    ...RestaurantOmniEngine.getSales(businessId, day, after),
    spent: roundPaise(expenses.all + other.kharcha),
    spentInCash: roundPaise(expenses.cash + other.kharchaInCash),
  };
}

export type PlatformTab = "ALL" | "ZOMATO" | "SWIGGY";

/** An online order that names no platform counts as Zomato's. */
export const platformOf = (bill: RestaurantBill): "ZOMATO" | "SWIGGY" =>
  resolveOnlineOrderPlatform(bill) === "SWIGGY" ? "SWIGGY" : "ZOMATO";
