/**
 * What counts in every report: sales that stand, purchases and vouchers that were posted, and money that moved.
 * Worked out once for each version of the books, since a busy shop has 73,000 sales in a year.
 */
import { type DayKey, localDays } from "../../shared/days.ts";
import { groupedBy, oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type FinancialMovement, financialEngine, type SaleReversalRecord } from "../../utils/financialEngine/index.ts";
import type { CounterFlow, CounterMovement } from "../account/counterMoney.ts";
import { salesOfEventOrders, salesOfSharedParties } from "../account/eventOrderSales.ts";
import { isDrawersOwn } from "../account/money.ts";
import { salesOnline } from "../account/onlineSales.ts";
import { dayOfPurchase, drawerVouchers, paidToVendor, vendorPurchases } from "../account/papers.ts";
import { negated, oppositeOf, type ShopSale, salesOfCounter, salesOfCounterByDay } from "../account/sales.ts";
import { shopMoney, shopMoneyUntil } from "../account/tableMoney.ts";
import { readExpenses, voidDays } from "../expenses/expenseBook.ts";
import {
  type ExpenseDraft,
  type ExpensePayment,
  type ExpenseReversalRecord,
  expenseEngine,
  isOfDrawer,
} from "../expenses/index.ts";
import {
  type PurchaseDraft,
  type PurchaseFinancialMovement,
  type PurchasePayment,
  purchaseEngine,
} from "../purchases/index.ts";
import { type PaymentCollection, receivablesEngine } from "../receivables/index.ts";
import { type SalePayment, type SalesInvoice, salesEngine } from "../sales/index.ts";
import { type DateRange, inPeriod, type PeriodPreset, resolveReportPeriod } from "./periods.ts";

/** What a report can be asked; each reads only the fields it knows. */
export interface ReportFilter {
  businessId: string;
  preset?: PeriodPreset;
  /** These two count for `CUSTOM`. */
  startDate?: DayKey;
  endDate?: DayKey;
  customerId?: string;
  productId?: string;
  supplierId?: string;
  categoryId?: string;
  locationId?: string;
  /** "ALL" means any. */
  paymentMethod?: string;
  search?: string;
  accountType?: "CUSTOMER" | "SUPPLIER" | "CASH" | "BANK" | (string & {});
  accountId?: string;
}

export const periodOf = ({ preset, startDate, endDate }: ReportFilter) =>
  resolveReportPeriod(preset, startDate, endDate);

/** Finds by the texts that a person may type; nothing typed finds everything. */
export function finder(search: string | undefined): (...texts: (string | undefined)[]) => boolean {
  const term = search?.trim().toLowerCase();
  return (...texts) => !term || texts.some((text) => text?.toLowerCase().includes(term));
}

/** Nobody sold what was voided on the same day. A day that was over keeps its sale, and the day of the void takes it back. */
const standing = oncePerVersion((reversals: readonly SaleReversalRecord[]) => {
  const voidedAt = new Map(reversals.map(({ originalSaleId, reversalDate }) => [originalSaleId, reversalDate]));
  return oncePerVersion((invoices: readonly SalesInvoice[]): readonly ShopSale[] => {
    const dayOf = localDays();
    const takenBack: ShopSale[] = [];
    const kept = invoices.filter((invoice) => {
      if (invoice.status === "CANCELLED") return false;
      if (!voidedAt.has(invoice.saleId)) return true;
      // Where the void has no date, nobody sold it at all.
      const at = voidedAt.get(invoice.saleId) || invoice.createdAt;
      const isLate = dayOf(at) !== dayOf(invoice.createdAt);
      if (isLate) takenBack.push(oppositeOf(invoice, at, paidAndOwed(invoice)));
      return isLate;
    });
    return takenBack.length > 0 ? [...takenBack, ...kept].sort(newestFirst) : kept;
  });
});

/** What had stayed on the khata leaves it, too. */
const paidAndOwed = (invoice: SalesInvoice): readonly SalePayment[] => moneyOf(invoice).concat(creditOf(invoice));

