/*
 * Collects the fields of a new alert rule in a dialog and asks the alerting engine to create it.
 * The form holds plain strings, which are trimmed, converted and narrowed to the engine's types
 * only on saving. When the engine accepts the rule, onChanged lets the parent read the rules
 * again; its answer returns to the dialog either way.
 */
import { Select, TextInput } from "@mantine/core";
import { type PlatformActor, tenantOf } from "../../../engines/operations/actors.ts";
import {
  type AlertSeverity,
  type EscalationPolicy,
  OperationalAlertingEngine as engine,
  type IncidentDomain,
  OPERATIONAL_DOMAINS,
} from "../../../engines/operations/index.ts";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { wordOf } from "../tones.ts";

interface RuleFormProps {
  policies: readonly EscalationPolicy[];
  actor: PlatformActor;
  onChanged(): void;
  onClose(): void;
}

export function RuleForm({ policies, actor, onChanged, onClose }: RuleFormProps) {
  // The starting domain, severity and policy must be among the options below, or their selects
  // open without a valid choice. The policy id in particular has to match one in the policies
  // prop.
  const form = useForm({
    name: "",
    component: "",
    domain: "CORE_PLATFORM",
    severity: "HIGH",
    cooldown: "15",
    policy: "policy_standard_default",
  });
  return (
    <FormDialog
      title="New rule"
      subtitle="Raises an alert when a check of this domain asks for action."
      form={form}
      saveLabel="Create rule"
      onSave={({ name, component, domain, severity, cooldown, policy }) => {
        // The casts hold because both selects offer fixed values and cannot be cleared. The
        // cooldown is text until here: "15" becomes 15, and an empty text would become 0. Names
        // are not checked in this form, so whether a blank one passes is up to the engine's
        // answer.
        const answer = engine.createRule(
          {
            name: name.trim(),
            description: `Operational rule for ${component.trim()}`,
            // No check ever reports a degraded state, so a rule that waits for one would stay silent.
            conditionType: "COMPONENT_STATUS_ACTION_REQUIRED",
            component: component.trim(),
            domain: domain as IncidentDomain,
            severity: severity as AlertSeverity,
            cooldownMinutes: Number(cooldown),
            escalationPolicyId: policy,
            isEnabled: true,
            tenantId: tenantOf(actor),
          },
          actor,
        );
        // After a refusal no rule exists, so there is nothing new to read.
        if (answer.success) onChanged();
        return answer;
      }}
      onClose={onClose}
    >
      <TextInput label="Name" data-autofocus {...form.field("name")} />
      <TextInput label="Component" {...form.field("component")} />
      <Select
        label="Domain"
        data={OPERATIONAL_DOMAINS.map((value) => ({ value, label: wordOf(value) }))}
        allowDeselect={false}
        {...form.field("domain")}
      />
      <Select
        label="Severity"
        data={["INFO", "LOW", "MEDIUM", "HIGH", "CRITICAL"]}
        allowDeselect={false}
        {...form.field("severity")}
      />
      <QuantityField label="Cooldown in minutes" whole {...form.field("cooldown")} />
      <Select
        label="Escalation policy"
        data={policies.map(({ id, name }) => ({ value: id, label: name }))}
        allowDeselect={false}
        {...form.field("policy")}
      />
    </FormDialog>
  );
}
