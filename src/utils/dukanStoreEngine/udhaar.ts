/** The udhaar khata: credit given and taken back, repayments collected and corrected. */
import { newId } from "../../shared/ids.ts";
import { findAccount } from "../../shared/khata.ts";
import { prepend, replaced, without } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { StaffActivityEngine } from "../staffActivityEngine.ts";
import { businessOf, changeAround, changeCounter, changeWithoutTrace, momentFor } from "./books.ts";
import { drawerMark, moveDrawer } from "./gallaRules.ts";
import { binned } from "./recycleBinRules.ts";
import type {
  DukanState,
  RecycleBinEntry,
  UdhaarAccount,
  UdhaarDebitInput,
  UdhaarMirrorInput,
  UdhaarPayment,
  UdhaarReversalInput,
} from "./types.ts";
import { changeAccount, giveCredit, moved } from "./udhaarRules.ts";

type RepaymentFollower = (businessId: string, payment: UdhaarPayment, amount: number, isNew: boolean) => void;
let follower: RepaymentFollower = () => {};

/** Another counter's khata behind the same accounts hears what a repayment taken here comes to; 0 when it is deleted. */
export function followRepayments(follow: RepaymentFollower): void {
  follower = follow;
}

export const tellFollower = (payment: UdhaarPayment, amount: number, tenantId?: string, isNew = false): void =>
  follower(businessOf(tenantId), payment, amount, isNew);

/** Credit without a bill of this counter. Answers nothing when neither a name nor a mobile says whose it is. */
export function addUdhaarDebit(input: UdhaarDebitInput, tenantId?: string): UdhaarAccount | undefined {
  const amount = Math.max(0, parseAmount(input.amount));
  const account = changeCounter(tenantId, (books) => {
    const at = input.dateIso || momentFor(books);
    const note = { at, text: input.billItemNote?.trim(), record: input.billRecord };
    return giveCredit(books, input, { due: amount, given: amount }, note, newId("cust", 3));
  });
  if (!account) return undefined;

  queueDebit(account, amount, tenantId);
  void StaffActivityEngine.logAction({
    businessId: businessOf(tenantId),
    actionType: "UDHAAR_ADDED",
    actionSummary: `Udhaar added for ${account.name} · ${formatInr(amount, "upToThree")}`,
    amount,
    tableOrRef: account.name,
  });
  return account;
}

const queueDebit = ({ id, name, billItemNote }: UdhaarAccount, amount: number, tenantId?: string) =>
  OfflineSyncEngine.enqueueOperation(
    "KHATA_DEBIT",
    `Udhaar Given: ${name} ₹${amount}`,
    { customerId: id, customerName: name, amount, note: billItemNote },
    businessOf(tenantId),
  );

export function reverseUdhaarDebit(input: UdhaarReversalInput, tenantId?: string): void {
  const { customerId, customerName, customerPhone } = input;
  mirrorUdhaar({ customerId, customerName, customerPhone, credit: -Math.max(0, parseAmount(input.amount)) }, tenantId);
}

/**
 * Moves an account as another counter's books say: no cash and no activity of this counter, and a sync item only for
 * the credit of a bill that was made here. Only new credit opens an account; without one, nothing else has anywhere to go.
 */
export function mirrorUdhaar(input: UdhaarMirrorInput, tenantId?: string): UdhaarAccount | undefined {
  const credit = parseAmount(input.credit);
  const repaid = parseAmount(input.repaid);
  const paid = repaid + parseAmount(input.paidAtBill);
  if (credit === 0 && paid === 0) return undefined;
  const move = { due: credit - repaid, given: credit, paid };
  const account = changeCounter(tenantId, (books) => {
    const { isOfAnother } = input;
    const accounts = isOfAnother ? books.customers.filter((account) => !isOfAnother(account)) : books.customers;
    const known = findAccount(accounts, {
      id: input.customerId,
      name: input.customerName,
      phone: input.customerPhone,
    });
    if (credit <= 0) return changeAccount(books, known?.id ?? input.customerId, (account) => moved(account, move));
    const note = { at: input.dateIso || momentFor(books), text: input.note?.trim(), record: input.billRecord };
    return giveCredit(books, { ...input, customerId: known?.id }, move, note, newId("cust", 3), accounts);
  });
  if (account && credit > 0 && input.billRecord) queueDebit(account, credit, tenantId);
  return account;
}