const newestFirst = (a: ShopSale, b: ShopSale): number =>
  a.createdAt > b.createdAt ? -1 : Number(a.createdAt < b.createdAt);

const both = oncePerVersions((sales: readonly ShopSale[], others: readonly ShopSale[]): readonly ShopSale[] =>
  [...sales, ...others].sort(newestFirst),
);

const joined = (sales: readonly ShopSale[], others: readonly ShopSale[]): readonly ShopSale[] =>
  sales.length === 0 ? others : others.length === 0 ? sales : both(sales, others);

/** Of the back office, the online store and parties, with what was voided on a later day; newest first. */
const salesBesideCounter = (businessId: string): readonly ShopSale[] =>
  joined(
    standing(financialEngine.getSaleReversals(businessId))(salesEngine.listInvoices(businessId)),
    joined(salesOnline(businessId), joined(salesOfEventOrders(businessId), salesOfSharedParties(businessId))),
  );

/** Of every book, with what was voided or corrected on a later day; newest first. */
export const countedSales = (businessId: string): readonly ShopSale[] =>
  joined(salesBesideCounter(businessId), salesOfCounter(businessId));

const byDayOfSale = oncePerVersion((sales: readonly ShopSale[]): ReadonlyMap<DayKey, readonly ShopSale[]> => {
  const dayOf = localDays();
  return groupedBy(sales, ({ createdAt }) => (createdAt ? dayOf(createdAt) : ""));
});

/** The same of some days, the newest one first; the bills of all others are not looked at. */
export function salesIn(businessId: string, { startDate, endDate }: DateRange): ShopSale[] {
  const others = byDayOfSale(salesBesideCounter(businessId));
  const counter = salesOfCounterByDay(businessId);
  const days = new Set(counter.daysBetween(startDate, endDate));
  for (const day of others.keys()) if (startDate <= day && day <= endDate) days.add(day);
  return [...days]
    .sort()
    .reverse()
    .flatMap((day) => (others.size > 0 ? both(others.get(day) ?? noSales, counter.on(day)) : counter.on(day)));
}
const noSales: readonly ShopSale[] = [];

/** Whether it only says how a bill of an earlier day was voided or corrected. */
export const isOfEarlierDay = ({ isLateChange, isOwnDay }: ShopSale): boolean => !!isLateChange && !isOwnDay;

/** What was given back for a bill of an earlier day. It is money that goes out, and no negative sale. */
export const givenBackFor = (sale: ShopSale): number =>
  isOfEarlierDay(sale) ? Math.max(0, 0 - (sale.summary?.netPayable || 0)) : 0;

/** What a bill adds to the sales of its day, from which nothing is taken for what came back. */
export const billedFor = (sale: ShopSale): number => (sale.summary?.netPayable || 0) + givenBackFor(sale);

/** Of the bills that make up these sales: one that was voided after the drawer was cleared is still among them. */
export function averageBill(sales: readonly ShopSale[]): number {
  const own = sales.filter((sale) => givenBackFor(sale) === 0);
  const count = sumOf(own, ({ billCount = 1 }) => billCount);
  return count > 0 ? roundPaise(sumOf(own, billedFor) / count) : 0;
}

/** The money that stayed: without the change given back, and without what stays owed. */
export function moneyOf({ payments = [], summary, isLateChange }: ShopSale): readonly SalePayment[] {
  if (isLateChange) return payments.filter(({ method }) => method !== "STORE_CREDIT");
  const [only, second] = payments;
  // Nine bills of ten are paid with one payment, to the paisa.
  if (only && !second && only.method !== "STORE_CREDIT" && only.amount <= summary?.netPayable) return payments;
  const changeDue = sumOf(payments, ({ amount }) => amount) - (summary?.netPayable || 0);
  const kept = salesEngine.withoutChange({ payments, changeDue: roundPaise(changeDue) });
  return kept.filter(({ method, amount }) => method !== "STORE_CREDIT" && amount > 0);
}

