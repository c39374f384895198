/** Which records move cash in the restaurant's drawer, and how much. Each of them is in it until a clearance names it. */
import { isZomatoSwiggyOrderBill, resolveKitchenExpensePaymentMode } from "../paidBy.ts";
import type { KitchenExpense, RestaurantBill, RestaurantGallaMoneyIn } from "../types.ts";
import { isBillCountedInTotals, partOfBill } from "./khata.ts";
import type { Rec } from "./records.ts";
import type { KhataEntry } from "./types.ts";

/** Online orders are paid out by the platform. */
export const cashOfBill = (bill: RestaurantBill): number =>
  isZomatoSwiggyOrderBill(bill) ? 0 : partOfBill(bill, "CASH");

export const cashOfExpense = (expense: KitchenExpense): number =>
  resolveKitchenExpensePaymentMode(expense) === "CASH" ? expense.amount : 0;

/** Recoveries come from the khata's entries, so that those of a deleted account stay in the drawer. */
export const cashOfKhataEntry = ({ kind, shown, paid }: KhataEntry): number =>
  kind === "RECOVERY" && shown?.mode === "CASH" ? paid : 0;

export const cashLists = ["bills", "kitchenExpenses", "khataEntries", "gallaMoneyInEntries"] as const;
export type CashList = (typeof cashLists)[number];

const intoDrawer: Record<CashList, (record: never) => number> = {
  bills: (bill: RestaurantBill) => (isBillCountedInTotals(bill) ? cashOfBill(bill) : 0),
  kitchenExpenses: (expense: KitchenExpense) => -cashOfExpense(expense),
  khataEntries: cashOfKhataEntry,
  gallaMoneyInEntries: ({ amount }: RestaurantGallaMoneyIn) => amount,
};

/** What a record brought into the drawer; less than nothing when it took cash out. */
export const cashInto = (list: CashList, record: Rec): number => intoDrawer[list](record as never) || 0;
