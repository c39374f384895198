/** What the sales left after the goods, and after running the shop: for the whole, by product, category and month. */
import { localDays } from "../../shared/days.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { type CogsEntry, financialEngine } from "../../utils/financialEngine/index.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { profitIn } from "../account/profit.ts";
import { productNamed, type ShopLine } from "../account/sales.ts";
import { type DateRange, monthOf, type ReportPeriod } from "../reports/periods.ts";
import { rounded, salesIn, Tally } from "../reports/records.ts";
import type { SalesInvoice } from "../sales/index.ts";
import { monthLabel } from "./trends.ts";

/**
 * Grouping by sale lets lineCosts look up a sale's entries directly instead of searching the whole
 * list for each line.
 */
const bySale = oncePerVersion((entries: readonly CogsEntry[]) => groupedBy(entries, ({ saleId }) => saleId));
const byId = oncePerVersion((products: readonly Product[]) => new Map(products.map((one) => [one.id, one])));

/** What the goods of a line cost: as booked with the sale, and else at the product's present cost. */
export function lineCosts(businessId: string): (sale: SalesInvoice, line: ShopLine) => number {
  // Both lookups are made once, and the returned function uses them for line after line. Call this
  // outside a loop over sales, as analyzeProfitability does.
  const booked = bySale(financialEngine.getCogsEntries(businessId));
  const products = byId(productCatalogEngine.getBusinessProducts(businessId));
  return ({ saleId }, { id, productId, quantity, cost }) => {
    // A cost on the line itself wins, even when it is zero, since only undefined passes on to the
    // booked entry and then to the catalogue.
    if (cost !== undefined) return cost;
    const known = booked.get(saleId)?.find(({ saleItemId }) => saleItemId === id);
    // What a later void takes back has a quantity below zero.
    if (known) return quantity < 0 ? 0 - known.totalCost : known.totalCost;
    // An unknown product costs nothing, and a missing or zero quantity counts as one. A negative
    // quantity gives a negative cost: -2 at 50 is -100.
    return roundPaise((products.get(productId)?.purchasePrice || 0) * (quantity || 1));
  };
}

/** Without tax, which was never the shop's. */
export const netRevenueOf = ({ summary }: SalesInvoice): number => summary?.taxableSubtotal ?? summary?.netPayable ?? 0;

/**
 * Running totals that product rows and category rows share, so that one loop can fill both and
 * withProfit can finish both.
 */
interface Earned {
  unitsSold: number;
  /** As the customers paid it, with this tax in it. */
  revenue: number;
  tax: number;
  cogs: number;
}

/**
 * Applied after all lines are added. Revenue of 1,180 with 180 tax and goods of 700 leaves 1,000
 * net, 300 gross profit and a margin of 30%.
 */
const withProfit = <Row extends Earned>(row: Row) => {
  const net = roundPaise(row.revenue - row.tax);
  const grossProfit = roundPaise(net - row.cogs);
  return { ...row, grossProfit, marginPercentage: percentOf(grossProfit, net) };
};

export type ProfitabilityAnalysis = ReturnType<typeof analyzeProfitability>;

/**
 * Works from two sources: product and category rows are added up line by line, while the totals
 * and months come from profitIn. Instalments earned are part of the total net revenue, so the rows
 * need not add up to it.
 */
