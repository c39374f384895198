/** How the shop stands now: its customers, what is owed on both sides, and what lies on the shelves. */

import { dayMs, nowIso } from "../../shared/clock.ts";
import { addDays, type DayKey, todayKey, toLocalDateKey } from "../../shared/days.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { groupIndian, percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { soldOf, stockedGoodsOf } from "../account/goods.ts";
import { openPayables } from "../account/payables.ts";
import { debtors, idsOnBills } from "../account/people.ts";
import { profitIn } from "../account/profit.ts";
import type { ShopSale } from "../account/sales.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { duesByCustomer } from "../receivables/khataDues.ts";
import { agingColumns } from "../reports/agingColumns.ts";
import { ageOf } from "../reports/parties.ts";
import { countedSales, paidOf, rounded, salesIn, Tally } from "../reports/records.ts";
import { lineCosts, netRevenueOf } from "./profitability.ts";
import { revenueOf } from "./trends.ts";

/**
 * The grades run from mildest to gravest. Customers and single dues are graded by different
 * functions, but both answer with this type. analyzeReceivables keeps one running sum per grade,
 * so a new grade needs a starting zero there and a line in its riskDistribution.
 */
export type Risk = "LOW" | "MEDIUM" | "HIGH" | "URGENT";

/**
 * Both keys are parsed as UTC midnight, so no change of clocks can add or drop an hour. The result
 * is positive when "to" is the later day: from 2026-08-01 to 2026-08-05 gives 4.
 */
const daysBetween = (from: DayKey, to: DayKey): number => Math.round((Date.parse(to) - Date.parse(from)) / dayMs);

/** The ten with most of something. */
const top = <T>(rows: readonly T[], amountOf: (row: T) => number): T[] =>
  rows.toSorted((a, b) => amountOf(b) - amountOf(a)).slice(0, 10);

/**
 * Grouped by the customer id written on the sale itself, which need not be the id the customer has
 * now; analyzeCustomers therefore looks up several ids for one person. Sales without a customer
 * share the empty key.
 */
const salesByCustomer = oncePerVersion((sales: readonly ShopSale[]) =>
  groupedBy(sales, ({ customerSnapshot }) => customerSnapshot?.customerId ?? ""),
);

/** Of a customer, by the share of his credit limit in per cent. */
function riskOf(exposure: number, daysLate: number): Risk {
  // Either measure alone is enough, and the gravest grade is tested first. The limits themselves
  // belong to the milder grade: an exposure of exactly 100 with nothing late is HIGH, and 85 per
  // cent with 10 days late is HIGH too.
  if (exposure > 100 || daysLate > 90) return "URGENT";
  if (exposure > 80 || daysLate > 60) return "HIGH";
  return exposure > 50 || daysLate > 30 ? "MEDIUM" : "LOW";
}

/**
 * Grades one due by its amount, where riskOf takes the share of a credit limit; the steps in days
 * are the same. 60,000 that is 10 days late is HIGH by amount, while 5,000 that is 95 days late is
 * URGENT by days alone.
 */
function riskOfDue(amount: number, daysLate: number): Risk {
  if (amount > 100_000 || daysLate > 90) return "URGENT";
  if (amount > 50_000 || daysLate > 60) return "HIGH";
  return amount > 20_000 || daysLate > 30 ? "MEDIUM" : "LOW";
}

export type CustomerAnalysis = ReturnType<typeof analyzeCustomers>;

/**
 * Joins three sources for each person that debtors lists: his sales, his open dues and the cost of
 * the lines he bought. The rankings and averages are then all drawn from that one list of entries.
 */
