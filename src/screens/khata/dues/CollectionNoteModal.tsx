import { Textarea } from "@mantine/core";
import { type CollectionActionType, receivablesEngine } from "../../../engines/receivables/index.ts";
import { parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { withCode } from "../parties/withCode.ts";
import type { DuesDialogProps } from "./types.ts";

const actions: readonly CollectionActionType[] = [
  "CALL",
  "WHATSAPP",
  "VISIT",
  "EMAIL",
  "REMINDER",
  "PROMISE_TO_PAY",
  "PAYMENT_COMMITMENT",
  "OTHER",
];

/** What was said in a call or at the door, and when to ask again. */
export function CollectionNoteModal({ businessId, customer, invoice, actorUser, ...props }: DuesDialogProps) {
  const form = useForm<{ actionType: CollectionActionType; note: string; followUpDate: string; amount: string }>(
    { actionType: "CALL", note: "", followUpDate: "", amount: "" },
    ({ note }) => ({ note: !note.trim() && "Please enter a note describing the interaction." }),
  );
  return (
    <FormDialog
      title="Log Collection Note"
      subtitle={withCode(customer.customerName, customer.customerCode)}
      form={form}
      saveLabel="Save Note"
      columns={2}
      onSave={({ actionType, note, followUpDate, amount }, idempotencyKey) => {
        const result = receivablesEngine.addCollectionNote(businessId, {
          customerId: customer.customerId,
          invoiceId: invoice?.invoiceId,
          note: note.trim(),
          actionType,
          followUpDate: followUpDate || undefined,
          amountMentioned: parseAmount(amount) || undefined,
          idempotencyKey,
          actorUser,
        });
        if (result.success) props.onSuccess?.();
        return result;
      }}
      onClose={props.onClose}
    >
      {invoice && (
        <p data-wide>
          Linking to Invoice: <b>{invoice.invoiceNumber}</b>
        </p>
      )}
      <div data-wide>
        <Chips
          label="Action Type"
          wrap
          items={actions.map((value) => ({ value, label: value.replaceAll("_", " ") }))}
          value={form.values.actionType}
          onChange={(actionType) => form.set({ actionType })}
        />
      </div>
      <Textarea
        data-wide
        data-autofocus
        label="Follow-up Note"
        withAsterisk
        autosize
        minRows={3}
        placeholder="e.g. Spoke to customer, promised to settle invoice by Friday via NEFT..."
        {...form.field("note")}
      />
      <DayField label="Next Follow-Up Date" clearable {...form.field("followUpDate")} />
      <MoneyField label="Amount Discussed (₹)" placeholder="Optional" {...form.field("amount")} />
    </FormDialog>
  );
}
