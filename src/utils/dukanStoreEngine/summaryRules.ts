/** The counter's figures: of a day, of the drawer since its clearance, of UPI and all sales over all time. */

import { DayLedger } from "../../shared/dayLedger.ts";
import { addDays, type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { isService } from "../../shared/units.ts";
import { changedBills, givenBack, type LateChange, lateSums, paidOtherwise } from "../lateChanges.ts";
import { isCounterBillCounted } from "./billRules.ts";
import type { OutsideMoney, OutsideSale } from "./outsideMoney.ts";
import { billFigures, expenseFigures, moneyInFigures, paymentFigures } from "./recordFigures.ts";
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

const inDrawerAt = (record: DrawerRecord) => record.inDrawerAt;

/** One set of ledgers follows the books of one business. */
export const createLedgers = () => ({
  bills: new DayLedger((bill: QuickBill) => bill.createdAt, billFigures, inDrawerAt),
  expenses: new DayLedger((expense: PettyExpense) => expense.createdAt, expenseFigures, inDrawerAt),
  payments: new DayLedger((payment: UdhaarPayment) => payment.paidAt, paymentFigures, inDrawerAt),
  moneyIn: new DayLedger((entry: GallaMoneyIn) => entry.createdAt, moneyInFigures),
  outside: new DayLedger((money: OutsideMoney) => money.createdAt, outsideFigures),
  invoices: new DayLedger((sale: OutsideSale) => sale.createdAt, invoiceFigures),
});

const when = (isMeant: (money: OutsideMoney) => boolean) => (money: OutsideMoney) =>
  isMeant(money) ? money.amount : 0;
const isSpent = ({ purpose }: OutsideMoney) =>
  purpose === "PURCHASE" || purpose === "EXPENSE" || purpose === "OTHER_OUT";

const outsideFigures = {
  cash: when(({ purse }) => purse === "CASH"),
  upi: when(({ purse }) => purse === "UPI"),
  cashCollected: when((money) => money.purse === "CASH" && money.purpose === "COLLECTION"),
  upiCollected: when((money) => money.purse === "UPI" && money.purpose === "COLLECTION"),
  cashSpent: when((money) => money.purse === "CASH" && isSpent(money)),
  upiSpent: when((money) => money.purse === "UPI" && isSpent(money)),
};

const invoiceFigures = {
  count: ({ sale }: OutsideSale) => sale.count,
  sales: ({ sale }: OutsideSale) => sale.sales,
  cash: ({ cash }: OutsideSale) => cash,
  upi: ({ upi }: OutsideSale) => upi,
  udhaar: ({ sale }: OutsideSale) => sale.udhaar,
};

export type Ledgers = ReturnType<typeof createLedgers>;

export function summarise(
  books: DukanState,
  ledgers: Ledgers,
  selectedDay: DayKey,
  today: DayKey,
  backOffice: { moved: readonly OutsideMoney[]; invoices: readonly OutsideSale[] },
): DukanSummary {
  const bills = ledgers.bills.follow(books.bills);
  const expenses = ledgers.expenses.follow(books.expenses);
  const payments = ledgers.payments.follow(books.udhaarPayments);
  const moneyIn = ledgers.moneyIn.follow(books.moneyInEntries);
  const outside = ledgers.outside.follow(backOffice.moved);
  const invoices = ledgers.invoices.follow(backOffice.invoices);

  // A day started anew at the counter counts from there; what came before it stands with yesterday until midnight.
  const cutoff = (books.dayStartCutoffDateKey === today && books.dayStartCutoffIso) || "";
  const from = selectedDay === today ? cutoff : "";
  const until = selectedDay === addDays(today, -1) ? cutoff : "";
  const isOfDay = (time: string) => {
    const day = toLocalDateKey(time);
    return (day === selectedDay && time >= from) || (day === today && time < until);
  };
  const ofDay = <Entry, Figure extends string>(ledger: DayLedger<Entry, Figure>, timeOf: (entry: Entry) => string) => {
    const own = ledger.on(selectedDay);
    if (!cutoff || (!from && !until)) return own;
    return [...(until ? ledger.on(today) : []), ...own].filter((entry) => isOfDay(timeOf(entry)));
  };
  const withLate = <Sums extends Record<string, number>>(sums: Sums, kind: LateChange["kind"]): Sums => {
    const late = Object.entries(lateSums(books.lateChanges, kind, ({ at }) => isOfDay(at)));
    return late.length === 0
      ? sums
      : { ...sums, ...Object.fromEntries(late.map(([name, amount]) => [name, exact((sums[name] ?? 0) + amount)])) };
  };
  const madeAt = ({ createdAt }: { createdAt: string }) => createdAt;
  const daysBills = ofDay(bills, madeAt).filter(isCounterBillCounted);
  const sold = withLate(bills.sums(daysBills), "BILL");
  const daysInvoices = ofDay(invoices, madeAt);
  const refunded = givenBack(changedBills(books.lateChanges, daysInvoices, isOfDay));
  const refundedCash = refunded("cash");
  const refundedUpi = refunded("upi");
  const recovered = withLate(payments.sums(ofDay(payments, ({ paidAt }) => paidAt)), "PAYMENT");
  const spent = withLate(expenses.sums(ofDay(expenses, madeAt)), "EXPENSE");
  const putIn = withLate(moneyIn.sums(ofDay(moneyIn, madeAt)), "MONEY_IN");
  const other = outside.sums(ofDay(outside, madeAt));
  const invoiced = invoices.sums(daysInvoices);
  const ownSales = invoices.sums(daysInvoices.filter(({ sale }) => sale.sales > 0));
  const dayCashInflow = exact(sold.cash + refundedCash + recovered.cash + putIn.all + other.cash - other.cashSpent);
  const dayUpiInflow = exact(sold.upi + refundedUpi + recovered.upi + other.upi - other.upiSpent);
  const cashSales = exact(sold.cash + refundedCash + invoiced.cash);
  const upiSales = exact(sold.upi + refundedUpi + invoiced.upi);
  const dayCashSpent = exact(spent.cash - other.cashSpent);
  const dayUpiSpent = exact(spent.upi - other.upiSpent);

  const { openingCash, gallaClearedAtIso } = books;
  const [last] = books.gallaClearances;
  // Cash of the back office counts by the clock of the clearance, also where another record was dated later.
  const own = last?.upTo && last.upTo === gallaClearedAtIso ? last : undefined;
  const cashRecovered = payments.sumsAfter(gallaClearedAtIso).cash;
  // Collected cash already lies in the opening cash, and must not be counted twice.
  const baseOpeningCash = Math.max(0, exact(openingCash - cashRecovered));
  const paidBack = lateSums(books.lateChanges, "BILL", ({ inDrawerAt, paidBackAt }) => {
    return !!gallaClearedAtIso && inDrawerAt <= gallaClearedAtIso && !!paidBackAt && paidBackAt > gallaClearedAtIso;
  });
  const outsideCash = outside.sumsAfter(own?.clearedAt ?? gallaClearedAtIso);
  const cashInflow = exact(
    baseOpeningCash +
      bills.sumsAfter(gallaClearedAtIso).cash +
      cashRecovered +
      (paidBack.cash ?? 0) +
      outsideCash.cash -
      (own?.datedAhead ?? 0) -
      outsideCash.cashSpent,
  );
  const cashOutflow = exact(expenses.sumsAfter(gallaClearedAtIso).cash - outsideCash.cashSpent);
  const netCashBalance = exact(cashInflow - cashOutflow);

  const everSold = bills.sums();
  const everSpent = expenses.sums();
  const upiRecovered = payments.sums().upi;
  const everOutside = outside.sums();
  const upiInflow = exact(everSold.upi + upiRecovered + everOutside.upi - everOutside.upiSpent);
  const upiOutflow = exact(everSpent.upi - everOutside.upiSpent);
  const netUpiBalance = exact(upiInflow - upiOutflow);

  return {
    activeDateKey: selectedDay,
    selectedDateBills: daysBills,
    todaySales: exact(sold.sales + invoiced.sales),
    invoiceCount: sold.count + invoiced.count,
    todayRefunds: refunded("sales"),
    billedSales: exact(sold.sales + invoiced.sales + refunded("sales")),
    todayPaidOtherwise: paidOtherwise(changedBills(books.lateChanges, [], isOfDay)),
    todayPaidAhead: exact(ownSales.sales - ownSales.cash - ownSales.upi - ownSales.udhaar),
    selectedCashSales: cashSales,
    cashSales,
    selectedUpiSales: upiSales,
    upiSales,
    selectedUdhaarSales: exact(sold.udhaar + refunded("udhaar") + invoiced.udhaar),
    todayMoneyIn: putIn.all,
    // A slip that is taken back after the drawer was emptied moves no money.
    todayUdhaarRecovered: exact(recovered.cash + recovered.upi + other.cashCollected + other.upiCollected),
    todayCashRecovered: exact(recovered.cash + other.cashCollected),
    todayUpiRecovered: exact(recovered.upi + other.upiCollected),
    todayExpenses: exact(spent.all - other.cashSpent - other.upiSpent),
    todayCashExpenses: dayCashSpent,
    todayUpiExpenses: dayUpiSpent,
    selectedDateCashInflow: dayCashInflow,
    selectedDateNetCash: exact(dayCashInflow - dayCashSpent - refundedCash),
    selectedDateUpiInflow: dayUpiInflow,
    selectedDateNetUpi: exact(dayUpiInflow - dayUpiSpent - refundedUpi),

    openingCash,
    cashRecovered,
    baseOpeningCash,
    cashInflow,
    cashOutflow,
    netCashBalance,
    cashInHand: Math.max(0, netCashBalance),

    upiRecovered,
    upiInflow,
    upiExpenses: upiOutflow,
    upiOutflow,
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
  const items = Object.values(stock).filter(({ unit }) => !isService(unit));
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
