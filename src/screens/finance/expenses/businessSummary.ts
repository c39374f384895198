/** What came in and what went out, over the counter's books and the posted vouchers together. */
import { drawerUser, type ExpenseDraft } from "../../../engines/expenses/index.ts";
import { dmy, toLocalDateKey } from "../../../shared/days.ts";
import { oncePerVersion } from "../../../shared/lists.ts";
import { roundRupee, sumOf } from "../../../shared/money.ts";
import { DukanStoreEngine, isCounterBillCounted } from "../../../utils/dukanStoreEngine/index.ts";
import { isBillCountedInTotals, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

const shownDays = 10;

type Amount = readonly [time: string, amount: number];

/** Sums and days of years of bills, looked through once for each change and not for each letter typed on the screen. */
function sumsOf(records: readonly Amount[]) {
  const days = new Map<string, number>();
  for (const [time, amount] of records) {
    const day = toLocalDateKey(time);
    days.set(day, (days.get(day) ?? 0) + amount);
  }
  return { count: records.length, total: sumOf(records, ([, amount]) => amount), days };
}
const counterSales = oncePerVersion((bills: ReturnType<typeof DukanStoreEngine.getState>["bills"]) =>
  sumsOf(bills.filter(isCounterBillCounted).map((bill) => [bill.createdAt, bill.grandTotal])),
);
const restaurantSales = oncePerVersion((bills: ReturnType<typeof RestaurantOmniEngine.getState>["bills"]) =>
  sumsOf(bills.filter(isBillCountedInTotals).map((bill) => [bill.createdAt, bill.grossTotal])),
);

export function businessSummary(businessId: string, vouchers: readonly ExpenseDraft[]) {
  const counter = DukanStoreEngine.getState(businessId);
  const restaurant = RestaurantOmniEngine.getState(businessId);
  const sales = [counterSales(counter.bills), restaurantSales(restaurant.bills)];
  const posted = vouchers.filter(
    ({ status, createdByUserId }) => status === "COMPLETED" && createdByUserId !== drawerUser,
  );
  const expenses = sumsOf([
    ...counter.expenses.map((expense) => [expense.createdAt, expense.amount] as const),
    ...restaurant.kitchenExpenses.map((expense) => [expense.createdAt, expense.amount] as const),
    ...posted.map((voucher) => [voucher.expenseDate, voucher.grandTotal] as const),
  ]);
  const totalSales = roundRupee(sumOf(sales, ({ total }) => total));
  const totalExpenses = roundRupee(expenses.total);

  const days = new Map<string, { sales: number; expenses: number }>();
  const add = (sums: ReturnType<typeof sumsOf>, field: "sales" | "expenses") => {
    for (const [day, amount] of sums.days) {
      const there = days.get(day) ?? { sales: 0, expenses: 0 };
      there[field] += amount;
      days.set(day, there);
    }
  };
  for (const each of sales) add(each, "sales");
  add(expenses, "expenses");
  return {
    totalSales,
    totalExpenses,
    netProfit: totalSales - totalExpenses,
    billCount: sumOf(sales, ({ count }) => count),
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
