import { percentOf, roundPaise } from "../../../shared/money.ts";
import { quantitiesText, sizeOfFormer } from "../../../shared/units.ts";
import { profitIn } from "../../account/profit.ts";
import { productNamed, visitLines } from "../../account/sales.ts";
import { comparePeriodValues, sameDaysBefore } from "../../analytics/comparison.ts";
import { analyzeProfitability } from "../../analytics/profitability.ts";
import { branchEngine } from "../../branches/index.ts";
import type { DateRange, ReportPeriod } from "../../reports/periods.ts";
import { averageBill, salesIn, Tally } from "../../reports/records.ts";
import type { Group } from "./group.ts";

interface SoldProduct {
  name: string;
  revenue: number;
  unitsSold: number;
  unit: string;
  /** What one came to on the bill that was read first. */
  price: number;
}

/** Bills are counted as in the sales report, and what sold most comes first. */
function soldIn(businessId: string, period: DateRange) {
  const products = new Tally<SoldProduct>();
  const named = productNamed(businessId);
  const sales = salesIn(businessId, period);
  let totalInvoices = 0;
  for (const sale of sales) {
    totalInvoices += sale.billCount ?? 1;
    visitLines(sale, (productId, name, quantity, unit, paid) => {
      const price = (paid || 0) / (quantity || 1);
      const row = products.row(named(productId), () => ({ name, revenue: 0, unitsSold: 0, unit, price }));
      row.revenue += paid || 0;
      // Sold by the dozen before, and by the piece since.
      row.unitsSold += (quantity || 1) * (unit === row.unit ? 1 : sizeOfFormer({ unit, price }, row));
    });
  }
  const quantitySold = quantitiesText(products.list().map(({ unitsSold: quantity, unit }) => ({ quantity, unit })));
  const topProducts = products
    .list()
    .sort((a, b) => b.revenue - a.revenue)
    .slice(0, 5);
  return { totalInvoices, averageInvoiceValue: averageBill(sales), quantitySold, topProducts };
}

/** The same days before; today is held against the whole of yesterday. */
function salesBefore(businessId: string, period: ReportPeriod): number {
  const { startDate, endDate } = sameDaysBefore(period);
  return profitIn(businessId, startDate, endDate).billedSales;
}

export const sales = {
  rights: ["reports.view", "sales.invoice.view", "analytics.view", "pos.access"],
  refusal: "You do not have permission to view sales reports and revenue analytics.",
  source: {
    sourceEngine: "Analytics Engine",
    sourceMetric: "Sales Trend & Top Products Aggregator",
    reportLink: "sales-trend",
  },
  isReport: true,
  read({ businessId, period }) {
    const { billedSales: totalRevenue, givenBack } = profitIn(businessId, period.startDate, period.endDate);
    const previousRevenue = salesBefore(businessId, period);
    const sold = soldIn(businessId, period);
    return {
      totalRevenue,
      givenBack,
      previousRevenue,
      growthPercentage: comparePeriodValues(totalRevenue, previousRevenue).percentageChange,
      ...sold,
      branchSummary: branchEngine
        .listBranches(businessId)
        .map(({ branchId: id, name, branchCode: code, city }) => ({ id, name, code, city })),
    };
  },
} as const satisfies Group;

export const profit = {
  rights: ["reports.view", "reports.financial.view", "analytics.view"],
  refusal: "You do not have permission to view profit & loss and margin analytics.",
  source: {
    sourceEngine: "Profitability Engine",
    sourceMetric: "P&L & Margin Aggregator",
    reportLink: "profit-loss",
  },
  isReport: true,
  read({ businessId, period }) {
    const { netRevenue, goodsCost, runningCosts, profit } = profitIn(businessId, period.startDate, period.endDate);
    const grossProfit = roundPaise(netRevenue - goodsCost);
    return {
      grossProfit,
      grossMarginPercentage: percentOf(grossProfit, netRevenue),
      operatingProfit: profit,
      operatingMarginPercentage: percentOf(profit, netRevenue),
      operatingExpenses: runningCosts,
      netRevenue,
      topMarginProducts: analyzeProfitability(businessId, period)
        .topMarginProducts.slice(0, 5)
        .map(({ productName: name, marginPercentage: margin, grossProfit: profit }) => ({ name, margin, profit })),
    };
  },
} as const satisfies Group;
