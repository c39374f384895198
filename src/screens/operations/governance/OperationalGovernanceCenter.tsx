/** Whether each part of the platform is ready for real shops, and who takes care of what is not. */
import { RefreshCw, TriangleAlert } from "lucide-react";
import { useEffect, useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  OperationalGovernanceEngine as engine,
  GOVERNANCE_ADMIN,
  GOVERNANCE_PERMISSIONS,
  type OperationalDomain,
  type OperationalReadiness,
} from "../../../engines/operations/index.ts";
import type { ViewId } from "../../../shared/views.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { platformActor } from "../actors.ts";
import { useConsole } from "../useConsole.ts";
import { ActionsTab } from "./ActionsTab.tsx";
import { ChecksTab } from "./ChecksTab.tsx";
import { DomainCards } from "./DomainCards.tsx";
import { EventsTab } from "./EventsTab.tsx";
import { IncidentForm } from "./IncidentForm.tsx";
import { IncidentsTab } from "./IncidentsTab.tsx";

/**
 * Turns the page's actor into a platform actor with the governance permissions before the center
 * sees it; the center itself takes a finished actor.
 */
export default function OperationalGovernanceView({ actor, openView }: ViewProps) {
  return (
    <OperationalGovernanceCenter currentActor={platformActor(actor, GOVERNANCE_PERMISSIONS)} onNavigate={openView} />
  );
}

/**
 * Takes the whole picture in one go, so the tabs and the figures describe the same reading. It
 * stays outside the component because it needs no props and so keeps one identity across renders.
 */
function readGovernance() {
  // Read once and used twice: the score is calculated from the same summaries that the cards and
  // checks show, so the two cannot disagree.
  const domains = engine.getAllDomainSummaries();
  return {
    domains,
    readiness: engine.calculateOperationalReadinessScore(domains),
    actions: engine.getActionItems(),
    incidents: engine.getIncidents(),
    events: engine.getRecentEvents(25),
  };
}

type Tab = "overview" | "domains" | "incidents" | "actions" | "events";

/**
 * Both props are optional. Without currentActor the governance admin acts, and without onNavigate
 * the actions tab receives undefined.
 */
interface OperationalGovernanceCenterProps {
  currentActor?: PlatformActor;
  onNavigate?(view: ViewId): void;
}

export function OperationalGovernanceCenter(props: OperationalGovernanceCenterProps) {
  const { currentActor = GOVERNANCE_ADMIN, onNavigate } = props;
  // read takes the picture anew, and act is passed down for the steps in the incidents and actions
  // tabs.
  const { picture, read, act } = useConsole(readGovernance, {
    failed: "Failed to refresh operational diagnostics:",
  });
  // Drives the busy look of the refresh tool. The reading itself is synchronous, so without this
  // there would be no visible sign of a press.
  const isRefreshing = useShortly(picture);
  const [tab, openTab] = useState<Tab>("overview");
  // Kept here and not in the checks tab, because an overview card must be able to choose the
  // domain before that tab is mounted.
  const [domain, chooseDomain] = useState<OperationalDomain>("CORE_PLATFORM");
  const [isReporting, setReporting] = useState(false);
  // Must stay below every hook call: React needs the same hooks in the same order on each render,
  // also on one without a picture.
  if (!picture) return null;

  const { domains, readiness, actions, incidents, events } = picture;
  // Counts open incidents alone, while the tab label counts all of them. With 5 incidents of which
  // 2 are open, the figure says 2 and the tab says 5.
  const open = incidents.filter(({ status }) => status === "OPEN").length;
  const pending = actions.filter(({ status }) => status === "PENDING").length;
  return (
    <Console<Tab>
      label="Governance"
      state={stateOf(readiness)}
      proof={readiness.calculationBasis}
      figures={[
        ["Readiness", `${readiness.overallScore}%`],
        ["Checks healthy", `${readiness.healthyChecks} / ${readiness.totalChecks}`],
        ["To configure", readiness.configRequiredCount],
        ["Open incidents", open],
        ["Pending actions", pending],
      ]}
      note="Roles, profile and connections are those of the sample shop. Incidents and actions last until the page is loaded anew."
      tools={
        <>
          <ConsoleTool label="Refresh" icon={RefreshCw} busy={isRefreshing} onClick={read} />
          <ConsoleTool label="Report incident" icon={TriangleAlert} onClick={() => setReporting(true)} />
        </>
      }
      tabs={[
        { value: "overview", label: "Overview" },
        { value: "domains", label: "Checks" },
        { value: "incidents", label: `Incidents (${incidents.length})` },
        { value: "actions", label: `Actions (${actions.length})` },
        { value: "events", label: "Events" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "overview" && (
        <DomainCards
          domains={domains}
          onOpen={(chosen) => {
            // Sets the domain and the tab in one click handler, so React renders once and the
            // checks open directly on the chosen card.
            chooseDomain(chosen);
            openTab("domains");
          }}
        />
      )}
      {tab === "domains" && <ChecksTab domains={domains} domain={domain} onDomain={chooseDomain} />}
      {tab === "incidents" && <IncidentsTab incidents={incidents} actor={currentActor} act={act} />}
      {tab === "actions" && <ActionsTab actions={actions} actor={currentActor} act={act} onNavigate={onNavigate} />}
      {tab === "events" && <EventsTab events={events} />}
      {isReporting && (
        <IncidentForm
          domains={domains}
          onReport={(input) => {
            // The incident must exist before the reading starts, or the new picture would lack it.
            // The form does this directly and not through act, so read has to be called by hand.
            engine.createIncident(input, currentActor);
            read();
          }}
          onClose={() => setReporting(false)}
        />
      )}
    </Console>
  );
}

/**
 * Picks one headline, the gravest case first. With 2 blocking checks and 4 missing settings only
 * the 2 are named. The status is looked at once nothing blocks production, and a status not named
 * here ends as ready.
 */
function stateOf({ status, blocksProductionCount, criticalIssueCount, configRequiredCount }: OperationalReadiness) {
  if (blocksProductionCount) {
    return `${countOf(blocksProductionCount, "check keeps", "checks keep")} the platform from production`;
  }
  if (status === "ACTION_REQUIRED") return `${countOf(criticalIssueCount, "check")} failed`;
  if (status === "CONFIGURATION_REQUIRED") return `${countOf(configRequiredCount, "setting")} still missing`;
  return status === "WARNING" ? "Ready, with warnings" : "Ready for production";
}

/** True for a moment after each reading, so that an answer that comes at once is seen to be a new one. */
function useShortly(picture: unknown): boolean {
  const [isNew, setNew] = useState(false);
  // Compares pictures by identity. A refresh that finds the same values still counts as new,
  // because readGovernance builds a new object on each call.
  useEffect(() => {
    if (!picture) return;
    setNew(true);
    const timer = setTimeout(() => setNew(false), 300);
    // Clears the timer when the next picture comes or the component goes. If a second reading
    // follows after 200 ms, the first timer is dropped and the signal lasts until 500 ms, not 300.
    return () => clearTimeout(timer);
  }, [picture]);
  return isNew;
}
