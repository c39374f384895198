/** What the figures say: a score out of a hundred, what to do next, what is unusual, and what needs the owner. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundPaise, statementInr } from "../../shared/money.ts";
import type { CashFlowAnalysis } from "./cashAndTax.ts";
import type { ProfitabilityAnalysis } from "./profitability.ts";
import type { InventoryAlert, InventoryAnalysis, PayablesAnalysis, ReceivablesAnalysis } from "./standing.ts";
import type { SalesTrend } from "./trends.ts";

const rupees = (amount: number): string => statementInr(amount, "upToThree");

export type HealthStatus = "STRONG" | "ADEQUATE" | "NEEDS_ATTENTION" | "CRITICAL";

/**
 * One judged area ready for display. The percentage is the score against its own maximum, so 14 of
 * 20 shows as 70.
 */
export interface HealthDimension {
  dimension: string;
  score: number;
  maxScore: number;
  percentage: number;
  status: HealthStatus;
  rationale: string;
}

/**
 * What a judge function hands back before a status is put to it. A judge gives a strength at its
 * best level, a risk when something is wrong, and neither in between.
 */
interface Judged {
  score: number;
  rationale: string;
  strength?: string;
  risk?: string;
}

/** `strongFrom` and `adequateFrom` turn the score into a word. */
function dimensionOf(
  dimension: string,
  maxScore: number,
  { score, rationale }: Judged,
  strongFrom: number,
  adequateFrom = strongFrom,
  otherwise: HealthStatus = "NEEDS_ATTENTION",
): HealthDimension {
  // The higher bar is tested first. When adequateFrom is left out it equals strongFrom, so
  // ADEQUATE cannot be reached: payables with 4 points against a bar of 8 go straight to the
  // fallback word.
  const status = score >= strongFrom ? "STRONG" : score >= adequateFrom ? "ADEQUATE" : otherwise;
  return { dimension, score, maxScore, percentage: Math.round((score / maxScore) * 100), status, rationale };
}

export type BusinessHealthScore = ReturnType<typeof computeBusinessHealthScore>;

/**
 * Each area is judged from one analysis, and the points are added without further weighting. The
 * maxima passed to dimensionOf sum to 100, and each equals the best score of its judge; changing
 * one without the other would break the percentage and the scale of levelOf.
 */
export function computeBusinessHealthScore(
  profitability: ProfitabilityAnalysis,
  cashFlow: CashFlowAnalysis,
  receivables: ReceivablesAnalysis,
  payables: PayablesAnalysis,
  inventory: InventoryAnalysis,
  salesTrend: SalesTrend,
) {
  const growth = judgeGrowth(salesTrend.growthPercentage);
  const profit = judgeProfit(profitability.operatingMarginPercentage);
  const cash = judgeCash(cashFlow.netCashFlow);
  const credit = judgeReceivables(receivables.overduePercentage);
  const debts = judgePayables(payables.overduePercentage);
  const stock = judgeStock(inventory);
  const costs = judgeCosts(profitability.expenseRatioPercentage);
  // The order here is also the order in which strengths and risks are listed.
  const all = [growth, profit, cash, credit, debts, stock, costs];
  // The judges' lowest points add up to 34 and their highest to 100, so the total stays within
  // that range.
  const score = all.reduce((sum, one) => sum + one.score, 0);
  // A judge without a strength or risk gives an empty array, which flatMap drops, so the two lists
  // hold text only. Cash flow alone passes CRITICAL as its lowest status; the other areas stop at
  // NEEDS_ATTENTION.
  return {
    score,
    healthLevel: levelOf(score),
    dimensions: {
      revenueGrowth: dimensionOf("Revenue Growth", 15, growth, 12, 8),
      profitability: dimensionOf("Profitability", 20, profit, 16, 10),
      cashFlow: dimensionOf("Cash Flow", 15, cash, 12, 8, "CRITICAL"),
      receivables: dimensionOf("Receivables Control", 15, credit, 12, 8),
      payables: dimensionOf("Payables Discipline", 10, debts, 8),
      inventory: dimensionOf("Inventory Health", 10, stock, 8),
      expenseControl: dimensionOf("Expense Efficiency", 15, costs, 12),
    },
    strengths: all.flatMap(({ strength }) => strength ?? []),
    risks: all.flatMap(({ risk }) => risk ?? []),
    metricsUsed: {
      salesGrowth: salesTrend.growthPercentage,
      operatingMargin: profitability.operatingMarginPercentage,
      netCashFlow: cashFlow.netCashFlow,
      overdueReceivablesPercent: receivables.overduePercentage,
      outOfStockItems: inventory.outOfStockCount,
    },
    calculatedAt: nowIso(),
  };
}

