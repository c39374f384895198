/** What each piece or bill left over the counter: goods, parts and labour against the selling price. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { oncePerVersion, prepend } from "../../shared/lists.ts";
import { roundHalfUp, roundPaise, sumOf } from "../../shared/money.ts";
import {
  costOfBill,
  type DukanState,
  isCounterBillCounted,
  isGoodsBought,
  type QuickBill,
} from "../../utils/dukanStoreEngine/index.ts";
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
    profitMarginPercent: sellingPrice > 0 ? roundPaise((netProfit / sellingPrice) * 100) : 0,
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

/** The month as the shop's pocket feels it. Goods bought are no cost of their own: each margin has them already. */
export function marginsOfMonth(
  { bills, expenses }: Pick<DukanState, "bills" | "expenses">,
  records: readonly MarginRecord[],
  month: string,
) {
  const isOfMonth = inPeriod(monthOf(`${month}-01`));
  const sold = [...records, ...marginsOfBills(bills)].filter(
    ({ status, soldDate }) => status === "SOLD" && isOfMonth(soldDate),
  );
  const costs = expenses.filter((expense) => !isGoodsBought(expense) && isOfMonth(expense.createdAt));
  const grossProfit = sumOf(sold, ({ netProfit }) => netProfit);
  const totalExpenses = sumOf(costs, ({ amount }) => amount);
  // Interest and fees of goods sold in instalments come from their contracts; nobody can make one here yet.
  const [emiInterest, emiFees] = [0, 0];
  return {
    soldCount: sold.length,
    emiInterest,
    emiFees,
    grossProfit,
    expenses: costs,
    totalExpenses,
    netProfit: roundPaise(grossProfit + emiInterest + emiFees - totalExpenses),
  };
}
