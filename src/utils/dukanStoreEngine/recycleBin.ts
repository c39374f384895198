/** Deleted records of every counter book: put away, put back, or removed for good. */

import { prepend, without } from "../../shared/lists.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { countBill } from "./bills.ts";
import { changeCounter, momentFor, readBooks } from "./books.ts";
import { binned, isKeptForGood } from "./recycleBinRules.ts";
import type {
  DukanState,
  ExternalRestoreHandler,
  PettyExpense,
  QuickBill,
  RecycleBinEntry,
  RecycleBinInput,
  UdhaarAccount,
  UdhaarPayment,
} from "./types.ts";
import { countPaymentAgain, tellFollower } from "./udhaar.ts";

const externalRestoreHandlers = new Map<string, ExternalRestoreHandler>();

/** Another engine says how its deleted records come back; it does so once, when the page starts. */
export function registerExternalRestoreHandler(type: string, handler: ExternalRestoreHandler): void {
  externalRestoreHandlers.set(type, handler);
}

export const getRecycleBin = (tenantId?: string): readonly RecycleBinEntry[] => readBooks(tenantId).recycleBin;

export const pushToRecycleBin = (entryInput: RecycleBinInput, tenantId?: string): RecycleBinEntry =>
  changeCounter(tenantId, (books) => binned(books, momentFor(books), entryInput));

export function restoreFromRecycleBin(recycleId: string, tenantId?: string): boolean {
  const entry = getRecycleBin(tenantId).find(({ id }) => id === recycleId);
  if (!entry) return false;
  const restoreOwn = Object.hasOwn(ownRecords, entry.originalType) ? ownRecords[entry.originalType] : undefined;
  if (!restoreOwn && !externalRestoreHandlers.get(entry.originalType)?.(entry)) return false;

  const isBack = changeCounter(tenantId, (books) => {
    const record = entry.payload as { id?: string } | undefined;
    if (restoreOwn && !record?.id) return [books, false];
    const after = restoreOwn ? restoreOwn(books, record) : books;
    return [{ ...after, recycleBin: after.recycleBin.filter(({ id }) => id !== recycleId) }, true];
  });
  if (isBack && entry.originalType === "UDHAAR_PAYMENT") {
    const payment = entry.payload as UdhaarPayment;
    tellFollower(payment, payment.amountPaid, tenantId);
  }
  return isBack;
}

type Restore = (books: DukanState, record: unknown) => DukanState;

/** How this counter's own records come back. One that already stands in its list is not counted a second time. */
const ownRecords: Readonly<Record<string, Restore>> = {
  BILL: (books, record) => {
    const bill = record as QuickBill;
    if (isListed(books.bills, bill)) return books;
    const text = `${bill.billNumber} (Restored)`;
    const [after, counted] = isCounterBillCounted(bill) ? countBill(books, bill, text) : [books, bill];
    return { ...after, bills: prepend(counted, after.bills) };
  },
  EXPENSE: (books, record) => {
    const expense = record as PettyExpense;
    return isListed(books.expenses, expense) ? books : { ...books, expenses: prepend(expense, books.expenses) };
  },
  UDHAAR_DEBIT: (books, record) => {
    const account = record as UdhaarAccount;
    return isListed(books.customers, account) ? books : { ...books, customers: prepend(account, books.customers) };
  },
  UDHAAR_PAYMENT: (books, record) => {
    const payment = record as UdhaarPayment;
    return isListed(books.udhaarPayments, payment) ? books : countPaymentAgain(books, payment);
  },
};

const isListed = (records: readonly { id: string }[], { id }: { id: string }): boolean =>
  records.some((record) => record.id === id);

export function permanentlyDeleteFromRecycleBin(recycleId: string, tenantId?: string): boolean {
  return changeCounter(tenantId, (books) => {
    const entry = books.recycleBin.find(({ id }) => id === recycleId);
    if (!entry || isKeptForGood(entry)) return [books, false];
    return [{ ...books, recycleBin: without(books.recycleBin, entry) }, true];
  });
}

export function emptyRecycleBin(tenantId?: string): void {
  changeCounter(tenantId, (books) => [{ ...books, recycleBin: books.recycleBin.filter(isKeptForGood) }, undefined]);
}
