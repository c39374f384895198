/** Sums over the years' lists, kept up to date bill by bill, so that drawer and dashboard answer at once. */
import { DayLedger } from "../../shared/dayLedger.ts";
import { isBillCountedInTotals, partOfBill } from "./merge/khata.ts";
import type { Clearable, KhataEntry } from "./merge/types.ts";
import { isZomatoSwiggyOrderBill, resolveKitchenExpensePaymentMode } from "./paidBy.ts";
import type { KitchenExpense, RestaurantBill, RestaurantGallaMoneyIn, RestaurantOmniState } from "./types.ts";

/** Online orders are paid out by the platform. */
const cashOf = (bill: RestaurantBill): number => (isZomatoSwiggyOrderBill(bill) ? 0 : partOfBill(bill, "CASH"));

const whenCounted = (amountOf: (bill: RestaurantBill) => number) => (bill: RestaurantBill) =>
  isBillCountedInTotals(bill) ? amountOf(bill) : 0;

const countsFrom = (record: Clearable) => record.countsFrom;

const newLedgers = () => ({
  bills: new DayLedger(
    (bill: RestaurantBill) => bill.createdAt,
    {
      count: whenCounted(() => 1),
      selling: whenCounted((bill) => bill.grossTotal),
      making: whenCounted((bill) => bill.makingCostTotal),
      cash: whenCounted(cashOf),
      pendingCash: (bill) => (bill.approvalStatus === "PENDING_APPROVAL" ? cashOf(bill) : 0),
    },
    countsFrom,
  ),
  expenses: new DayLedger(
    (expense: KitchenExpense) => expense.createdAt,
    {
      all: (expense) => expense.amount,
      cash: (expense) => (resolveKitchenExpensePaymentMode(expense) === "CASH" ? expense.amount : 0),
    },
    countsFrom,
  ),
  // Recoveries come from the khata's entries, so that those of a deleted account stay in the drawer.
  khata: new DayLedger(
    (entry: KhataEntry) => entry.dateIso,
    { cash: (entry) => (entry.kind === "RECOVERY" && entry.shown?.mode === "CASH" ? entry.paid : 0) },
    countsFrom,
  ),
  moneyIn: new DayLedger(
    (entry: RestaurantGallaMoneyIn) => entry.createdAt,
    { cash: (entry) => entry.amount },
    countsFrom,
  ),
});

const known = new Map<string, ReturnType<typeof newLedgers>>();

export function ledgersOf(state: RestaurantOmniState) {
  const ledgers = known.get(state.businessId) ?? newLedgers();
  known.set(state.businessId, ledgers);
  return {
    bills: ledgers.bills.follow(state.bills),
    expenses: ledgers.expenses.follow(state.kitchenExpenses),
    khata: ledgers.khata.follow(state.khataEntries ?? []),
    moneyIn: ledgers.moneyIn.follow(state.gallaMoneyInEntries),
  };
}
