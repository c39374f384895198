import { roundRupee } from "../../shared/money.ts";
import { plateName } from "../restaurantOmniEngine/lines.ts";
import { isBillCountedInTotals } from "../restaurantOmniEngine/merge/khata.ts";
import { lateChangesIn } from "../restaurantOmniEngine/merge/lateOrder.ts";
import {
  isZomatoSwiggyOrderBill,
  resolveKitchenExpensePaymentMode,
  resolveOnlineOrderPlatform,
} from "../restaurantOmniEngine/paidBy.ts";
import type {
  KhataRecoveryEntry,
  KitchenExpense,
  RestaurantBill,
  RestaurantOmniState,
} from "../restaurantOmniEngine/types.ts";
import { besideRecords } from "./besideRecords.ts";
import type { DayBill, DayEntries, DayExpense, DayRecovery } from "./closingFigures.ts";
import { type DaySpan, isWithin } from "./daySpan.ts";
import type { ClosingVendorPayout } from "./types.ts";

type OwnBooks = Omit<RestaurantOmniState, "rawMaterialState" | "staffPayrollState">;

export interface RestaurantBooks extends Partial<OwnBooks> {
  rawMaterialState?: { purchases?: unknown; payments?: unknown };
  staffPayrollState?: { payments?: unknown };
}

export function restaurantDay(books: RestaurantBooks, span: DaySpan): DayEntries {
  const vendors = books.rawMaterialState;
  const beside = besideRecords(
    lateChangesIn(notDeletedIn(books.lateChanges)),
    notDeletedIn(books.otherMoney),
    (time) => isWithin(span, time),
    (billId) => textOf(books.bills?.find((bill) => bill?.id === billId)?.orderType) || "DINE_IN",
  );
  return {
    bills: [...billsOn(books, span).map(dayBill), ...beside.bills],
    recoveries: [...recoveriesOn(books, span), ...beside.recoveries],
    expenses: expensesOn(books, span)
      .map(
        (expense): DayExpense => ({
          categoryLabel: textOf(expense.categoryLabel) || "Kitchen Expense",
          note: textOf(expense.note),
          amount: numberOf(expense.amount),
          paymentMode: resolveKitchenExpensePaymentMode(expense),
        }),
      )
      .concat(beside.expenses),
    rawPurchases: datedOn(vendors?.purchases, "purchaseDate", span).map((bought) => ({
      supplierName: textOf(bought.supplierName) || "Vendor",
      category: textOf(bought.category),
      itemName: textOf(bought.itemName) || "Raw Material",
      quantity: Number(bought.quantity) || 1,
      unit: textOf(bought.unit) || "Kg",
      amount: numberOf(bought.purchaseAmount),
    })),
    vendorPayouts: datedOn(vendors?.payments, "paymentDate", span)
      .map(
        (paid): ClosingVendorPayout => ({
          voucherNumber: paid.voucherNumber as string | undefined,
          supplierName: textOf(paid.supplierName) || "Vendor",
          mode: textOf(paid.mode) || "CASH",
          amount: numberOf(paid.amount),
        }),
      )
      .concat(beside.vendorPayouts),
    staffPayouts: datedOn(books.staffPayrollState?.payments, "paymentDate", span).map((paid) => ({
      slipNumber: paid.slipNumber as string | undefined,
      staffName: textOf(paid.staffName) || "Staff",
      payType: paid.payType as string | undefined,
      mode: textOf(paid.mode) || "CASH",
      amount: roundRupee(numberOf(paid.amount)),
    })),
    otherReceipts: notDeletedIn(books.eventOrders)
      .flatMap((order) => datedOn(order.payments, "paymentDate", span))
      .map((paid) => ({ name: "Party order", mode: textOf(paid.mode), amount: numberOf(paid.amount) }))
      .concat(beside.otherReceipts),
    moneyIn: notDeletedIn(books.gallaMoneyInEntries)
      .filter((entry) => isWithin(span, entry.createdAt))
      .map((entry) => ({
        amount: numberOf(entry.amount),
        reason: textOf(entry.reason) || "Galla Cash-In",
        addedBy: textOf(entry.addedBy) || "Owner",
        at: entry.createdAt,
      }))
      .concat(beside.moneyIn),
  };
}

/** Neither refused nor waiting for the owner's word, nor deleted. */
export const billsOn = (books: RestaurantBooks, span: DaySpan): RestaurantBill[] =>
  notDeletedIn(books.bills).filter((bill) => isWithin(span, bill.createdAt) && isBillCountedInTotals(bill));

