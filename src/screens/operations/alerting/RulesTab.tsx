/*
 * Lists alert rules in two groups, enabled and disabled, and describes a rule together with its
 * escalation policy. Both lists arrive as props, so nothing here keeps state or calls an engine.
 * For the detail of a rule, RulesTab looks up the policy whose id the rule carries and hands the
 * result to Policy, which draws the steps as a table.
 */
import type { AlertRule, EscalationPolicy } from "../../../engines/operations/index.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { toneOf, wordOf } from "../tones.ts";
import { WorkList } from "../WorkList.tsx";

interface RulesTabProps {
  rules: readonly AlertRule[];
  /**
   * Must hold the policies that the rules refer to by escalationPolicyId; a rule whose policy is
   * not among them is shown without one.
   */
  policies: readonly EscalationPolicy[];
}

/** What raises an alert and, beside it, whom its policy tells. */
export const RulesTab = ({ rules, policies }: RulesTabProps) => (
  <WorkList
    label="Rules"
    keyOf={({ id }) => id}
    groups={[
      ["On watch", rules.filter(({ isEnabled }) => isEnabled)],
      ["Switched off", rules.filter(({ isEnabled }) => !isEnabled)],
    ]}
    empty="No rule keeps watch."
    row={({ name, component, severity }) => ({
      name,
      details: component,
      badge: <StateBadge tone={toneOf(severity)}>{severity}</StateBadge>,
    })}
    detail={(rule) => (
      <>
        <PageTitle
          section
          title={rule.name}
          badge={<StateBadge tone={rule.isEnabled ? "green" : "gray"}>{rule.isEnabled ? "ON" : "OFF"}</StateBadge>}
          line={rule.id}
        />
        <p>{rule.description}</p>
        <Details
          items={[
            ["Raises when", wordOf(rule.conditionType)],
            ["Domain", wordOf(rule.domain)],
            ["Severity", rule.severity],
            ["Belongs to", rule.tenantId],
          ]}
        />
        <Policy policy={policies.find(({ id }) => id === rule.escalationPolicyId)} />
      </>
    )}
  />
);

/**
 * The lookup gives undefined when no policy has the rule's id, and then nothing is drawn below the
 * rule. Step numbers serve as row keys, so they have to be unique within a policy.
 */
const Policy = ({ policy }: { policy: EscalationPolicy | undefined }) =>
  policy && (
    <>
      <PageTitle section title={policy.name} line={policy.description} />
      <DataTable
        label="Escalation steps"
        rows={policy.steps}
        keyOf={({ stepNumber }) => String(stepNumber)}
        columns={[
          { key: "step", label: "Step", phone: "name", cell: ({ stepNumber }) => <b>{stepNumber}</b> },
          {
            key: "after",
            label: "After",
            tight: true,
            phone: "time",
            // A delay of 0 is falsy and reads "At once", while 15 reads "15 min".
            cell: ({ delayMinutes }) => (delayMinutes ? `${delayMinutes} min` : "At once"),
          },
          { key: "channels", label: "By", cell: ({ channels }) => channels.map(wordOf).join(", ") },
          { key: "to", label: "To", cell: ({ recipients }) => recipients.join(", ") },
        ]}
      />
    </>
  );
