/** The drawer of any evening: what lay in it in the morning, what was taken out of it whole, and what was left. */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { cashLeftBy, clearedFrom, type DrawerBook, type DrawerOfDay, drawerOfDay } from "../../utils/closing/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { isRestaurant } from "./besideTables.ts";
import { counterSummary } from "./money.ts";

export const drawerOn = (businessId: string, day: DayKey): DrawerOfDay =>
  isRestaurant(businessId) ? drawerOfTables(businessId, day) : drawerOfCounter(businessId, day);

export const drawerOfCounter = (businessId: string, day: DayKey): DrawerOfDay =>
  drawerOfDay(day, counterDrawer(businessId), counterSummary(businessId).netCashBalance);

export const drawerOfTables = (businessId: string, day: DayKey): DrawerOfDay =>
  drawerOfDay(day, tablesDrawer(businessId), RestaurantOmniEngine.getCarriedGallaBalance(businessId).carriedGallaCash);

/** What its owner took out of the drawer each time that he emptied it. */
export const clearancesOf = (businessId: string): { at: string; amount: number }[] =>
  isRestaurant(businessId)
    ? clearedFrom(tablesDrawer(businessId), RestaurantOmniEngine.getCarriedGallaBalance(businessId).carriedGallaCash)
    : clearedFrom(counterDrawer(businessId), counterSummary(businessId).netCashBalance);

function counterDrawer(businessId: string): DrawerBook {
  const cash = (from: DayKey, to: DayKey, after?: string) => {
    const { bills, expenses, payments, moneyIn, other } = DukanStoreEngine.getFigures(from, to, businessId, after);
    return bills.cash + payments.cash + moneyIn.all + other.cash - expenses.cash;
  };
  return bookOf(DukanStoreEngine.getState(businessId).gallaClearances, cash);
}

function tablesDrawer(businessId: string): DrawerBook {
  const cash = (from: DayKey, to: DayKey, after?: string) => {
    const figures = RestaurantOmniEngine.getFigures(businessId, from, to, after);
    const { bills, expenses, recovered, moneyIn, other, events, vendors, staff } = figures;
    const came = bills.cash + recovered.cash + moneyIn.all + other.cash + events.cash;
    return came - expenses.cash - vendors.cash - staff.cash;
  };
  const books = RestaurantOmniEngine.getState(businessId);
  return bookOf(books.gallaClearances, cash, (time) => cashLeftBy(books, time));
}

const bookOf = (
  clearances: readonly { clearedAt: string }[],
  cash: (from: DayKey, to: DayKey, after?: string) => number,
  leftBy: (time: string) => number = () => 0,
): DrawerBook => ({
  clearances: clearances.map(({ clearedAt }) => clearedAt),
  dayOf: (time: string) => toLocalDateKey(time),
  cashOn: cash,
  cashAfter: (time: string) => cash(toLocalDateKey(time), toLocalDateKey(time), time) + leftBy(time),
});
