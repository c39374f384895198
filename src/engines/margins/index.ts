/** What each piece or bill left over the counter: goods, parts and labour against the selling price. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { oncePerVersion, prepend } from "../../shared/lists.ts";
import { percentOf, roundHalfUp, roundPaise, sumOf } from "../../shared/money.ts";
import { costOfBill, isCounterBillCounted, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { profitIn } from "../account/profit.ts";
import { runningCostsIn } from "../account/runningCosts.ts";
import { inPeriod, monthOf } from "../reports/periods.ts";
import { addedMargins, type MarginRecord } from "./marginBook.ts";

export { MARGINS_UPDATED_EVENT, type MarginRecord } from "./marginBook.ts";

export type MarginInput = Pick<
  MarginRecord,
  | "itemName"
  | "identifier"
  | "category"
  | "purchasePrice"
  | "refurbishmentCost"
  | "laborCost"
  | "sellingPrice"
  | "customerName"
  | "status"
>;

export const listAddedMargins = (businessId: string): readonly MarginRecord[] => addedMargins.read(businessId);

export function addMarginRecord(businessId: string, input: MarginInput): MarginRecord {
  const { purchasePrice, refurbishmentCost, laborCost, sellingPrice, status } = input;
  const totalCostToDealer = roundPaise(purchasePrice + refurbishmentCost + laborCost);
  const netProfit = roundPaise(sellingPrice - totalCostToDealer);
  const customerName = status === "SOLD" ? input.customerName?.trim() : "";
  const record: MarginRecord = {
    id: `itm_${nowMs()}`,
    itemName: input.itemName.trim(),
    identifier: input.identifier.trim(),
    category: input.category,
    purchaseDate: nowIso(),
    ...(status === "SOLD" && { soldDate: nowIso() }),
    purchasePrice,
    refurbishmentCost,
    laborCost,
    totalCostToDealer,
    sellingPrice,
    netProfit,
    profitMarginPercent: percentOf(netProfit, sellingPrice),
    ...(customerName && { customerName }),
    status,
  };
  addedMargins.advance(businessId, prepend(record, addedMargins.read(businessId)));
  return record;
}

/** The tax in it was never the shop's. */
export function marginOfBill(bill: QuickBill): MarginRecord {
  const { id, items, billNumber, grandTotal, gstTotal = 0, createdAt, customerName } = bill;
  const cost = costOfBill(bill);
  const netProfit = roundPaise(grandTotal - gstTotal - cost);
  return {
    id,
    itemName: items.map(({ name, quantity }) => `${name} × ${quantity}`).join(", ") || billNumber,
    identifier: billNumber,
    purchaseDate: createdAt,
    soldDate: createdAt,
    purchasePrice: cost,
    refurbishmentCost: 0,
    laborCost: 0,
    totalCostToDealer: cost,
    sellingPrice: grandTotal,
    netProfit,
    profitMarginPercent: grandTotal > 0 ? roundHalfUp((netProfit / grandTotal) * 100, 1) : 0,
    ...(customerName && { customerName }),
    status: "SOLD",
  };
}

/** Bills never change once written, so that a new one costs no look at those of a year. */
const knownMargin = oncePerVersion(marginOfBill);

/** Newest first; a voided bill left nothing. */
export const marginsOfBills = oncePerVersion((bills: readonly QuickBill[]): readonly MarginRecord[] =>
  bills.filter(isCounterBillCounted).map(knownMargin),
);

/** The month as the shop's pocket feels it. Pieces that were written down by hand stand on no bill, and beside it. */
export function marginsOfMonth(businessId: string, records: readonly MarginRecord[], month: string) {
  const days = monthOf(`${month}-01`);
  const isOfMonth = inPeriod(days);
  const { startDate, endDate } = days;
  const earned = profitIn(businessId, startDate, endDate);
  const { billCount, netRevenue, instalmentsEarned, goodsCost, runningCosts, profit } = earned;
  const byHand = records.filter(({ status, soldDate }) => status === "SOLD" && isOfMonth(soldDate));
  return {
    soldCount: billCount,
    emiInterest: earned.instalmentInterest,
    emiFees: earned.instalmentFees,
    /** Of what was sold; what instalments earned stands beside it. */
    grossProfit: roundPaise(netRevenue - instalmentsEarned - goodsCost),
    byHand: { count: byHand.length, profit: sumOf(byHand, ({ netProfit }) => netProfit) },
    expenses: runningCostsIn(businessId, startDate, endDate),
    totalExpenses: runningCosts,
    netProfit: profit,
  };
}
