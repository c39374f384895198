/** The one profit of a shop, of any days: what was sold without tax, less what the goods had cost, less what the shop itself cost. */
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { drawerUser } from "../expenses/drawerUser.ts";
import { type ExpensesState, readExpenses } from "../expenses/expenseBook.ts";
import { inPeriod } from "../reports/periods.ts";
import { tableFigures } from "./tables.ts";

interface Cost {
  day: DayKey;
  amount: number;
}

/** Posted vouchers that are no second paper for an expense of the drawer; one voided later is taken back on that day. */
const voucherCosts = oncePerVersion((drafts: ExpensesState["drafts"]) =>
  oncePerVersion((reversals: ExpensesState["reversals"]): readonly Cost[] => {
    const voidedOn = new Map(
      reversals.map(({ originalExpenseId, reversalDate }) => [originalExpenseId, toLocalDateKey(reversalDate)]),
    );
    return drafts
      .filter(
        ({ status, drawerEntryId, createdByUserId }) =>
          (status === "COMPLETED" || status === "VOIDED") && !drawerEntryId && createdByUserId !== drawerUser,
      )
      .flatMap(({ id, expenseDate, grandTotal }) => {
        const day = voidedOn.get(id);
        if (day === undefined) return [{ day: expenseDate, amount: grandTotal }];
        return [
          { day: expenseDate, amount: grandTotal },
          { day, amount: -grandTotal },
        ];
      });
  }),
);

export function profitIn(businessId: string, startDate: DayKey, endDate: DayKey) {
  const { bills, expenses } = DukanStoreEngine.getFigures(startDate, endDate, businessId);
  const tables = tableFigures(businessId, startDate, endDate);
  const isMeant = inPeriod({ startDate, endDate });
  const revenue = financialEngine.getRevenueEntries(businessId).filter(({ saleDate }) => isMeant(saleDate));
  const costs = financialEngine.getCogsEntries(businessId).filter(({ createdAt }) => isMeant(createdAt));
  const { drafts, reversals } = readExpenses(businessId);
  const vouchers = voucherCosts(drafts)(reversals).filter(({ day }) => startDate <= day && day <= endDate);
  const gst = roundPaise(bills.gst + tables.gst + sumOf(revenue, ({ totalTaxAmount }) => totalTaxAmount));
  const netRevenue = roundPaise(
    bills.sales - bills.gst + tables.sales - tables.gst + sumOf(revenue, (entry) => entry.netRevenue),
  );
  const goodsCost = roundPaise(bills.cost + tables.cost + sumOf(costs, ({ totalCost }) => totalCost));
  const runningCosts = roundPaise(expenses.running + tables.running + sumOf(vouchers, ({ amount }) => amount));
  const profit = roundPaise(netRevenue - goodsCost - runningCosts);
  return {
    gst,
    netRevenue,
    goodsCost,
    runningCosts,
    profit,
    marginPercent: netRevenue > 0 ? Math.round((profit / netRevenue) * 100) : 0,
  };
}
