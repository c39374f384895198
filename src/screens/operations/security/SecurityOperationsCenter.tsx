/** Suspicious signals and what became of them. Nothing reports to this desk yet, which its standing line says. */
import { Radar, RefreshCw } from "lucide-react";
import { useState } from "react";
import {
  SecurityOperationsEngine as engine,
  isActiveFinding,
  SECURITY_OFFICER_ACTOR as officer,
} from "../../../engines/operations/index.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool } from "../../../ui/kit/layers/Console.tsx";
import { wordOf } from "../tones.ts";
import { useConsole } from "../useConsole.ts";
import { ContainmentTab, EventsTab, EvidenceTab, RulesTab } from "./ArchiveTabs.tsx";
import { FindingsTab } from "./FindingsTab.tsx";
import { PostureTab } from "./PostureTab.tsx";

/**
 * Gathers the whole desk in one go, with no waiting between the calls, so that counts, header and
 * tabs speak of the same moment. `useConsole` calls it from an effect and not while drawing, which
 * matters because asking for the posture may also write.
 */
const readDesk = () => ({
  posture: engine.calculateSecurityPosture(),
  findings: engine.getFindings(),
  events: engine.getEvents(),
  containments: engine.getContainmentHistory(),
  evidence: engine.getEvidenceVault(),
  rules: engine.getRules(),
});

/**
 * The same six words are the values of the tab bar and the tests that pick the content below it; a
 * new tab needs a line in both places.
 */
type Tab = "posture" | "findings" | "events" | "containment" | "evidence" | "rules";

export default function SecurityOperationsCenter() {
  // Asks for a new reading every 10,000 ms, ten seconds, on top of the one that follows each step
  // done through `act`.
  const { picture, isBusy, read, act } = useConsole(readDesk, { everyMs: 10_000 });
  const [tab, openTab] = useState<Tab>("posture");
  // Nothing is drawn until the first reading has succeeded. A later one that fails leaves the last
  // picture standing. This return must stay below the hooks, since React needs them called in the
  // same order at every drawing.
  if (!picture) return null;

  const { posture, findings, events, containments, evidence, rules } = picture;
  // Counted with the test that `FindingsTab` uses for "Needs you", so the header agrees with that
  // group while no filter is set.
  const active = findings.filter(isActiveFinding).length;
  // Success here means that the job is scheduled, not that the scan has run. `act` builds the
  // success text only when the answer is no refusal, so `jobId` is not looked for in a refused
  // one.
  const scan = () =>
    act(
      () => engine.scheduleSecurityScanJob(officer),
      ({ jobId }) => `Threat scan job scheduled: ${jobId}`,
      (reason) => `Failed to schedule scan: ${reason}`,
    );
  // Just the chosen tab is mounted, which keeps the others from being drawn at each reading but
  // also drops their state when the officer turns away. The chosen tab itself is held up here and
  // survives new readings.
  return (
    <Console<Tab>
      label="Security"
      title="Security Operations Center (SOC)"
      badges={["Phase 35 Security Operations", "Threat Detection & Incident Response"]}
      state={active ? `${countOf(active, "finding")} to look into` : "No threat is open"}
      proof={`${wordOf(posture.grade)} at ${posture.overallScore} of 100`}
      figures={[
        ["Open critical", posture.metrics.openCriticalFindings],
        ["Open high", posture.metrics.openHighFindings],
        ["Contained", posture.metrics.activeContainmentActions],
        ["Events in 24 h", posture.metrics.totalEventsPast24h],
      ]}
      about="Normalized signal correlation, real-time threat detection, containment controls, evidence integrity, and unified security posture."
      note="No part of the platform reports to this desk yet, so a quiet one proves nothing. Locks and blocks are only recorded: a locked account still signs in."
      tools={
        <>
          <ConsoleTool label="Schedule Deep Scan" icon={Radar} onClick={() => void scan()} />
          <ConsoleTool label="Refresh SOC" icon={RefreshCw} busy={isBusy} onClick={read} />
        </>
      }
      tabs={[
        { value: "posture", label: `Security Posture (${posture.overallScore})` },
        { value: "findings", label: `Security Findings (${findings.length})` },
        { value: "events", label: `Normalized Events (${events.length})` },
        { value: "containment", label: `Containment Actions (${containments.length})` },
        { value: "evidence", label: `Evidence Vault (${evidence.length})` },
        { value: "rules", label: `Detection Rules (${rules.length})` },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "posture" && <PostureTab posture={posture} active={active} evidence={evidence.length} />}
      {tab === "findings" && <FindingsTab findings={findings} act={act} />}
      {tab === "events" && <EventsTab events={events} />}
      {tab === "containment" && <ContainmentTab records={containments} />}
      {tab === "evidence" && <EvidenceTab evidence={evidence} />}
      {tab === "rules" && <RulesTab rules={rules} />}
    </Console>
  );
}