function levelOf(score: number): "EXCELLENT" | "HEALTHY" | "WATCH" | "RISK" | "CRITICAL" {
  // Bounds belong to the better level and are tested from the top down: 70 is HEALTHY, 69 is
  // WATCH.
  if (score >= 85) return "EXCELLENT";
  if (score >= 70) return "HEALTHY";
  if (score >= 55) return "WATCH";
  return score >= 40 ? "RISK" : "CRITICAL";
}

function judgeGrowth(growth: number): Judged {
  // Growth of exactly 15 is still stable, and so is a fall of exactly 10. The points 15, 10 and 5
  // meet the bars 12 and 8 as STRONG, ADEQUATE and NEEDS_ATTENTION.
  if (growth > 15) {
    const rationale = `Strong positive revenue growth (+${growth}%).`;
    return { score: 15, rationale, strength: "Rapidly expanding top-line revenue." };
  }
  if (growth >= -10) return { score: 10, rationale: "Stable sales velocity." };
  const rationale = `Revenue contracted by ${growth}%.`;
  return { score: 5, rationale, risk: "Declining sales revenue compared to baseline." };
}

function judgeProfit(margin: number): Judged {
  // Judged on the operating margin, after running costs. Here the bounds are inclusive: 20 earns
  // full points, 5 earns 14, and anything below earns 6, which a loss gets too.
  if (margin >= 20) {
    const rationale = `Exceptional operating profit margin of ${margin}%.`;
    return { score: 20, rationale, strength: "High margin operating efficiency." };
  }
  if (margin >= 5) return { score: 14, rationale: "Healthy operating margin." };
  const rationale = `Slim operating profit margin (${margin}%).`;
  return { score: 6, rationale, risk: "Compressed profit margins; review COGS or discounts." };
}

function judgeCash(net: number): Judged {
  // An absolute amount of money, not a share of turnover, so the same bar holds for small and
  // large shops. Exactly 50,000 earns 11, and breaking even still counts as positive.
  if (net > 50_000) {
    const rationale = "Robust liquidity cushion and strong cash buffer.";
    return { score: 15, rationale, strength: "Strong positive cash flow buffer." };
  }
  if (net >= 0) return { score: 11, rationale: "Positive net cash flow generation." };
  return { score: 4, rationale: `Negative net cash flow (${rupees(net)}).`, risk: "Cash outflows exceeding receipts." };
}

function judgeReceivables(late: number): Judged {
  // A higher percentage is worse here, so the order of the tests runs from bad to good. The middle
  // band, 15 to 40 inclusive, earns 12, which already meets the bar for STRONG; only the strength
  // text sets it apart from the best band.
  if (late > 40) {
    const rationale = `Elevated overdue receivables (${late}%).`;
    return { score: 5, rationale, risk: "High proportion of overdue customer credit." };
  }
  if (late >= 15) return { score: 12, rationale: "Controlled receivables exposure." };
  const rationale = "Prompt collection cycle with minimal aging past 30 days.";
  return { score: 15, rationale, strength: "High receivables collection rate." };
}

