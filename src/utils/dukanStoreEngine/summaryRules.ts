/** The counter's figures: of a day, of the drawer since its clearance, of UPI and all sales over all time. */

import { DayLedger } from "../../shared/dayLedger.ts";
import type { DayKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { isGoodsBought } from "./profit.ts";
import type {
  DrawerRecord,
  DukanState,
  DukanSummary,
  GallaMoneyIn,
  PettyExpense,
  QuickBill,
  StockItem,
  UdhaarAccount,
  UdhaarPayment,
} from "./types.ts";

const whenCounted = (amountOf: (bill: QuickBill) => number) => (bill: QuickBill) =>
  isCounterBillCounted(bill) ? amountOf(bill) : 0;

export const isUpiExpense = ({ paymentSource, paidBy }: PettyExpense) => paymentSource === "UPI" || paidBy === "UPI";
/** From his own pocket: spent, but from neither purse of the shop. */
export const isOwnersExpense = ({ paymentSource, paidBy }: PettyExpense) =>
  paymentSource === "OWNER_PERSONAL" || paidBy === "Owner Pocket" || paidBy === "Owner Personal Pocket / External Cash";

const inDrawerAt = (record: DrawerRecord) => record.inDrawerAt;

/** One set of ledgers follows the books of one business. */
export const createLedgers = () => ({
  bills: new DayLedger(
    (bill: QuickBill) => bill.createdAt,
    {
      count: whenCounted(() => 1),
      sales: whenCounted((bill) => bill.grandTotal),
      cash: whenCounted((bill) => bill.cashPaid),
      upi: whenCounted((bill) => bill.upiPaid),
      udhaar: whenCounted((bill) => bill.udhaarAmount),
    },
    inDrawerAt,
  ),
  expenses: new DayLedger(
    (expense: PettyExpense) => expense.createdAt,
    {
      all: ({ amount }) => amount,
      running: (expense) => (isGoodsBought(expense) ? 0 : expense.amount),
      cash: (expense) => (isUpiExpense(expense) || isOwnersExpense(expense) ? 0 : expense.amount),
      upi: (expense) => (isUpiExpense(expense) ? expense.amount : 0),
    },
    inDrawerAt,
  ),
  payments: new DayLedger(
    (payment: UdhaarPayment) => payment.paidAt,
    {
      all: ({ amountPaid }) => amountPaid,
      cash: ({ paymentMode, amountPaid }) => (paymentMode === "CASH" ? amountPaid : 0),
      upi: ({ paymentMode, amountPaid }) => (paymentMode === "UPI" || paymentMode === "BANK" ? amountPaid : 0),
    },
    inDrawerAt,
  ),
  moneyIn: new DayLedger((entry: GallaMoneyIn) => entry.createdAt, { all: ({ amount }) => amount }),
});

export type Ledgers = ReturnType<typeof createLedgers>;

export function summarise(books: DukanState, ledgers: Ledgers, selectedDay: DayKey, today: DayKey): DukanSummary {
  const bills = ledgers.bills.follow(books.bills);
  const expenses = ledgers.expenses.follow(books.expenses);
  const payments = ledgers.payments.follow(books.udhaarPayments);
  const moneyIn = ledgers.moneyIn.follow(books.moneyInEntries);

  // A day started anew at the counter counts from there, but only on that very day.
  const startsAnew = selectedDay === today && books.dayStartCutoffDateKey === today;
  const from = (startsAnew && books.dayStartCutoffIso) || "";
  const daysBills = bills.on(selectedDay).filter((bill) => isCounterBillCounted(bill) && bill.createdAt >= from);
  const sold = bills.sums(daysBills);
  const recovered = payments.sums(payments.on(selectedDay).filter(({ paidAt }) => paidAt >= from));
  const spent = expenses.sums(expenses.on(selectedDay).filter(({ createdAt }) => createdAt >= from));
  const putIn = moneyIn.sums(moneyIn.on(selectedDay).filter(({ createdAt }) => createdAt >= from));
  const dayCashInflow = exact(sold.cash + recovered.cash + putIn.all);
  const dayUpiInflow = exact(sold.upi + recovered.upi);

  const { openingCash, gallaClearedAtIso } = books;
  const cashRecovered = payments.sumsAfter(gallaClearedAtIso).cash;
  // Collected cash already lies in the opening cash, and must not be counted twice.
  const baseOpeningCash = Math.max(0, exact(openingCash - cashRecovered));
  const cashInflow = exact(baseOpeningCash + bills.sumsAfter(gallaClearedAtIso).cash + cashRecovered);
  const cashOutflow = expenses.sumsAfter(gallaClearedAtIso).cash;
  const netCashBalance = exact(cashInflow - cashOutflow);

  const everSold = bills.sums();
  const everSpent = expenses.sums();
  const upiRecovered = payments.sums().upi;
  const upiInflow = exact(everSold.upi + upiRecovered);
  const netUpiBalance = exact(upiInflow - everSpent.upi);

  return {
    activeDateKey: selectedDay,
    selectedDateBills: daysBills,
    todaySales: sold.sales,
    invoiceCount: daysBills.length,
    selectedCashSales: sold.cash,
    cashSales: sold.cash,
    selectedUpiSales: sold.upi,
    upiSales: sold.upi,
    selectedUdhaarSales: sold.udhaar,
    todayMoneyIn: putIn.all,
    todayUdhaarRecovered: recovered.all,
    todayCashRecovered: recovered.cash,
    todayUpiRecovered: recovered.upi,
    todayExpenses: spent.all,
    todayRunningCosts: spent.running,
    todayCashExpenses: spent.cash,
    todayUpiExpenses: spent.upi,
    selectedDateCashInflow: dayCashInflow,
    selectedDateNetCash: exact(dayCashInflow - spent.cash),
    selectedDateUpiInflow: dayUpiInflow,
    selectedDateNetUpi: exact(dayUpiInflow - spent.upi),

    openingCash,
    cashRecovered,
    baseOpeningCash,
    cashInflow,
    cashOutflow,
    netCashBalance,
    cashInHand: Math.max(0, netCashBalance),

    upiRecovered,
    upiInflow,
    upiExpenses: everSpent.upi,
    upiOutflow: everSpent.upi,
    netUpiBalance,
    totalNetBalance: exact(netCashBalance + netUpiBalance),

    allTimeSales: everSold.sales,
    allTimeInvoiceCount: everSold.count,
    totalMoneyIn: moneyIn.sums().all,
    moneyInEntries: books.moneyInEntries,
    totalAllExpenses: everSpent.all,
    ...khataFigures(books.customers),
    ...stockFigures(books.stockOverrides),

    recycleBinCount: books.recycleBin.length,
    businessCategory: books.businessCategory,
    gallaClearedAtIso,
    gallaClearances: books.gallaClearances,
    dayStartCutoffIso: books.dayStartCutoffIso,
    dayStartCutoffDateKey: books.dayStartCutoffDateKey,
  };
}

/** Adding exact sums can leave dust far behind the paisa; a drawer with ₹0.00000001 in it is empty. */
const exact = (sum: number): number => Math.round(sum * 10_000) / 10_000;

const khataFigures = oncePerVersion((customers: readonly UdhaarAccount[]) => ({
  totalUdhaar: exact(customers.reduce((sum, { totalUdhaar }) => sum + (totalUdhaar || 0), 0)),
  customersWithUdhaar: customers.filter(({ totalUdhaar }) => totalUdhaar > 0).length,
}));

const stockFigures = oncePerVersion((stock: Readonly<Record<string, StockItem>>) => {
  const items = Object.values(stock);
  const pieces = (item: StockItem) => Math.max(0, item.availableQty || 0);
  const isLow = ({ availableQty, minStockLevel }: StockItem) => availableQty <= (minStockLevel ?? 5);
  const lowStockItemsCount = items.filter(isLow).length;
  return {
    stockValue: exact(
      items.reduce((sum, item) => sum + pieces(item) * Math.max(0, item.buyingRate || item.sellingRate || 0), 0),
    ),
    stockCount: items.length,
    lowStockItemsCount,
    healthyStockCount: items.length - lowStockItemsCount,
    totalAvailableQty: exact(items.reduce((sum, item) => sum + pieces(item), 0)),
  };
});
