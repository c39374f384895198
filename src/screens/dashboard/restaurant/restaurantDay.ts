/** One day of a restaurant, from its counted bills and its kitchen's spending. */
import { type DayKey, madeOn } from "../../../shared/days.ts";
import { roundRupee, sumOf } from "../../../shared/money.ts";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import {
  creditOfBill,
  isBillCountedInTotals,
  type KitchenExpense,
  partOfBill,
  type RestaurantBill,
  type RestaurantOmniState,
  resolveKitchenExpensePaymentMode,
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
    expenses: ofDay(books.kitchenExpenses, selected),
  };
}

export function restaurantFigures(bills: readonly RestaurantBill[], expenses: readonly KitchenExpense[]) {
  const sales = sumOf(bills, (bill) => bill.grossTotal);
  const spent = sumOf(expenses, ({ amount }) => amount);
  const profit = sales - sumOf(bills, (bill) => bill.makingCostTotal) - spent;
  const cashExpenses = expenses.filter((expense) => resolveKitchenExpensePaymentMode(expense) === "CASH");
  return {
    count: bills.length,
    sales,
    cash: sumOf(bills, (bill) => partOfBill(bill, "CASH")),
    upi: sumOf(bills, (bill) => partOfBill(bill, "UPI")),
    card: sumOf(bills, (bill) => partOfBill(bill, "CARD")),
    udhaar: sumOf(bills, creditOfBill),
    spent,
    spentInCash: sumOf(cashExpenses, ({ amount }) => amount),
    profit,
    marginPercent: sales > 0 ? roundRupee((profit / sales) * 100) : 0,
  };
}

export type PlatformTab = "ALL" | "ZOMATO" | "SWIGGY";

/** An online order that names no platform counts as Zomato's. */
export const platformOf = (bill: RestaurantBill): "ZOMATO" | "SWIGGY" =>
  resolveOnlineOrderPlatform(bill) === "SWIGGY" ? "SWIGGY" : "ZOMATO";
