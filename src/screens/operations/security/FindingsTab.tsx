/*
 * Lets an officer narrow the security findings, open one, and close it or lock the account behind
 * it. The filters live in `FindingsTab` and work on the list it is given; `WorkList` then draws
 * rows, detail and buttons from the functions passed to it. `Steps` changes nothing on the screen
 * itself: it hands an engine call to `act`, which reports the outcome and reads the desk again,
 * and the new findings come back down as props. `isActiveFinding` decides both the group a finding
 * stands in and whether it can still be closed.
 */
import { Button, Select } from "@mantine/core";
import { useState } from "react";
import {
  SecurityOperationsEngine as engine,
  isActiveFinding,
  SECURITY_OFFICER_ACTOR as officer,
  type SecurityFinding,
} from "../../../engines/operations/index.ts";
import { time12 } from "../../../shared/days.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { History } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";
import { Pair, says, WorkList } from "../WorkList.tsx";

/**
 * The values are compared with `finding.severity` letter for letter, so they must stay as the
 * engine spells them; labels are free to change. "ALL" is no severity but the sign that this
 * filter is off.
 */
const severities = [
  { value: "ALL", label: "All Severities" },
  { value: "CRITICAL", label: "Critical" },
  { value: "HIGH", label: "High" },
  { value: "MEDIUM", label: "Medium" },
  { value: "LOW", label: "Low" },
];
/**
 * Same contract as the severities. Note that "INVESTIGATING" is offered as "In Triage", while the
 * badge in the detail shows the stored word.
 */
const statuses = [
  { value: "ALL", label: "All Statuses" },
  { value: "OPEN", label: "Open" },
  { value: "INVESTIGATING", label: "In Triage" },
  { value: "CONTAINED", label: "Contained" },
  { value: "RESOLVED", label: "Resolved" },
  { value: "FALSE_POSITIVE", label: "False Positive" },
];

/**
 * The filters are state of this tab, so they outlast a new reading of the desk but start afresh
 * once another tab has been opened in between.
 */
export function FindingsTab({ findings, act }: { findings: readonly SecurityFinding[]; act: Act }) {
  const [search, setSearch] = useState("");
  const [severity, setSeverity] = useState("ALL");
  const [status, setStatus] = useState("ALL");
  // A finding must pass all three tests. With severity "HIGH" and status "ALL", a high finding
  // goes on to the text search whatever its status, and a medium one is dropped at the first test.
  // The search is given id, title, description and tenant.
  const shown = findings.filter(
    (finding) =>
      (severity === "ALL" || finding.severity === severity) &&
      (status === "ALL" || finding.status === status) &&
      says(search, finding.id, finding.title, finding.description, finding.tenantId),
  );
  // Both groups are cut from `shown` by the same test and its opposite, so a finding that passes
  // the filters stands in exactly one of them. Buttons are drawn while a finding is active or
  // names an actor: a settled finding with an actor can therefore still lead to a lock, and one
  // without gets no buttons.
  return (
    <WorkList
      label="Findings"
      keyOf={({ id }) => id}
      groups={[
        ["Needs you", shown.filter(isActiveFinding)],
        ["Taken care of", shown.filter((finding) => !isActiveFinding(finding))],
      ]}
      empty="No security findings matching the selected filters."
      filters={
        <>
          <SearchBox value={search} placeholder="Search findings..." onChange={setSearch} />
          <Pair>
            <Select
              aria-label="Severity"
              data={severities}
              value={severity}
              allowDeselect={false}
              onChange={(chosen) => setSeverity(chosen ?? "ALL")}
            />
            <Select
              aria-label="Status"
              data={statuses}
              value={status}
              allowDeselect={false}
              onChange={(chosen) => setStatus(chosen ?? "ALL")}
            />
          </Pair>
        </>
      }
      row={(finding) => ({
        name: finding.ruleName,
        details: finding.affectedActorId,
        time: rowTime(finding.createdAt),
        badge: <StateBadge tone={toneOf(finding.severity)}>{finding.severity}</StateBadge>,
      })}
      detail={(finding) => <FindingDetail finding={finding} />}
      actions={(finding) =>
        (isActiveFinding(finding) || finding.affectedActorId) && <Steps finding={finding} act={act} />
      }
    />
  );
}

