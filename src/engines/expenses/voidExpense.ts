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
import {
  eventsOf,
  listExpenseFinancialMovements,
  listExpensePayables,
  listExpensePayments,
  taxesOf,
} from "./finalize.ts";
import { actorOf, failWhereAsked, madeBy } from "./requests.ts";
import type {
  ExpenseDraft,
  ExpenseLedgerEntry,
  ExpensePayable,
  ExpensePayment,
  ExpenseReversalRecord,
  ExpenseVoidRequest,
  ExpenseVoidResult,
} from "./types.ts";

/**
 * Reversals are kept for each business, in the order in which voids were posted, since each new
 * one is appended at the end.
 */
export const listExpenseReversals = (businessId: string): readonly ExpenseReversalRecord[] =>
  readExpenses(businessId).reversals;

/**
 * Looks a reversal up by the voucher it takes back, not by its own id. A voucher that was never
 * voided gives null, which refusalOf turns into undefined for its optional field.
 */
export const getExpenseReversal = (businessId: string, originalExpenseId: string): ExpenseReversalRecord | null =>
  listExpenseReversals(businessId).find((reversal) => reversal.originalExpenseId === originalExpenseId) ?? null;

/**
 * Hands the work to replayable as a function, together with the request's key and the answers kept
 * for this business under "void". Inside, the checks run from cheap to final: reason, existence,
 * then refusalOf. Nothing is written until post is reached.
 */
export function voidExpense(request: ExpenseVoidRequest): ExpenseVoidResult {
  const answers = answersOf<ExpenseVoidResult>(request.businessId, "void");
  return replayable(request.idempotencyKey, answers, () => {
    // A reason of blanks counts as missing. post relies on this: it trims the reason and puts it
    // into every record without looking at it again.
    if (!request.reason?.trim()) {
      return refused("MISSING_VOID_REASON", "A mandatory void reason is required to void a completed expense.");
    }
    const known = getExpenseDraft(request.businessId, request.expenseId);
    if (!known) return refused("EXPENSE_NOT_FOUND", "Expense record not found in this business context.");
    // refusalOf answers undefined only when nothing stands against the void, so the right side of
    // ?? runs in that case alone.
    return refusalOf(known, request) ?? post(known, request);
  });
}

/**
 * The order decides which answer is given. VOIDED is tested before the general status test,
 * because a voided voucher is not COMPLETED either and would otherwise lose its own error code and
 * the reversal that goes with it.
 */