export function analyzeCustomers(businessId: string) {
  const sales = salesByCustomer(countedSales(businessId));
  const dues = duesByCustomer(receivablesEngine.rebuildReceivables(businessId));
  const costOf = lineCosts(businessId);
  const idsOf = idsOnBills(businessId);
  const entries = debtors(businessId).map((customer) => {
    // Sales are gathered under every id that idsOf gives for this customer, while the dues on the
    // next line are found by his present id only. An id without sales adds nothing.
    const own = idsOf(customer).flatMap((id) => sales.get(id) ?? []);
    const owed = dues.get(customer.id) ?? [];
    // A sale without a billCount stands for one bill. A record may also carry another count, so
    // the number of bills can differ from the number of records, although every record still adds
    // its revenue.
    const totalInvoices = sumOf(own, ({ billCount = 1 }) => billCount);
    const totalRevenue = sumOf(own, revenueOf);
    const totalPaid = sumOf(own, paidOf);
    const totalOutstanding = sumOf(owed, ({ outstandingAmount }) => outstandingAmount);
    const creditLimit = customer.creditLimit || 0;
    const exposure = percentOf(totalOutstanding, creditLimit);
    // Records that count for no bill are kept out of the purchase dates, so they can't move the
    // first or last day of buying.
    const bought = own.filter(({ billCount = 1 }) => billCount > 0);
    // Day keys begin with the year, so a plain text sort puts them in order of time.
    const days = bought.map(({ createdAt }) => toLocalDateKey(createdAt)).sort();
    const first = days[0];
    // Both ends are undefined when he bought nothing. The "!" marks below hold because more than
    // one bill in total means that at least one record with a positive count was kept.
    const last = days.at(-1);
    // Three bills between 1 and 11 August give a frequency of 10 / 2 = 5 days. The payment risk
    // takes the latest of his dues, and the 0 in Math.max covers a customer who owes nothing, for
    // whom the spread is empty and the maximum would otherwise be -Infinity.
    return {
      customerId: customer.id,
      customerName: customer.name || "Unnamed Customer",
      mobile: customer.mobile,
      customerCode: customer.customerCode || customer.id.slice(0, 8),
      totalRevenue,
      totalInvoices,
      totalPaid,
      totalOutstanding,
      creditLimit,
      averageInvoiceValue: totalInvoices > 0 ? roundPaise(totalRevenue / totalInvoices) : 0,
      creditExposurePercentage: exposure,
      lastPurchaseDate: last,
      /** Days from one bill to the next; nothing before there are two. */
      purchaseFrequencyDays: totalInvoices > 1 ? Math.round(daysBetween(first!, last!) / (totalInvoices - 1)) : 0,
      paymentRisk: riskOf(exposure, Math.max(0, ...owed.map(({ daysOverdue }) => daysOverdue))),
      estimatedGrossProfitContribution: sumOf(
        own,
        (sale) => netRevenueOf(sale) - sale.items.reduce((cost, line) => cost + costOf(sale, line), 0),
      ),
    };
  });
  // Only the count of active customers uses this narrower list. The repeat rate and the lifetime
  // average divide by all entries, so people who never bought lower both: 4 repeat buyers among 10
  // entries make 40 per cent.
  const buying = entries.filter(({ totalInvoices }) => totalInvoices > 0);
  return {
    totalActiveCustomers: buying.length,
    topCustomersByRevenue: top(entries, ({ totalRevenue }) => totalRevenue),
    topCustomersByProfit: top(entries, (entry) => entry.estimatedGrossProfitContribution),
    highestOutstandingCustomers: top(
      entries.filter(({ totalOutstanding }) => totalOutstanding > 0),
      ({ totalOutstanding }) => totalOutstanding,
    ),
    highestCreditExposureCustomers: top(
      entries.filter((entry) => entry.creditExposurePercentage > 0),
      (entry) => entry.creditExposurePercentage,
    ),
    repeatCustomerRatePercentage: percentOf(
      entries.filter(({ totalInvoices }) => totalInvoices > 1).length,
      entries.length,
    ),
    averageCustomerLifetimeRevenue:
      entries.length > 0 ? roundPaise(sumOf(entries, ({ totalRevenue }) => totalRevenue) / entries.length) : 0,
  };
}

export type ReceivablesAnalysis = ReturnType<typeof analyzeReceivables>;

/**
 * Works from one rebuilt list of receivables: the open ones give the sums, ageing and risk, and
 * the paid ones give the time to settle. Sales are read besides, to set the debt against what was
 * billed.
 */
