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
import { startedAnewAt } from "../dayStart.ts";

/** After "Start New Day" only what came later counts, and only on that very day. */
export function dayRecords(books: RestaurantOmniState, day: BusinessDay) {
  const { selected } = day;
  const from = startedAnewAt(books.restaurantMeta, day);
  const ofDay = <T extends { createdAt: string }>(records: readonly T[], day: DayKey) =>
    madeOn(records, day).filter(({ createdAt }) => createdAt >= from);
  return {
    startedAt: from,
    bills: ofDay(books.bills, selected).filter(isBillCountedInTotals),
  };
}

/** With what was changed today of earlier days, and with the bills of the quick counter. */
export function restaurantFigures(businessId: string, day: BusinessDay) {
  const startedAt = startedAnewAt(RestaurantOmniEngine.getState(businessId).restaurantMeta, day);
  const figures = RestaurantOmniEngine.getFigures(businessId, day.selected, day.selected, startedAt);
  const { bills, expenses, other } = figures;
  return {
    count: bills.count + other.count,
    sales: roundPaise(bills.sales + other.sales),
    cash: roundPaise(bills.cash + other.cashSold),
    upi: roundPaise(bills.upi + other.upiSold),
    card: bills.card,
    udhaar: roundPaise(bills.udhaar + other.udhaar),
    spent: roundPaise(expenses.all - other.cashSpent - other.upiSpent),
    spentInCash: roundPaise(expenses.cash - other.cashSpent),
  };
}

export type PlatformTab = "ALL" | "ZOMATO" | "SWIGGY";

/** An online order that names no platform counts as Zomato's. */
export const platformOf = (bill: RestaurantBill): "ZOMATO" | "SWIGGY" =>
  resolveOnlineOrderPlatform(bill) === "SWIGGY" ? "SWIGGY" : "ZOMATO";
