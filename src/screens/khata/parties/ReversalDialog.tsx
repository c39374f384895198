import { TextInput } from "@mantine/core";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import type { SaveResult } from "../../../ui/kit/hooks/useSaving.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";

interface ReversalDialogProps {
  title: string;
  text: string;
  onSave(reason: string): SaveResult;
  onClose(): void;
}

/** Undoing needs a reason, which stays in the khata. */
export function ReversalDialog({ title, text, onSave, onClose }: ReversalDialogProps) {
  const form = useForm({ reason: "" }, ({ reason }) => ({ reason: !reason.trim() && "Reversal reason is required." }));
  return (
    <FormDialog
      title={title}
      form={form}
      saveLabel="Confirm Reversal"
      danger
      onSave={({ reason }) => onSave(reason)}
      onClose={onClose}
    >
      <p>{text}</p>
      <TextInput
        label="Reversal Reason"
        withAsterisk
        data-autofocus
        placeholder="e.g. Correcting mistaken ledger entry"
        {...form.field("reason")}
      />
    </FormDialog>
  );
}
