import { Select, Textarea, TextInput } from "@mantine/core";
import { parseAmount } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { SaveResult } from "../../../ui/kit/hooks/useSaving.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";

export interface Adjustment {
  direction: "DEBIT" | "CREDIT";
  amount: number;
  reference: string;
  reason: string;
}

interface AdjustmentDialogProps {
  title: string;
  /** Which way the amount goes, the usual one first. */
  directions: readonly { value: Adjustment["direction"]; label: string }[];
  labels: { amount: string; reason: string; reference?: string };
  placeholders: { reason: string; reference?: string };
  saveLabel: string;
  onSave(adjustment: Adjustment): SaveResult;
  onClose(): void;
}

/** An entry written by hand, for what no bill and no payment says: a bad debt, an old mistake. */
export function AdjustmentDialog({ directions, labels, placeholders, ...props }: AdjustmentDialogProps) {
  const form = useForm(
    { direction: directions[0]!.value, amount: "", reference: "", reason: "" },
    ({ amount, reason }) => ({
      amount: parseAmount(amount) <= 0 && "Please enter a valid positive adjustment amount.",
      reason: !reason.trim() && "Adjustment reason is required.",
    }),
  );
  return (
    <FormDialog
      title={props.title}
      form={form}
      saveLabel={props.saveLabel}
      onSave={(typed) => props.onSave({ ...typed, amount: parseAmount(typed.amount) })}
      onClose={props.onClose}
    >
      <Select label="Adjustment Type" allowDeselect={false} data={directions} {...form.field("direction")} />
      <MoneyField label={labels.amount} required autoFocus {...form.field("amount")} />
      {labels.reference && (
        <TextInput label={labels.reference} placeholder={placeholders.reference} {...form.field("reference")} />
      )}
      <Textarea
        label={labels.reason}
        withAsterisk
        autosize
        minRows={2}
        placeholder={placeholders.reason}
        {...form.field("reason")}
      />
    </FormDialog>
  );
}
