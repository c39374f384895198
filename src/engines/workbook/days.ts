/** Bills and expenses as days, and days as totals; the same for live books and for what a file brings. */
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import { dayMarginRatio } from "../../utils/dukanStoreEngine/profit.ts";
import type { BusinessDataset, BusinessTotals, DailyBill, DailyResult } from "./types.ts";

export interface Spent {
  date: string;
  amount: number;
}

/** The day of a time in the shop's own clock; what has no time is of today. */
export const dayOrToday = (time: string | undefined | null): string => (time ? toLocalDateKey(time) : todayKey());

/** An amount as it stands in a book, where it may be missing or a text. */
export const money = (value: unknown): number => roundPaise(Number(value) || 0);

/** Of bills in a file, which tell no buying prices: the usual margin says what their goods had cost. */
export function buildDays(
  bills: readonly Pick<DailyBill, "date" | "total">[],
  expenses: readonly Spent[],
): DailyResult[] {
  const days = new Map<string, DailyResult>();
  const dayFor = (date: string): DailyResult => {
    let day = days.get(date);
    if (!day) {
      day = { date, billCount: 0, revenue: 0, cogs: 0, expenses: 0, netProfit: 0 };
      days.set(date, day);
    }
    return day;
  };
  for (const { date, total } of bills) {
    const day = dayFor(date);
    day.billCount += 1;
    day.revenue = money(day.revenue + total);
    day.cogs = money(day.cogs + total * (1 - dayMarginRatio));
  }
  for (const { date, amount } of expenses) {
    const day = dayFor(date);
    day.expenses = money(day.expenses + amount);
  }
  for (const day of days.values()) day.netProfit = money(day.revenue - day.cogs - day.expenses);
  return [...days.values()];
}

export const oldestFirst = (days: DailyResult[]): DailyResult[] =>
  days.sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0));

type Lists = Pick<
  BusinessDataset,
  "dailyBills" | "dailyPnl" | "customerUdhaari" | "vendorPayables" | "inventory" | "staffHisab"
>;

export function totalsOf(lists: Lists): BusinessTotals {
  const sum = <T>(list: readonly T[], amountOf: (row: T) => number) =>
    money(list.reduce((total, row) => total + amountOf(row), 0));
  const { dailyPnl: days } = lists;
  const totalSales = sum(days, ({ revenue }) => revenue);
  const totalCogs = sum(days, ({ cogs }) => cogs);
  const totalExpenses = sum(days, ({ expenses }) => expenses);
  return {
    totalBills: sum(days, ({ billCount }) => billCount),
    billedSales: sum(lists.dailyBills, ({ total }) => total),
    totalSales,
    totalCogs,
    totalExpenses,
    netProfit: money(totalSales - totalCogs - totalExpenses),
    totalUdhaariPending: sum(lists.customerUdhaari, ({ pendingUdhaari }) => pendingUdhaari),
    totalVendorDue: sum(lists.vendorPayables, ({ pendingDue }) => pendingDue),
    totalStockValue: sum(lists.inventory, ({ stockValue }) => stockValue),
    totalStaffPayable: sum(lists.staffHisab, ({ netPayable }) => netPayable),
  };
}

/** As the counter's own bills call it. */
export const modeOf = (payments: readonly { method?: string }[]): string =>
  payments.map(({ method }) => (method === "STORE_CREDIT" ? "UDHAAR" : method)).join("+");

/** "Tea x2, Samosa x1" */
export const itemsText = <T>(lines: readonly T[] | undefined, lineOf: (line: T) => [unknown, unknown]): string =>
  (lines ?? []).map((line) => lineOf(line).join(" x")).join(", ");
