import { Button, NativeSelect, TextInput } from "@mantine/core";
import { Plus, X } from "lucide-react";
import {
  type ExpenseActor,
  type ExpenseDraft,
  type ExpenseFinalizeResult,
  type ExpensePaymentMethod,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { newId } from "../../../shared/ids.ts";
import { formatInr, parseAmount, roundPaise, roundRupee, sumOf } from "../../../shared/money.ts";
import { payChoices } from "../../../shared/waysToPay.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import styles from "./Expenses.module.css";

interface Tender {
  id: string;
  method: ExpensePaymentMethod;
  amount: string;
  reference: string;
}

interface Payment {
  mode: "SINGLE" | "SPLIT" | "CREDIT";
  method: ExpensePaymentMethod;
  amount: string;
  reference: string;
  tenders: readonly Tender[];
  notes: string;
}

interface FinalizeExpenseModalProps {
  isOpen: boolean;
  draft?: ExpenseDraft | undefined;
  businessId: string;
  actor: ExpenseActor;
  onSuccess(result: ExpenseFinalizeResult): void;
  onClose(): void;
}

const ways = [
  { value: "CASH", label: "Cash (CASH OUT)" },
  { value: "UPI", label: "UPI / QR (UPI OUT)" },
  { value: "CARD", label: "Card (CARD OUT)" },
  { value: "BANK_TRANSFER", label: "Bank Transfer (BANK OUT)" },
  { value: "OTHER", label: "Other Bank Account" },
];

const typed = (amount: number): string => (amount ? String(amount) : "");

function beginOf({ paymentMethod, paidAmount, grandTotal, paymentReference }: ExpenseDraft): Payment {
  const half = roundRupee(grandTotal / 2);
  return {
    mode: "SINGLE",
    method: ways.some(({ value }) => value === paymentMethod) ? paymentMethod : "CASH",
    amount: String(paidAmount > 0 || paymentMethod === "CREDIT" ? paidAmount : grandTotal),
    reference: paymentReference ?? "",
    tenders: [
      { id: "1", method: "CASH", amount: typed(half), reference: "" },
      { id: "2", method: "UPI", amount: typed(roundPaise(grandTotal - half)), reference: "" },
    ],
    notes: "",
  };
}

const linesOf = ({ mode, method, amount, reference, tenders }: Payment) =>
  (mode === "CREDIT" ? [] : mode === "SINGLE" ? [{ method, amount, reference }] : tenders)
    .map((line) => ({
      method: line.method,
      amount: parseAmount(line.amount),
      reference: line.reference.trim() || undefined,
    }))
    .filter((line) => line.amount > 0);

export function FinalizeExpenseModal({ isOpen, draft, ...props }: FinalizeExpenseModalProps) {
  return isOpen && draft ? <FinalizeForm key={draft.id} draft={draft} {...props} /> : null;
}

function FinalizeForm({
  draft,
  businessId,
  actor,
  onSuccess,
  onClose,
}: Omit<FinalizeExpenseModalProps, "isOpen"> & { draft: ExpenseDraft }) {
  const form = useForm(beginOf(draft));
  const { values } = form;
  const { grandTotal } = draft;
  const paid = roundPaise(sumOf(linesOf(values), ({ amount }) => amount));
  const change = (id: string, changes: Partial<Tender>) =>
    form.set({ tenders: values.tenders.map((line) => (line.id === id ? { ...line, ...changes } : line)) });

  const save = (payment: Payment, idempotencyKey: string) => {
    const lines = linesOf(payment);
    const result = expenseEngine.finalizeExpense({
      businessId,
      expenseId: draft.id,
      idempotencyKey,
      // Without a line the voucher's own terms would hold; one of 0 says that nothing is paid now.
      payments: lines.length > 0 ? lines : [{ method: "CREDIT", amount: 0 }],
      notes: payment.notes.trim() || undefined,
      actorUserId: actor.userId,
      actorUserName: actor.userName,
      actorRole: actor.role,
    });
    if (result.success) onSuccess(result);
    return result.success ? result : result.error || "Failed to finalize expense.";
  };

  return (
    <FormDialog
      title="Finalize Expense Transaction"
      subtitle={`${draft.expenseNumber} • ${draft.title}`}
      form={form}
      saveLabel="Confirm & Finalize Expense"
      onSave={save}
      onClose={onClose}
      width={560}
      total={{
        label: "Total Expense Amount",
        note: `Paid (Cash / Bank OUT): ${formatInr(paid, "paise")} · Balance (Expense Payable): ${formatInr(Math.max(0, roundPaise(grandTotal - paid)), "paise")}`,
        amount: grandTotal,
        paise: true,
      }}
    >
      <ChoiceButtons
        label="Select Payment Mode"
        items={[
          { value: "SINGLE", label: "Single Payment" },
          { value: "SPLIT", label: "Split Tender" },
          { value: "CREDIT", label: "Full Credit / Due" },
        ]}
        value={values.mode}
        onChange={(mode) => form.set({ mode })}
      />
      {values.mode === "SINGLE" && (
        <>
          <NativeSelect label="Payment Method" data={ways} {...form.field("method")} />
          <MoneyField label="Amount to Pay (₹)" {...form.field("amount")} />
          <TextInput
            label="Reference Number (Optional)"
            placeholder="UPI Ref / Cheque No / Transaction ID"
            {...form.field("reference")}
          />
        </>
      )}
      {values.mode === "SPLIT" && (
        <section className={styles.block}>
          <h3>Tender Allocations</h3>
          {values.tenders.map((line, at) => (
            <div key={line.id} className={styles.tender}>
              <NativeSelect
                aria-label={`Method ${at + 1}`}
                data={payChoices}
                value={line.method}
                onChange={(event) => change(line.id, { method: event.currentTarget.value as ExpensePaymentMethod })}
              />
              <MoneyField
                label={`Amount ${at + 1}`}
                placeholder="Amount"
                value={line.amount}
                onChange={(amount) => change(line.id, { amount })}
              />
              <TextInput
                data-reference
                aria-label={`Reference ${at + 1}`}
                placeholder="Ref / Trx"
                value={line.reference}
                onChange={(event) => change(line.id, { reference: event.currentTarget.value })}
              />
              {values.tenders.length > 1 && (
                <IconTool
                  label="Remove"
                  of={`line ${at + 1}`}
                  icon={X}
                  onClick={() => form.set({ tenders: values.tenders.filter(({ id }) => id !== line.id) })}
                />
              )}
            </div>
          ))}
          <Button
            variant="default"
            leftSection={<Plus size={18} aria-hidden />}
            onClick={() =>
              form.set({
                tenders: [...values.tenders, { id: newId("tender"), method: "CASH", amount: "", reference: "" }],
              })
            }
          >
            Add Split Line
          </Button>
        </section>
      )}
      {values.mode === "CREDIT" && (
        <p className={styles.hint}>
          <b>Credit Expense Flow: </b>No cash/bank deduction will take place now. An Expense Payable liability of{" "}
          {formatInr(grandTotal)} will be recorded for {draft.payee?.payeeName || "the vendor"}.
        </p>
      )}
      <TextInput
        label="Finalization Notes (Optional)"
        placeholder="e.g. Paid via corporate account"
        {...form.field("notes")}
      />
    </FormDialog>
  );
}
