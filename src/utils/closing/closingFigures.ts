/**
 * One day's closing, worked out the same way for the owner's page, the nightly report and its PDF: what came in, what
 * went out, and what must lie in the drawer and in the bank because of it.
 */
import { groupedBy } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { isCashless, isFromDrawer } from "../../shared/waysToPay.ts";
import { givenBack } from "../lateChanges.ts";
import type {
  ClosingBillLine,
  ClosingExpense,
  ClosingPurchase,
  ClosingStaffPayout,
  ClosingTotals,
  ClosingVendorPayout,
} from "./types.ts";

/** What happened on the day, from whichever books the shop keeps. */
export interface DayEntries {
  bills: readonly DayBill[];
  recoveries: readonly DayRecovery[];
  expenses: readonly DayExpense[];
  rawPurchases: readonly ClosingPurchase[];
  vendorPayouts: readonly ClosingVendorPayout[];
  staffPayouts: readonly ClosingStaffPayout[];
  otherReceipts: readonly DayReceipt[];
  moneyIn: readonly DayMoneyIn[];
}

export interface DayBill {
  line: ClosingBillLine;
  gst: number;
  makingCost: number;
  /** All zero for an order that the platform pays out. */
  paid: { cash: number; upi: number; card: number; udhaar: number };
  platform?: "ZOMATO" | "SWIGGY";
  customerPhone?: string | undefined;
}

export interface DayExpense extends ClosingExpense {
  /** What of it ran the shop, where that is another sum: goods bought are a cost only when they are sold. */
  running?: number | undefined;
}

interface Payment {
  mode: string;
  amount: number;
}

export interface DayReceipt extends Payment {
  name: string;
}

export interface DayRecovery extends Payment {
  customerName: string;
  remainingAfter: number;
  at: string;
}

export interface DayMoneyIn {
  amount: number;
  reason: string;
  addedBy: string;
  at: string;
}

export function closingFigures(day: DayEntries): ClosingTotals {
  const { bills, recoveries, expenses, rawPurchases, vendorPayouts, staffPayouts } = day;
  const late = bills.filter(({ line }) => line.isLateChange);
  const refunded = givenBack(late.map(({ line, paid }) => ({ ...paid, sales: line.grossTotal })));
  const refundsCash = refunded("cash");
  const refundsUpi = refunded("upi");
  const paidBy = (part: keyof DayBill["paid"]) => exact(sumOf(bills, ({ paid }) => paid[part]) + refunded(part));
  const cashReceived = paidBy("cash");
  const upiReceived = paidBy("upi");
  const cardReceived = paidBy("card");
  const udhaarRecovered = totalOf(recoveries);
  const cashRecovered = totalOf(recoveries.filter(({ mode }) => mode === "CASH"));
  const upiRecovered = udhaarRecovered - cashRecovered;

  const vendors = pursesOf(vendorPayouts);
  const staff = pursesOf(staffPayouts);
  const otherReceipts = [...groupedBy(day.otherReceipts, ({ name }) => name)]
    .map(([name, receipts]) => ({ name, cash: pursesOf(receipts).cash, upi: pursesOf(receipts).upi }))
    .filter(({ cash, upi }) => cash !== 0 || upi !== 0);
  const kitchenExpensesTotal = totalOf(expenses);
  const kitchenExpensesCash = totalOf(expenses.filter(({ paymentMode }) => paymentMode === "CASH"));
  const kitchenExpensesUpi = totalOf(expenses.filter(({ paymentMode }) => isCashless(paymentMode)));
  const gallaMoneyInTotal = totalOf(day.moneyIn);

  const totalSales = sumOf(bills, ({ line }) => line.grossTotal);
  const cashInflow = exact(gallaMoneyInTotal + cashReceived + cashRecovered + sumOf(otherReceipts, ({ cash }) => cash));
  const cashOutflow = exact(kitchenExpensesCash + vendors.cash + staff.cash + refundsCash);
  const netCashInHand = exact(cashInflow - cashOutflow);
  const upiInflow = exact(upiReceived + upiRecovered + sumOf(otherReceipts, ({ upi }) => upi));
  const upiOutflow = exact(kitchenExpensesUpi + vendors.upi + staff.upi + refundsUpi);
  const netUpiInBank = exact(upiInflow - upiOutflow);
  return {
    billsCount: sumOf(bills, ({ line: { count = 1 } }) => count),
    totalSales,
    billedSales: exact(totalSales + refunded("sales")),
    cashReceived,
    upiReceived,
    cardReceived,
    totalCollection: exact(cashReceived + upiReceived + cardReceived),
    newUdhaarGiven: paidBy("udhaar"),
    udhaarRecovered,
    cashRecovered,
    upiRecovered: exact(upiRecovered),
    rawMaterialPurchasesTotal: totalOf(rawPurchases),
    vendorPayoutsTotal: vendors.all,
    vendorPayoutsCash: vendors.cash,
    vendorPayoutsUpi: vendors.upi,
    staffPayoutsTotal: staff.all,
    staffPayoutsCash: staff.cash,
    staffPayoutsUpi: staff.upi,
    kitchenExpensesTotal,
    kitchenExpensesCash,
    kitchenExpensesUpi,
    gallaMoneyInTotal,
    otherReceipts,
    refundsCash,
    refundsUpi,
    cashInflow,
    cashOutflow,
    netCashInHand,
    upiInflow,
    upiOutflow,
    netUpiInBank,
    totalNetBalance: exact(netCashInHand + netUpiInBank),
    netProfit: exact(
      totalSales -
        sumOf(bills, ({ gst, makingCost }) => gst + makingCost) -
        sumOf(expenses, ({ amount, running = amount }) => running) -
        staff.all,
    ),
  };
}

const totalOf = (entries: readonly { amount: number }[]): number => sumOf(entries, ({ amount }) => amount);

/** Takes away the dust that adding paise leaves behind. */
const exact = (sum: number): number => sumOf([sum], (amount) => amount);

const pursesOf = (payments: readonly Payment[]) => ({
  all: totalOf(payments),
  cash: totalOf(payments.filter(({ mode }) => isFromDrawer(mode))),
  upi: totalOf(payments.filter(({ mode }) => isCashless(mode))),
});