/**
 * Two outcomes only: up to and including 40% overdue earns full points, and beyond that 4. A
 * business that owes nothing overdue lands in the good branch.
 */
const judgePayables = (late: number): Judged =>
  late > 40
    ? {
        score: 4,
        rationale: "High overdue vendor balances.",
        risk: "Accumulating overdue supplier obligations.",
      }
    : {
        score: 10,
        rationale: "Vendor commitments managed within standard credit.",
        strength: "Supplier payables maintained in good standing.",
      };

function judgeStock({ outOfStockCount, negativeStockCount, deadStockProducts }: InventoryAnalysis): Judged {
  // A single negative balance is enough, while empty shelves count from the sixth product. This is
  // tested before dead stock, so when both apply only the stockouts are named.
  if (outOfStockCount > 5 || negativeStockCount > 0) {
    const rationale = `Stockouts (${outOfStockCount}) or negative balances (${negativeStockCount}) present.`;
    return { score: 4, rationale, risk: "Inventory stockouts or balance anomalies detected." };
  }
  // Five dead items are tolerated. The sixth costs half the points, and 5 of 10 lies below the bar
  // of 8.
  if (deadStockProducts.length > 5) {
    const rationale = `${deadStockProducts.length} items flagged as dead capital.`;
    return { score: 5, rationale, risk: "Capital tied up in non-moving stock." };
  }
  const strength = "Clean inventory turnover with zero negative stock.";
  return { score: 10, rationale: "Adequate inventory balance.", strength };
}

/**
 * Costs of up to 40% of net sales earn full points. With 6 of 15 beyond that, the percentage shown
 * is 40.
 */
const judgeCosts = (ratio: number): Judged =>
  ratio > 40
    ? {
        score: 6,
        rationale: `High operational overhead (${ratio}% of net sales).`,
        risk: "Elevated operating overhead ratio.",
      }
    : {
        score: 15,
        rationale: "Operating expenses proportionate to turnover.",
        strength: "Tight expense discipline relative to revenue.",
      };

/**
 * A piece of advice on one figure. Ids are fixed for each rule, so the same finding has the same
 * id on each run, and currentValue is text already formatted for reading.
 */
export interface BusinessInsight {
  id: string;
  category: "REVENUE" | "PROFIT" | "RECEIVABLES" | "CASH_FLOW" | "INVENTORY";
  type: "POSITIVE" | "WARNING" | "ACTIONABLE";
  impact: "HIGH" | "MEDIUM";
  title: string;
  description: string;
  metricName: string;
  currentValue: string;
  recommendation: string;
}

/**
 * The rules are independent and run in a fixed order, so several can fire at once, and the list is
 * empty when none does. Only the two growth rules exclude each other.
 */
