import { roundPaise } from "../../../shared/money.ts";
import type { Figures } from "../context/group.ts";
import type { cashFlow, gst } from "../context/money.ts";
import type { AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, figure, rupees } from "./words.ts";

export function cashFlowAnswer({ metrics, periodLabel: period }: AiDataContext): AiProviderReply {
  const { totalInflow = 0, totalOutflow = 0, cashInflow, drawerBalance, ...more }: Figures<typeof cashFlow> = metrics;
  const { netCashFlow = roundPaise(totalInflow - totalOutflow), closingBalance } = more;
  const purses =
    cashInflow === undefined
      ? ""
      : `(${rupees(cashInflow)} in cash, ${rupees(roundPaise(totalInflow - cashInflow))} by UPI, card and bank)`;
  return {
    content: blocks(
      `💵 **Cash Flow & Liquidity Summary (${period})**`,
      [
        figure("Total Inflow (Collections & Sales)", rupees(totalInflow), purses),
        figure("Total Outflow (Expenses & Purchases)", rupees(totalOutflow)),
        figure("Net Cash Flow", rupees(netCashFlow)),
        figure("Current Closing Liquidity", rupees(closingBalance)),
        drawerBalance !== undefined && figure("Cash in the Galla Now", rupees(drawerBalance)),
      ],
      "*Note: Real-time cash book and verified bank contra transactions.*",
    ),
    suggestedQuestions: [
      "What are our 30-day cash projections?",
      "How much receivables are overdue?",
      "What were today's total sales?",
    ],
  };
}

export function gstAnswer({ metrics, periodLabel: period }: AiDataContext): AiProviderReply {
  const { totalOutputGst = 0, totalInputGst = 0, ...more }: Figures<typeof gst> = metrics;
  const { netPayableGst = Math.max(0, roundPaise(totalOutputGst - totalInputGst)) } = more;
  return {
    content: blocks(
      `🏛️ **GST Analytical Summary (${period})**`,
      [
        figure("Total Output GST (Sales Tax)", rupees(totalOutputGst)),
        figure("Input Tax Credit (ITC on Purchases)", rupees(totalInputGst)),
        figure("Estimated Net GST Payable", rupees(netPayableGst)),
      ],
      "⚠️ *Notice: This is an internal analytical estimation from completed invoices. It is NOT an official government tax filing or legal advice.*",
    ),
    suggestedQuestions: [
      "What was our total sales revenue this month?",
      "What is our gross profit?",
      "Show operational expenses",
    ],
  };
}
