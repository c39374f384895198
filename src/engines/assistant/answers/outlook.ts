import { roundRupee } from "../../../shared/money.ts";
import type { Figures } from "../context/group.ts";
import type { outlook } from "../context/outlook.ts";
import type { AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, plain, rupees } from "./words.ts";

type Outlook = Figures<typeof outlook>;

const judged = [
  ["profitability", "Profitability"],
  ["cashFlow", "Cash Flow & Liquidity"],
  ["receivables", "Receivables Health"],
  ["inventory", "Inventory Turnover"],
  ["revenueGrowth", "Growth Trajectory"],
] as const;

export function healthAnswer({ metrics }: AiDataContext): AiProviderReply {
  const { healthScore, healthGrade, healthDimensions }: Outlook = metrics;
  const suggestedQuestions = [
    "What are the main business anomalies detected?",
    "What is the 30-day sales forecast?",
    "Which products have highest profit margins?",
  ];
  if (healthScore === undefined) {
    const content = blocks(
      "🏆 **Business Health Score**",
      "There is no score yet: the books have no sale from which it could follow.",
    );
    return { content, suggestedQuestions };
  }
  return {
    content: blocks(
      `🏆 **Business Health Score: ${healthScore}/100 (Grade: ${healthGrade})**`,
      judged.map(([key, name]) => {
        const dimension = healthDimensions?.[key];
        return dimension && figure(name, `${dimension.percentage}/100`, `— ${dimension.rationale}`);
      }),
    ),
    suggestedQuestions,
  };
}

export function anomalyAnswer({ metrics, periodLabel: period }: AiDataContext): AiProviderReply {
  const { anomalies = [], insights = [] }: Outlook = metrics;
  return {
    content: blocks(
      `🔎 **Unusual Figures, ${period}**`,
      anomalies.length > 0
        ? anomalies.map(({ reason }) => `• ${reason}`)
        : ["✅ Nothing unusual was found in the books of this period."],
      insights.length > 0
        ? ["**What the figures say:**", ...insights.map(({ description }) => `• ${description}`)]
        : [],
    ),
    suggestedQuestions: ["What is our business health score?", "What was our total sales revenue this month?"],
  };
}

export function forecastAnswer({ metrics }: AiDataContext): AiProviderReply {
  const { salesForecast7Days: week, salesForecast30Days: month, cashForecast30Days: cash }: Outlook = metrics;
  const seven = week?.forecastValue ?? 0;
  const isKnown = !!month && month.method !== "INSUFFICIENT_DATA";
  return {
    content: blocks(
      "🔮 **Predictive Sales Forecast (Estimates)**",
      isKnown
        ? [
            figure("7-Day Projected Revenue", rupees(seven), `(Avg: ${rupees(roundRupee(seven / 7))}/day)`),
            figure("30-Day Projected Revenue", rupees(month.forecastValue)),
            figure("Model Confidence", month.confidenceLevel, `(${plain(month.statusNotes)})`),
          ]
        : ["There are not enough sales in the books for a forecast yet."],
      cash
        ? [
            figure(
              "30-Day Projected Cash",
              rupees(cash.projectedClosingCash),
              `(${rupees(cash.openingCash)} now, ${rupees(cash.projectedInflowReceivables)} of dues expected, ${rupees(cash.projectedOutflowPayables + cash.projectedRecurringExpenses)} to be paid)`,
            ),
          ]
        : [],
      "⚠️ *Disclaimer: Projections are mathematical estimates based on past sales trends and do not guarantee future performance.*",
    ),
    suggestedQuestions: [
      "What is our 30-day cash projection?",
      "Which products are low in stock?",
      "What is our current business health score?",
    ],
  };
}
