/** What each kind of record counts for, once for days, drawer and later changes. */
import type { Figures } from "../lateChanges.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { costOfBill } from "./costs.ts";
import { isGoodsBought } from "./profit.ts";
import type { GallaMoneyIn, PettyExpense, QuickBill, UdhaarPayment } from "./types.ts";

const whenCounted = (amountOf: (bill: QuickBill) => number) => (bill: QuickBill) =>
  isCounterBillCounted(bill) ? amountOf(bill) : 0;

export const isUpiExpense = ({ paymentSource, paidBy }: PettyExpense) => paymentSource === "UPI" || paidBy === "UPI";
/** From his own pocket: spent, but from neither purse of the shop. */
export const isOwnersExpense = ({ paymentSource, paidBy }: PettyExpense) =>
  paymentSource === "OWNER_PERSONAL" || paidBy === "Owner Pocket" || paidBy === "Owner Personal Pocket / External Cash";

export const billFigures = {
  count: whenCounted(() => 1),
  sales: whenCounted((bill) => bill.grandTotal),
  gst: whenCounted((bill) => bill.gstTotal),
  /** Of the GST what went to another state. */
  igst: whenCounted((bill) => (bill.isInterState ? bill.gstTotal : 0)),
  /** What its goods had cost. */
  cost: whenCounted(costOfBill),
  cash: whenCounted((bill) => bill.cashPaid),
  upi: whenCounted((bill) => bill.upiPaid),
  udhaar: whenCounted((bill) => bill.udhaarAmount),
} satisfies Figures<QuickBill>;

export const expenseFigures = {
  all: ({ amount }: PettyExpense) => amount,
  running: (expense: PettyExpense) => (isGoodsBought(expense) ? 0 : expense.amount),
  cash: (expense: PettyExpense) => (isUpiExpense(expense) || isOwnersExpense(expense) ? 0 : expense.amount),
  upi: (expense: PettyExpense) => (isUpiExpense(expense) ? expense.amount : 0),
} satisfies Figures<PettyExpense>;

export const paymentFigures = {
  all: ({ amountPaid }: UdhaarPayment) => amountPaid,
  cash: ({ paymentMode, amountPaid }: UdhaarPayment) => (paymentMode === "CASH" ? amountPaid : 0),
  upi: ({ paymentMode, amountPaid }: UdhaarPayment) => (paymentMode === "CASH" ? 0 : amountPaid),
} satisfies Figures<UdhaarPayment>;

export const moneyInFigures = { all: ({ amount }: GallaMoneyIn) => amount } satisfies Figures<GallaMoneyIn>;