export function analyzeProfitability(businessId: string, period: ReportPeriod | DateRange) {
  const sales = salesIn(businessId, period);
  const products = byId(productCatalogEngine.getBusinessProducts(businessId));
  const costOf = lineCosts(businessId);
  const named = productNamed(businessId);
  const productRows = new Tally<
    Earned & { productId: string; productName: string; sku: string; categoryName: string; discountGiven: number }
  >();
  const categoryRows = new Tally<Earned & { categoryId: string; categoryName: string; itemCount: number }>();
  const months = new Set<string>();
  const dayOf = localDays();

  for (const sale of sales) {
    // The month is that of the local day, so a sale close to midnight falls in the month the shop
    // saw. Only months with a sale in them get a row later.
    months.add(dayOf(sale.createdAt).slice(0, 7));
    for (const line of sale.items) {
      const productId = named(line.productId);
      const product = products.get(productId);
      const productName = line.productName || product?.name || "Unknown Item";
      const categoryName = product?.categoryName || "General";
      const quantity = line.quantity || 1;
      const cost = costOf(sale, line);
      // Lines without a product id are gathered by name; one shared key would throw unrelated
      // goods together.
      const key = productId || productName;
      const row = productRows.row(key, () => ({
        productId: productId || "PROD-GEN",
        productName,
        sku: line.sku || product?.sku || "SKU-GEN",
        categoryName,
        unitsSold: 0,
        revenue: 0,
        tax: 0,
        cogs: 0,
        discountGiven: 0,
      }));
      const category = categoryRows.row(categoryName, () => ({
        categoryId: categoryName.toLowerCase().replace(/\s+/g, "-"),
        categoryName,
        itemCount: 0,
        unitsSold: 0,
        revenue: 0,
        tax: 0,
        cogs: 0,
      }));
      // Zero units mean that the product has not been counted in its category yet. The test must
      // come before the loop below, which raises unitsSold.
      if (row.unitsSold === 0) category.itemCount++;
      // The same amounts go to the product and to its category. A net total that is missing or
      // zero is replaced by price times quantity.
      for (const one of [row, category]) {
        one.unitsSold += quantity;
        one.revenue += line.itemNetTotal || (line.unitPrice || 0) * quantity;
        one.tax += line.taxDetails?.totalTaxAmount || 0;
        one.cogs += cost;
      }
      row.discountGiven += line.discountAmount || 0;
    }
  }
  const whole = profitIn(businessId, period.startDate, period.endDate);
  const { netRevenue, goodsCost: totalCogs, runningCosts: operatingExpenses, profit: operatingProfit } = whole;
  const grossProfit = roundPaise(netRevenue - totalCogs);
  const earned = productRows.list().map(withProfit);
  // Rows whose revenue came to nothing or below, as returns can bring about, have no meaningful
  // margin. They are kept out of the two margin lists but stay in the list by profit.
  const sold = earned.filter(({ revenue }) => revenue > 0);
  // Read for these same sales only to be compared at the end. Instalments earned are taken out of
  // the net revenue there, and both sides are rounded, because the test is for exact equality.
  const ledger = ledgerRevenueOf(businessId, sales);
  return {
    period,
    grossRevenue: whole.sales,
    instalmentsEarned: whole.instalmentsEarned,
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
      // Measured against the gross profit of the whole business, not against the sum of the
      // categories, so the shares need not add up to 100.
      return { ...category, shareOfTotalProfit: percentOf(category.grossProfit, grossProfit) };
    }),
    monthlyProfitability: [...months].map((monthKey) => {
      const { startDate, endDate } = monthOf(`${monthKey}-01`);
      // Sorting two day keys as text gives the later start here and the earlier end below, so a
      // month never reaches outside the period. For 10 January to 20 February, January runs from
      // the 10th to the 31st and February from the 1st to the 20th.
      const from = [startDate, period.startDate].sort()[1]!;
      const to = [endDate, period.endDate].sort()[0]!;
      const month = profitIn(businessId, from, to);
      const gross = roundPaise(month.netRevenue - month.goodsCost);
      return {
        monthKey,
        monthLabel: monthLabel(monthKey),
        netRevenue: month.netRevenue,
        cogs: month.goodsCost,
        grossProfit: gross,
        grossMarginPercent: percentOf(gross, month.netRevenue),
        operatingExpenses: month.runningCosts,
        operatingProfit: month.profit,
        operatingMarginPercent: percentOf(month.profit, month.netRevenue),
      };
    }),
    /** Whether the sales ledger has the same revenue for these sales. */
    isReconciledWithFinancialEngine: ledger.netRevenue === roundPaise(netRevenue - whole.instalmentsEarned),
  };
}

const revenueBySale = oncePerVersion((entries: ReturnType<typeof financialEngine.getRevenueEntries>) =>
  groupedBy(entries, ({ saleId }) => saleId),
);

/** Revenue and tax that the ledger holds for these sales. */
export function ledgerRevenueOf(businessId: string, sales: readonly SalesInvoice[]) {
  // Grouped once by sale. A sale without entries adds nothing to the sums, which shows up as a
  // difference when the caller compares revenue.
  const entries = revenueBySale(financialEngine.getRevenueEntries(businessId));
  const dayOf = localDays();
  // A sale that was voided on another day has an entry on each.
  const own = sales.flatMap(({ saleId, createdAt }) =>
    (entries.get(saleId) ?? []).filter((entry) => dayOf(entry.createdAt) === dayOf(createdAt)),
  );
  return rounded({
    netRevenue: sumOf(own, ({ netRevenue }) => netRevenue),
    tax: sumOf(own, ({ totalTaxAmount }) => totalTaxAmount),
  });
}