/**
 * The linked incident and alert spread an empty list when missing, so no blank row is left. For
 * the history, containments and notes become pairs of time and text and are sorted newest first.
 * The sort runs on the raw stamps, before `time12` shortens them, and compares them as text, which
 * gives the order of time as long as they share one sortable form such as ISO. It sorts a fresh
 * array, so the engine's own lists keep their order.
 */
const FindingDetail = ({ finding }: { finding: SecurityFinding }) => (
  <>
    <PageTitle
      section
      title={finding.title}
      badge={<StateBadge tone={toneOf(finding.status)}>{wordOf(finding.status)}</StateBadge>}
      line={finding.tenantId ? `${finding.id} · Tenant: ${finding.tenantId}` : finding.id}
    />
    <p>{finding.description}</p>
    <Details
      items={[
        ["Trigger Rule", finding.ruleId],
        ["Category", wordOf(finding.category)],
        ["Affected", `${finding.affectedActorId} on ${finding.affectedResource}`],
        ["Events", finding.eventIds.length],
        ...(finding.operationalIncidentId ? [["Linked Incident", finding.operationalIncidentId] as const] : []),
        ...(finding.operationalAlertId ? [["Linked Alert", finding.operationalAlertId] as const] : []),
      ]}
    />
    <History
      items={[
        ...finding.containmentHistory.map(
          ({ executedAt, actionType, targetId }) => [executedAt, `${wordOf(actionType)}: ${targetId}`] as const,
        ),
        ...finding.investigationNotes.map(
          ({ timestamp, authorName, note }) => [timestamp, `${authorName}: ${note}`] as const,
        ),
      ]
        .sort(([a], [b]) => b.localeCompare(a))
        .map(([at, text]) => [time12(at), text] as const)}
    />
  </>
);

/**
 * The two closing buttons need an active finding, the lock needs an actor, and neither condition
 * depends on the other.
 */
function Steps({ finding, act }: { finding: SecurityFinding; act: Act }) {
  const { id, affectedActorId } = finding;
  // One function for both endings; the status picked is what the engine stores and what the toast
  // says. The promise can be dropped with `void` because `act` catches what the step throws and
  // turns it into a toast. While another step is running, `act` returns at once and the engine is
  // not called.
  const close = (status: "RESOLVED" | "FALSE_POSITIVE") =>
    void act(
      () => engine.resolveFinding(id, status, `Resolved via SOC Dashboard by ${officer.name}`, officer),
      `Finding ${id} marked as ${status}`,
      (reason) => `Action failed: ${reason}`,
    );
  // Asks for a containment of the actor and leaves the finding's own status to the engine; nothing
  // here closes it. The desk's standing note tells that such a lock is only recorded.
  const lock = () => {
    const reason = `Containment triggered from SOC Dashboard by ${officer.name}`;
    void act(
      () => engine.executeContainmentAction({ actionType: "LOCK_ACCOUNT", targetId: affectedActorId, reason }, officer),
      `Containment action LOCK_ACCOUNT executed for ${affectedActorId}`,
      (failure) => `Containment failed: ${failure}`,
    );
  };
  const isActive = isActiveFinding(finding);
  return (
    <>
      {isActive && (
        <Button variant="subtle" color="gray" onClick={() => close("FALSE_POSITIVE")}>
          False Positive
        </Button>
      )}
      {affectedActorId && (
        <Button variant="default" onClick={lock}>
          Lock Account
        </Button>
      )}
      {isActive && <Button onClick={() => close("RESOLVED")}>Resolve</Button>}
    </>
  );
}
