/*
 * Lists incidents with a search and a severity filter, split into those still open and the rest,
 * and shows the chosen one with its history and next steps. Incidents come in as a prop and are
 * not changed here: a button hands an engine call to act, and the list changes when the parent
 * passes a new array. Only the two filter values are local state, so they last as long as the tab
 * stays mounted.
 */
import { Button } from "@mantine/core";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { OperationalGovernanceEngine as engine, type OperationalIncident } from "../../../engines/operations/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { History } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";
import { says, WorkList } from "../WorkList.tsx";

interface IncidentsTabProps {
  incidents: readonly OperationalIncident[];
  actor: PlatformActor;
  act: Act;
}

/**
 * Stands for no severity filter. It is also the first chip, so it must differ from each real
 * severity.
 */
const everything = "ALL";

export function IncidentsTab({ incidents, actor, act }: IncidentsTabProps) {
  const [search, setSearch] = useState("");
  const [severity, setSeverity] = useState(everything);
  // Both conditions must hold, and both groups below are cut from this one result. With HIGH
  // chosen, an open HIGH incident lands under "Needs you" and a mitigated HIGH one under "Taken
  // care of", as that group takes any status but OPEN.
  const shown = incidents.filter(
    (each) =>
      (severity === everything || each.severity === severity) &&
      says(search, each.incidentId, each.title, each.affectedComponent, each.summary),
  );
  return (
    <WorkList
      label="Incidents"
      groups={[
        ["Needs you", shown.filter(({ status }) => status === "OPEN")],
        ["Taken care of", shown.filter(({ status }) => status !== "OPEN")],
      ]}
      keyOf={({ incidentId }) => incidentId}
      filters={
        <>
          <SearchBox value={search} placeholder="Search incidents" onChange={setSearch} />
          <Chips
            items={[everything, "CRITICAL", "HIGH", "MEDIUM", "LOW"]}
            value={severity}
            onChange={setSeverity}
            label="Severity"
          />
        </>
      }
      row={({ title, affectedComponent, detectedAt, severity }) => ({
        name: title,
        details: affectedComponent,
        time: rowTime(detectedAt),
        badge: <StateBadge tone={toneOf(severity)}>{severity}</StateBadge>,
      })}
      detail={(incident) => <IncidentDetail incident={incident} />}
      actions={(incident) => incident.status !== "RESOLVED" && <Steps incident={incident} actor={actor} act={act} />}
      empty="No incident matches."
    />
  );
}

/**
 * The badge here shows the status, while the row shows the severity. History uses toReversed,
 * which copies: reversing auditTrail in place would change the incident the engine handed out and
 * flip the order on each render.
 */
const IncidentDetail = ({ incident }: { incident: OperationalIncident }) => (
  <>
    <PageTitle
      section
      title={incident.title}
      badge={<StateBadge tone={toneOf(incident.status)}>{incident.status}</StateBadge>}
      line={incident.source}
    />
    <p>{incident.summary}</p>
    <Details
      items={[
        ["Incident", incident.incidentId],
        ["Domain", wordOf(incident.affectedDomain)],
        ["Component", incident.affectedComponent],
        ["Blocks operation", incident.blocksOperation ? "Yes" : "No"],
      ]}
    />
    <History
      items={incident.auditTrail
        .toReversed()
        .map(({ timestamp, actorName, notes }) => [rowTime(timestamp), `${actorName}: ${notes}`])}
    />
  </>
);

/** Only what leads on; the red key is the next one. */
function Steps({ incident, actor, act }: { incident: OperationalIncident; actor: PlatformActor; act: Act }) {
  // The status decides the buttons. OPEN gives all three with Acknowledge filled, MITIGATED leaves
  // Resolve alone, and any other status that gets here offers Mitigate beside a filled Resolve.
  // RESOLVED incidents are kept out by the caller.
  const { incidentId: id, status } = incident;
  // Each step is wrapped in a function so that act decides when the engine runs. The fixed note
  // goes along with the actor as the text for this step.
  const resolve = () => act(() => engine.resolveIncident(id, actor, "Issue remediated and verified by operator"));
  const mitigate = () => act(() => engine.mitigateIncident(id, actor, "Mitigation applied via operations desk"));
  const acknowledge = () => act(() => engine.acknowledgeIncident(id, actor, "Acknowledged from admin dashboard"));
  return (
    <>
      {status !== "MITIGATED" && (
        <Button variant="default" onClick={() => void mitigate()}>
          Mitigate
        </Button>
      )}
      <Button variant={status === "OPEN" ? "default" : "filled"} onClick={() => void resolve()}>
        Resolve
      </Button>
      {status === "OPEN" && <Button onClick={() => void acknowledge()}>Acknowledge</Button>}
    </>
  );
}
