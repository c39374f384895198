/** What is wrong on the platform, who has been told, and who takes care of it. */
import { Plus, RefreshCw } from "lucide-react";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  ALERTING_PERMISSIONS,
  type AlertStatistics,
  OperationalAlertingEngine as engine,
  isActiveAlert,
  type OperationalAlert,
  OperationalGovernanceEngine,
  PLATFORM_OPERATIONS_ACTOR,
} from "../../../engines/operations/index.ts";
import type { ViewId } from "../../../shared/views.ts";
import { countOf } from "../../../shared/words.ts";
import { relativeTime } from "../../../ui/kit/hooks/days.ts";
import { Console, ConsoleTool, Sheet } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { platformActor } from "../actors.ts";
import { TrailTable } from "../TrailTable.tsx";
import { useConsole } from "../useConsole.ts";
import { AlertsTab } from "./AlertsTab.tsx";
import { ChannelsTab } from "./ChannelsTab.tsx";
import { RuleForm } from "./RuleForm.tsx";
import { RulesTab } from "./RulesTab.tsx";

/**
 * Turns the signed-in person into a platform actor that carries the alerting permissions, then
 * hands over to the center, which knows nothing of the page's own props.
 */
export default function OperationalAlertingView({ actor, openView }: ViewProps) {
  return <OperationalAlertingCenter actor={platformActor(actor, ALERTING_PERMISSIONS)} onNavigate={openView} />;
}

/**
 * Reads everything the tabs need in one go, so that the headline, the figures and the tables come
 * from the same moment. Anything a tab should show has to be added here, as the tabs get their
 * data from this picture. Incidents come from the governance engine and are read without an actor.
 */
const readAlerting = (actor: PlatformActor) => ({
  alerts: engine.getAlerts(actor),
  rules: engine.getRules(actor),
  policies: engine.getEscalationPolicies(actor),
  channels: engine.getChannelConfigs(actor),
  trail: engine.getAuditTrail(actor, "ALL", 100),
  statistics: engine.getStatistics(actor),
  incidents: OperationalGovernanceEngine.getIncidents(),
});

type Tab = "overview" | "rules" | "channels" | "audit";

interface OperationalAlertingCenterProps {
  actor?: PlatformActor;
  onNavigate?(view: ViewId): void;
}

/**
 * Joins the tabs to one shared picture: the forms call read after a change, while evaluating rules
 * and retrying a delivery go through act. Without an actor it works as the platform's operations
 * actor.
 */
export function OperationalAlertingCenter(props: OperationalAlertingCenterProps) {
  const { actor = PLATFORM_OPERATIONS_ACTOR, onNavigate } = props;
  // The scope is the id because the view builds a new actor object on each render, while the id
  // stays equal for the same person.
  const { picture, isBusy, read, act } = useConsole(() => readAlerting(actor), { scope: actor.id });
  // Only the open tab's body is mounted, so leaving the Alerts tab drops its search, its filters
  // and the selected alert.
  const [tab, openTab] = useState<Tab>("overview");
  // Kept here and not in RulesTab, because the button that sets it sits in the console's tools.
  // The dialog is drawn outside the tab bodies.
  const [isAdding, setAdding] = useState(false);
  // There is nothing to draw before the first picture. The return must stay below the hooks, since
  // React needs them to run in the same order each time.
  if (!picture) return null;

  const { alerts, rules, policies, channels, trail, statistics, incidents } = picture;
  // Serves both the headline and the line of proof under the same test that AlertsTab uses for
  // "Needs you", so the headline's count agrees with that group when no filter is set.
  const active = alerts.filter(isActiveAlert);
  // The second function words the result of the first: rules checked, alerts newly raised, and
  // those that matched an alert already there and are reported as "seen again".
  const evaluate = () =>
    act(
      () => engine.evaluateRules(actor),
      ({ evaluatedRules, newAlerts, deduplicatedAlerts }) =>
        `${countOf(evaluatedRules, "rule")} checked: ${countOf(newAlerts, "new alert")}, ${deduplicatedAlerts} seen again`,
    );
  return (
    <Console<Tab>
      label="Alerting"
      state={active.length ? `${countOf(active.length, "alert needs", "alerts need")} you` : "No alert is open"}
      proof={proofOf(active, rules.filter(({ isEnabled }) => isEnabled).length)}
      figures={figuresOf(statistics)}
      note="Deliveries are only recorded here: no message leaves this page. Alerts last until the page is loaded anew."
      tools={
        <>
          {tab === "rules" && <ConsoleTool label="New rule" icon={Plus} onClick={() => setAdding(true)} />}
          <ConsoleTool label="Evaluate rules" icon={RefreshCw} busy={isBusy} onClick={() => void evaluate()} />
        </>
      }
      tabs={[
        { value: "overview", label: "Alerts" },
        { value: "rules", label: "Rules" },
        { value: "channels", label: "Channels" },
        { value: "audit", label: "Audit trail" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "overview" && (
        <AlertsTab
          alerts={alerts}
          policies={policies}
          incidents={incidents}
          actor={actor}
          act={act}
          onChanged={read}
          onNavigate={onNavigate}
        />
      )}
      {tab === "rules" && <RulesTab rules={rules} policies={policies} />}
      {tab === "channels" && <ChannelsTab channels={channels} actor={actor} onChanged={read} />}
      {tab === "audit" && (
        <Sheet>
          <TrailTable
            lines={trail.map(({ id, timestamp, action, actorName, alertId, ruleId, details }) => ({
              id,
              at: timestamp,
              action,
              who: actorName,
              on: alertId ?? ruleId,
              details,
            }))}
          />
        </Sheet>
      )}
      {isAdding && <RuleForm policies={policies} actor={actor} onChanged={read} onClose={() => setAdding(false)} />}
    </Console>
  );
}

/**
 * Pairs of label and number in the order they are passed on; the constant assertion keeps them as
 * fixed pairs instead of loose arrays.
 */
const figuresOf = (statistics: AlertStatistics) =>
  [
    ["Critical", statistics.criticalAlerts],
    ["Escalated", statistics.escalatedAlerts],
    ["Acknowledged", statistics.acknowledgedAlerts],
    ["Delivered", statistics.deliverySuccessCount],
    ["Not set up", statistics.deliveryPendingConfigCount],
  ] as const;

/** How long somebody has waited; with nobody waiting, who keeps watch. */
function proofOf(active: readonly OperationalAlert[], watching: number): string {
  // Takes the first active alert as the oldest, so it relies on the engine listing alerts oldest
  // first; AlertsTab reverses the same list to show the newest on top.
  const [oldest] = active;
  // An empty list leaves the first entry undefined, and the number of enabled rules is told
  // instead.
  if (!oldest) return `${countOf(watching, "rule keeps", "rules keep")} watch. "Evaluate rules" asks them now.`;
  return `The oldest came ${relativeTime(oldest.detectedAt).toLowerCase()}.`;
}
