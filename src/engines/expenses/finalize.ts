/** A voucher goes into the books: its payments, the money they took, the ledger entry, what is still owed. All or nothing. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { accountOfMethod } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { type FinancialMovement, financialEngine } from "../../utils/financialEngine/index.ts";
import { isTaxInCost } from "../../utils/gstBilling.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { getExpenseCategory } from "./categories.ts";
import {
  aboutVoucher,
  amountText,
  audited,
  changeExpenses,
  getExpenseDraft,
  hasExpensePermission,
  logExpenseAudit,
  readExpenses,
  withAudit,
} from "./expenseBook.ts";
import { actorOf, failWhereAsked, madeBy } from "./requests.ts";
import { calculateExpenseTotals } from "./totals.ts";
import type {
  ExpenseCascadeTrace,
  ExpenseCategory,
  ExpenseDraft,
  ExpenseFinalizeRequest,
  ExpenseFinalizeResult,
  ExpenseLedgerEntry,
  ExpensePayable,
  ExpensePayment,
} from "./types.ts";

export function finalizeExpense(request: ExpenseFinalizeRequest): ExpenseFinalizeResult {
  const answers = answersOf<ExpenseFinalizeResult>(request.businessId, "finalize");
  return replayable(request.idempotencyKey, answers, () => {
    const known = getExpenseDraft(request.businessId, request.expenseId);
    if (known?.status === "COMPLETED") return firstPosting(known);
    const checked = check(known, request);
    return "errorCode" in checked ? checked : post(checked, request);
  });
}

interface Checked {
  known: ExpenseDraft;
  /** With its sums as they are now. */
  voucher: ExpenseDraft;
  category: ExpenseCategory;
  payments: NonNullable<ExpenseFinalizeRequest["payments"]>;
}

function check(known: ExpenseDraft | undefined, request: ExpenseFinalizeRequest): Checked | Refusal {
  const { businessId } = request;
  if (!known) return refused("DRAFT_NOT_FOUND", "Expense draft not found in this business.");
  if (known.status === "CANCELLED") {
    return refused("DRAFT_CANCELLED", "Cannot finalize a cancelled expense draft.");
  }
  if (known.status === "VOIDED") return refused("INVALID_STATUS", "Cannot finalize a voided expense.");
  if (!hasExpensePermission(actorOf(request).role, "expenses.finalize")) {
    return refused("UNAUTHORIZED", "Unauthorized: You do not have permission to finalize expenses.");
  }
  const category = getExpenseCategory(businessId, known.categoryId);
  if (category?.status !== "ACTIVE") return refused("INVALID_CATEGORY", "Invalid or inactive expense category.");
  const supplier = known.payee?.payeeId && supplierEngine.getSupplierById(businessId, known.payee.payeeId);
  if (supplier && supplier.status !== "ACTIVE") {
    const error = "Payee/vendor is inactive or archived and cannot be used for new expenses.";
    return refused("INVALID_PAYEE", error);
  }

  const totals = calculateExpenseTotals(known);
  const payments = (request.payments?.length ? request.payments : ownTerms(known, totals.paidAmount)).filter(
    ({ amount }) => amount > 0,
  );
  const paidAmount = roundPaise(sumOf(payments, ({ amount }) => amount));
  if (paidAmount > totals.grandTotal) {
    const error = `Paid amount (₹${paidAmount}) cannot exceed grand total (₹${totals.grandTotal}).`;
    return refused("EXCESS_PAYMENT", error);
  }
  const outstandingAmount = roundPaise(totals.grandTotal - paidAmount);
  const isAsPlanned = payments.length === 0 || payments.some(({ method }) => method === known.paymentMethod);
  // Whoever planned a bank transfer and paid cash finds the voucher under cash.
  const paymentMethod = isAsPlanned ? known.paymentMethod : payments[0]!.method;
  return { known, category, payments, voucher: { ...known, ...totals, paymentMethod, paidAmount, outstandingAmount } };
}

/** What the voucher itself says about its payment. */
const ownTerms = (
  { paymentMethod, paymentReference, expenseNumber }: ExpenseDraft,
  amount: number,
): Checked["payments"] =>
  paymentMethod === "CREDIT"
    ? []
    : [{ method: paymentMethod || "CASH", amount, reference: paymentReference || `EXP_${expenseNumber}` }];

/** Which voucher is posted, how it was paid, when and by whom: each record of it says so. */
interface Posting extends Checked {
  notes: string | undefined;
  now: string;
  actor: ReturnType<typeof actorOf>;
}

