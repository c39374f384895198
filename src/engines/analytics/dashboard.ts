/** Everything that the books say about a business in a period, put together in one call. */

import { nowIso } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { DEMO_BUSINESS_ID, getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { profitIn } from "../account/profit.ts";
import {
  type PeriodPreset,
  type ReportPeriod,
  resolveComparisonPeriod,
  resolveReportPeriod,
} from "../reports/periods.ts";
import { averageBill, salesIn } from "../reports/records.ts";
import { assertReportPermission, assertSameTenant } from "../reports/rights.ts";
import { analyzeCashFlow, analyzeGst } from "./cashAndTax.ts";
import { buildKpiCard, sameDaysBefore } from "./comparison.ts";
import { forecastSales, projectCashFlow } from "./forecasts.ts";
import { getIndustryKpiCards } from "./industryCards.ts";
import {
  buildAnalyticsAlerts,
  computeBusinessHealthScore,
  detectAnomalies,
  generateBusinessInsights,
} from "./judgement.ts";
import { analyzeProfitability } from "./profitability.ts";
import { analyzeCustomers, analyzeInventory, analyzePayables, analyzeReceivables } from "./standing.ts";
import { analyzePurchaseTrend, analyzeSalesTrend } from "./trends.ts";

export interface AnalyticsFilters {
  businessId?: string;
  preset?: PeriodPreset;
  startDate?: DayKey;
  endDate?: DayKey;
}

export type AnalyticsDashboard = ReturnType<typeof getAnalyticsDashboard>;

export function getAnalyticsDashboard(
  filters: AnalyticsFilters = {},
  userRole = "CLIENT_ADMIN",
  contextBusinessId = filters.businessId ?? DEMO_BUSINESS_ID,
) {
  const outlook = getOutlook(filters, userRole, contextBusinessId);
  const { businessId, period, comparisonPeriod, salesTrend, inventoryAlerts, ...judged } = outlook;
  const { profitability, cashFlow, receivables, payables, inventory } = judged;
  const now = { salesTrend, profitability, cashFlow, receivables, payables, inventory };
  return {
    businessId,
    businessName: getBusinessProfile(businessId)?.businessName || "Sample Retail Store",
    generatedAt: nowIso(),
    period,
    comparisonPeriod,
    salesTrend,
    inventoryAlerts,
    ...judged,
    kpis: kpisOf(now, businessId, comparisonPeriod),
    purchaseTrend: analyzePurchaseTrend(businessId, period, comparisonPeriod, salesTrend.growthPercentage),
    customers: analyzeCustomers(businessId),
    gst: analyzeGst(businessId, period),
    industryAnalytics: getIndustryKpiCards(businessId),
    alerts: buildAnalyticsAlerts(cashFlow, receivables, payables, inventoryAlerts),
  };
}

/** Only where it is going, for whoever asks for nothing else. */
export function getForecasts({ businessId = DEMO_BUSINESS_ID, ...asked }: AnalyticsFilters, userRole: string) {
  assertReportPermission(userRole, "reports.view");
  const cashFlow = analyzeCashFlow(businessId, resolveReportPeriod(asked.preset, asked.startDate, asked.endDate));
  return {
    salesForecast7Days: forecastSales(businessId, "7_DAYS"),
    salesForecast30Days: forecastSales(businessId, "30_DAYS"),
    cashForecast30Days: projectCashFlow(
      businessId,
      cashFlow,
      analyzeReceivables(businessId),
      analyzePayables(businessId),
    ),
  };
}

/** How the business does and where it is going, with the figures that this is judged by. */
export function getOutlook(
  { businessId = DEMO_BUSINESS_ID, preset, startDate, endDate }: AnalyticsFilters,
  userRole: string,
  contextBusinessId = businessId,
) {
  assertSameTenant(businessId, contextBusinessId);
  assertReportPermission(userRole, "reports.view");
  const period = resolveReportPeriod(preset, startDate, endDate);
  const comparisonPeriod = comparedWith(period);
  const salesTrend = analyzeSalesTrend(businessId, period, comparisonPeriod);
  const profitability = analyzeProfitability(businessId, period);
  const receivables = analyzeReceivables(businessId);
  const payables = analyzePayables(businessId);
  const cashFlow = analyzeCashFlow(businessId, period);
  const { inventory, alerts: inventoryAlerts } = analyzeInventory(businessId);
  return {
    businessId,
    period,
    comparisonPeriod,
    salesTrend,
    profitability,
    cashFlow,
    receivables,
    payables,
    inventory,
    inventoryAlerts,
    healthScore: computeBusinessHealthScore(profitability, cashFlow, receivables, payables, inventory, salesTrend),
    insights: generateBusinessInsights(salesTrend, profitability, cashFlow, receivables, inventory),
    anomalies: detectAnomalies(salesTrend, profitability, inventory),
    salesForecast7Days: forecastSales(businessId, "7_DAYS"),
    salesForecast30Days: forecastSales(businessId, "30_DAYS"),
    cashForecast30Days: projectCashFlow(businessId, cashFlow, receivables, payables),
  };
}

/** A month that has only begun is measured against the first days of the one before. */
function comparedWith(period: ReportPeriod): ReportPeriod {
  const { preset, label } = resolveComparisonPeriod(period);
  const { startDate, endDate } = sameDaysBefore(period);
  return { ...resolveReportPeriod("CUSTOM", startDate, endDate), preset, label };
}

interface Figures {
  salesTrend: ReturnType<typeof analyzeSalesTrend>;
  profitability: ReturnType<typeof analyzeProfitability>;
  cashFlow: ReturnType<typeof analyzeCashFlow>;
  receivables: ReturnType<typeof analyzeReceivables>;
  payables: ReturnType<typeof analyzePayables>;
  inventory: ReturnType<typeof analyzeInventory>["inventory"];
}

/** What stands now, such as dues and stock, has no figure of before: the books keep no picture of past days. */
function kpisOf(
  { salesTrend, profitability, cashFlow, ...standing }: Figures,
  businessId: string,
  before: ReportPeriod,
) {
  const profitBefore = analyzeProfitability(businessId, before);
  const cashBefore = analyzeCashFlow(businessId, before);
  const card = (
    key: string,
    label: string,
    value: number,
    previous: number | undefined,
    options?: Parameters<typeof buildKpiCard>[5],
  ) => buildKpiCard(key, label, value, previous, salesTrend.period.preset, options);
  const isWorse = { isPositiveImprovement: false };
  const percent = { isCurrency: false, unit: "%" };
  const soldIn = ({ startDate, endDate }: ReportPeriod) => profitIn(businessId, startDate, endDate);
  const sold = soldIn(salesTrend.period);
  const soldBefore = soldIn(before);
  const averageOf = (period: ReportPeriod) => averageBill(salesIn(businessId, period));
  const { receivables, payables, inventory } = standing;
  const profit = (key: string, label: string, field: ProfitField, options?: Parameters<typeof buildKpiCard>[5]) =>
    card(key, label, profitability[field], profitBefore[field], options);
  return {
    totalRevenue: card(
      ...(["total_revenue", "Gross Sales Revenue"] as const),
      sold.billedSales,
      soldBefore.billedSales,
    ),
    netRevenue: profit("net_revenue", "Net Revenue", "netRevenue"),
    grossProfit: profit("gross_profit", "Gross Profit", "grossProfit"),
    grossMargin: profit("gross_margin", "Gross Margin", "grossMarginPercentage", percent),
    operatingProfit: profit("operating_profit", "Operating Profit", "operatingProfit"),
    operatingMargin: profit("operating_margin", "Operating Margin", "operatingMarginPercentage", percent),
    operatingExpenses: profit("operating_expenses", "Operating Expenses", "operatingExpenses", isWorse),
    cashInflow: card("cash_inflow", "Cash Inflow", cashFlow.totalInflow, cashBefore.totalInflow),
    cashOutflow: card("cash_outflow", "Cash Outflow", cashFlow.totalOutflow, cashBefore.totalOutflow, isWorse),
    netCashFlow: card("net_cash_flow", "Net Cash Flow", cashFlow.netCashFlow, cashBefore.netCashFlow),
    receivables: card("receivables", "Total Receivables", receivables.totalReceivables, undefined, isWorse),
    payables: card("payables", "Total Payables", payables.totalPayables, undefined, isWorse),
    inventoryValuation: card("inventory_valuation", "Inventory Valuation", inventory.totalStockValuation, undefined),
    averageInvoiceValue: card(
      ...(["aiv", "Average Order Value"] as const),
      averageOf(salesTrend.period),
      averageOf(before),
    ),
    dsoDays: card("dso", "Days Sales Outstanding", receivables.dsoDays, undefined, {
      isCurrency: false,
      unit: "Days",
      isPositiveImprovement: false,
    }),
  };
}

type ProfitField =
  | "netRevenue"
  | "grossProfit"
  | "grossMarginPercentage"
  | "operatingProfit"
  | "operatingMarginPercentage"
  | "operatingExpenses";
