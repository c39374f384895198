/** What a cashier's day has come to. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import {
  isBillCountedInTotals,
  type RestaurantOmniState,
  recordFigures,
} from "../../../utils/restaurantOmniEngine/index.ts";

export interface CashierDayFigures {
  billCount: number;
  cash: number;
  upi: number;
  card: number;
  /** What the cashier took in, in any way. */
  collection: number;
  todayExpenses: number;
}

export function cashierDayFigures(
  books: Pick<RestaurantOmniState, "bills" | "kitchenExpenses">,
  today: DayKey,
): CashierDayFigures {
  const bills = madeOn(books.bills, today).filter(isBillCountedInTotals);
  const paid = recordFigures.billFigures;
  const cash = sumOf(bills, paid.cash);
  const upi = sumOf(bills, paid.upi);
  const card = sumOf(bills, paid.card);
  return {
    billCount: bills.length,
    cash,
    upi,
    card,
    collection: cash + upi + card,
    todayExpenses: sumOf(madeOn(books.kitchenExpenses, today), ({ amount }) => amount),
  };
}
