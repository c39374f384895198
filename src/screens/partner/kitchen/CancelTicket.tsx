/*
 * Asks why a kitchen ticket is to be cancelled and hands the answer to the caller; it cancels
 * nothing itself. The user picks a fixed reason or the open entry, which brings up a text field,
 * and both values live in one form. On saving, the chosen text goes to onConfirm, or a refusal is
 * returned when it is blank.
 */
import { Select, TextInput } from "@mantine/core";
import type { KitchenOrderTicket } from "../../../engines/partnerKitchen/index.ts";
import { refused } from "../../../shared/refused.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";

/**
 * Each text is label, form value and the reason handed to onConfirm, so a new wording here also
 * changes what callers receive.
 */
const reasons = [
  "Out of stock / raw materials unavailable",
  "Kitchen equipment failure / power outage",
  "Customer changed mind / canceled order",
  "Excessive kitchen delay / capacity full",
  "Duplicate ticket generated in error",
] as const;
const otherReason = "OTHER";

interface CancelTicketProps {
  kot: KitchenOrderTicket;
  onConfirm(reason: string): Promise<unknown>;
  onClose(): void;
}

/** No ticket is broken off without a reason that stays with it. */
export function CancelTicket({ kot, onConfirm, onClose }: CancelTicketProps) {
  // The first reason is chosen from the start, so the dialog can be confirmed without touching the
  // list.
  const form = useForm({ choice: reasons[0] as string, text: "" });
  return (
    <FormDialog
      title="Cancel Kitchen Ticket"
      subtitle={`Ticket #${kot.kotNumber} (${kot.orderNumber})`}
      form={form}
      saveLabel="Confirm Cancellation"
      cancelLabel="Back"
      danger
      onSave={({ choice, text }) => {
        // The marker "OTHER" itself is never handed on. With it chosen, "   " trims to nothing and
        // is refused, while "Pan broke" goes to onConfirm as typed.
        const reason = choice === otherReason ? text : choice;
        return reason.trim() ? onConfirm(reason) : refused("REASON_MISSING", "Please specify a cancellation reason");
      }}
      onClose={onClose}
    >
      <p>Please specify a mandatory operational reason. This action will be logged in the immutable audit trail.</p>
      <Select
        label="Cancellation Reason"
        data={[
          ...reasons.map((reason) => ({ value: reason, label: reason })),
          { value: otherReason, label: "Other specific reason..." },
        ]}
        allowDeselect={false}
        {...form.field("choice")}
      />
      {form.values.choice === otherReason && (
        <TextInput aria-label="Reason" placeholder="Enter detailed reason..." {...form.field("text")} />
      )}
    </FormDialog>
  );
}