function post(checked: Checked, request: ExpenseFinalizeRequest): ExpenseFinalizeResult {
  const posting: Posting = { ...checked, notes: request.notes, now: nowIso(), actor: actorOf(request) };
  const failAt = failWhereAsked(request);
  try {
    return allOrNothing(() => write(posting, failAt));
  } catch (error) {
    const text = error instanceof Error ? error.message : "";
    logExpenseAudit({
      ...aboutVoucher(posting.known),
      action: "EXPENSE_FINALIZATION_FAILED",
      actorUserId: posting.actor.userId,
      actorUserName: posting.actor.userName,
      details: `Finalization failed: ${text || "Transaction error"}. State rolled back cleanly.`,
    });
    return refused("FINALIZATION_TRANSACTION_FAILED", text || "Expense finalization failed and was rolled back.");
  }
}

type FailAt = (stage: NonNullable<ExpenseFinalizeRequest["forceFailAtStage"]>) => void;

function write(posting: Posting, failAt: FailAt): ExpenseFinalizeResult {
  const { known, voucher, category, now, actor } = posting;
  const { businessId, id: expenseId, expenseNumber, title, grandTotal, paidAmount, outstandingAmount } = voucher;
  failAt("PAYMENT");
  const payments = paymentsOf(posting);
  failAt("MOVEMENT");
  const movements = payments.filter(({ paymentMethod }) => paymentMethod !== "CREDIT").map(moneyOut(voucher));
  if (movements.length > 0) financialEngine.appendFinancialMovements(businessId, movements);
  failAt("LEDGER");
  const ledgerEntry = ledgerEntryOf(posting);
  failAt("PAYABLE");
  const payable = outstandingAmount > 0 ? payableOf(voucher, now) : undefined;
  failAt("OUTBOX");
  const outboxEventIds = recordEvents(posting, payments, ledgerEntry);
  failAt("AUDIT");
  const expense: ExpenseDraft = {
    ...voucher,
    status: "COMPLETED",
    isTaxInCost: isTaxInCost(voucher.businessId, {}),
    updatedAt: now,
  };
  const log = audited(
    aboutVoucher(expense),
    actor,
    "EXPENSE_COMPLETED",
    `Finalized expense "${title}" (${expenseNumber}) for ₹${amountText(grandTotal)} (Paid: ₹${amountText(paidAmount)}, Balance: ₹${amountText(outstandingAmount)})`,
  );

  const cascadeTrace: ExpenseCascadeTrace = {
    id: expenseId,
    expenseId,
    expenseNumber,
    categoryId: category.id,
    categoryName: category.name,
    payeeSnapshot: voucher.payee,
    grossAmount: voucher.grossAmount,
    ...taxesOf(voucher),
    roundOff: voucher.roundOff,
    grandTotal,
    paidAmount,
    outstandingAmount,
    paymentIds: payments.map(({ id }) => id),
    financialMovementIds: movements.map(({ id }) => id),
    expenseLedgerEntryId: ledgerEntry.id,
    expensePayableId: payable?.id,
    outboxEventIds,
    auditLogId: log.id,
    completedAt: now,
  };
  changeExpenses(businessId, (state) => [
    withAudit(
      {
        ...state,
        drafts: replaced(state.drafts, known, expense),
        payments: append(state.payments, payments),
        ledgerEntries: append(state.ledgerEntries, [ledgerEntry]),
        payables: payable ? append(state.payables, [payable]) : state.payables,
        traces: append(state.traces, [cascadeTrace]),
      },
      log,
    ),
    undefined,
  ]);
  return { success: true, expense, payments, financialMovements: movements, ledgerEntry, payable, cascadeTrace };
}

const paymentsOf = (posting: Posting): ExpensePayment[] =>
  posting.payments.map(({ method, amount, reference }) => ({
    id: newId("exp_pay", 5),
    businessId: posting.voucher.businessId,
    expenseId: posting.voucher.id,
    expenseNumber: posting.voucher.expenseNumber,
    amount,
    paymentMethod: method,
    status: "PAID",
    referenceNumber: reference || posting.voucher.paymentReference,
    notes: posting.notes || posting.voucher.paymentNotes,
    ...madeBy(posting),
  }));

function ledgerEntryOf(posting: Posting): ExpenseLedgerEntry {
  const { voucher, category } = posting;
  const { businessId, id: expenseId, expenseNumber, title, grandTotal, isTaxExempt, expenseDate } = voucher;
  return {
    id: newId("exp_ldg", 5),
    businessId,
    expenseId,
    expenseNumber,
    categoryId: category.id,
    categoryName: category.name,
    entryType: "EXPENSE_RECORD",
    debit: grandTotal,
    credit: 0,
    ...taxesOf(voucher),
    isTaxExempt,
    description: `Expense Voucher #${expenseNumber} - ${category.name} (${title})`,
    entryDate: expenseDate,
    ...madeBy(posting),
  };
}

