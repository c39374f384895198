/*
 * Asks for the name, kind, scenario and notes of a recovery drill and hands them to the caller,
 * who runs it. The form checks the title itself; a failed run comes back as a sentence for the
 * dialog. The last kind and scenario live in the module, so they outlast the dialog but not a
 * reload of the page.
 */
import { Select, Textarea, TextInput } from "@mantine/core";
import type { DrillRequest } from "../../../engines/operations/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { wordOf } from "../tones.ts";

/**
 * The value stays the code that the request needs; wordOf makes just the label.
 */
const choices = (values: readonly string[]) => values.map((value) => ({ value, label: wordOf(value) }));
const types = choices(["DRY_RUN_RESTORE", "INTEGRITY_AUDIT", "RTO_BENCHMARK", "FAILOVER_SIMULATION"]);
const scenarios = choices([
  "DATA_CORRUPTION",
  "ACCIDENTAL_PURGE",
  "INFRASTRUCTURE_OUTAGE",
  "RANSOMWARE_SECURITY_BREACH",
]);

/** People try the same thing again: these two stay as they were left. */
let kept: Pick<DrillRequest, "drillType" | "scenario"> = { drillType: "DRY_RUN_RESTORE", scenario: "DATA_CORRUPTION" };

interface DrillFormProps {
  onRun(request: DrillRequest): Promise<void>;
  onClose(): void;
}

export function DrillForm({ onRun, onClose }: DrillFormProps) {
  // Title and notes start empty each time, since kept holds neither.
  const form = useForm({ title: "", notes: "", ...kept }, ({ title }) => ({
    title: !title.trim() && "Give the drill a name",
  }));
  return (
    <FormDialog
      title="Run drill"
      subtitle="The newest backup is opened and checked. Nothing is written back."
      form={form}
      saveLabel="Run drill"
      onSave={async ({ title, notes, drillType, scenario }) => {
        // Set before the run, so the choice is kept even when the drill fails.
        kept = { drillType, scenario };
        try {
          await onRun({ title, drillType, scenario, notes });
          return undefined;
        } catch (error) {
          // Returned and not thrown: onSave answers with the text of the failure, or undefined
          // when the run went through.
          return `Drill execution failed: ${sentenceOf(error)}`;
        }
      }}
      onClose={onClose}
    >
      <TextInput label="Title" data-autofocus {...form.field("title")} />
      <Select label="Kind" data={types} allowDeselect={false} {...form.field("drillType")} />
      <Select label="Scenario" data={scenarios} allowDeselect={false} {...form.field("scenario")} />
      <Textarea label="Notes" autosize minRows={2} {...form.field("notes")} />
    </FormDialog>
  );
}