export function generateBusinessInsights(
  { growthPercentage: growth }: SalesTrend,
  { grossMarginPercentage: margin, operatingProfit }: ProfitabilityAnalysis,
  { netCashFlow }: CashFlowAnalysis,
  { dsoDays }: ReceivablesAnalysis,
  { deadStockProducts: dead }: InventoryAnalysis,
): BusinessInsight[] {
  const insights: BusinessInsight[] = [];
  // Growth from -5 to 10 inclusive is left without remark. These limits are narrower than those in
  // judgeGrowth, so growth of 12% brings an insight while the score still calls it stable.
  if (growth > 10) {
    insights.push({
      id: "INS-REV-01",
      category: "REVENUE",
      type: "POSITIVE",
      impact: "HIGH",
      title: "Top-Line Revenue Momentum",
      description: `Sales revenue expanded by +${growth}% compared to the prior period.`,
      metricName: "Growth Rate",
      currentValue: `+${growth}%`,
      recommendation: "Maintain stock availability of top-selling SKUs to capture continuing consumer demand.",
    });
  } else if (growth < -5) {
    insights.push({
      id: "INS-REV-02",
      category: "REVENUE",
      type: "WARNING",
      impact: "HIGH",
      title: "Sales Velocity Contraction",
      description: `Revenue fell by ${growth}% over the comparison period.`,
      metricName: "Growth Rate",
      currentValue: `${growth}%`,
      recommendation: "Evaluate promotional pricing or review fast-depleting customer segments.",
    });
  }
  // Looks at the gross margin, before running costs, unlike judgeProfit, so a shop can be praised
  // here and still score low there.
  if (margin > 30) {
    insights.push({
      id: "INS-PRF-01",
      category: "PROFIT",
      type: "POSITIVE",
      impact: "MEDIUM",
      title: "Solid Gross Margin Retention",
      description: `Gross profit margin is strong at ${margin}%.`,
      metricName: "Gross Margin",
      currentValue: `${margin}%`,
      recommendation: "Identify top contributing product lines and expand supplier volume discounts.",
    });
  }
  // Exactly 45 days passes; the rule speaks from above that.
  if (dsoDays > 45) {
    insights.push({
      id: "INS-REC-01",
      category: "RECEIVABLES",
      type: "ACTIONABLE",
      impact: "HIGH",
      title: "Extended Days Sales Outstanding (DSO)",
      description: `Average collection duration is ${dsoDays} days, creating potential working capital lag.`,
      metricName: "DSO",
      currentValue: `${dsoDays} Days`,
      recommendation: "Send automated WhatsApp payment reminders to debtors past 30 days.",
    });
  }
  // Both conditions are needed: a loss with negative cash is no timing gap. The gap is profit less
  // cash flow, so a profit of 20,000 with a cash flow of -5,000 shows 25,000.
  if (netCashFlow < 0 && operatingProfit > 0) {
    insights.push({
      id: "INS-CSH-01",
      category: "CASH_FLOW",
      type: "WARNING",
      impact: "HIGH",
      title: "Profit vs Cash Timing Gap",
      description: `The business is profitable (${rupees(operatingProfit)}) but net cash flow is negative (${rupees(netCashFlow)}).`,
      metricName: "Cash Gap",
      currentValue: rupees(operatingProfit - netCashFlow),
      recommendation: "Accelerate overdue receivables collections and align supplier disbursement schedules.",
    });
  }
  if (dead.length > 0) {
    // Added up once and used for both the sentence and the metric, so the two agree.
    const value = rupees(dead.reduce((sum, { tiedUpCapital }) => sum + tiedUpCapital, 0));
    insights.push({
      id: "INS-INV-01",
      category: "INVENTORY",
      type: "ACTIONABLE",
      impact: "MEDIUM",
      title: "Tied-Up Working Capital in Non-Moving Stock",
      description: `${value} across ${dead.length} items has zero recorded sales in the period.`,
      metricName: "Dead Stock Value",
      currentValue: value,
      recommendation: "Initiate bundled discount offers or return slow inventory to supplier if permitted.",
    });
  }
  return insights;
}

/**
 * A figure that strays from what was expected. The difference is current less expected, so a drop
 * has a negative difference and a negative deviation.
 */
export interface AnalyticsAnomaly {
  id: string;
  anomalyType: "SALES_SPIKE" | "SALES_DROP" | "EXPENSE_SPIKE" | "UNUSUAL_STOCK_MOVEMENT";
  severity: "INFO" | "WARNING" | "CRITICAL";
  metric: string;
  currentValue: number;
  expectedValue: number;
  difference: number;
  percentageDeviation: number;
  reason: string;
  detectedAt: string;
}

/**
 * Daily sales are compared with their own average, while the expense ratio and the stock count are
 * held against fixed limits. Sales anomalies come first, in the order of the daily points.
 */