/** What was put on the khata is no money yet. */
export const creditOf = ({ payments = [] }: SalesInvoice): readonly SalePayment[] =>
  payments.filter(({ method }) => method === "STORE_CREDIT");

export const paidOf = (invoice: SalesInvoice): number => sumOf(moneyOf(invoice), ({ amount }) => amount);

const byDay = oncePerVersion((vendors: readonly PurchaseDraft[]) => vendors.toSorted(newerGoodsFirst));
const newerGoodsFirst = (a: PurchaseDraft, b: PurchaseDraft): number => (dayOfPurchase(a) < dayOfPurchase(b) ? 1 : -1);

const boughtIn =
  ({ startDate, endDate }: DateRange) =>
  (purchase: PurchaseDraft): boolean => {
    const day = dayOfPurchase(purchase);
    return startDate <= day && day <= endDate;
  };

/** Posted ones, newest first; a draft has bought nothing yet. */
const officePurchases = (businessId: string, period: DateRange): PurchaseDraft[] =>
  purchaseEngine.listCompletedPurchases(businessId).filter(boughtIn(period));

/** With the goods of the vendor khata. */
export function purchasesIn(businessId: string, period: DateRange): PurchaseDraft[] {
  const posted = officePurchases(businessId, period);
  const fromVendors = byDay(vendorPurchases(businessId)).filter(boughtIn(period));
  return fromVendors.length > 0 ? [...posted, ...fromVendors].sort(newerGoodsFirst) : posted;
}

const byPurchase = oncePerVersion((payments: readonly PurchasePayment[]) =>
  groupedBy(payments, ({ purchaseId }) => purchaseId),
);

export const paymentsOfPurchase = (
  purchase: PurchaseDraft,
): readonly Pick<PurchasePayment, "amount" | "paymentMethod">[] =>
  byPurchase(purchaseEngine.getPurchasePayments(purchase.businessId)).get(purchase.id) ?? paidToVendor(purchase);

interface AskedVouchers {
  categoryId?: string | undefined;
  paymentMethod?: string | undefined;
}

/** Posted ones, newest first. One beside an entry of the drawer is a second paper for the same money. */
function officeVouchers(businessId: string, period: DateRange, asked: AskedVouchers = {}): ExpenseDraft[] {
  const all = { businessId, ...period, ...asked, status: "COMPLETED", limit: Number.MAX_SAFE_INTEGER } as const;
  const posted = expenseEngine.listExpenses(all).expenses;
  if (drawerVouchers(businessId).length === 0) return posted;
  return posted.filter((voucher) => !isOfDrawer(voucher));
}

/** What was voided on a later day than its own: that day is over and keeps its cost, and the day of the void takes it back. */
const voidedLater = oncePerVersions(
  (reversals: readonly ExpenseReversalRecord[], vouchers: readonly ExpenseDraft[]): readonly ExpenseDraft[] => {
    const voidedOn = voidDays(reversals);
    return vouchers.flatMap((voucher) => {
      const day = voidedOn.get(voucher.id);
      if (day === undefined || day === voucher.expenseDate || isOfDrawer(voucher)) return [];
      const { id, title } = voucher;
      return [voucher, { ...negated(voucher), id: voidOf(id), title: `Void: ${title}`, expenseDate: day }];
    });
  },
);

/** With the kharcha of the drawer. */
export function vouchersIn(businessId: string, period: DateRange, asked: AskedVouchers = {}): ExpenseDraft[] {
  const { startDate, endDate } = period;
  const isAsked = (wanted: string | undefined, value: string) => !wanted || wanted === "ALL" || wanted === value;
  const voided = voidedLater(expenseEngine.listExpenseReversals(businessId), readExpenses(businessId).drafts);
  const own = [...drawerVouchers(businessId), ...voided].filter(
    (voucher) =>
      startDate <= voucher.expenseDate &&
      voucher.expenseDate <= endDate &&
      isAsked(asked.categoryId, voucher.categoryId) &&
      isAsked(asked.paymentMethod, voucher.paymentMethod ?? ""),
  );
  const posted = officeVouchers(businessId, period, asked);
  return own.length > 0 ? [...posted, ...own].sort((a, b) => (a.expenseDate < b.expenseDate ? 1 : -1)) : posted;
}

