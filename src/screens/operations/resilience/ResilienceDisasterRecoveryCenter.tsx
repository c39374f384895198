/** Whether the books could be brought back today, how long that takes, and the way to try it. */
import { Select } from "@mantine/core";
import { LifeBuoy, RefreshCw, ShieldCheck } from "lucide-react";
import { useState } from "react";
import {
  RESILIENCE_DIRECTOR as director,
  ResilienceEngine as engine,
  type FleetHealth,
  type IntegrityVerification,
  type ReadinessScore,
  type RpoAssessment,
} from "../../../engines/operations/index.ts";
import { Console, ConsoleTool, Sheet } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { TrailTable } from "../TrailTable.tsx";
import { wordOf } from "../tones.ts";
import { useConsole } from "../useConsole.ts";
import { DrillForm } from "./DrillForm.tsx";
import { DrillsTab } from "./DrillsTab.tsx";
import { ReadinessTab } from "./ReadinessTab.tsx";
import { RunbooksTab } from "./RunbooksTab.tsx";

/**
 * The entry for the page frame: it passes on the open shop and its name.
 */
export default function ResilienceView({ businessId, shop }: ViewProps) {
  return <ResilienceDisasterRecoveryCenter businessId={businessId} businessName={shop.businessName} />;
}

/**
 * A choice of the select, not a tenant: it has to become undefined before it reaches the engine.
 */
const everything = "ALL";

/**
 * Reads all that the tabs show for one scope, so a change of scope renews them together. The
 * runbooks are the exception: they are the same for each scope.
 */
async function readResilience(scope: string) {
  const tenantId = scope === everything ? undefined : scope;
  // The three readings do not wait for one another, but one that fails rejects the whole picture.
  const [readiness, fleet, rpo] = await Promise.all([
    engine.calculateResilienceReadinessScore(tenantId, director),
    engine.getFleetHealth(tenantId, director),
    engine.assessRPO(tenantId, director),
  ]);
  return {
    readiness,
    fleet,
    rpo,
    rto: engine.assessRTO(tenantId, director),
    runbooks: engine.getRunbooks(),
    drills: engine.getDrills(tenantId),
    trail: engine.getAuditLogs(tenantId, director),
  };
}

/**
 * A check's outcome together with the ID it was run on, which ReadinessTab names in its message.
 */
export interface CheckedBackup extends Pick<IntegrityVerification, "isValid" | "issues"> {
  backupId: string;
}

type Tab = "overview" | "runbooks" | "drills" | "trail";

interface ResilienceProps {
  /** The open shop: it has the backups that this device can judge. */
  businessId: string;
  businessName: string;
}

/**
 * Holds what must outlive a tab: the scope, the last check and the open drill. The tabs are
 * unmounted when left, so anything kept inside them would be lost.
 */