export function analyzeReceivables(businessId: string) {
  const receivables = receivablesEngine.rebuildReceivables(businessId);
  const open = receivables.filter(({ outstandingAmount }) => outstandingAmount > 0);
  // Each grade starts at zero because the loop below adds to it directly, and a grade without dues
  // must still show 0.
  const risks: Record<Risk, number> = { LOW: 0, MEDIUM: 0, HIGH: 0, URGENT: 0 };
  // Inside this function the name hides the imported debtors. The list has one row per open due,
  // not per customer, and building it also fills risks, so it must run before riskDistribution is
  // read.
  const debtors = open.map(({ customerId, customerName, outstandingAmount: amount, daysOverdue: days }) => {
    const riskLevel = riskOfDue(amount, days);
    risks[riskLevel] += amount;
    // One day late makes the whole outstanding amount overdue; on the due day itself nothing is.
    const overdueAmount = days > 0 ? amount : 0;
    return {
      customerId,
      customerName: customerName || "Customer Account",
      outstandingAmount: amount,
      overdueAmount,
      riskLevel,
    };
  });
  const totalReceivables = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  const totalOverdueAmount = sumOf(debtors, ({ overdueAmount }) => overdueAmount);
  // All counted sales, without any limit of dates, since the open dues may be of any age as well.
  const invoiced = sumOf(countedSales(businessId), revenueOf);
  const today = todayKey();
  // Going back 89 days and counting today makes 90 days, the same 90 that dsoDays multiplies by.
  // Change the two together.
  const ninetyDaysAgo = addDays(today, -89);
  const lately = sumOf(salesIn(businessId, { startDate: ninetyDaysAgo, endDate: today }), revenueOf);
  // The early start date stands for "since the beginning". A single sale that old is enough to
  // show that the books reach back far enough for dsoDays.
  const hasThreeMonths = salesIn(businessId, { startDate: "0000-01-01", endDate: ninetyDaysAgo }).length > 0;
  // A due that was paid when it was written has no later update and would pull the average towards
  // zero, so only those changed after creation count.
  const settled = receivables.filter(({ status, updatedAt, createdAt }) => status === "PAID" && updatedAt > createdAt);
  // The last update is taken as the day of payment, and the time runs from the invoice date rather
  // than from the day the record was made.
  const settling = settled.map((one) => daysBetween(toLocalDateKey(one.invoiceDate), toLocalDateKey(one.updatedAt)));
  // With 100,000 invoiced and 25,000 open the collection rate is 75 per cent; it can't fall below
  // 0, and with nothing invoiced it is 100. With 30,000 open against 90,000 of recent sales,
  // dsoDays is 30000 / 90000 * 90 = 30.
  return {
    totalReceivables,
    ...agingColumns(open),
    totalOverdueAmount,
    overduePercentage: percentOf(totalOverdueAmount, totalReceivables),
    collectionRatePercentage: invoiced > 0 ? percentOf(Math.max(0, invoiced - totalReceivables), invoiced) : 100,
    /** How many days of the last three months' sales are still to be paid; 0 until the books have three months. */
    dsoDays: hasThreeMonths && lately > 0 ? Math.round((totalReceivables / lately) * 90) : 0,
    averageSettlementDays: settling.length > 0 ? Math.round(sumOf(settling, (days) => days) / settling.length) : 0,
    topDebtors: top(debtors, ({ outstandingAmount }) => outstandingAmount),
    riskDistribution: rounded({
      lowRiskTotal: risks.LOW,
      mediumRiskTotal: risks.MEDIUM,
      highRiskTotal: risks.HIGH,
      urgentRiskTotal: risks.URGENT,
    }),
  };
}

export type PayablesAnalysis = ReturnType<typeof analyzePayables>;

/**
 * Goes through the open payables once and adds each to the shop's sums and to its supplier's row
 * at the same time, so that both views rest on the same ages.
 */