/** Another counter has put times right that a wrong clock had written: what stands in both khatas keeps one time. */
export function redateUdhaar(times: ReadonlyMap<string, string>, tenantId?: string): void {
  const right = (at: string): string => times.get(at) ?? at;
  changeWithoutTrace(tenantId, (books) => ({
    ...books,
    customers: books.customers.map((account) =>
      times.has(account.udhaarGivenAt) || account.billHistory.some(({ dateIso }) => times.has(dateIso))
        ? {
            ...account,
            udhaarGivenAt: right(account.udhaarGivenAt),
            billHistory: account.billHistory.map((bill) => ({ ...bill, dateIso: right(bill.dateIso) })),
          }
        : account,
    ),
    udhaarPayments: books.udhaarPayments.map((payment) =>
      times.has(payment.paidAt) ? { ...payment, paidAt: right(payment.paidAt) } : payment,
    ),
  }));
}

export function updateUdhaarAccount(
  customerId: string,
  updates: Partial<Pick<UdhaarAccount, "name" | "phone" | "billItemNote" | "totalUdhaarGiven">>,
  tenantId?: string,
): UdhaarAccount | undefined {
  return changeAround(tenantId, "customers", customerId, (books, account) => {
    // A corrected total moves the due by the difference: what was paid at the bills never was part of it.
    const given = Math.max(0, parseAmount(updates.totalUdhaarGiven ?? account.totalUdhaarGiven));
    const difference = roundPaise(given - account.totalUdhaarGiven);
    const next: UdhaarAccount = {
      ...moved(account, { due: difference, given: difference }),
      name: updates.name?.trim() || account.name,
      phone: updates.phone?.trim() || account.phone,
      billItemNote: updates.billItemNote === undefined ? account.billItemNote : updates.billItemNote.trim(),
    };
    return [{ ...books, customers: replaced(books.customers, account, next) }, next];
  });
}

export function softDeleteUdhaarAccount(
  customerId: string,
  deletedBy = "Owner",
  tenantId?: string,
): RecycleBinEntry | undefined {
  return changeAround(tenantId, "customers", customerId, (books, account) => {
    return binned({ ...books, customers: without(books.customers, account) }, momentFor(books), {
      originalId: account.id,
      originalType: "UDHAAR_DEBIT",
      businessId: businessOf(tenantId),
      title: `Udhaar Khata · ${account.name}`,
      subtitle: `${account.phone} · ${account.billItemNote || "Credit Balance"}`,
      amount: account.totalUdhaar,
      deletedBy,
      payload: account,
    });
  });
}

/** What is paid beyond the due stays on the account as an advance. `dateIso` is for money of an earlier day. */
export function collectUdhaarPayment(
  customerId: string,
  amount: number,
  paymentMode: KhataWay,
  note?: string,
  tenantId?: string,
  dateIso?: string,
): UdhaarPayment | undefined {
  const amountPaid = parseAmount(amount);
  if (amountPaid <= 0) return undefined;
  const payment = changeAround(tenantId, "customers", customerId, (books, account) => {
    const next = { ...moved(account, { due: -amountPaid, paid: amountPaid }), lastBillDate: "Paid Today" };
    const paidAt = dateIso || momentFor(books);
    const collected: UdhaarPayment = {
      id: newId("upay", 3),
      customerId,
      customerName: account.name,
      customerPhone: account.phone,
      amountPaid,
      paymentMode,
      remainingBalanceAfter: next.totalUdhaar,
      paidAt,
      ...drawerMark(books, paidAt),
      note: note?.trim() || usualNote(paymentMode),
    };
    const after = moveDrawer(books, cashOf(collected), collected);
    const customers = replaced(books.customers, account, next);
    return [{ ...after, customers, udhaarPayments: prepend(collected, books.udhaarPayments) }, collected];
  });
  if (!payment) return undefined;
  tellFollower(payment, amountPaid, tenantId, true);

  const { id: paymentId, customerName } = payment;
  OfflineSyncEngine.enqueueOperation(
    "KHATA_PAYMENT",
    `Khata Jama: ${customerName} ₹${amountPaid} (${paymentMode})`,
    { paymentId, customerId, customerName, amountPaid, paymentMode },
    businessOf(tenantId),
  );
  void StaffActivityEngine.logAction({
    businessId: businessOf(tenantId),
    actionType: "UDHAAR_RECOVERED",
    actionSummary: `Udhaar recovered from ${customerName} (${paymentMode}) · Remaining ${formatInr(payment.remainingBalanceAfter, "upToThree")}`,
    amount: amountPaid,
    tableOrRef: customerName,
  });
  return payment;
}

