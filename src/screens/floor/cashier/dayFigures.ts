/** What a cashier's day has come to. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import {
  isBillCountedInTotals,
  partOfBill,
  type RestaurantOmniState,
} from "../../../utils/restaurantOmniEngine/index.ts";

export interface CashierDayFigures {
  billCount: number;
  cash: number;
  upi: number;
  /** What the cashier took in; cards are settled by the bank. */
  collection: number;
  todayExpenses: number;
  totalPendingKhata: number;
}

export function cashierDayFigures(
  books: Pick<RestaurantOmniState, "bills" | "kitchenExpenses" | "khataCustomers">,
  today: DayKey,
): CashierDayFigures {
  const bills = madeOn(books.bills, today).filter(isBillCountedInTotals);
  const cash = sumOf(bills, (bill) => partOfBill(bill, "CASH"));
  const upi = sumOf(bills, (bill) => partOfBill(bill, "UPI"));
  return {
    billCount: bills.length,
    cash,
    upi,
    collection: cash + upi,
    todayExpenses: sumOf(madeOn(books.kitchenExpenses, today), ({ amount }) => amount),
    totalPendingKhata: sumOf(books.khataCustomers, ({ totalUdhaar }) => totalUdhaar),
  };
}