export function detectAnomalies(
  { dailyPoints }: SalesTrend,
  { expenseRatioPercentage: ratio }: ProfitabilityAnalysis,
  { negativeStockCount: negative }: InventoryAnalysis,
): AnalyticsAnomaly[] {
  // Taken once, so that everything found in one run carries the same time.
  const detectedAt = nowIso();
  const anomalies: AnalyticsAnomaly[] = [];
  // Days to come, and those before the shop's first sale, say nothing about what is usual.
  const opened = dailyPoints.findIndex(({ revenue }) => revenue > 0);
  // Without a day of revenue findIndex gives -1, which slice would read as the last element, hence
  // the empty list. Days without sales after the opening stay in and lower the average.
  const days = opened < 0 ? [] : dailyPoints.slice(opened).filter(({ dateKey }) => dateKey <= todayKey());
  // For an empty list this is 0 / 0, which is not a number; the length test in the loop keeps it
  // from being used.
  const average = days.reduce((sum, { revenue }) => sum + revenue, 0) / days.length;
  // Fewer than four days are too few to say what is usual, so nothing is compared.
  for (const { dateKey, label, revenue } of days.length > 3 ? days : []) {
    // Each day is part of the average it is held against. With four days of 100 and one of 1,000
    // the average is 280 and the bar 700, so the last day is a spike with a difference of 720 and
    // a deviation of 257.14%.
    const isSpike = average > 0 && revenue > 2.5 * average;
    // Small shops swing too much for this test, so the average must be above 1,000. A day without
    // any sales is not reported, since it may just be a closed day. With an average of 5,000, a
    // day between 0 and 1,000 is a drop.
    const isDrop = average > 1000 && revenue > 0 && revenue < 0.2 * average;
    if (!isSpike && !isDrop) continue;
    // The date in the id keeps the entries of different days apart.
    anomalies.push({
      ...(isSpike
        ? { id: `ANOM-SPIKE-${dateKey}`, anomalyType: "SALES_SPIKE", severity: "INFO" }
        : { id: `ANOM-DROP-${dateKey}`, anomalyType: "SALES_DROP", severity: "WARNING" }),
      metric: "Daily Revenue",
      currentValue: revenue,
      expectedValue: roundPaise(average),
      difference: roundPaise(revenue - average),
      percentageDeviation: roundPaise(((revenue - average) / average) * 100),
      reason: isSpike
        ? `Revenue on ${label} (${rupees(revenue)}) surged >250% over the period average.`
        : `Unusual sales drop on ${label} (${rupees(revenue)}) vs expected ₹${average.toFixed(0)}.`,
      detectedAt,
    });
  }
  // Reported above 50 but measured against 25, so a ratio of 60 gives a difference of 35 and a
  // deviation of 140%. The 25 also stands in the reason text and has to change with it.
  if (ratio > 50) {
    anomalies.push({
      id: "ANOM-EXP-01",
      anomalyType: "EXPENSE_SPIKE",
      severity: "WARNING",
      metric: "Expense Ratio",
      currentValue: ratio,
      expectedValue: 25,
      difference: roundPaise(ratio - 25),
      percentageDeviation: roundPaise(((ratio - 25) / 25) * 100),
      reason: `Operating expenses consumed ${ratio}% of net turnover (historical baseline: 25%).`,
      detectedAt,
    });
  }
  // The expected count is zero, by which nothing can be divided, so the deviation is set to 100
  // whatever the count.
  if (negative > 0) {
    anomalies.push({
      id: "ANOM-STK-01",
      anomalyType: "UNUSUAL_STOCK_MOVEMENT",
      severity: "CRITICAL",
      metric: "Negative Stock Count",
      currentValue: negative,
      expectedValue: 0,
      difference: negative,
      percentageDeviation: 100,
      reason: `${negative} products exhibit negative inventory balances without logged purchase entries.`,
      detectedAt,
    });
  }
  return anomalies;
}

/**
 * A warning that leads the reader on to a report. Value and threshold may be text with a unit, so
 * they are for showing and not for comparing.
 */