const expensesOn = (books: RestaurantBooks, span: DaySpan): KitchenExpense[] =>
  notDeletedIn(books.kitchenExpenses).filter((expense) => isWithin(span, expense.createdAt));

function dayBill(bill: RestaurantBill): DayBill {
  const isOnline = isZomatoSwiggyOrderBill(bill);
  return {
    line: {
      billNumber: textOf(bill.billNumber) || "—",
      tableLabel: textOf(bill.tableLabel) || "Counter",
      orderType: textOf(bill.orderType) || "DINE_IN",
      customerName: textOf(bill.khataCustomerName) || textOf(bill.customerName) || "Walk-in Guest",
      itemsSummary: notDeletedIn(bill.items)
        .map((line) => `${line.qty}x ${plateName(line)}`)
        .join(", "),
      grossTotal: numberOf(bill.grossTotal),
      paymentMode: textOf(bill.paymentMode) || "CASH",
      createdAt: bill.createdAt,
    },
    gst: numberOf(bill.gstAmount),
    makingCost: numberOf(bill.makingCostTotal),
    paid: isOnline ? noParts : partsOf(bill),
    platform: isOnline ? (resolveOnlineOrderPlatform(bill) ?? "ZOMATO") : undefined,
    customerPhone: textOf(bill.customerPhone) || undefined,
  };
}

const noParts = { cash: 0, upi: 0, card: 0, udhaar: 0 };

/** The parts that the bill names; one that names none was paid whole, in its own mode. */
function partsOf(bill: RestaurantBill): DayBill["paid"] {
  const parts = [bill.cashPaid, bill.upiPaid, bill.cardPaid, bill.udhaarAmount];
  if (parts.some((part) => part !== undefined)) {
    const [cash, upi, card, udhaar] = parts.map(numberOf) as [number, number, number, number];
    return { cash, upi, card, udhaar };
  }
  const whole = (mode: string) => (bill.paymentMode === mode ? numberOf(bill.grossTotal) : 0);
  return { cash: whole("CASH"), upi: whole("UPI"), card: whole("CARD"), udhaar: whole("UDHAAR") };
}

/**
 * Udhaar that came back. The khata's single movements keep what an account's own list has dropped: its older entries,
 * and all of them once the account is deleted, while the money still lies in the drawer.
 */
function recoveriesOn(books: RestaurantBooks, span: DaySpan): DayRecovery[] {
  const accounts = notDeletedIn(books.khataCustomers);
  const movements = notDeletedIn(books.khataEntries).filter(({ kind }) => kind === "RECOVERY");
  const known = new Set(movements.map(({ id }) => id));
  const names = new Map(accounts.map(({ id, name }) => [id, name]));
  const shown = accounts.flatMap((account) =>
    notDeletedIn(account.recoveryHistory)
      .filter(({ id }) => !known.has(id))
      .map((entry) => ({ name: account.name, dateIso: entry.dateIso, entry })),
  );
  const moved = movements.map(({ accountId, dateIso, paid, shown }) => ({
    name: names.get(accountId),
    dateIso,
    entry: { amount: paid, ...shown } as KhataRecoveryEntry,
  }));
  return [...shown, ...moved]
    .filter(({ dateIso }) => isWithin(span, dateIso))
    .map(({ name, dateIso, entry }) => ({
      customerName: textOf(name) || "Customer",
      mode: textOf(entry.mode) || "CASH",
      amount: numberOf(entry.amount),
      remainingAfter: numberOf(entry.remainingAfter),
      at: dateIso,
    }));
}

/** Payments and purchases carry the date that a person chose; a time behind it does not matter. */
const datedOn = (list: unknown, field: string, { day, after = "" }: DaySpan): Record<string, unknown>[] =>
  notDeletedIn(list as Record<string, unknown>[]).filter(
    (record) => String(record[field] ?? "").slice(0, 10) === day && !(after && String(record.createdAt) <= after),
  );

/** What was deleted counts nowhere, also where a copy of it is kept. */
const notDeletedIn = <T extends object>(found: readonly T[] | undefined): T[] =>
  (Array.isArray(found) ? (found as T[]) : []).filter(
    (record) => record && !(record as { deletedAt?: string }).deletedAt,
  );

const textOf = (value: unknown): string => (typeof value === "string" ? value : "");
const numberOf = (value: unknown): number => Number(value) || 0;