export function analyzePayables(businessId: string) {
  const open = openPayables(businessId);
  // The current amount and the four buckets split the total between them. The overdue and upcoming
  // sums cut the same money another way, so adding all these fields together would count it more
  // than once.
  const sums = {
    currentAmount: 0,
    bucket1_30: 0,
    bucket31_60: 0,
    bucket61_90: 0,
    bucket90_plus: 0,
    totalOverdueAmount: 0,
    upcomingDue7Days: 0,
    upcomingDue30Days: 0,
  };
  // One row per supplier. Payables without a supplierId are gathered under "SUPP-GEN".
  const creditors = new Tally<{
    supplierId: string;
    supplierName: string;
    outstandingPayable: number;
    creditDays: number;
    overdueAmount: number;
  }>();
  for (const payable of open) {
    const { outstandingAmount: owed, supplierId = "SUPP-GEN" } = payable;
    const age = ageOf(payable);
    const creditor = creditors.row(supplierId, () => ({
      supplierId,
      supplierName: payable.supplierName || "General Supplier",
      outstandingPayable: 0,
      creditDays: payable.creditDays || 30,
      overdueAmount: 0,
    }));
    creditor.outstandingPayable += owed;
    // An age of zero or less is current, and such a payable also counts as falling due within 7
    // days. The branches run upwards, so each bucket needs only its upper limit.
    if (age <= 0) {
      sums.currentAmount += owed;
      sums.upcomingDue7Days += owed;
    } else if (age <= 30) sums.bucket1_30 += owed;
    else if (age <= 60) sums.bucket31_60 += owed;
    else if (age <= 90) sums.bucket61_90 += owed;
    else sums.bucket90_plus += owed;
    // Every payable goes to exactly one side here, so upcomingDue30Days and totalOverdueAmount
    // together make up the total. 1,000 at age 45 lands in bucket31_60 and is overdue; at age 20
    // it is in bucket1_30 and still upcoming.
    if (age <= 30) sums.upcomingDue30Days += owed;
    else {
      sums.totalOverdueAmount += owed;
      creditor.overdueAmount += owed;
    }
  }
  const totalPayables = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  return {
    totalPayables,
    ...rounded(sums),
    overduePercentage: percentOf(sums.totalOverdueAmount, totalPayables),
    /** The books don't say when a purchase on credit was paid. */
    averagePaymentVelocityDays: 0,
    topCreditors: top(creditors.list(), ({ outstandingPayable }) => outstandingPayable),
  };
}

/**
 * The threshold comes only with LOW_STOCK and tiedUpValue only with HIGH_VALUE_STOCK. The id is
 * made of the kind and the product, so the same condition keeps its id from one run to the next,
 * while detectedAt is the moment of the run.
 */
export interface InventoryAlert {
  id: string;
  type: "NEGATIVE_STOCK" | "OUT_OF_STOCK" | "LOW_STOCK" | "HIGH_VALUE_STOCK";
  severity: "CRITICAL" | "WARNING" | "INFO";
  productId: string;
  productName: string;
  sku: string;
  currentStock: number;
  threshold?: number;
  tiedUpValue?: number;
  message: string;
  detectedAt: string;
}

export type InventoryAnalysis = ReturnType<typeof analyzeInventory>["inventory"];

/**
 * Reduces each product to one row of stock, value and units sold, then draws both the figures and
 * the alerts from those rows, so the two can't disagree about a product.
 */
