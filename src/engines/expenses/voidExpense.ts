/** A posted voucher is taken back: every record that it left gets its opposite, and the voucher keeps its amounts. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { refused } from "../../shared/refused.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { type FinancialMovement, financialEngine } from "../../utils/financialEngine/index.ts";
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
import { listExpenseFinancialMovements, listExpensePayables, listExpensePayments, taxesOf } from "./finalize.ts";
import { actorOf, failWhereAsked } from "./requests.ts";
import type {
  ExpenseDraft,
  ExpenseLedgerEntry,
  ExpensePayable,
  ExpensePayment,
  ExpenseReversalRecord,
  ExpenseVoidRequest,
  ExpenseVoidResult,
} from "./types.ts";

export const listExpenseReversals = (businessId: string): readonly ExpenseReversalRecord[] =>
  readExpenses(businessId).reversals;

export const getExpenseReversal = (businessId: string, originalExpenseId: string): ExpenseReversalRecord | null =>
  listExpenseReversals(businessId).find((reversal) => reversal.originalExpenseId === originalExpenseId) ?? null;

export function voidExpense(request: ExpenseVoidRequest): ExpenseVoidResult {
  const answers = answersOf<ExpenseVoidResult>(request.businessId, "void");
  return replayable(request.idempotencyKey, answers, () => {
    const known = getExpenseDraft(request.businessId, request.expenseId);
    return refusalOf(known, request) ?? post(known!, request);
  });
}

function refusalOf(known: ExpenseDraft | undefined, request: ExpenseVoidRequest): ExpenseVoidResult | undefined {
  if (!request.reason?.trim()) {
    return refused("MISSING_VOID_REASON", "A mandatory void reason is required to void a completed expense.");
  }
  if (!known) return refused("EXPENSE_NOT_FOUND", "Expense record not found in this business context.");
  const { status, expenseNumber, businessId, id } = known;
  if (status === "VOIDED") {
    return {
      ...refused("EXPENSE_ALREADY_VOIDED", `Expense #${expenseNumber} has already been voided.`),
      expense: known,
      reversalRecord: getExpenseReversal(businessId, id) ?? undefined,
    };
  }
  if (status !== "COMPLETED") {
    const error = `Only COMPLETED expenses can be voided. Current expense status is ${status}.`;
    return refused("INVALID_STATUS_FOR_VOID", error);
  }
  if (!hasExpensePermission(actorOf(request).role, "expenses.void")) {
    const error = "Unauthorized: Your role does not have permission to void completed expenses.";
    return refused("UNAUTHORIZED", error);
  }
  return undefined;
}

function post(known: ExpenseDraft, request: ExpenseVoidRequest): ExpenseVoidResult {
  const { businessId, id: expenseId, expenseNumber, title, grandTotal } = known;
  const actor = actorOf(request);
  const reason = request.reason.trim();
  const now = nowIso();
  const by = { createdAt: now, createdByUserId: actor.userId, createdByUserName: actor.userName };
  const reversalId = newId("exp_rev", 5);
  const failAt = failWhereAsked(request);

  try {
    return allOrNothing(() => {
      const movements = listExpenseFinancialMovements(businessId, expenseId);
      failAt("REVERSAL_RECORD");
      failAt("PAYMENT");
      const reversedNote = `Reversed on ${todayKey()}: ${reason}`;
      const payments = listExpensePayments(businessId, expenseId).map((payment) => ({
        before: payment,
        after: { ...payment, status: "REVERSED" as const, notes: withNote(payment.notes, reversedNote) },
      }));

      failAt("MOVEMENT");
      const moneyBack = movements
        .filter(({ direction, amount }) => direction === "OUT" && amount > 0)
        .map(
          (movement): FinancialMovement => ({
            ...movement,
            id: newId("fin_mvt_rev", 5),
            direction: "IN",
            reference: `VOID_${expenseNumber}`,
            description: `Reversal for voided expense #${expenseNumber} (${title}): ${reason}`,
            ...by,
          }),
        );
      if (moneyBack.length > 0) financialEngine.appendFinancialMovements(businessId, moneyBack);

      failAt("LEDGER");
      const taxes = Object.entries(taxesOf(known)).map(([field, amount]) => [field, 0 - amount]);
      const ledgerEntry: ExpenseLedgerEntry = {
        id: newId("exp_ldg_rev", 5),
        businessId,
        expenseId,
        expenseNumber,
        categoryId: known.categoryId,
        categoryName: known.categoryName,
        entryType: "EXPENSE_REVERSAL",
        debit: 0,
        credit: grandTotal,
        ...(Object.fromEntries(taxes) as ReturnType<typeof taxesOf>),
        isTaxExempt: known.isTaxExempt,
        description: `Reversal for Voided Expense Voucher #${expenseNumber} (${known.categoryName}): ${reason}`,
        entryDate: todayKey(),
        ...by,
      };

      failAt("PAYABLE");
      const voidedNote = `Voided on ${todayKey()}: ${reason}`;
      const payables = listExpensePayables(businessId, expenseId).map((payable) => ({
        before: payable,
        after: {
          ...payable,
          outstandingAmount: 0,
          status: "VOIDED" as const,
          notes: withNote(payable.notes, voidedNote),
          updatedAt: now,
        },
      }));

      failAt("OUTBOX");
      const event = (eventType: string, payload: Record<string, unknown>) =>
        financialEngine.recordOutboxEvent({
          businessId,
          eventType,
          aggregateType: "EXPENSE",
          aggregateId: expenseId,
          payload: { expenseId, ...payload },
        }).id;
      const moneyBackIds = moneyBack.map(({ id }) => id);
      const outboxEventIds = [
        event("EXPENSE_VOIDED", {
          expenseNumber,
          title,
          originalGrandTotal: grandTotal,
          reversedAmount: grandTotal,
          reason,
          voidedBy: actor.userName,
        }),
        event("EXPENSE_REVERSED", {
          reversalLedgerEntryId: ledgerEntry.id,
          financialMovementReversalIds: moneyBackIds,
          voidReason: reason,
        }),
      ];

      failAt("AUDIT");
      const logs = [
        [
          "EXPENSE_VOID_REQUESTED",
          `Void request initiated for completed expense "${title}" (${expenseNumber}). Reason: "${reason}"`,
        ],
        [
          "EXPENSE_VOIDED",
          `Expense "${title}" (${expenseNumber}) marked as VOIDED. Original amounts preserved. Reason: "${reason}"`,
        ],
        [
          "EXPENSE_REVERSAL_CREATED",
          `Reversal record ${reversalId} posted: Ledger credit ₹${amountText(grandTotal)}, counter funds ₹${amountText(known.paidAmount)} IN, payable voided.`,
        ],
      ].map(([action, details]) => audited(aboutVoucher(known), actor, action!, details!));

      const reversalRecord: ExpenseReversalRecord = {
        id: reversalId,
        businessId,
        originalExpenseId: expenseId,
        originalExpenseNumber: expenseNumber,
        reason,
        reversalDate: now,
        reversedByUserId: actor.userId,
        reversedByUserName: actor.userName,
        originalGrandTotal: grandTotal,
        reversedGrossAmount: known.grossAmount,
        reversedTaxableAmount: known.taxableAmount,
        reversedTaxAmount: known.taxAmount,
        reversedPaidAmount: known.paidAmount || 0,
        reversedOutstandingAmount: known.outstandingAmount || 0,
        paymentReversalIds: payments.map(({ after }) => after.id),
        financialMovementReversalIds: moneyBackIds,
        ledgerReversalEntryId: ledgerEntry.id,
        payableReversalId: payables.at(-1)?.after.id,
        outboxEventIds,
        auditLogId: logs.at(-1)!.id,
        status: "COMPLETED",
        createdAt: now,
      };
      const expense: ExpenseDraft = {
        ...known,
        status: "VOIDED",
        voidedAt: now,
        voidedByUserId: actor.userId,
        voidedByUserName: actor.userName,
        voidReason: reason,
        reversalId,
        updatedAt: now,
      };
      changeExpenses(businessId, (state) => [
        withAudit(
          {
            ...state,
            drafts: replaced(state.drafts, known, expense),
            payments: allReplaced<ExpensePayment>(state.payments, payments),
            payables: allReplaced<ExpensePayable>(state.payables, payables),
            ledgerEntries: append(state.ledgerEntries, [ledgerEntry]),
            reversals: append(state.reversals, [reversalRecord]),
          },
          ...logs,
        ),
        undefined,
      ]);
      return {
        success: true,
        expense,
        reversalRecord,
        reversalPayments: payments.map(({ after }) => after),
        reversalMovements: moneyBack,
        reversalLedgerEntry: ledgerEntry,
        reversedPayable: payables.at(-1)?.after,
      };
    });
  } catch (error) {
    const text = error instanceof Error ? error.message : "";
    logExpenseAudit({
      ...aboutVoucher(known),
      action: "EXPENSE_REVERSAL_FAILED",
      actorUserId: actor.userId,
      actorUserName: actor.userName,
      details: `Void reversal failed: ${text || "Transaction error"}. State restored to COMPLETED.`,
    });
    return {
      success: false,
      error: text || "Expense void and reversal failed and was rolled back.",
      errorCode: "REVERSAL_TRANSACTION_FAILED",
    };
  }
}

const withNote = (notes: string | undefined, note: string): string => (notes ? `${notes} | ${note}` : note);

const allReplaced = <T>(list: readonly T[], changes: readonly { before: T; after: T }[]): readonly T[] =>
  changes.reduce((records, { before, after }) => replaced(records, before, after), list);