export interface AnalyticsAlert {
  id: string;
  type: "LOW_STOCK" | "NEGATIVE_STOCK" | "OVERDUE_RECEIVABLE" | "HIGH_PAYABLE" | "CASH_PRESSURE";
  severity: "INFO" | "WARNING" | "CRITICAL";
  title: string;
  description: string;
  metric: string;
  value: number | string;
  threshold?: number | string;
  period: "Current";
  createdAt: string;
  /** The report that tells more. */
  drillDownReportTab: "INVENTORY" | "RECEIVABLES" | "PAYABLES" | "CASH_FLOW";
}

/**
 * Stock alerts are carried over from those already found, and up to three on dues, debts and cash
 * are added behind them. The list is not sorted by severity.
 */
export function buildAnalyticsAlerts(
  { cashPressureLevel, netCashFlow }: CashFlowAnalysis,
  receivables: ReceivablesAnalysis,
  payables: PayablesAnalysis,
  inventoryAlerts: readonly InventoryAlert[],
): AnalyticsAlert[] {
  // Shared by the three alerts added below; stock alerts keep the time at which they were
  // detected.
  const now = { period: "Current", createdAt: nowIso() } as const;
  // The map makes a new array, so the pushes below leave the caller's list as it was. Types other
  // than NEGATIVE_STOCK become LOW_STOCK, while the title still shows the original type with
  // spaces for underscores.
  const alerts = inventoryAlerts.map(
    ({ id, type, severity, message, currentStock, threshold, detectedAt }): AnalyticsAlert => ({
      id,
      type: type === "NEGATIVE_STOCK" ? type : "LOW_STOCK",
      severity,
      title: type.replaceAll("_", " "),
      description: message,
      metric: "Stock Units",
      value: currentStock,
      ...(threshold !== undefined && { threshold }),
      period: "Current",
      createdAt: detectedAt,
      drillDownReportTab: "INVENTORY",
    }),
  );
  // Warns above 30%, earlier than judgeReceivables, which takes points down to 5 only above 40%.
  // At 35% overdue there is an alert beside a score of 12.
  if (receivables.overduePercentage > 30) {
    const late = `${receivables.overduePercentage}%`;
    alerts.push({
      id: "ALT-REC-OVERDUE",
      type: "OVERDUE_RECEIVABLE",
      severity: "WARNING",
      title: "Elevated Overdue Receivables",
      description: `${rupees(receivables.totalOverdueAmount)} (${late} of total) is past standard credit terms.`,
      metric: "Overdue %",
      value: late,
      threshold: "30%",
      ...now,
      drillDownReportTab: "RECEIVABLES",
    });
  }
  // The percentage decides whether to warn, while the value shown is the overdue amount in rupees.
  if (payables.overduePercentage > 30) {
    const late = rupees(payables.totalOverdueAmount);
    alerts.push({
      id: "ALT-PAY-OVERDUE",
      type: "HIGH_PAYABLE",
      severity: "WARNING",
      title: "Supplier Payment Pressure",
      description: `${late} in vendor invoices requires settlement.`,
      metric: "Overdue Payables",
      value: late,
      threshold: "30%",
      ...now,
      drillDownReportTab: "PAYABLES",
    });
  }
  // The level comes from the cash analysis and is not worked out again here. It can be high while
  // the cash flow is not negative, for which the text has the word "thin".
  if (cashPressureLevel === "HIGH" || cashPressureLevel === "CRITICAL") {
    const net = rupees(netCashFlow);
    alerts.push({
      id: "ALT-CASH-PRESSURE",
      type: "CASH_PRESSURE",
      severity: "CRITICAL",
      title: "Liquidity Pressure Warning",
      description: `Net cash flow is ${netCashFlow < 0 ? "negative" : "thin"} (${net}). Monitor upcoming outlays.`,
      metric: "Net Cash Flow",
      value: net,
      ...now,
      drillDownReportTab: "CASH_FLOW",
    });
  }
  return alerts;
}
