/** One day of a restaurant, from its counted bills and its kitchen's spending. */
import { type DayKey, madeOn, toLocalDateKey } from "../../../shared/days.ts";
import { roundPaise } from "../../../shared/money.ts";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { changedBills, givenBack } from "../../../utils/lateChanges.ts";
import {
  isBillCountedInTotals,
  lateChangesIn,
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

/** Given back that day for bills of earlier ones, here and at the quick counter. */
function refundsOn(businessId: string, day: DayKey, after: string) {
  const { lateChanges, otherMoney } = RestaurantOmniEngine.getState(businessId);
  const isMeant = (time: string) => time > after && toLocalDateKey(time) === day;
  return givenBack(changedBills(lateChangesIn(lateChanges ?? none), madeOn(otherMoney ?? none, day), isMeant));
}
const none: never[] = [];

function figuresOf(businessId: string, day: DayKey, after = "") {
  const figures = RestaurantOmniEngine.getFigures(businessId, day, day, after);
  const { bills, expenses, other } = figures;
  const refunded = refundsOn(businessId, day, after);
  return {
    count: bills.count + other.count,
    sales: roundPaise(bills.sales + other.sales + refunded("sales")),
    refunds: refunded("sales"),
    cash: roundPaise(bills.cash + other.cashSold + refunded("cash")),
    upi: roundPaise(bills.upi + other.upiSold + refunded("upi")),
    card: roundPaise(bills.card + refunded("card")),
    udhaar: roundPaise(bills.udhaar + other.udhaar + refunded("udhaar")),
    spent: roundPaise(expenses.all + other.kharcha),
    spentInCash: roundPaise(expenses.cash + other.kharchaInCash),
  };
}

export type PlatformTab = "ALL" | "ZOMATO" | "SWIGGY";

/** An online order that names no platform counts as Zomato's. */
export const platformOf = (bill: RestaurantBill): "ZOMATO" | "SWIGGY" =>
  resolveOnlineOrderPlatform(bill) === "SWIGGY" ? "SWIGGY" : "ZOMATO";
