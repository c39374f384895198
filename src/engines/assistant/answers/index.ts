/** Puts figures into words without a model: every number in an answer stands in the context that it was given. */
import type { AiDataContext, AiIntent, AiProviderReply, AiResponseProvider } from "../types.ts";
import { onlineStoreAnswer, restaurantAnswer } from "./channels.ts";
import { actionAnswer, deniedAnswer, welcomeAnswer } from "./general.ts";
import { cashFlowAnswer, gstAnswer } from "./money.ts";
import { anomalyAnswer, forecastAnswer, healthAnswer } from "./outlook.ts";
import { receivablesAnswer, supplierAnswer } from "./people.ts";
import { inventoryAnswer } from "./stock.ts";
import { branchAnswer, expenseAnswer, profitAnswer, salesAnswer } from "./trade.ts";

const answers: Readonly<Partial<Record<AiIntent, (context: AiDataContext) => AiProviderReply>>> = {
  SALES_QUERY: salesAnswer,
  BRANCH_QUERY: branchAnswer,
  PROFIT_QUERY: profitAnswer,
  INVENTORY_QUERY: inventoryAnswer,
  RECEIVABLE_QUERY: receivablesAnswer,
  CUSTOMER_QUERY: receivablesAnswer,
  PURCHASE_QUERY: supplierAnswer,
  SUPPLIER_QUERY: supplierAnswer,
  PAYABLE_QUERY: supplierAnswer,
  EXPENSE_QUERY: expenseAnswer,
  CASH_FLOW_QUERY: cashFlowAnswer,
  BUSINESS_HEALTH_QUERY: healthAnswer,
  ANOMALY_QUERY: anomalyAnswer,
  FORECAST_QUERY: forecastAnswer,
  GST_QUERY: gstAnswer,
  ONLINE_STORE_QUERY: onlineStoreAnswer,
  RESTAURANT_QUERY: restaurantAnswer,
  SAFE_ACTION_REQUEST: () => actionAnswer,
};

export class DeterministicAiProvider implements AiResponseProvider {
  readonly type = "MOCK";
  readonly name = "Tolvenu Authoritative Intelligence Engine";

  async generateResponse(query: string, context: AiDataContext, intent: AiIntent): Promise<AiProviderReply> {
    if (!context.hasAccess) return deniedAnswer(context);
    return answers[intent]?.(context) ?? welcomeAnswer(context, query);
  }
}