const voidOf = (expenseId: string): string => `${expenseId} void`;

/** What a void gave back went into the same purses. */
const byVoucher = oncePerVersion(
  (payments: readonly ExpensePayment[]) =>
    new Map([
      ...groupedBy(payments, ({ expenseId }) => expenseId),
      ...groupedBy(payments.map(negated), ({ expenseId }) => voidOf(expenseId)),
    ]),
);

/** How a posted voucher was really paid; its own method is only what was planned. */
export const paymentsOfVoucher = (voucher: ExpenseDraft): readonly Pick<ExpensePayment, "paymentMethod" | "amount">[] =>
  byVoucher(expenseEngine.listExpensePayments(voucher.businessId)).get(voucher.id) ??
  (voucher.paidAmount !== 0 ? [{ paymentMethod: voucher.paymentMethod || "CASH", amount: voucher.paidAmount }] : []);

export type MoneyMovement = FinancialMovement | PurchaseFinancialMovement | CounterMovement;

const together = (
  paidOut: readonly PurchaseFinancialMovement[],
  others: readonly FinancialMovement[],
  counter: readonly CounterMovement[],
): MoneyMovement[] => [...others.filter((one) => counter.length === 0 || !isDrawersOwn(one)), ...paidOut, ...counter];

const oldestFirst = (a: MoneyMovement, b: MoneyMovement): number =>
  a.createdAt < b.createdAt ? -1 : Number(a.createdAt > b.createdAt);

const inOrder = oncePerVersions(
  (
    paidOut: readonly PurchaseFinancialMovement[],
    others: readonly FinancialMovement[],
    counter: readonly CounterMovement[],
  ): readonly MoneyMovement[] => together(paidOut, others, counter).sort(oldestFirst),
);

/** Every rupee that came or went, oldest first, each from the one book that has it. */
export const moneyMovements = (businessId: string): readonly MoneyMovement[] =>
  inOrder(
    purchaseEngine.getPurchaseFinancialMovements(businessId),
    financialEngine.getFinancialMovements(businessId),
    shopMoney(businessId),
  );

/** The same up to the end of some days, in any order: all bills that counter and tables had before them are one sum. */
export const moneyUntil = (businessId: string, { startDate, endDate }: DateRange): readonly MoneyMovement[] =>
  together(
    purchaseEngine.getPurchaseFinancialMovements(businessId),
    financialEngine.getFinancialMovements(businessId),
    shopMoneyUntil(businessId, startDate, endDate),
  );

/** The same of these days alone, oldest first. */
export function moneyIn(businessId: string, period: DateRange): readonly MoneyMovement[] {
  const isMeant = inPeriod(period);
  return moneyUntil(businessId, period)
    .filter(({ createdAt }) => isMeant(createdAt))
    .sort(oldestFirst);
}

const idsOf = oncePerVersion((payments: readonly ExpensePayment[]) => new Set(payments.map(({ id }) => id)));

export type MoneyFlow = CounterFlow | "PURCHASE" | "OTHER_IN" | "OTHER_OUT";

export const noFlows: Readonly<Record<MoneyFlow, number>> = {
  SALE: 0,
  COLLECTION: 0,
  PURCHASE: 0,
  EXPENSE: 0,
  OWNER_IN: 0,
  OWNER_OUT: 0,
  OTHER_IN: 0,
  OTHER_OUT: 0,
};

/** What money moved for. What is given back for a void lowers the side on which it came. */
export function flowsOf(businessId: string): (movement: MoneyMovement) => MoneyFlow {
  const expenses = idsOf(expenseEngine.listExpensePayments(businessId));
  return (movement) => {
    if ("flow" in movement) return movement.flow;
    if ("purchaseId" in movement) return "PURCHASE";
    if (movement.saleId) return "SALE";
    if (movement.purpose) return `OTHER_${movement.direction}`;
    if (movement.supplierId) return "PURCHASE";
    return expenses.has(movement.paymentId ?? "") ? "EXPENSE" : "COLLECTION";
  };
}

