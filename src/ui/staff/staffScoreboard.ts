/** Who rang up and spent how much today, over the counter's and the restaurant's books together. */
import { type DayKey, madeOn } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { type DukanState, isCounterBillCounted } from "../../utils/dukanStoreEngine/index.ts";
import { isBillCountedInTotals, type RestaurantOmniState } from "../../utils/restaurantOmniEngine/index.ts";

export interface ScoreboardRow {
  label: string;
  billsCount: number;
  salesTotal: number;
  expensesTotal: number;
}

type Signed = { actorLabel?: string; createdByName?: string; addedByName?: string };

export function staffScoreboard(
  restaurant: Pick<RestaurantOmniState, "bills" | "kitchenExpenses">,
  counter: Pick<DukanState, "bills" | "expenses">,
  today: DayKey,
): ScoreboardRow[] {
  const rows = new Map<string, ScoreboardRow>();
  const rowOf = ({ actorLabel, createdByName, addedByName }: Signed): ScoreboardRow => {
    const label = (actorLabel || createdByName || addedByName || "").trim() || "Admin";
    const row = rows.get(label) ?? { label, billsCount: 0, salesTotal: 0, expensesTotal: 0 };
    rows.set(label, row);
    return row;
  };
  const addBill = (bill: Signed, total: number) => {
    const row = rowOf(bill);
    row.billsCount += 1;
    row.salesTotal += Number(total) || 0;
  };
  const addExpense = (expense: Signed & { amount: number }) => {
    rowOf(expense).expensesTotal += Number(expense.amount) || 0;
  };
  for (const bill of madeOn(restaurant.bills, today)) if (isBillCountedInTotals(bill)) addBill(bill, bill.grossTotal);
  madeOn(restaurant.kitchenExpenses, today).forEach(addExpense);
  for (const bill of madeOn(counter.bills, today)) if (isCounterBillCounted(bill)) addBill(bill, bill.grandTotal);
  madeOn(counter.expenses, today).forEach(addExpense);
  return [...rows.values()].sort((a, b) => b.salesTotal - a.salesTotal);
}

/** "12 Bills · ₹8,400" */
export const scoreText = ({ billsCount, salesTotal }: ScoreboardRow): string =>
  `${billsCount} Bills · ${formatInr(salesTotal)}`;
