/** What a posted voucher left unpaid is paid later, whole or in parts. Its cost was counted when it was posted. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import {
  aboutVoucher,
  amountText,
  audited,
  changeExpenses,
  getExpenseDraft,
  hasExpensePermission,
  withAudit,
} from "./expenseBook.ts";
import { eventsOf, listExpensePayables, moneyOut } from "./finalize.ts";
import { actorOf } from "./requests.ts";
import type { ExpenseDraft, ExpenseDueRequest, ExpensePayable, ExpensePayment, Outcome } from "./types.ts";

export function payExpenseDue(request: ExpenseDueRequest): Outcome<{ expense: ExpenseDraft; payment: ExpensePayment }> {
  const { businessId, expenseId, method, reference, notes } = request;
  const actor = actorOf(request);
  const known = getExpenseDraft(businessId, expenseId);
  if (!known) return refused("NOT_FOUND", "Expense not found in this business.");
  if (!hasExpensePermission(actor.role, "expenses.finalize")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to pay expenses.");
  }
  if (known.status !== "COMPLETED") {
    return refused("WRONG_STATE", `Only COMPLETED expenses can be paid. Current expense status is ${known.status}.`);
  }
  const amount = roundPaise(request.amount);
  if (!(amount > 0)) return refused("INVALID", "Payment amount must be greater than zero.");
  if (amount > known.outstandingAmount) {
    const due = amountText(known.outstandingAmount);
    return refused("INVALID", `Paid amount (₹${amountText(amount)}) cannot exceed the outstanding balance (₹${due}).`);
  }

  const now = nowIso();
  const payment: ExpensePayment = {
    id: newId("exp_pay", 5),
    businessId,
    expenseId,
    expenseNumber: known.expenseNumber,
    amount,
    paymentMethod: method,
    status: "PAID",
    referenceNumber: reference,
    notes,
    createdAt: now,
    createdByUserId: actor.userId,
    createdByUserName: actor.userName,
  };
  const paidAmount = roundPaise(known.paidAmount + amount);
  const outstandingAmount = roundPaise(known.grandTotal - paidAmount);
  // Nothing had been paid yet: the voucher stands under the purse that now pays it.
  const paymentMethod = known.paidAmount > 0 ? known.paymentMethod : method;
  const expense: ExpenseDraft = { ...known, paymentMethod, paidAmount, outstandingAmount, updatedAt: now };
  const payable = listExpensePayables(businessId, expenseId).find(({ status }) => status !== "VOIDED");
  const balance = `Paid: ₹${amountText(amount)}, Balance: ₹${amountText(outstandingAmount)}`;
  const log = audited(
    aboutVoucher(known),
    actor,
    "EXPENSE_DUE_PAID",
    `Paid due of expense "${known.title}" (${known.expenseNumber}). ${balance}`,
  );
  return allOrNothing(() => {
    financialEngine.appendFinancialMovements(businessId, [moneyOut(known)(payment)]);
    eventsOf(known)("EXPENSE_PAYMENT_CREATED", { paymentIds: [payment.id], paidAmount: amount });
    changeExpenses(businessId, (state) => [
      withAudit(
        {
          ...state,
          drafts: replaced(state.drafts, known, expense),
          payments: append(state.payments, [payment]),
          payables: payable ? replaced(state.payables, payable, lowered(payable, expense)) : state.payables,
        },
        log,
      ),
      undefined,
    ]);
    return { success: true, expense, payment };
  });
}

const lowered = (payable: ExpensePayable, { paidAmount, outstandingAmount, updatedAt }: ExpenseDraft) => ({
  ...payable,
  paidAmount,
  outstandingAmount,
  status: outstandingAmount > 0 ? ("PARTIAL" as const) : ("PAID" as const),
  updatedAt,
});
