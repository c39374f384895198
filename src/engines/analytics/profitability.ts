/** What the sales left after the goods, and after running the shop: for the whole, by product, category and month. */
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type CogsEntry, financialEngine } from "../../utils/financialEngine/index.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import type { ExpenseDraft } from "../expenses/index.ts";
import { type DateRange, localDays, type ReportPeriod } from "../reports/periods.ts";
import { percentOf, rounded, salesIn, Tally, vouchersIn } from "../reports/records.ts";
import type { SaleLine, SalesInvoice } from "../sales/index.ts";
import { monthLabel } from "./trends.ts";

const bySale = oncePerVersion((entries: readonly CogsEntry[]) => groupedBy(entries, ({ saleId }) => saleId));
const byId = oncePerVersion((products: readonly Product[]) => new Map(products.map((one) => [one.id, one])));

/** What the goods of a line cost: as booked with the sale, and else at the product's present cost. */
export function lineCosts(businessId: string): (sale: SalesInvoice, line: SaleLine) => number {
  const booked = bySale(financialEngine.getCogsEntries(businessId));
  const products = byId(productCatalogEngine.getBusinessProducts(businessId));
  return ({ saleId }, { id, productId, quantity }) => {
    const known = booked.get(saleId)?.find(({ saleItemId }) => saleItemId === id);
    return known?.totalCost ?? roundPaise((products.get(productId)?.purchasePrice || 0) * (quantity || 1));
  };
}

/** Without tax, which was never the shop's. */
export const netRevenueOf = ({ summary }: SalesInvoice): number => summary?.taxableSubtotal ?? summary?.netPayable ?? 0;

const runningCostOf = ({ taxableAmount, grandTotal, grossAmount }: ExpenseDraft): number =>
  taxableAmount || grandTotal || grossAmount || 0;

interface Earned {
  unitsSold: number;
  revenue: number;
  cogs: number;
}

const withProfit = <Row extends Earned>(row: Row) => {
  const grossProfit = roundPaise(row.revenue - row.cogs);
  return { ...row, grossProfit, marginPercentage: percentOf(grossProfit, row.revenue) };
};

export type ProfitabilityAnalysis = ReturnType<typeof analyzeProfitability>;

