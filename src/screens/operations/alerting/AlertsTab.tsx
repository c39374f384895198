/*
 * Shows alerts as a searchable list in two groups, with the chosen alert's facts, deliveries,
 * history and buttons beside it. The alerts arrive as a prop and are filtered and sorted into
 * groups on each render, so a change shows once the parent passes new ones. A retry goes to the
 * engine at once through act, whereas the other buttons only note the step and its alert, which
 * opens StepForm. The escalation text, the history and the choice of buttons are all derived from
 * the alert itself.
 */
import { Button, Select } from "@mantine/core";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  type AlertDelivery,
  type EscalationPolicy,
  OperationalAlertingEngine as engine,
  isActiveAlert,
  type OperationalAlert,
  type OperationalIncident,
} from "../../../engines/operations/index.ts";
import { time12 } from "../../../shared/days.ts";
import type { ViewId } from "../../../shared/views.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { relativeTime, rowTime } from "../../../ui/kit/hooks/days.ts";
import { History } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";
import { says, WorkList } from "../WorkList.tsx";
import { type AlertStep, StepForm } from "./StepForm.tsx";

interface AlertsTabProps {
  alerts: readonly OperationalAlert[];
  policies: readonly EscalationPolicy[];
  incidents: readonly OperationalIncident[];
  actor: PlatformActor;
  act: Act;
  onChanged(): void;
  /**
   * Without it the button that leads to a linked incident is not drawn.
   */
  onNavigate?: ((view: ViewId) => void) | undefined;
}

/**
 * Means "no filter" for severity and domain alike, so it must never equal a real value of either.
 */
const everything = "ALL";

export function AlertsTab({ alerts, policies, incidents, actor, act, onChanged, onNavigate }: AlertsTabProps) {
  const [search, setSearch] = useState("");
  const [severity, setSeverity] = useState(everything);
  const [domain, setDomain] = useState(everything);
  // The alert is kept together with the step, so the form stays with the alert it was opened for
  // even if a filter hides that alert meanwhile. Undefined means that no form is open.
  const [step, take] = useState<{ step: AlertStep; alert: OperationalAlert }>();
  // The filter makes a new array, so reversing it leaves the prop as it was. Alerts a, b, c with b
  // filtered out are shown as c, a. An empty search matches every alert, because each text
  // includes the empty string.
  const shown = alerts
    .filter(
      (alert) =>
        (severity === everything || alert.severity === severity) &&
        (domain === everything || alert.domain === domain) &&
        says(search, alert.id, alert.title, alert.component, alert.message),
    )
    .reverse();
  // Taken from all alerts and not from the shown ones, otherwise choosing one domain would remove
  // the others from the choice.
  const domains = [...new Set(alerts.map((alert) => alert.domain))];
  return (
    <>
      <WorkList
        label="Alerts"
        keyOf={({ id }) => id}
        groups={[
          ["Needs you", shown.filter(isActiveAlert)],
          ["Taken care of", shown.filter((alert) => !isActiveAlert(alert))],
        ]}
        empty={alerts.length ? "No alert matches this search." : "Nothing has gone wrong so far."}
        filters={
          <>
            <SearchBox value={search} placeholder="Search alerts" onChange={setSearch} />
            <Chips
              items={[everything, "CRITICAL", "HIGH", "MEDIUM", "LOW", "INFO"]}
              value={severity}
              onChange={setSeverity}
              label="Severity"
            />
            {domains.length > 1 && (
              <Select
                aria-label="Domain"
                data={[
                  { value: everything, label: "All domains" },
                  ...domains.map((value) => ({ value, label: wordOf(value) })),
                ]}
                value={domain}
                allowDeselect={false}
                onChange={(chosen) => setDomain(chosen ?? everything)}
              />
            )}
          </>
        }
        row={(alert) => ({
          name: alert.title,
          details: alert.component,
          time: relativeTime(alert.detectedAt),
          badge: <StateBadge tone={toneOf(alert.severity)}>{alert.severity}</StateBadge>,
        })}
        detail={(alert) => (
          <AlertDetail
            alert={alert}
            steps={policies.find(({ id }) => id === alert.escalationPolicyId)?.steps.length ?? 0}
            onRetry={(delivery) => void act(() => engine.retryDelivery(alert.id, delivery.id, actor))}
            onIncident={onNavigate && (() => onNavigate("operational-governance-center"))}
          />
        )}
        actions={(alert) => <Steps status={alert.status} onTake={(chosen) => take({ step: chosen, alert })} />}
      />
      {step && (
        <StepForm {...step} incidents={incidents} actor={actor} onChanged={onChanged} onClose={() => take(undefined)} />
      )}
    </>
  );
}

/**
 * The two callbacks keep this part free of the engine and of navigation: it reports what was
 * clicked, and AlertsTab decides what follows.
 */
interface AlertDetailProps {
  alert: OperationalAlert;
  /** How many steps its policy has. */
  steps: number;
  onRetry(delivery: AlertDelivery): void;
  onIncident?: (() => void) | undefined;
}

