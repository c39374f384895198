/** The money of a period as it moved, and the GST that its papers carry. */
import { localDays } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { isTaxInCost, type TaxedPaper } from "../../utils/gstBilling.ts";
import { purchaseReturnEngine } from "../purchases/index.ts";
import { inPeriod, type ReportPeriod } from "../reports/periods.ts";
import {
  flowsOf,
  type MoneyFlow,
  moneyUntil,
  noFlows,
  purchasesIn,
  salesIn,
  signedAmount,
  vouchersIn,
} from "../reports/records.ts";
import { ledgerRevenueOf } from "./profitability.ts";
import { daysIn } from "./trends.ts";

export type CashPressure = "LOW" | "MODERATE" | "HIGH" | "CRITICAL";

export type CashFlowAnalysis = ReturnType<typeof analyzeCashFlow>;

/** What is paid; the owner's own money goes out on this side, too. */
export const spending: ReadonlySet<MoneyFlow> = new Set(["PURCHASE", "EXPENSE", "OWNER_OUT", "OTHER_OUT"]);

export function analyzeCashFlow(businessId: string, period: ReportPeriod) {
  const movements = moneyUntil(businessId, period);
  const flowOf = flowsOf(businessId);
  const dayOf = localDays();
  const days = new Map(daysIn(period).map((date) => [date, { inflow: 0, outflow: 0 }]));
  // What is given back for a void lowers the side on which it came.
  const sums = { ...noFlows };
  let opening = 0;
  let takenHome = 0;
  for (const movement of movements) {
    const date = dayOf(movement.createdAt);
    const flow = flowOf(movement);
    if (date < period.startDate) opening += signedAmount(movement);
    if (flow === "OWNER_OUT" && date <= period.endDate) takenHome -= signedAmount(movement);
    const day = days.get(date);
    if (!day) continue;
    const isIncome = !spending.has(flow);
    sums[flow] += signedAmount(movement);
    if (isIncome) day.inflow += signedAmount(movement);
    else day.outflow -= signedAmount(movement);
  }
  const posDirectCollections = roundPaise(sums.SALE);
  const customerCollections = roundPaise(sums.COLLECTION);
  const supplierDisbursements = roundPaise(0 - sums.PURCHASE);
  const expenseDisbursements = roundPaise(0 - sums.EXPENSE);
  const totalInflow = roundPaise(posDirectCollections + customerCollections + sums.OWNER_IN + sums.OTHER_IN);
  const totalOutflow = roundPaise(supplierDisbursements + expenseDisbursements - sums.OWNER_OUT - sums.OTHER_OUT);
  const netCashFlow = roundPaise(totalInflow - totalOutflow);
  let balance = roundPaise(opening);
  const dailyTimeline = [...days].map(([date, day]) => {
    const inflow = roundPaise(day.inflow);
    const outflow = roundPaise(day.outflow);
    const netCash = roundPaise(inflow - outflow);
    balance = roundPaise(balance + netCash);
    return { date, inflow, outflow, netCash, runningCashBalance: balance };
  });
  return {
    period,
    totalInflow,
    totalOutflow,
    netCashFlow,
    customerCollections,
    posDirectCollections,
    supplierDisbursements,
    expenseDisbursements,
    operatingCashFlow: netCashFlow,
    // A shop that has never written down any money is not short of it, nor is one whose owner takes the evening's cash home.
    cashPressureLevel:
      movements.length > 0 ? pressureOf(netCashFlow - sums.OWNER_OUT, balance + takenHome) : ("LOW" as const),
    estimatedCashInHand: balance,
    dailyTimeline,
    cashFlowVsProfitVariance: 0,
  };
}

function pressureOf(netCashFlow: number, cash: number): CashPressure {
  if (netCashFlow < -50_000 || cash < 20_000) return "CRITICAL";
  if (netCashFlow < -10_000 || cash < 50_000) return "HIGH";
  return netCashFlow < 0 ? "MODERATE" : "LOW";
}

export type GstAnalysis = ReturnType<typeof analyzeGst>;

/** Tax on goods that went back to the supplier is no longer a credit. */
export function analyzeGst(businessId: string, period: ReportPeriod) {
  const sales = salesIn(businessId, period);
  const purchases = purchasesIn(businessId, period);
  const isMeant = inPeriod(period);
  const returns = purchaseReturnEngine
    .queryPurchaseReturns({ businessId, status: "COMPLETED", limit: Number.MAX_SAFE_INTEGER })
    .returns.filter(({ returnDate }) => isMeant(returnDate));
  const cgst = sumOf(sales, ({ summary }) => summary?.totalCgst);
  const sgst = sumOf(sales, ({ summary }) => summary?.totalSgst);
  const igst = sumOf(sales, ({ summary }) => summary?.totalIgst);
  const total = roundPaise(cgst + sgst + igst);
  const isReclaimed = (paper: TaxedPaper) => !isTaxInCost(businessId, paper);
  const credit = (tax: "cgstTotal" | "sgstTotal" | "igstTotal") =>
    roundPaise(
      sumOf(purchases.filter(isReclaimed), (purchase) => purchase[tax]) -
        sumOf(returns.filter(isReclaimed), (one) => one[tax]),
    );
  const purchaseCgst = credit("cgstTotal");
  const purchaseSgst = credit("sgstTotal");
  const purchaseIgst = credit("igstTotal");
  const expenseGst = sumOf(vouchersIn(businessId, period).filter(isReclaimed), ({ taxAmount }) => taxAmount);
  const totalInputTaxCredit = roundPaise(purchaseCgst + purchaseSgst + purchaseIgst + expenseGst);
  const netGstPayableEstimate = Math.max(0, roundPaise(total - totalInputTaxCredit));
  // Below zero where a later day takes a sale back.
  const isTaxed = ({ summary }: (typeof sales)[number]) =>
    (summary?.totalCgst || 0) + (summary?.totalSgst || 0) + (summary?.totalIgst || 0) !== 0;
  return {
    period,
    outputGst: { cgst, sgst, igst, total },
    inputGst: { purchaseCgst, purchaseSgst, purchaseIgst, expenseGst, totalInputTaxCredit },
    netGstPayableEstimate,
    taxableSalesTotal: sumOf(sales.filter(isTaxed), ({ summary }) => summary.taxableSubtotal || summary.netPayable),
    taxExemptSalesTotal: sumOf(
      sales.filter((sale) => !isTaxed(sale)),
      ({ summary }) => summary?.netPayable || summary?.taxableSubtotal,
    ),
    taxablePurchasesTotal: sumOf(
      purchases.filter(({ taxTotal }) => taxTotal > 0),
      ({ taxableAmount, grandTotal }) => taxableAmount || grandTotal,
    ),
    taxExemptPurchasesTotal: sumOf(
      purchases.filter(({ taxTotal }) => !taxTotal),
      ({ taxableAmount, grandTotal }) => taxableAmount || grandTotal,
    ),
    /** Whether the sales ledger has the same tax for these sales. */
    isReconciled: ledgerRevenueOf(businessId, sales).tax === total,
    reconciliationNotes: [
      `Output GST ₹${total.toFixed(2)} calculated from ${sales.length} sales invoices.`,
      `Input Tax Credit ₹${totalInputTaxCredit.toFixed(2)} available from purchases and operational expenses.`,
      `Estimated Net GST Payable: ₹${netGstPayableEstimate.toFixed(2)} (Read-only analytics projection, non-filing).`,
    ],
  };
}
