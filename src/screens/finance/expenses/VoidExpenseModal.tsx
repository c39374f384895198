/*
 * Asks for a reason and an explicit tick before an expense is voided, then hands the reversal to
 * expenseEngine. The outer component decides whether there is anything to show, and the inner one
 * owns the form state. FormDialog calls the save function with the form's values and an
 * idempotency key. A success goes to the parent and then back to the dialog, while a refusal goes
 * back as text alone.
 */
import { Checkbox, NativeSelect, Textarea } from "@mantine/core";
import {
  type ExpenseActor,
  type ExpenseDraft,
  type ExpenseVoidResult,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import styles from "./Expenses.module.css";

/**
 * Each string is both the choice shown and the text sent to the engine, so rewording one changes
 * what later voids record. The first is the form's default, so the list must not be empty.
 */
const reasons = [
  "Duplicate voucher created in error",
  "Wrong vendor / payee selected",
  "Incorrect amount or calculation error",
  "Incorrect GST / tax classification",
  "Vendor transaction cancelled / refunded",
  "Expense paid personally / not business related",
  "Wrong payment method selected",
  "Other operational correction",
];

interface VoidExpenseModalProps {
  isOpen: boolean;
  expense?: ExpenseDraft | undefined;
  businessId: string;
  actor: ExpenseActor;
  onVoidSuccess(result: ExpenseVoidResult): void;
  onClose(): void;
}

/**
 * The form is mounted only while open with an expense, so reopening starts with an unticked box.
 * The key does the same when another expense takes its place: a tick given for one must not carry
 * over to the next.
 */
export function VoidExpenseModal({ isOpen, expense, ...props }: VoidExpenseModalProps) {
  return isOpen && expense ? <VoidForm key={expense.id} expense={expense} {...props} /> : null;
}

function VoidForm({
  expense,
  businessId,
  actor,
  onVoidSuccess,
  onClose,
}: Omit<VoidExpenseModalProps, "isOpen"> & { expense: ExpenseDraft }) {
  // The rule yields the message while the box is unticked and false once it is ticked.
  const form = useForm({ reason: reasons[0]!, notes: "", isSure: false }, ({ isSure }) => ({
    isSure: !isSure && "Please confirm the reversal disclaimer before proceeding.",
  }));
  const { grandTotal, paidAmount = 0, outstandingAmount = 0, taxAmount, taxRate } = expense;

  // Notes are trimmed and joined on: "Wrong payment method selected" with " paid by UPI " is sent
  // as "Wrong payment method selected: paid by UPI". Blank notes leave the bare reason, without a
  // trailing colon.
  const save = ({ reason, notes }: typeof form.values, idempotencyKey: string) => {
    const result = expenseEngine.voidExpense({
      businessId,
      expenseId: expense.id,
      idempotencyKey,
      reason: notes.trim() ? `${reason}: ${notes.trim()}` : reason,
      actorUserId: actor.userId,
      actorUserName: actor.userName,
      actorRole: actor.role,
    });
    // The parent hears of successes only. The fallback text also covers an empty error, so a
    // refusal never returns a blank string.
    if (result.success) onVoidSuccess(result);
    return result.success ? result : result.error || "Failed to void expense. Please check permissions.";
  };

  return (
    <FormDialog
      title={`Void Completed Expense ${expense.expenseNumber}`}
      subtitle="Permanent Counter-Balancing Financial Reversal"
      form={form}
      saveLabel="Confirm & Post Reversal"
      danger
      width={560}
      onSave={save}
      onClose={onClose}
    >
      <p className={styles.hint}>
        <b>Immutable Accounting Notice: </b>Completed expenses are permanently preserved in audit history. Voiding will
        generate reversing ledger entries (CREDIT {formatInr(grandTotal)}) and counter-balance cash/bank funds without
        deleting historical data.
      </p>
      <Details
        items={[
          ["Expense Title", expense.title],
          [`Category: ${expense.categoryName}`, `Grand Total ${formatInr(grandTotal)}`],
          ["Paid Amount", `${formatInr(paidAmount)} (To Credit IN)`],
          ["Outstanding", `${formatInr(outstandingAmount)} (To Void Payable)`],
          ["Tax / GST", `${formatInr(taxAmount)} (${taxRate}%)`],
        ]}
      />
      <NativeSelect label="Reason for Voiding" required data={reasons} {...form.field("reason")} />
      <Textarea
        aria-label="Notes"
        rows={2}
        placeholder="Additional contextual details or internal notes (optional)..."
        {...form.field("notes")}
      />
      <Checkbox
        label="I verify that this expense is invalid/erroneous and authorize posting reversing financial entries to the general ledger and account balances."
        checked={form.values.isSure}
        error={form.errors.isSure || undefined}
        onChange={(event) => form.set({ isSure: event.currentTarget.checked })}
      />
    </FormDialog>
  );
}
