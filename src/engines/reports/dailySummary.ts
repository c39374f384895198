import { type DayKey, madeOn, todayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { isWithin, spanOfDay } from "../../shared/spans.ts";
import { goneAndBack, quantitiesText } from "../../shared/units.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { buildExpenseReport } from "./expenses.ts";
import { buildInventoryReport } from "./inventory.ts";
import { buildPayablesAgingReport, buildReceivablesAgingReport } from "./parties.ts";
import { buildPurchaseReport } from "./purchases.ts";
import {
  flowsOf,
  type MoneyFlow,
  moneyUntil,
  noFlows,
  purchasesIn,
  rounded,
  salesIn,
  signedAmount,
} from "./records.ts";
import { assertReportPermission } from "./rights.ts";
import { buildSalesReport } from "./sales.ts";

export type DailySummaryReport = ReturnType<typeof buildDailySummaryReport>;

/** One day of the shop on one sheet. */
export function buildDailySummaryReport(businessId: string, date: DayKey = todayKey(), role = "CLIENT_ADMIN") {
  assertReportPermission(role, "reports.view");
  const profile = getBusinessProfile(businessId);
  const filter = { businessId, preset: "CUSTOM", startDate: date, endDate: date } as const;
  const { summary: sales } = buildSalesReport(filter, role);
  const purchases = buildPurchaseReport(filter, role).summary;
  const expenses = buildExpenseReport(filter, role).summary;
  const { valuation } = buildInventoryReport({ businessId }, role);
  const { totalReceivable } = buildReceivablesAgingReport(businessId, role);
  const { totalPayable } = buildPayablesAgingReport(businessId, role);
  const { opening, flows } = moneyOn(businessId, date);
  const collected = roundPaise(flows.SALE + flows.COLLECTION + flows.OTHER_IN);
  const paidOut = roundPaise(0 - flows.PURCHASE - flows.EXPENSE - flows.OTHER_OUT);
  const ownerTookOut = roundPaise(0 - flows.OWNER_OUT);
  const change = roundPaise(collected - paidOut + flows.OWNER_IN - ownerTookOut);

  const day = { startDate: date, endDate: date };
  const corrected = madeOn(inventoryEngine.getStockMovements(businessId), date).filter(({ movementType }) =>
    movementType.includes("ADJUSTMENT"),
  );
  const lines = salesIn(businessId, day).flatMap(({ items }) => items);
  const goods = goneAndBack(lines.map(({ quantity, unitCode: unit }) => ({ quantity, unit })));
  return {
    date,
    businessId,
    businessName: profile?.businessName || "My Business",
    currency: profile?.currency || "INR",
    sales: {
      invoiceCount: sales.invoiceCount,
      grossSales: sales.grossSales,
      discounts: sales.totalDiscount,
      taxes: sales.taxAmount,
      netSales: sales.netSales,
      cashSales: sales.cashSales,
      digitalSales: roundPaise(sales.upiSales + sales.bankSales + sales.cardSales),
      creditSales: sales.creditSales,
    },
    purchases: {
      purchaseCount: purchases.purchaseCount,
      grossPurchases: purchases.grossPurchase,
      taxes: purchases.taxAmount,
      netPurchases: purchases.netPurchase,
      paidPurchases: purchases.paidAmount,
      creditPurchases: purchases.outstandingAmount,
    },
    expenses: {
      expenseCount: expenses.expenseCount,
      totalExpenses: expenses.totalGrandTotal,
      paidExpenses: expenses.totalPaidAmount,
      outstandingExpenses: expenses.totalOutstandingAmount,
    },
    /** Cash, UPI, card and bank together, as the money moved; each evening closes where the next day opens. */
    liquidity: {
      openingEstimatedCash: opening,
      totalCollectionsToday: collected,
      totalDisbursementsToday: paidOut,
      /** Cash put into the drawer, and what was taken home when it was emptied; neither is earned or spent. */
      ownerPutIn: flows.OWNER_IN,
      ownerTookOut,
      netDailyCashChange: change,
      closingEstimatedCash: roundPaise(opening + change),
    },
    partyPosition: {
      receivablesAddedToday: sales.outstandingAmount,
      receivablesCollectedToday: flows.COLLECTION,
      payablesAddedToday: purchases.outstandingAmount,
      payablesPaidToday: purchases.paidAmount,
      totalNetOutstandingReceivable: totalReceivable,
      totalNetOutstandingPayable: totalPayable,
    },
    inventory: {
      /** "12 + 3.5 Kg" */
      itemsSold: goods.gone,
      itemsReturned: goods.back,
      itemsPurchased: quantitiesText(purchasesIn(businessId, day).flatMap(({ items }) => items)),
      adjustments: quantitiesOf(corrected),
      totalStockValuation: valuation.totalStockValuation,
    },
  };
}

interface Goods {
  quantity: number;
  unitCode: string;
}
const quantitiesOf = (goods: readonly Goods[]): string =>
  quantitiesText(goods.map(({ quantity, unitCode }) => ({ quantity, unit: unitCode })));

/** What the shop had when the day began, and what the day brought or took by what it was for. */
function moneyOn(businessId: string, day: DayKey): { opening: number; flows: Record<MoneyFlow, number> } {
  const flows = { ...noFlows };
  const span = spanOfDay(day);
  if (!span) return { opening: 0, flows };
  const movements = moneyUntil(businessId, { startDate: day, endDate: day });
  const flowOf = flowsOf(businessId);
  for (const movement of movements) {
    if (isWithin(span, movement.createdAt)) flows[flowOf(movement)] += signedAmount(movement);
  }
  const earlier = movements.filter(({ createdAt }) => createdAt < span.from);
  return { opening: sumOf(earlier, signedAmount), flows: rounded(flows) };
}