export function ResilienceDisasterRecoveryCenter({ businessId, businessName }: ResilienceProps) {
  const [scope, setScope] = useState(businessId);
  // The same translation as in readResilience, needed again for checks and drills, so that they
  // act on the scope on screen.
  const tenantId = scope === everything ? undefined : scope;
  const { picture, read, act, isBusy } = useConsole(() => readResilience(scope), {
    scope,
    failed: "Error loading resilience operations state:",
  });
  const [tab, openTab] = useState<Tab>("overview");
  // Belongs to the scope it was made in; whoever changes the scope must clear it.
  const [checked, setChecked] = useState<CheckedBackup>();
  const [isPlanning, setPlanning] = useState(false);
  // Set by a click in the list and by a finished drill; DrillsTab copes with an ID it cannot find.
  const [openDrill, showDrill] = useState<string>();
  // Stays below the hooks, which React must meet in the same order in each render.
  if (!picture) return null;

  const { readiness, fleet, rpo, rto, runbooks, drills, trail } = picture;
  // Picks the newest backup known to the assessment, then the one checked before, then the usual
  // name. It opens the readiness tab at the end because the outcome is shown there and the tool
  // can be pressed from any tab.
  const verify = () =>
    act(async () => {
      // Where there is no copy, asking for the usual one says so.
      const backupId = rpo.snapshotId ?? checked?.backupId ?? "snap_latest_default";
      // If this throws, the lines below do not run: the former outcome and the open tab stay.
      const { isValid, issues } = await engine.verifyBackupIntegrity(backupId, director, tenantId);
      setChecked({ backupId, isValid, issues });
      openTab("overview");
    });
  return (
    <Console<Tab>
      label="Resilience"
      state={stateOf(readiness, fleet)}
      proof={readiness.activeRecommendations[0]}
      figures={[
        ["Readiness", readiness.overallScore],
        ["Grade", wordOf(readiness.grade)],
        ["Backups", fleet.totalSnapshots],
        ["Newest", ageOf(rpo)],
        ["Recovery", rto.status === "UNTESTED" ? "untested" : `${rto.lastBenchmarkedMinutes} min`],
      ]}
      note="Only backups on this device are judged. Without one a drill works on invented records; none writes anything back."
      tools={
        <>
          <ConsoleTool label="Refresh" icon={RefreshCw} onClick={read} />
          <ConsoleTool label="Verify newest backup" icon={ShieldCheck} busy={isBusy} onClick={() => void verify()} />
          <ConsoleTool label="Run drill" icon={LifeBuoy} onClick={() => setPlanning(true)} />
        </>
      }
      tabs={[
        { value: "overview", label: "Readiness" },
        { value: "runbooks", label: `Runbooks (${runbooks.length})` },
        { value: "drills", label: `Drills (${drills.length})` },
        { value: "trail", label: "Audit trail" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "overview" && (
        <ReadinessTab {...picture} checked={checked}>
          <Select
            label="Whose backups"
            data={[
              { value: businessId, label: businessName },
              { value: everything, label: "The whole platform" },
            ]}
            value={scope}
            allowDeselect={false}
            onChange={(chosen) => {
              // The select's type allows null, although deselecting is turned off; null would mean
              // the whole platform.
              setScope(chosen ?? everything);
              // Without this the old scope's outcome would stand over the new scope's figures, and
              // its backup ID could still be picked by verify.
              setChecked(undefined);
            }}
          />
        </ReadinessTab>
      )}
      {tab === "runbooks" && <RunbooksTab runbooks={runbooks} />}
      {tab === "drills" && <DrillsTab drills={drills} openId={openDrill} onOpen={showDrill} />}
      {tab === "trail" && (
        <Sheet>
          <TrailTable
            lines={trail.map(({ id, timestamp, action, actorId, tenantId, details }) => ({
              id,
              at: timestamp,
              action,
              who: actorId,
              on: tenantId ?? "Platform",
              details: Object.entries(details)
                .map(([name, value]) => `${name}: ${String(value)}`)
                .join(" · "),
            }))}
          />
        </Sheet>
      )}
      {isPlanning && (
        <DrillForm
          onRun={async (request) => {
            // tenantId comes after the spread, so the chosen scope wins over one in the request. A
            // failure is not caught here: it goes back to DrillForm, which shows it, and none of
            // the steps below happen.
            const drill = await engine.executeRecoveryDrill({ ...request, tenantId }, director);
            // Marks the new drill as the open one. The list on screen was read before it existed,
            // so until the new reading arrives DrillsTab uses its fallback.
            showDrill(drill.id);
            openTab("drills");
            // The drill is not in the present picture, and the score and the trail may have moved
            // as well.
            read();
          }}
          onClose={() => setPlanning(false)}
        />
      )}
    </Console>
  );
}

/**
 * The order matters: no backup outweighs all else, and a single damaged one outweighs even an
 * excellent grade. Just when neither holds does the grade speak.
 */
function stateOf({ grade }: ReadinessScore, { totalSnapshots, corruptSnapshots }: FleetHealth): string {
  if (!totalSnapshots) return "There is no backup to bring back";
  if (corruptSnapshots) return "Some backups are damaged";
  return grade === "EXCELLENT" || grade === "GOOD" ? "The books can be brought back" : "A recovery would cost too much";
}

/**
 * Without a backup the minutes mean nothing, so the status is asked first.
 */
function ageOf({ status, actualAgeMinutes: minutes }: RpoAssessment): string {
  if (status === "NO_BACKUP") return "none";
  // Minutes are kept up to two hours, so 90 reads "90 min" and not "1 h".
  if (minutes < 120) return `${minutes} min`;
  // Hours run up to two days, then days, both rounded down: 150 minutes are "2 h", 2879 are "47 h"
  // and 3000 are "2 days".
  return minutes < 2880 ? `${Math.floor(minutes / 60)} h` : `${Math.floor(minutes / 1440)} days`;
}
