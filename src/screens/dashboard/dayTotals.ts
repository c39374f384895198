/**
 * Sales and expenses of each day, for months and charts. The ledgers look only at what changed since the last time,
 * so a new bill costs the same in the shop's tenth year.
 */

import { DayLedger } from "../../shared/dayLedger.ts";
import { addDays, type DayKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import {
  DukanStoreEngine,
  isCounterBillCounted,
  isGoodsBought,
  type PettyExpense,
  type QuickBill,
} from "../../utils/dukanStoreEngine/index.ts";

export interface DayTotal {
  day: DayKey;
  sales: number;
  expenses: number;
  /** What of the expenses bought goods. */
  goods: number;
}

const createBook = () => ({
  bills: sumsByDay<QuickBill>((bill) => (isCounterBillCounted(bill) ? bill.grandTotal : 0)),
  expenses: sumsByDay<PettyExpense>(({ amount }) => amount),
  goods: sumsByDay<PettyExpense>((expense) => (isGoodsBought(expense) ? expense.amount : 0)),
});
const books = new Map<string, ReturnType<typeof createBook>>();

function sumsByDay<Entry extends { createdAt: string }>(amountOf: (entry: Entry) => number) {
  const ledger = new DayLedger((entry: Entry) => entry.createdAt, { amount: amountOf });
  // A day's list stays the same object until something of that day changes.
  const sumOfDay = oncePerVersion((entries: readonly Entry[]) => ledger.sums(entries).amount);
  return (list: readonly Entry[]) => {
    ledger.follow(list);
    return (day: DayKey): number => sumOfDay(ledger.on(day));
  };
}

/** From one day to another, both included, oldest first. */
export function dayTotals(businessId: string, from: DayKey, to: DayKey): DayTotal[] {
  const state = DukanStoreEngine.getState(businessId);
  const book = books.get(businessId) ?? createBook();
  books.set(businessId, book);
  const salesOn = book.bills(state.bills);
  const [expensesOn, goodsOn] = [book.expenses(state.expenses), book.goods(state.expenses)];
  const totals: DayTotal[] = [];
  for (let day = from; day <= to; day = addDays(day, 1)) {
    totals.push({ day, sales: salesOn(day), expenses: expensesOn(day), goods: goodsOn(day) });
  }
  return totals;
}

/** Of the calendar month that a day lies in, whole: an entry dated ahead counts as well. */
export function monthTotals(businessId: string, today: DayKey): Omit<DayTotal, "day"> {
  const days = dayTotals(businessId, `${today.slice(0, 7)}-01`, `${today.slice(0, 7)}-31`);
  const sum = (figure: "sales" | "expenses" | "goods") =>
    roundPaise(days.reduce((total, day) => total + day[figure], 0));
  return { sales: sum("sales"), expenses: sum("expenses"), goods: sum("goods") };
}
