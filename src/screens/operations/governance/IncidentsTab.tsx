import { Button } from "@mantine/core";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import { OperationalGovernanceEngine as engine, type OperationalIncident } from "../../../engines/operations/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Facts, Group, History, Records } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";
import type { Act } from "../useConsole.ts";

interface IncidentsTabProps {
  incidents: readonly OperationalIncident[];
  actor: PlatformActor;
  act: Act;
}

const everything = "ALL";

export function IncidentsTab({ incidents, actor, act }: IncidentsTabProps) {
  const isNarrow = useNarrow();
  const [openId, open] = useState<string>();
  const [search, setSearch] = useState("");
  const [severity, setSeverity] = useState(everything);
  const wanted = search.trim().toLowerCase();
  const shown = incidents.filter(
    (each) =>
      (severity === everything || each.severity === severity) &&
      `${each.incidentId}\n${each.title}\n${each.affectedComponent}\n${each.summary}`.toLowerCase().includes(wanted),
  );
  const waiting = shown.filter(({ status }) => status === "OPEN");
  const taken = shown.filter(({ status }) => status !== "OPEN");
  const incident =
    shown.find(({ incidentId }) => incidentId === openId) ?? (isNarrow ? undefined : (waiting[0] ?? taken[0]));
  const rows = (list: readonly OperationalIncident[]) =>
    list.map((each) => (
      <ListRow
        key={each.incidentId}
        name={each.title}
        details={each.affectedComponent}
        time={rowTime(each.detectedAt)}
        badge={<StateBadge tone={toneOf(each.severity)}>{each.severity}</StateBadge>}
        selected={each === incident}
        onClick={() => open(each.incidentId)}
      />
    ));
  return (
    <Records
      label="Incidents"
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
      list={
        <>
          <Group name="Needs you" count={waiting.length} />
          {rows(waiting)}
          <Group name="Taken care of" count={taken.length} />
          {rows(taken)}
        </>
      }
      onBack={isNarrow && incident ? () => open(undefined) : undefined}
      detail={incident ? <IncidentDetail incident={incident} /> : <EmptyText>No incident is open.</EmptyText>}
      actions={incident && <Steps incident={incident} actor={actor} act={act} />}
    />
  );
}

const IncidentDetail = ({ incident }: { incident: OperationalIncident }) => (
  <>
    <PageTitle
      section
      title={incident.title}
      badge={<StateBadge tone={toneOf(incident.status)}>{incident.status}</StateBadge>}
      line={incident.source}
    />
    <p>{incident.summary}</p>
    <Facts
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

/** Only what leads on: a resolved incident offers nothing. The red key is the next one. */
function Steps({ incident, actor, act }: { incident: OperationalIncident; actor: PlatformActor; act: Act }) {
  const { incidentId: id, status } = incident;
  if (status === "RESOLVED") return null;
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
