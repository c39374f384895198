/** What a cashier's day has come to. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import {
  isBillCountedInTotals,
  type RestaurantBill,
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
  const cash = sumOf(bills, (bill) => paidIn(bill, "CASH"));
  const upi = sumOf(bills, (bill) => paidIn(bill, "UPI"));
  return {
    billCount: bills.length,
    cash,
    upi,
    collection: cash + upi,
    todayExpenses: sumOf(madeOn(books.kitchenExpenses, today), ({ amount }) => amount),
    totalPendingKhata: sumOf(books.khataCustomers, ({ totalUdhaar }) => totalUdhaar),
  };
}

/** Old bills carry no parts; they were paid whole in their mode. */
function paidIn(bill: RestaurantBill, mode: "CASH" | "UPI"): number {
  const { cashPaid, upiPaid, udhaarAmount, paymentMode, grossTotal } = bill;
  const hasParts = [cashPaid, upiPaid, udhaarAmount].some((part) => part !== undefined && part !== null);
  if (hasParts) return (mode === "CASH" ? cashPaid : upiPaid) ?? 0;
  return paymentMode === mode ? grossTotal : 0;
}
