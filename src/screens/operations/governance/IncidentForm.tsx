/*
 * Collects an incident report, fills in what was left blank and hands it to `onReport`; it doesn't
 * call the engine itself. Domain and severity are remembered in a module variable, which outlives
 * the dialog but not a reload of the page.
 */
import { Select, Textarea, TextInput } from "@mantine/core";
import type { DomainSummary, IncidentInput, OperationalDomain } from "../../../engines/operations/index.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";

/** The next report often comes from the same place: these two stay as they were left. */
let kept: Pick<IncidentInput, "affectedDomain" | "severity"> = { affectedDomain: "CORE_PLATFORM", severity: "MEDIUM" };

interface IncidentFormProps {
  domains: readonly DomainSummary[];
  onReport(incident: IncidentInput): void;
  onClose(): void;
}

export function IncidentForm({ domains, onReport, onClose }: IncidentFormProps) {
  // The remembered pair is read as the starting values. The second function checks the title:
  // spaces alone give "What happened?", while real text gives false, meaning no complaint.
  const form = useForm(
    { title: "", component: "", summary: "", domain: kept.affectedDomain as string, severity: kept.severity as string },
    ({ title }) => ({ title: !title.trim() && "What happened?" }),
  );
  return (
    <FormDialog
      title="Report incident"
      form={form}
      saveLabel="Report incident"
      onSave={({ title, component, summary, domain, severity }) => {
        // Set only on saving, so closing the dialog without saving leaves the earlier choice. It
        // must come before the report, which spreads `kept` to get its domain and severity.
        kept = { affectedDomain: domain as OperationalDomain, severity: severity as IncidentInput["severity"] };
        // Only the title has to be filled in. A blank component becomes "SYSTEM_MONITOR", the same
        // word its placeholder shows, and a blank summary gets a standard sentence.
        onReport({
          ...kept,
          title: title.trim(),
          source: "OperationalGovernanceCenter UI",
          affectedComponent: component.trim() || "SYSTEM_MONITOR",
          summary: summary.trim() || "Reported via operational control center dashboard",
        });
      }}
      onClose={onClose}
    >
      <TextInput label="Title" data-autofocus {...form.field("title")} />
      <Select
        label="Domain"
        data={domains.map(({ domain, title }) => ({ value: domain, label: title }))}
        allowDeselect={false}
        {...form.field("domain")}
      />
      <TextInput label="Component" placeholder="SYSTEM_MONITOR" {...form.field("component")} />
      <Select
        label="Severity"
        data={["LOW", "MEDIUM", "HIGH", "CRITICAL"]}
        allowDeselect={false}
        {...form.field("severity")}
      />
      <Textarea label="Summary" autosize minRows={3} {...form.field("summary")} />
    </FormDialog>
  );
}
