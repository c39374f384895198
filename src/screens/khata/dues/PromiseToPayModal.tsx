import { Textarea } from "@mantine/core";
import { receivablesEngine } from "../../../engines/receivables/index.ts";
import { addDays, todayKey } from "../../../shared/days.ts";
import { parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { withCode } from "../parties/withCode.ts";
import type { DuesDialogProps } from "./types.ts";

interface PromiseToPayModalProps extends DuesDialogProps {
  defaultAmount?: number;
}

export function PromiseToPayModal({ businessId, customer, invoice, actorUser, ...props }: PromiseToPayModalProps) {
  const form = useForm(
    { amount: props.defaultAmount ? String(props.defaultAmount) : "", date: addDays(todayKey(), 7), notes: "" },
    ({ amount, date }) => ({
      amount: parseAmount(amount) <= 0 && "Please enter a valid promised amount greater than zero.",
      date: !date && "Please select a promise date.",
    }),
  );
  return (
    <FormDialog
      title="Record Promise to Pay"
      subtitle={withCode(customer.customerName, customer.customerCode)}
      form={form}
      saveLabel="Record Promise"
      columns={2}
      onSave={({ amount, date, notes }, idempotencyKey) => {
        const result = receivablesEngine.recordPromiseToPay(businessId, {
          customerId: customer.customerId,
          invoiceId: invoice?.invoiceId,
          promisedAmount: parseAmount(amount),
          promiseDate: date,
          notes: notes.trim(),
          idempotencyKey,
          actorUser,
        });
        if (result.success) props.onSuccess?.();
        return result;
      }}
      onClose={props.onClose}
    >
      <MoneyField label="Promised Amount (₹)" required autoFocus placeholder="0.00" {...form.field("amount")} />
      <DayField label="Promise Date" required {...form.field("date")} />
      <Textarea
        data-wide
        label="Commitment Notes"
        autosize
        minRows={2}
        placeholder="e.g. Customer stated funds will clear on the 20th..."
        {...form.field("notes")}
      />
      <p data-wide className={formStyles.advice}>
        <b>Operational Record:</b> A promise to pay tracks collection commitment and sets reminders. It does not modify
        accounting ledger or financial balances until payment is collected.
      </p>
    </FormDialog>
  );
}
