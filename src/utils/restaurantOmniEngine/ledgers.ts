/** Sums over the years' lists, kept up to date bill by bill, so that drawer and dashboard answer at once. */
import { DayLedger } from "../../shared/dayLedger.ts";
import { cashOfBill, cashOfExpense, cashOfKhataEntry } from "./merge/drawerCash.ts";
import { isBillCountedInTotals } from "./merge/khata.ts";
import type { Clearable, KhataEntry } from "./merge/types.ts";
import type { KitchenExpense, RestaurantBill, RestaurantGallaMoneyIn, RestaurantOmniState } from "./types.ts";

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
      cash: whenCounted(cashOfBill),
      pendingCash: (bill) => (bill.approvalStatus === "PENDING_APPROVAL" ? cashOfBill(bill) : 0),
    },
    countsFrom,
  ),
  expenses: new DayLedger(
    (expense: KitchenExpense) => expense.createdAt,
    {
      all: (expense) => expense.amount,
      cash: cashOfExpense,
    },
    countsFrom,
  ),
  khata: new DayLedger((entry: KhataEntry) => entry.dateIso, { cash: cashOfKhataEntry }, countsFrom),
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
