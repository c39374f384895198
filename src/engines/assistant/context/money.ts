import { sumOf } from "../../../shared/money.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { isRestaurant } from "../../account/besideTables.ts";
import { counterSummary } from "../../account/money.ts";
import { profitIn } from "../../account/profit.ts";
import { analyzeCashFlow, analyzeGst, spending } from "../../analytics/cashAndTax.ts";
import { sameDaysBefore } from "../../analytics/comparison.ts";
import { buildExpenseReport } from "../../reports/expenses.ts";
import type { DateRange } from "../../reports/periods.ts";
import { flowsOf, moneyIn, signedAmount } from "../../reports/records.ts";
import type { Group } from "./group.ts";

/** What the shop itself costs, filed as in the report of its kharcha. */
const costsByCategory = (businessId: string, { startDate, endDate }: DateRange) =>
  buildExpenseReport({ businessId, preset: "CUSTOM", startDate, endDate }).byCategory;

export const expenses = {
  rights: ["expense.view", "reports.view", "finance.ledger.view"],
  refusal: "You do not have permission to view operating expenses.",
  source: {
    sourceEngine: "Expense Engine",
    sourceMetric: "Operational Expense Voucher Register",
    reportLink: "expense-report",
  },
  read({ businessId, period }) {
    const before = sameDaysBefore(period);
    const earlier = new Map(costsByCategory(businessId, before).map((row) => [row.categoryId, row.grandTotal]));
    return {
      totalExpenses: profitIn(businessId, period.startDate, period.endDate).runningCosts,
      previousExpenses: profitIn(businessId, before.startDate, before.endDate).runningCosts,
      categoryBreakdown: costsByCategory(businessId, period).map(
        ({ categoryId, categoryName: category, grandTotal: amount }) => ({
          category,
          amount,
          previousAmount: earlier.get(categoryId) ?? 0,
        }),
      ),
    };
  },
} as const satisfies Group;

/** Cash as it came in; the rest came by UPI, card and bank. */
function cashReceived(businessId: string, period: DateRange): number {
  const flowOf = flowsOf(businessId);
  return sumOf(
    moneyIn(businessId, period).filter(
      (movement) => movement.accountType === "CASH" && !spending.has(flowOf(movement)),
    ),
    signedAmount,
  );
}

const drawerNow = (businessId: string): number =>
  isRestaurant(businessId)
    ? RestaurantOmniEngine.getCarriedGallaBalance(businessId).carriedGallaCash
    : counterSummary(businessId).netCashBalance;

export const cashFlow = {
  rights: ["finance.cash.view", "finance.bank.view", "reports.financial.view"],
  refusal: "You do not have permission to view cash flow and liquidity statements.",
  source: {
    sourceEngine: "Cash Flow Intelligence",
    sourceMetric: "Cash Inflow / Outflow Summary",
    reportLink: "cash-flow",
  },
  isReport: true,
  read({ businessId, period }) {
    const { totalInflow, totalOutflow, netCashFlow, estimatedCashInHand } = analyzeCashFlow(businessId, period);
    return {
      totalInflow,
      cashInflow: cashReceived(businessId, period),
      totalOutflow,
      netCashFlow,
      closingBalance: estimatedCashInHand,
      drawerBalance: drawerNow(businessId),
    };
  },
} as const satisfies Group;

export const gst = {
  rights: ["reports.financial.view", "reports.view"],
  refusal: "You do not have permission to view analytical GST figures.",
  source: {
    sourceEngine: "GST Analytical Engine",
    sourceMetric: "Output vs Input Tax Summary",
    reportLink: "gst-summary",
  },
  isReport: true,
  read({ businessId, period }) {
    const { outputGst, inputGst, netGstPayableEstimate } = analyzeGst(businessId, period);
    return {
      totalOutputGst: outputGst.total,
      totalInputGst: inputGst.totalInputTaxCredit,
      netPayableGst: netGstPayableEstimate,
      disclaimer: "Analytical summary only. Not an official government GST portal filing.",
    };
  },
} as const satisfies Group;
