/** What came in and what went out, over the counter's books and the posted vouchers together. */
import { drawerUser, type ExpenseDraft } from "../../../engines/expenses/index.ts";
import { dmy, toLocalDateKey } from "../../../shared/days.ts";
import { roundRupee, sumOf } from "../../../shared/money.ts";
import { DukanStoreEngine, isCounterBillCounted } from "../../../utils/dukanStoreEngine/index.ts";
import { isBillCountedInTotals, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

const shownDays = 10;

export function businessSummary(businessId: string, vouchers: readonly ExpenseDraft[]) {
  const counter = DukanStoreEngine.getState(businessId);
  const restaurant = RestaurantOmniEngine.getState(businessId);
  const sales = [
    ...counter.bills.filter(isCounterBillCounted).map((bill) => [bill.createdAt, bill.grandTotal] as const),
    ...restaurant.bills.filter(isBillCountedInTotals).map((bill) => [bill.createdAt, bill.grossTotal] as const),
  ];
  const posted = vouchers.filter(
    ({ status, createdByUserId }) => status === "COMPLETED" && createdByUserId !== drawerUser,
  );
  const expenses = [
    ...counter.expenses.map((expense) => [expense.createdAt, expense.amount] as const),
    ...restaurant.kitchenExpenses.map((expense) => [expense.createdAt, expense.amount] as const),
    ...posted.map((voucher) => [voucher.expenseDate, voucher.grandTotal] as const),
  ];
  const amountOf = ([, amount]: readonly [string, number]) => amount;
  const totalSales = roundRupee(sumOf(sales, amountOf));
  const totalExpenses = roundRupee(sumOf(expenses, amountOf));

  const days = new Map<string, { sales: number; expenses: number }>();
  const add = (records: typeof sales, field: "sales" | "expenses") => {
    for (const [time, amount] of records) {
      const day = toLocalDateKey(time);
      const sums = days.get(day) ?? { sales: 0, expenses: 0 };
      sums[field] += amount;
      days.set(day, sums);
    }
  };
  add(sales, "sales");
  add(expenses, "expenses");
  return {
    totalSales,
    totalExpenses,
    netProfit: totalSales - totalExpenses,
    billCount: sales.length,
    pettyCount: counter.expenses.length + restaurant.kitchenExpenses.length,
    days: [...days.entries()]
      .sort(([a], [b]) => a.localeCompare(b))
      .slice(-shownDays)
      .map(([day, sums]) => ({
        date: dmy(`${day}T12:00:00`).slice(0, -5),
        sales: roundRupee(sums.sales),
        expenses: roundRupee(sums.expenses),
      })),
  };
}
