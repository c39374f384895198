/*
 * Asks for a record, a reason, a kind and a shop, then places the legal hold with the engine
 * directly. Saving answers with a sentence when the hold can't be placed and with undefined when
 * it has been. Only in the second case is the parent told, through `onApplied`.
 */
import { Select, Textarea, TextInput } from "@mantine/core";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { type DataDomain, DataGovernanceEngine as engine } from "../../../engines/operations/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { wordOf } from "../tones.ts";

interface HoldFormProps {
  tenantId: string;
  officer: PlatformActor;
  onApplied(): void;
  onClose(): void;
}

export function HoldForm({ tenantId, officer, onApplied, onClose }: HoldFormProps) {
  const form = useForm({ tenantId, domain: "TAX_IDENTIFIERS", recordId: "", reason: "" });
  // The inventory has one entry per field, so domains repeat. The set keeps each once, in order of
  // first appearance: A, B, A becomes A, B.
  const domains = [...new Set(engine.getDataInventory().map(({ domain }) => domain))];
  return (
    <FormDialog
      title="Apply legal hold"
      subtitle="Nobody can delete the record until the hold is released."
      form={form}
      saveLabel="Apply hold"
      onSave={({ tenantId: shop, domain, recordId, reason }) => {
        // Spaces alone count as empty, so the engine isn't called for a blank record or reason.
        if (!recordId.trim() || !reason.trim()) return "Record ID and Reason are required.";
        try {
          // Form values are plain strings, hence the cast; the choices offered come from the
          // inventory's own domains.
          engine.applyLegalHold(shop.trim(), domain as DataDomain, recordId.trim(), reason.trim(), officer);
        } catch (error) {
          return `Failed to apply hold: ${sentenceOf(error)}`;
        }
        // Outside the `try`, so an error thrown by the parent's callback isn't reported as a
        // failed hold.
        onApplied();
        return undefined;
      }}
      onClose={onClose}
    >
      <TextInput label="Record ID" data-autofocus {...form.field("recordId")} />
      <Textarea label="Reason" autosize minRows={2} {...form.field("reason")} />
      <Select
        label="Kind of record"
        data={domains.map((value) => ({ value, label: wordOf(value) }))}
        allowDeselect={false}
        {...form.field("domain")}
      />
      <TextInput label="Shop" {...form.field("tenantId")} />
    </FormDialog>
  );
}