function refusalOf(known: ExpenseDraft, request: ExpenseVoidRequest): ExpenseVoidResult | undefined {
  const { status, expenseNumber, businessId, id } = known;
  if (status === "VOIDED") {
    // A second void still hands over the voucher and its earlier reversal, so the caller can show
    // what was done the first time.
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

/** Who takes which voucher back, why and when: each record of it says so. */
interface Reversal {
  /**
   * Drawn once in post. The same id goes into the reversal record and into the voucher's
   * reversalId, which ties the two together.
   */
  id: string;
  /**
   * The voucher as it was read before the void. reverse also passes this very object to replaced
   * as the record to be exchanged, so it must not be altered or copied on the way.
   */
  voucher: ExpenseDraft;
  reason: string;
  /**
   * One moment for the whole void: voidedAt, reversalDate, createdAt of the record and updatedAt
   * of the payables all carry the same value.
   */
  now: string;
  actor: ReturnType<typeof actorOf>;
}

/**
 * Runs reverse as one unit and turns anything it throws into an ordinary answer, so callers get a
 * failure with REVERSAL_TRANSACTION_FAILED and no exception from the reversal itself.
 */
function post(voucher: ExpenseDraft, request: ExpenseVoidRequest): ExpenseVoidResult {
  const reason = request.reason.trim();
  const reversal: Reversal = { id: newId("exp_rev", 5), voucher, reason, now: nowIso(), actor: actorOf(request) };
  const failAt = failWhereAsked(request);
  try {
    // reverse writes to more than one book, and the movements are posted before the voucher
    // changes. Without this wrapper, a failure in a later step would leave money returned for a
    // voucher that is still COMPLETED.
    return allOrNothing(() => reverse(reversal, failAt));
  } catch (error) {
    // A thrown value that is no Error gives an empty text. The log and the answer then each fall
    // back on a wording of their own, which is why both use || and not ??.
    const text = error instanceof Error ? error.message : "";
    const { actor } = reversal;
    // Written only after allOrNothing has thrown, so the trace of the failed attempt is not part
    // of the work that was given up.
    logExpenseAudit({
      ...aboutVoucher(voucher),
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

type FailAt = (stage: NonNullable<ExpenseVoidRequest["forceFailAtStage"]>) => void;

/**
 * Builds all counter-records first and changes the expense book in one step near the end. Each
 * failAt stands before the work of the stage it names, so a failure can be asked for at any of
 * those points. Later steps need ids from earlier ones: the events need the ledger entry and the
 * movements, and the reversal record needs them all.
 */
function reverse(reversal: Reversal, failAt: FailAt): ExpenseVoidResult {
  const { voucher, reason, now, actor } = reversal;
  const { businessId, id: expenseId } = voucher;
  failAt("REVERSAL_RECORD");
  failAt("PAYMENT");
  // Each payment is kept as a pair: the stored object, by which it is found again, and its changed
  // copy. The copy keeps id and amount, so the paymentReversalIds further down are the ids of the
  // original payments.
  const payments = listExpensePayments(businessId, expenseId).map((payment) => ({
    before: payment,
    after: {
      ...payment,
      status: "REVERSED" as const,
      notes: withNote(payment.notes, `Reversed on ${todayKey()}: ${reason}`),
    },
  }));
  failAt("MOVEMENT");
  const moneyBack = moneyBackOf(reversal);
  // A voucher for which no money went out has nothing to return, and the financial engine is then
  // not called at all.
  if (moneyBack.length > 0) financialEngine.appendFinancialMovements(businessId, moneyBack);
  failAt("LEDGER");
  const ledgerEntry = ledgerEntryOf(reversal);
  failAt("PAYABLE");
  // The debt drops to 0 here, but the sum that was open is not lost: the reversal record takes it
  // from the voucher as reversedOutstandingAmount.
  const payables = listExpensePayables(businessId, expenseId).map((payable) => ({
    before: payable,
    after: {
      ...payable,
      outstandingAmount: 0,
      status: "VOIDED" as const,
      notes: withNote(payable.notes, `Voided on ${todayKey()}: ${reason}`),
      updatedAt: now,
    },
  }));
  failAt("OUTBOX");
  const moneyBackIds = moneyBack.map(({ id }) => id);
  const outboxEventIds = recordEvents(reversal, ledgerEntry.id, moneyBackIds);
  failAt("AUDIT");
  const logs = logsOf(reversal);

  // Gathers the ids of everything the void made or changed. Without a payable, payableReversalId
  // stays undefined. The last log can be read without a check because logsOf returns three entries
  // in every case.
  const reversalRecord: ExpenseReversalRecord = {
    id: reversal.id,
    businessId,
    originalExpenseId: expenseId,
    originalExpenseNumber: voucher.expenseNumber,
    reason,
    reversalDate: now,
    reversedByUserId: actor.userId,
    reversedByUserName: actor.userName,
    originalGrandTotal: voucher.grandTotal,
    reversedGrossAmount: voucher.grossAmount,
    reversedTaxableAmount: voucher.taxableAmount,
    reversedTaxAmount: voucher.taxAmount,
    reversedPaidAmount: voucher.paidAmount || 0,
    reversedOutstandingAmount: voucher.outstandingAmount || 0,
    paymentReversalIds: payments.map(({ after }) => after.id),
    financialMovementReversalIds: moneyBackIds,
    ledgerReversalEntryId: ledgerEntry.id,
    payableReversalId: payables.at(-1)?.after.id,
    outboxEventIds,
    auditLogId: logs.at(-1)!.id,
    status: "COMPLETED",
    createdAt: now,
  };
  // The amounts come over unchanged with the spread; only the status, the void fields and
  // updatedAt differ from the posted voucher.
  const expense: ExpenseDraft = {
    ...voucher,
    status: "VOIDED",
    voidedAt: now,
    voidedByUserId: actor.userId,
    voidedByUserName: actor.userName,
    voidReason: reason,
    reversalId: reversal.id,
    updatedAt: now,
  };
  // Voucher, payments, payables, ledger, reversal and logs change in a single step, so no reader
  // of the book meets a voided voucher without its reversal. The second element is the callback's
  // answer, which is not needed here.
  changeExpenses(businessId, (state) => [
    withAudit(
      {
        ...state,
        drafts: replaced(state.drafts, voucher, expense),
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
}

/** What had left the shop's purses comes back into the same ones. */
function moneyBackOf(reversal: Reversal): FinancialMovement[] {
  // Only outgoing movements with an amount above 0 are mirrored. Each copy keeps its amount and
  // whatever is not overwritten: 500 OUT becomes 500 IN under a new id. madeBy is spread last, so
  // its fields win over those copied from the original movement.
  const { businessId, id, expenseNumber, title } = reversal.voucher;
  return listExpenseFinancialMovements(businessId, id)
    .filter(({ direction, amount }) => direction === "OUT" && amount > 0)
    .map((movement) => ({
      ...movement,
      id: newId("fin_mvt_rev", 5),
      direction: "IN",
      reference: `VOID_${expenseNumber}`,
      description: `Reversal for voided expense #${expenseNumber} (${title}): ${reversal.reason}`,
      ...madeBy(reversal),
    }));
}

function ledgerEntryOf(reversal: Reversal): ExpenseLedgerEntry {
  const { businessId, id, expenseNumber, categoryId, categoryName, grandTotal, isTaxExempt } = reversal.voucher;
  // Subtracting from 0 flips the sign without making a negative zero: a tax of 90 becomes -90,
  // while 0 stays 0 where a plain minus would give -0.
  const taxes = Object.entries(taxesOf(reversal.voucher)).map(([field, amount]) => [field, 0 - amount]);
  // The total moves to the credit side as a positive number while the taxes carry a minus: a
  // voucher of 1180 gives debit 0 and credit 1180. The entry is dated on the day of the void, not
  // on the voucher's expenseDate.
  return {
    id: newId("exp_ldg_rev", 5),
    businessId,
    expenseId: id,
    expenseNumber,
    categoryId,
    categoryName,
    entryType: "EXPENSE_REVERSAL",
    debit: 0,
    credit: grandTotal,
    ...(Object.fromEntries(taxes) as ReturnType<typeof taxesOf>),
    isTaxExempt,
    description: `Reversal for Voided Expense Voucher #${expenseNumber} (${categoryName}): ${reversal.reason}`,
    entryDate: todayKey(),
    ...madeBy(reversal),
  };
}

/** Answers the ids of what other systems will be told. */
function recordEvents({ voucher, reason, actor }: Reversal, ledgerEntryId: string, moneyBackIds: string[]): string[] {
  // The first event tells what was voided and for how much, the second which counter-records
  // belong to it. The ids come back in that same order.
  const { expenseNumber, title, grandTotal } = voucher;
  const event = eventsOf(voucher);
  return [
    event("EXPENSE_VOIDED", {
      expenseNumber,
      title,
      originalGrandTotal: grandTotal,
      reversedAmount: grandTotal,
      reason,
      voidedBy: actor.userName,
    }),
    event("EXPENSE_REVERSED", {
      reversalLedgerEntryId: ledgerEntryId,
      financialMovementReversalIds: moneyBackIds,
      voidReason: reason,
    }),
  ];
}

/**
 * Only builds the entries; they are stored when reverse passes them to withAudit.
 * EXPENSE_REVERSAL_CREATED must stay last, since reverse takes the last entry's id as the
 * auditLogId of the reversal.
 */
function logsOf({ id, voucher, reason, actor }: Reversal) {
  const { title, expenseNumber, grandTotal, paidAmount } = voucher;
  const log = (action: string, details: string) => audited(aboutVoucher(voucher), actor, action, details);
  return [
    log(
      "EXPENSE_VOID_REQUESTED",
      `Void request initiated for completed expense "${title}" (${expenseNumber}). Reason: "${reason}"`,
    ),
    log(
      "EXPENSE_VOIDED",
      `Expense "${title}" (${expenseNumber}) marked as VOIDED. Original amounts preserved. Reason: "${reason}"`,
    ),
    log(
      "EXPENSE_REVERSAL_CREATED",
      `Reversal record ${id} posted: Ledger credit ₹${amountText(grandTotal)}, counter funds ₹${amountText(paidAmount)} IN, payable voided.`,
    ),
  ];
}

/**
 * Earlier notes are kept in front: "Paid in parts" becomes "Paid in parts | Reversed on ...".
 * Missing or empty notes give the new note without a separator.
 */
const withNote = (notes: string | undefined, note: string): string => (notes ? `${notes} | ${note}` : note);

/**
 * Each replacement works on the list that the one before it gave, so several records can change in
 * one pass. With no changes the given list itself comes back.
 */
const allReplaced = <T>(list: readonly T[], changes: readonly { before: T; after: T }[]): readonly T[] =>
  changes.reduce((records, { before, after }) => replaced(records, before, after), list);
