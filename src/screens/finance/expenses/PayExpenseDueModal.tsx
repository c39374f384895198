import { TextInput } from "@mantine/core";
import {
  type ExpenseActor,
  type ExpenseDraft,
  type ExpensePaymentMethod,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { formatInr, parseAmount, roundPaise } from "../../../shared/money.ts";
import { payChoices } from "../../../shared/waysToPay.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { bookAndSave } from "../../../utils/books/bookAndSave.ts";

interface PayExpenseDueModalProps {
  voucher: ExpenseDraft;
  actor: ExpenseActor;
  onPaid(voucher: ExpenseDraft, amount: number): void;
  onClose(): void;
}

/** The electricity bill that was booked as due is paid today. */
export function PayExpenseDueModal({ voucher, actor, onPaid, onClose }: PayExpenseDueModalProps) {
  const { businessId, id: expenseId, outstandingAmount } = voucher;
  const form = useForm({ method: "CASH" as ExpensePaymentMethod, amount: String(outstandingAmount), reference: "" });
  const { values } = form;
  const pay = async ({ method, amount, reference }: typeof values, key: string) => {
    const outcome = await bookAndSave(businessId, key, () =>
      expenseEngine.payExpenseDue({
        businessId,
        expenseId,
        method,
        amount: parseAmount(amount),
        reference: reference.trim() || undefined,
        actorUserId: actor.userId,
        actorUserName: actor.userName,
        actorRole: actor.role,
      }),
    );
    if (outcome.success) onPaid(outcome.expense, outcome.payment.amount);
    return outcome;
  };
  return (
    <FormDialog
      title="Pay Outstanding Balance"
      subtitle={`${voucher.expenseNumber} • ${voucher.title}`}
      form={form}
      saveLabel="Pay Now"
      onSave={pay}
      onClose={onClose}
      total={{
        label: "Iske baad baaki",
        note: `Abhi ${formatInr(outstandingAmount)}`,
        amount: Math.max(0, roundPaise(outstandingAmount - parseAmount(values.amount))),
        paise: true,
      }}
    >
      <MoneyField label="Amount to Pay (₹)" required autoFocus {...form.field("amount")} />
      <ChoiceButtons
        label="Payment Method"
        items={payChoices}
        value={values.method}
        onChange={(method) => form.set({ method })}
      />
      <TextInput
        label="Reference Number (Optional)"
        placeholder="UPI Ref / Cheque No / Transaction ID"
        {...form.field("reference")}
      />
    </FormDialog>
  );
}
