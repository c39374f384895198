import { nowMs } from "../../../shared/clock.ts";
import { roundRupee } from "../../../shared/money.ts";
import { isMeasured, quantitiesText } from "../../../shared/units.ts";
import type { Figures } from "../context/group.ts";
import type { expenses } from "../context/money.ts";
import type { profit, sales } from "../context/sales.ts";
import type { AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, growth, percent, plain, rupees } from "./words.ts";

/** "75 units", "4.5 Kg" */
const sold = (quantity: number, unit: string): string =>
  isMeasured(unit) ? quantitiesText([{ quantity, unit }]) : `${quantity} units`;

export function salesAnswer({ metrics, periodLabel: period, branchName }: AiDataContext): AiProviderReply {
  const { totalRevenue = 0, totalInvoices = 0, quantitySold = "0", ...more }: Figures<typeof sales> = metrics;
  const { topProducts = [] } = more;
  const average = more.averageInvoiceValue ?? (totalInvoices > 0 ? roundRupee(totalRevenue / totalInvoices) : 0);
  return {
    content: blocks(
      `📊 **Sales Summary for ${period} (${branchName})**`,
      [
        figure("Gross Sales Revenue", rupees(totalRevenue), besideBefore(period, more)),
        ...(more.givenBack ? [figure("Purana wapas", rupees(0 - more.givenBack))] : []),
        figure("Completed Invoices", `${totalInvoices} orders`),
        figure("Average Order Value (AOV)", rupees(average)),
        figure("Units Sold", quantitySold),
      ],
      topProducts.length > 0
        ? [
            "**Top Performing Items:**",
            ...topProducts.map(
              ({ name, revenue, unitsSold: quantity, unit }, at) =>
                `• ${at + 1}. **${plain(name)}** — ${rupees(revenue)} (${sold(quantity, unit)})`,
            ),
          ]
        : [],
      "*Source: the shop's sales reports.*",
    ),
    suggestedQuestions: [
      "Which products are selling fastest?",
      "What was our gross profit for this period?",
      "Which customers have outstanding dues?",
    ],
    actionProposal: {
      actionId: `act_${nowMs()}`,
      actionType: "NAVIGATE_TO_REPORT",
      title: "View Detailed Sales Report",
      description: "Open full sales trend charts, day-by-day analysis and payment mode breakdown.",
      requiredPermission: "reports.view",
      parameters: { reportKey: "sales-trend", period },
      previewData: { revenue: totalRevenue, invoices: totalInvoices },
      isDangerous: false,
      confirmationRequired: false,
      status: "PROPOSED",
    },
  };
}

/** Nothing can be told from nothing, and a day that has only begun would always seem to fall. */
function besideBefore(period: string, { previousRevenue, growthPercentage }: Figures<typeof sales>): string {
  if (previousRevenue === 0) return "";
  if (period !== "TODAY") return growth(growthPercentage);
  return previousRevenue === undefined ? "" : `(${rupees(previousRevenue)} in the whole of yesterday)`;
}

/** No branch has takings of its own in the books. */
export function branchAnswer(context: AiDataContext): AiProviderReply {
  const { totalRevenue = 0, branchSummary = [] }: Figures<typeof sales> = context.metrics;
  return {
    content: blocks(
      `🏬 **Branches of ${plain(context.businessName)}**`,
      branchSummary.map(
        ({ name, code, city }) => `• **${plain(name)}** (${[code, plain(city)].filter(Boolean).join(", ")})`,
      ),
      [figure(`Sales of the whole business, ${context.periodLabel}`, rupees(totalRevenue))],
    ),
    suggestedQuestions: ["What was today's sales revenue?", "Which products are low in stock?"],
  };
}

export function profitAnswer({ metrics, periodLabel: period, branchName }: AiDataContext): AiProviderReply {
  const found: Figures<typeof profit> = metrics;
  const { topMarginProducts = [] } = found;
  return {
    content: blocks(
      `📈 **Profitability & Margins for ${period} (${branchName})**`,
      [
        figure("Net Revenue", rupees(found.netRevenue)),
        figure("Gross Profit", rupees(found.grossProfit), `(${percent(found.grossMarginPercentage)} Gross Margin)`),
        figure("Operating Expenses", rupees(found.operatingExpenses)),
        figure(
          "Operating Profit",
          rupees(found.operatingProfit),
          `(${percent(found.operatingMarginPercentage)} Operating Margin)`,
        ),
      ],
      topMarginProducts.length > 0
        ? [
            "**Highest Margin Products:**",
            ...topMarginProducts.map(
              ({ name, margin, profit }, at) =>
                `• ${at + 1}. **${plain(name)}** — ${percent(margin)} (${rupees(profit)})`,
            ),
          ]
        : [],
      "*Note: Profit is computed authoritatively by subtracting verified COGS and operating expenses from net revenues.*",
    ),
    suggestedQuestions: [
      "Which expenses increased this month?",
      "What is our business health score?",
      "Show me cash flow projections",
    ],
  };
}

export function expenseAnswer({ metrics, periodLabel: period, branchName }: AiDataContext): AiProviderReply {
  const { totalExpenses, previousExpenses, categoryBreakdown = [] }: Figures<typeof expenses> = metrics;
  const before = (amount = 0) => `(${rupees(amount)} in the previous period)`;
  return {
    content: blocks(
      `💳 **Operational Expenses for ${period} (${branchName})**`,
      [figure("Total Logged Expenses", rupees(totalExpenses), previousExpenses ? before(previousExpenses) : "")],
      categoryBreakdown.length > 0
        ? [
            "**Expense Breakdown by Category:**",
            ...categoryBreakdown.map(
              ({ category, amount, previousAmount }) =>
                `• **${plain(category)}**: ${rupees(amount)}${previousAmount ? ` ${before(previousAmount)}` : ""}`,
            ),
          ]
        : [],
      "*Source: Expense Voucher Register.*",
    ),
    suggestedQuestions: [
      "What was our operating profit this month?",
      "How much cash did we collect today?",
      "Show business health score",
    ],
  };
}