/** Where nobody wrote one. */
const usualNote = (paymentMode: UdhaarPayment["paymentMode"]): string => `Udhaar Jama via ${paymentMode}`;

export function updateUdhaarPayment(
  paymentId: string,
  updates: Partial<Pick<UdhaarPayment, "amountPaid" | "paymentMode" | "note">>,
  tenantId?: string,
): UdhaarPayment | undefined {
  const corrected = changeAround(tenantId, "udhaarPayments", paymentId, (books, payment) => {
    const paymentMode = updates.paymentMode || payment.paymentMode;
    const note = updates.note?.trim() ?? payment.note;
    const corrected: UdhaarPayment = {
      ...payment,
      amountPaid: Math.max(0, parseAmount(updates.amountPaid ?? payment.amountPaid)),
      paymentMode,
      note: note === usualNote(payment.paymentMode) ? usualNote(paymentMode) : note,
      updatedAt: momentFor(books),
    };
    const drawn = moveDrawer(books, cashOf(corrected) - cashOf(payment), payment);
    const [after, account] = moveByPayment(drawn, payment, corrected.amountPaid - payment.amountPaid);
    const next = { ...corrected, remainingBalanceAfter: account?.totalUdhaar ?? payment.remainingBalanceAfter };
    return [{ ...after, udhaarPayments: replaced(books.udhaarPayments, payment, next) }, next];
  });
  if (corrected) tellFollower(corrected, corrected.amountPaid, tenantId);
  return corrected;
}

export function softDeleteUdhaarPayment(
  paymentId: string,
  deletedBy = "Owner",
  tenantId?: string,
): RecycleBinEntry | undefined {
  const entry = changeAround(tenantId, "udhaarPayments", paymentId, (books, payment) => {
    const drawn = moveDrawer(books, -cashOf(payment), payment);
    const [after] = moveByPayment(drawn, payment, -payment.amountPaid);
    return binned({ ...after, udhaarPayments: without(books.udhaarPayments, payment) }, momentFor(books), {
      originalId: payment.id,
      originalType: "UDHAAR_PAYMENT",
      businessId: businessOf(tenantId),
      title: `Udhaar Jama · ${payment.customerName}`,
      subtitle: `${payment.paymentMode} · ${payment.note || "Payment Receipt"}`,
      amount: payment.amountPaid,
      deletedBy,
      payload: payment,
    });
  });
  if (entry) tellFollower(entry.payload as UdhaarPayment, 0, tenantId);
  return entry;
}

/** A deleted repayment counts again, on the account and in the drawer. */
export function countPaymentAgain(books: DukanState, payment: UdhaarPayment): DukanState {
  const [after] = moveByPayment(books, payment, payment.amountPaid);
  const drawn = moveDrawer(after, cashOf(payment), payment);
  return { ...drawn, udhaarPayments: prepend(payment, books.udhaarPayments) };
}

const cashOf = (payment: UdhaarPayment): number => (payment.paymentMode === "CASH" ? payment.amountPaid : 0);

const moveByPayment = (books: DukanState, payment: UdhaarPayment, difference: number) =>
  changeAccount(books, payment.customerId, (account) => moved(account, { due: -difference, paid: difference }));
