/** The drawer of any evening: what lay in it in the morning, what was taken out of it whole, and what was left. */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { type DrawerOfDay, drawerOfDay } from "../../utils/closing/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { isRestaurant } from "./besideTables.ts";
import "./money.ts";

export const drawerOn = (businessId: string, day: DayKey): DrawerOfDay =>
  isRestaurant(businessId) ? drawerOfTables(businessId, day) : drawerOfCounter(businessId, day);

export function drawerOfCounter(businessId: string, day: DayKey): DrawerOfDay {
  const cash = (from: DayKey, to: DayKey, after?: string) => {
    const { bills, expenses, payments, moneyIn, other } = DukanStoreEngine.getFigures(from, to, businessId, after);
    return bills.cash + payments.cash + moneyIn.all + other.cash - expenses.cash;
  };
  const { gallaClearances, netCashBalance } = DukanStoreEngine.getSummary(businessId);
  return drawerOfDay(day, bookOf(gallaClearances, cash), netCashBalance);
}

export function drawerOfTables(businessId: string, day: DayKey): DrawerOfDay {
  const cash = (from: DayKey, to: DayKey, after?: string) => {
    const figures = RestaurantOmniEngine.getFigures(businessId, from, to, after);
    const { bills, expenses, recovered, moneyIn, other, events, vendors, staff } = figures;
    const came = bills.cash + recovered.cash + moneyIn.all + other.cash + events.cash;
    return came - expenses.cash - vendors.cash - staff.cash;
  };
  const { gallaClearances } = RestaurantOmniEngine.getState(businessId);
  const { carriedGallaCash } = RestaurantOmniEngine.getCarriedGallaBalance(businessId);
  return drawerOfDay(day, bookOf(gallaClearances, cash), carriedGallaCash);
}

const bookOf = (
  clearances: readonly { clearedAt: string }[],
  cash: (from: DayKey, to: DayKey, after?: string) => number,
) => ({
  clearances: clearances.map(({ clearedAt }) => clearedAt),
  dayOf: (time: string) => toLocalDateKey(time),
  cashOn: cash,
  cashAfter: (time: string) => cash(toLocalDateKey(time), toLocalDateKey(time), time),
});