interface Paper {
  /** Whose it is, or what for. */
  name: string;
  number: string;
}

const byInvoice = oncePerVersion((sales: readonly SalesInvoice[]) => new Map(sales.map((sale) => [sale.id, sale])));
const byPayment = oncePerVersion(
  (payments: readonly ExpensePayment[]) => new Map(payments.map((one) => [one.id, one])),
);

const byCollection = oncePerVersion(
  (collections: readonly PaymentCollection[]) => new Map(collections.map((one) => [one.id, one])),
);

/** The bill, purchase, voucher or khata payment behind a movement, by the names and numbers that the shop knows. */
export function papersOf(businessId: string): (movement: MoneyMovement) => Paper | undefined {
  const sales = byInvoice(salesEngine.listInvoices(businessId));
  const payments = byPayment(expenseEngine.listExpensePayments(businessId));
  const collections = byCollection(receivablesEngine.getPaymentCollections(businessId));
  return (movement) => {
    if ("flow" in movement) return { name: movement.description, number: movement.reference };
    if ("purchaseId" in movement) {
      const purchase = purchaseEngine.getPurchaseDraft(businessId, movement.purchaseId);
      return purchase ? { name: purchase.supplier.supplierName, number: purchase.purchaseNumber } : undefined;
    }
    if (movement.purpose || movement.supplierId) {
      return { name: movement.partyName || movement.purpose || "Supplier", number: numberOf(movement) };
    }
    const sale = sales.get(movement.invoiceId ?? "");
    const isBack = movement.direction === (sale ? "OUT" : "IN");
    const named = (name: string, number: string) => ({ name: isBack ? `Void: ${name}` : name, number });
    if (sale) return named(sale.customerSnapshot?.customerName || "Walk-in Customer", sale.invoiceNumber);
    const collection = collections.get(movement.paymentId ?? "");
    if (collection) return { name: collection.customerName, number: collection.referenceNumber || "Jama" };
    const payment = payments.get(movement.paymentId ?? "");
    if (!payment) {
      const { description, paymentId } = movement;
      return { name: description.replace(` #${paymentId}`, ""), number: numberOf(movement) };
    }
    const voucher = expenseEngine.getExpenseDraft(businessId, payment.expenseId);
    return named(voucher?.title ?? payment.expenseNumber, payment.expenseNumber);
  };
}

/** Money without a number on paper is written down with the id of its payment. */
const numberOf = ({ reference, paymentId }: FinancialMovement): string =>
  paymentId && reference.endsWith(paymentId) ? "" : reference;

/** A movement as it changes what the shop has. */
export const signedAmount = ({ direction, amount }: MoneyMovement): number => (direction === "IN" ? amount : -amount);

/** Sums up by a key, in the order in which the keys were first met. */
export class Tally<Row extends object> {
  private readonly rows = new Map<string, Row>();

  find(key: string): Row | undefined {
    return this.rows.get(key);
  }

  /** The row of this key; the first time it begins as given. */
  row(key: string, begin: () => Row): Row {
    let row = this.rows.get(key);
    if (!row) {
      row = begin();
      this.rows.set(key, row);
    }
    return row;
  }

  /** Amounts are rounded here, once: a year of bills then comes to the paisa. */
  list(): Row[] {
    return Array.from(this.rows.values(), rounded);
  }
}

/** Every number of a record to the paisa. */
export function rounded<Row extends object>(row: Row): Row {
  for (const [name, value] of Object.entries(row)) {
    if (typeof value === "number") (row as Record<string, unknown>)[name] = roundPaise(value);
  }
  return row;
}

export const newestDayFirst = (a: { date: DayKey }, b: { date: DayKey }): number =>
  a.date < b.date ? 1 : a.date > b.date ? -1 : 0;