/** Answers the ids of what other systems will be told. */
function recordEvents(
  { voucher, category }: Posting,
  payments: readonly ExpensePayment[],
  { id: ledgerEntryId }: ExpenseLedgerEntry,
): string[] {
  const { expenseNumber, title, grandTotal, paidAmount, outstandingAmount } = voucher;
  const event = eventsOf(voucher);
  const completed = event("EXPENSE_COMPLETED", {
    expenseNumber,
    title,
    grandTotal,
    paidAmount,
    outstandingAmount,
    categoryName: category.name,
  });
  const paymentIds = payments.map(({ id }) => id);
  const paid = paymentIds.length > 0 ? [event("EXPENSE_PAYMENT_CREATED", { paymentIds, paidAmount })] : [];
  return [completed, ...paid, event("EXPENSE_LEDGER_POSTED", { ledgerEntryId, debit: grandTotal })];
}

export const taxesOf = ({ taxableAmount, taxAmount, cgstAmount, sgstAmount, igstAmount }: ExpenseDraft) => ({
  taxableAmount,
  taxAmount,
  cgstAmount,
  sgstAmount,
  igstAmount,
});

/** Notes for other systems what happened to a voucher; answers the id of the note. */
export const eventsOf =
  ({ businessId, id: expenseId }: ExpenseDraft) =>
  (eventType: string, payload: Record<string, unknown>): string =>
    financialEngine.recordOutboxEvent({
      businessId,
      eventType,
      aggregateType: "EXPENSE",
      aggregateId: expenseId,
      payload: { expenseId, ...payload },
    }).id;

export const moneyOut =
  ({ id: expenseId, expenseNumber, title, drawerEntryId }: ExpenseDraft) =>
  (payment: ExpensePayment): FinancialMovement => ({
    id: newId("fin_mvt_exp", 5),
    businessId: payment.businessId,
    paymentId: payment.id,
    expenseId,
    ...(drawerEntryId && { drawerEntryId }),
    accountType: payment.paymentMethod === "OTHER" ? "BANK" : accountOfMethod(payment.paymentMethod),
    direction: "OUT",
    amount: payment.amount,
    reference: payment.referenceNumber || `EXP_${expenseNumber}`,
    description: `Expense payment via ${payment.paymentMethod} for ${expenseNumber} - ${title}`,
    createdAt: payment.createdAt,
    createdByUserId: payment.createdByUserId,
    createdByUserName: payment.createdByUserName,
  });

const payableOf = (voucher: ExpenseDraft, now: string): ExpensePayable => ({
  id: newId("exp_pyb", 5),
  businessId: voucher.businessId,
  expenseId: voucher.id,
  expenseNumber: voucher.expenseNumber,
  payeeName: voucher.payee?.payeeName || voucher.payee?.companyName || "General Payee",
  payeeId: voucher.payee?.payeeId,
  totalAmount: voucher.grandTotal,
  paidAmount: voucher.paidAmount,
  outstandingAmount: voucher.outstandingAmount,
  dueDate: voucher.dueDate || voucher.expenseDate,
  status: voucher.paidAmount > 0 ? "PARTIAL" : "UNPAID",
  notes: voucher.paymentNotes || voucher.description,
  createdAt: now,
  updatedAt: now,
});

/** A voucher that is in the books already is not posted again; the answer is what the first time wrote. */
function firstPosting(expense: ExpenseDraft): ExpenseFinalizeResult {
  const { businessId, id } = expense;
  return {
    success: true,
    expense,
    payments: listExpensePayments(businessId, id),
    financialMovements: listExpenseFinancialMovements(businessId, id),
    ledgerEntry: listExpenseLedgerEntries(businessId, id)[0],
    payable: listExpensePayables(businessId, id)[0],
    cascadeTrace: getExpenseCascadeTrace(businessId, id) ?? undefined,
    isIdempotentReplay: true,
  };
}

const ofVoucher = <Record extends { expenseId: string }>(records: readonly Record[], expenseId?: string) =>
  expenseId ? records.filter((record) => record.expenseId === expenseId) : records;

export const listExpensePayments = (businessId: string, expenseId?: string): readonly ExpensePayment[] =>
  ofVoucher(readExpenses(businessId).payments, expenseId);

export const listExpenseLedgerEntries = (businessId: string, expenseId?: string): readonly ExpenseLedgerEntry[] =>
  ofVoucher(readExpenses(businessId).ledgerEntries, expenseId);

export const listExpensePayables = (businessId: string, expenseId?: string): readonly ExpensePayable[] =>
  ofVoucher(readExpenses(businessId).payables, expenseId);

export const getExpenseCascadeTrace = (businessId: string, expenseId: string): ExpenseCascadeTrace | null =>
  readExpenses(businessId).traces.find((trace) => trace.expenseId === expenseId) ?? null;

/** The money of one voucher, what a void brought back included; without a voucher, all money that the shop moved. */
export function listExpenseFinancialMovements(businessId: string, expenseId?: string): readonly FinancialMovement[] {
  const movements = financialEngine.getFinancialMovements(businessId);
  if (!expenseId) return movements;
  const ids = new Set(listExpensePayments(businessId, expenseId).map(({ id }) => id));
  return movements.filter(({ paymentId }) => paymentId !== undefined && ids.has(paymentId));
}