export function analyzeProfitability(businessId: string, period: ReportPeriod | DateRange) {
  const sales = salesIn(businessId, period);
  const expenses = vouchersIn(businessId, period);
  const products = byId(productCatalogEngine.getBusinessProducts(businessId));
  const costOf = lineCosts(businessId);
  const productRows = new Tally<
    Earned & { productId: string; productName: string; sku: string; categoryName: string; discountGiven: number }
  >();
  const categoryRows = new Tally<Earned & { categoryId: string; categoryName: string; itemCount: number }>();
  const months = new Tally<{ monthKey: string; netRevenue: number; cogs: number; operatingExpenses: number }>();
  const dayOf = localDays();
  let totalCogs = 0;

  for (const sale of sales) {
    const monthKey = dayOf(sale.createdAt).slice(0, 7);
    const month =
      months.find(monthKey) ?? months.begin(monthKey, { monthKey, netRevenue: 0, cogs: 0, operatingExpenses: 0 });
    month.netRevenue += netRevenueOf(sale);
    for (const line of sale.items) {
      const product = products.get(line.productId);
      const productName = line.productName || product?.name || "Unknown Item";
      const categoryName = product?.categoryName || "General";
      const quantity = line.quantity || 1;
      const cost = costOf(sale, line);
      totalCogs += cost;
      month.cogs += cost;
      const key = line.productId || productName;
      const row =
        productRows.find(key) ??
        productRows.begin(key, {
          productId: line.productId || "PROD-GEN",
          productName,
          sku: line.sku || product?.sku || "SKU-GEN",
          categoryName,
          unitsSold: 0,
          revenue: 0,
          cogs: 0,
          discountGiven: 0,
        });
      let category = categoryRows.find(categoryName);
      if (!category) {
        const categoryId = categoryName.toLowerCase().replace(/\s+/g, "-");
        category = { categoryId, categoryName, itemCount: 0, unitsSold: 0, revenue: 0, cogs: 0 };
        categoryRows.begin(categoryName, category);
      }
      if (row.unitsSold === 0) category.itemCount++;
      for (const one of [row, category]) {
        one.unitsSold += quantity;
        one.revenue += line.itemNetTotal || (line.unitPrice || 0) * quantity;
        one.cogs += cost;
      }
      row.discountGiven += line.discountAmount || 0;
    }
  }
  for (const voucher of expenses) {
    const month = months.find(voucher.expenseDate.slice(0, 7));
    if (month) month.operatingExpenses += runningCostOf(voucher);
  }

  totalCogs = roundPaise(totalCogs);
  const netRevenue = sumOf(sales, netRevenueOf);
  const grossProfit = roundPaise(netRevenue - totalCogs);
  const operatingExpenses = sumOf(expenses, runningCostOf);
  const operatingProfit = roundPaise(grossProfit - operatingExpenses);
  const earned = productRows.list().map(withProfit);
  const sold = earned.filter(({ revenue }) => revenue > 0);
  const ledger = ledgerRevenueOf(businessId, sales);
  return {
    period,
    grossRevenue: sumOf(sales, ({ summary }) => summary?.netPayable ?? 0),
    netRevenue,
    totalCogs,
    grossProfit,
    grossMarginPercentage: percentOf(grossProfit, netRevenue),
    operatingExpenses,
    operatingProfit,
    operatingMarginPercentage: percentOf(operatingProfit, netRevenue),
    cogsRatioPercentage: percentOf(totalCogs, netRevenue),
    expenseRatioPercentage: percentOf(operatingExpenses, netRevenue),
    topProfitProducts: earned.toSorted((a, b) => b.grossProfit - a.grossProfit).slice(0, 10),
    topMarginProducts: sold.toSorted((a, b) => b.marginPercentage - a.marginPercentage).slice(0, 10),
    lowMarginProducts: sold.toSorted((a, b) => a.marginPercentage - b.marginPercentage).slice(0, 10),
    categoryProfitability: categoryRows.list().map((row) => {
      const category = withProfit(row);
      return { ...category, shareOfTotalProfit: percentOf(category.grossProfit, grossProfit) };
    }),
    monthlyProfitability: months.list().map((row) => {
      const gross = roundPaise(row.netRevenue - row.cogs);
      const operating = roundPaise(gross - row.operatingExpenses);
      return {
        monthKey: row.monthKey,
        monthLabel: monthLabel(row.monthKey),
        netRevenue: row.netRevenue,
        cogs: row.cogs,
        grossProfit: gross,
        grossMarginPercent: percentOf(gross, row.netRevenue),
        operatingExpenses: row.operatingExpenses,
        operatingProfit: operating,
        operatingMarginPercent: percentOf(operating, row.netRevenue),
      };
    }),
    /** Whether the sales ledger has the same revenue for these sales. */
    isReconciledWithFinancialEngine: ledger.netRevenue === netRevenue,
  };
}

const revenueBySale = oncePerVersion((entries: ReturnType<typeof financialEngine.getRevenueEntries>) =>
  groupedBy(entries, ({ saleId }) => saleId),
);

/** Revenue and tax that the ledger holds for these sales. */
export function ledgerRevenueOf(businessId: string, sales: readonly SalesInvoice[]) {
  const entries = revenueBySale(financialEngine.getRevenueEntries(businessId));
  const own = sales.flatMap(({ saleId }) => entries.get(saleId) ?? []);
  return rounded({
    netRevenue: sumOf(own, ({ netRevenue }) => netRevenue),
    tax: sumOf(own, ({ totalTaxAmount }) => totalTaxAmount),
  });
}