export function analyzeInventory(businessId: string) {
  const products = stockedGoodsOf(businessId);
  const sold = soldOf(businessId);
  const today = todayKey();
  const goods = products.map((product) => {
    // A product without a recorded stock is treated as having 0 and so counts as out of stock.
    const { id: productId, name: productName, sku = "N/A", status, minStock, currentStock: stock = 0 } = product;
    const { units: unitsSold, lastAt } = sold(product);
    // An archived product gets a least of 0, which no positive stock can reach, so it never shows
    // as low. Otherwise a missing or zero minimum becomes 10. The value is negative when the stock
    // is, and daysSinceLastSale is also 0 for a product that was never sold.
    return {
      product: { productId, productName, sku },
      stock,
      least: status === "ARCHIVED" ? 0 : minStock || 10,
      unitsSold,
      value: roundPaise(stock * (product.purchasePrice || 0)),
      daysSinceLastSale: lastAt ? daysBetween(toLocalDateKey(lastAt), today) : 0,
    };
  });
  // Negative stock counts as nothing here, so that it doesn't eat into the value of goods really
  // on the shelves.
  const totalStockValuation = sumOf(goods, ({ value }) => Math.max(0, value));
  const soldAtCost = profitIn(businessId, addDays(today, -365), today).goodsCost;
  // Goods sold for 600,000 at cost against 150,000 on the shelves give a turnover of 4, and
  // daysOfInventory is then 365 / 4, rounded to 91. Both are 0 when there is nothing to divide by.
  const turnover = totalStockValuation > 0 ? roundPaise(soldAtCost / totalStockValuation) : 0;
  const isFast = ({ unitsSold }: { unitsSold: number }) => unitsSold > 50;
  const isDead = ({ unitsSold, stock }: { unitsSold: number; stock: number }) => unitsSold === 0 && stock > 0;
  // With 3 sold and 25 left a product is slow; with none sold and 25 left it is dead and kept out
  // of this list. With 3 sold and 10 left it is in none of the three lists.
  const slow = goods.filter((one) => !isFast(one) && !isDead(one) && one.unitsSold < 5 && one.stock > 20);
  // The low, out-of-stock and negative counts don't overlap. The product lists hold the first ten
  // in the order of the goods, not the ten most extreme.
  return {
    inventory: {
      totalStockValuation,
      totalUniqueProducts: products.length,
      totalStockUnits: sumOf(goods, ({ stock }) => Math.max(0, stock)),
      inventoryTurnoverRatio: turnover,
      daysOfInventory: turnover > 0 ? Math.round(365 / turnover) : 0,
      lowStockCount: goods.filter(({ stock, least }) => stock > 0 && stock <= least).length,
      outOfStockCount: goods.filter(({ stock }) => stock === 0).length,
      negativeStockCount: goods.filter(({ stock }) => stock < 0).length,
      fastMovingProducts: goods
        .filter(isFast)
        .slice(0, 10)
        .map(({ product, unitsSold }) => ({ ...product, unitsSold, turnoverVelocity: "High (Fast Moving)" })),
      slowMovingProducts: slow
        .slice(0, 10)
        .map(({ product, stock, daysSinceLastSale }) => ({ ...product, currentStock: stock, daysSinceLastSale })),
      deadStockProducts: goods
        .filter(isDead)
        .slice(0, 10)
        .map(({ product, stock, value }) => ({ ...product, currentStock: stock, tiedUpCapital: value })),
    },
    alerts: goods.flatMap(alertsOf),
  };
}

/**
 * The part of a row that the alerts need; the rows built in analyzeInventory carry more.
 */
interface Goods {
  product: Pick<InventoryAlert, "productId" | "productName" | "sku">;
  stock: number;
  least: number;
  value: number;
}

/**
 * Gives at most two alerts: one for the level of stock, and one for the money tied up in it.
 */
function alertsOf({ product, stock, least, value }: Goods): InventoryAlert[] {
  const about = { ...product, currentStock: stock, detectedAt: nowIso() };
  const name = `Product ${product.productName} (${product.sku})`;
  const alerts: InventoryAlert[] = [];
  // The order matters: a negative or zero stock is also below the threshold and would be reported
  // as merely low if that were tested first.
  if (stock < 0) {
    const message = `${name} has negative stock balance of ${stock} units.`;
    alerts.push({ id: `NEG-${product.productId}`, type: "NEGATIVE_STOCK", severity: "CRITICAL", message, ...about });
  } else if (stock === 0) {
    const message = `${name} is completely out of stock.`;
    alerts.push({ id: `OOS-${product.productId}`, type: "OUT_OF_STOCK", severity: "WARNING", message, ...about });
  } else if (stock <= least) {
    const message = `Stock level ${stock} is below reorder threshold of ${least}.`;
    const what = { type: "LOW_STOCK", severity: "WARNING", threshold: least } as const;
    alerts.push({ id: `LOW-${product.productId}`, ...what, message, ...about });
  }
  // Stands apart from the chain above, so it can join a low-stock alert. 5 pieces bought at 30,000
  // each, with a threshold of 10, are both low and worth 150,000.
  if (value > 100_000) {
    const message = `High value capital concentration: ₹${groupIndian(value)} tied up in inventory.`;
    const what = { type: "HIGH_VALUE_STOCK", severity: "INFO", tiedUpValue: value } as const;
    alerts.push({ id: `VAL-${product.productId}`, ...what, message, ...about });
  }
  return alerts;
}