function AlertDetail({ alert, steps, onRetry, onIncident }: AlertDetailProps) {
  const { occurrenceCount: times, linkedIncidentId } = alert;
  return (
    <>
      <PageTitle
        section
        title={alert.title}
        badge={<StateBadge tone={toneOf(alert.status)}>{alert.status}</StateBadge>}
        line={`${alert.component} · ${wordOf(alert.domain)}`}
      >
        {linkedIncidentId && onIncident && (
          <Button variant="subtle" color="accent" onClick={onIncident}>
            {linkedIncidentId}
          </Button>
        )}
      </PageTitle>
      <p>{alert.message}</p>
      {alert.details && <p>{alert.details}</p>}
      <Details
        items={[
          ["Alert", alert.id],
          ["First seen", rowTime(alert.detectedAt)],
          ["Seen", times === 1 ? "once" : `${times} times, last ${time12(alert.lastOccurrenceAt)}`],
          ["Escalation", escalationOf(alert, steps)],
        ]}
      />
      <DataTable
        label="Deliveries"
        keyOf={({ id }) => id}
        rows={alert.deliveries}
        columns={[
          { key: "channel", label: "Channel", phone: "name", cell: ({ channel }) => <b>{wordOf(channel)}</b> },
          { key: "to", label: "To", cell: ({ recipient }) => recipient },
          { key: "at", label: "Tried", tight: true, phone: "time", cell: ({ attemptedAt }) => time12(attemptedAt) },
          {
            key: "state",
            label: "Result",
            phone: "badge",
            // The reason for a failure is only a tooltip on the badge; when there is none, the
            // title is undefined and React leaves the attribute out.
            cell: ({ status, failureReason }) => (
              <span title={failureReason}>
                <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>
              </span>
            ),
          },
          {
            key: "tools",
            label: "",
            phone: "tools",
            // Retry is offered for these two states alone, and only while tries are left: with
            // maxRetries at 3, a retryCount of 2 still shows the tool and 3 hides it. In the other
            // cases the cell is false, which React draws as nothing.
            cell: (delivery) =>
              (delivery.status === "SKIPPED" || delivery.status === "CONFIGURATION_REQUIRED") &&
              delivery.retryCount < delivery.maxRetries && (
                <RowTool
                  label="Retry"
                  hint="Retry delivery"
                  of={`${delivery.channel} to ${delivery.recipient}`}
                  onClick={() => onRetry(delivery)}
                />
              ),
          },
        ]}
      />
      <History items={historyOf(alert)} />
    </>
  );
}

/**
 * The step is printed as it is stored, without adding one. With 3 steps, an index of 2 gives "Step
 * 2 of 3" and an index of 4 gives "Past the last step". The caller passes 0 steps when it finds no
 * policy, so any index above 0 then counts as past the last.
 */
function escalationOf(alert: OperationalAlert, steps: number): string {
  const { escalationStepIndex: step, escalationDueAt } = alert;
  const at = step > steps ? "Past the last step" : `Step ${step} of ${steps}`;
  // A due time can still be set on an alert that is no longer active, so it is shown only while
  // the alert is active.
  return escalationDueAt && isActiveAlert(alert) ? `${at}, next from ${time12(escalationDueAt)}` : at;
}

/** Newest first: what was done to it, then when it was seen. */
function historyOf(alert: OperationalAlert): (readonly [time: string, text: string])[] {
  const { occurrenceCount: times, occurrenceHistory: seen } = alert;
  // Every line is built at first, even for things that never happened; those have no time and are
  // dropped below, so a text with "undefined" in it does not show for them. There is one time for
  // the last escalation, hence at most one line about it.
  const steps: [at: string | undefined, text: string][] = [
    [alert.resolvedAt, `Resolved by ${alert.resolvedByName}: ${alert.resolutionReason}`],
    [
      alert.suppressedAt,
      `Suppressed by ${alert.suppressedByName} until ${alert.suppressedUntil && rowTime(alert.suppressedUntil)}: ${alert.suppressionReason}`,
    ],
    [alert.acknowledgedAt, `Acknowledged by ${alert.acknowledgedByName}: ${alert.acknowledgmentNotes}`],
    [alert.lastEscalatedAt, `Escalated to step ${alert.escalationStepIndex}`],
    ...seen.map(({ timestamp }, at): [string, string] => {
      // The number counts from the end, so it stays right when the history holds fewer entries
      // than the total. With 7 occurrences and 5 entries, the entries are numbered 3 to 7 and none
      // is called the first; with 3 and 3 they run from 1 to 3.
      const nth = times - seen.length + at + 1;
      return [timestamp, nth === 1 ? "First seen" : `Seen again (${nth})`];
    }),
  ];
  // Sorting has to come before time12, since the raw timestamps sort as text and the short clock
  // times would not. That holds as long as all of them share one ISO format. Lines with equal
  // times keep the order in which they were listed.
  return steps
    .flatMap(([at, text]) => (at ? [[at, text] as const] : []))
    .sort(([a], [b]) => b.localeCompare(a))
    .map(([at, text]) => [time12(at), text] as const);
}

/** Only steps that lead on: whoever has taken an alert need not acknowledge it again. */
function Steps({ status, onTake }: { status: OperationalAlert["status"]; onTake(step: AlertStep): void }) {
  // The step serves as the React key and as the value reported on a click, so the two cannot drift
  // apart.
  const key = (step: AlertStep, label: string, variant: "default" | "filled" = "default") => (
    <Button key={step} variant={variant} onClick={() => onTake(step)}>
      {label}
    </Button>
  );
  const link = key("incident", "Link incident");
  // A resolved alert can still be tied to an incident, but nothing else.
  if (status === "RESOLVED") return link;
  // Decides which button stands out: Resolve once the alert is taken, Acknowledge before that, so
  // exactly one is filled. A suppressed alert is left with Link incident and Resolve.
  const isTaken = status === "ACKNOWLEDGED" || status === "SUPPRESSED";
  return (
    <>
      {status !== "SUPPRESSED" && (
        <Button variant="subtle" color="gray" onClick={() => onTake("suppress")}>
          Suppress
        </Button>
      )}
      {link}
      {status !== "SUPPRESSED" && key("escalate", "Escalate")}
      {key("resolve", "Resolve", isTaken ? "filled" : "default")}
      {!isTaken && key("acknowledge", "Acknowledge", "filled")}
    </>
  );
}
