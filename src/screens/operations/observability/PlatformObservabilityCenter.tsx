/** The platform's telemetry: what is slow, what failed, which objective is in danger. It only reads. */
import { FileJson, FlaskConical, RefreshCw } from "lucide-react";
import { useState } from "react";
import {
  type DiagnosticBundle,
  defaultTelemetryOperator,
  ObservabilityEngine,
} from "../../../engines/operations/index.ts";
import type { ViewId } from "../../../shared/views.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useConsole } from "../useConsole.ts";
import { BundleTab } from "./BundleTab.tsx";
import { LogsTab } from "./LogsTab.tsx";
import { ObjectivesTab } from "./ObjectivesTab.tsx";
import { OverviewTab } from "./OverviewTab.tsx";
import { TracesTab, tracesOf } from "./TracesTab.tsx";
import { type LogWishes, logsThat, noWishes } from "./wishes.ts";

/**
 * The entry for the page frame: it turns the frame's openView into the onNavigate that the console
 * knows.
 */
export default function PlatformObservabilityView({ openView }: ViewProps) {
  return <PlatformObservabilityCenter onNavigate={openView} />;
}

/**
 * One operator for the log, span and bundle calls, so that what the tabs list and what a bundle
 * gathers is asked for in the same name.
 */
const operator = defaultTelemetryOperator;

/**
 * Takes the whole picture in one go, so the headline figures and the tabs speak of the same
 * reading. It stands outside the component because it needs no props or state, and so stays the
 * same function from render to render.
 */
const readTelemetry = () => ({
  logs: ObservabilityEngine.getLogs({}, operator),
  objectives: ObservabilityEngine.evaluateSLOs(),
  spans: ObservabilityEngine.getTraces(null, undefined, operator),
  latency: ObservabilityEngine.getMetricAggregation("http_request_duration_ms"),
});

/**
 * These values tie the tabs list to the conditions that draw each tab; a new tab needs an entry in
 * all three places.
 */
type Tab = "overview" | "logs" | "traces" | "slos" | "diagnostic";

/**
 * Without onNavigate the console works the same but leaves out the tool that opens the tester.
 */
export function PlatformObservabilityCenter({ onNavigate }: { onNavigate?(view: ViewId): void }) {
  const { picture, read } = useConsole(readTelemetry);
  const [tab, openTab] = useState<Tab>("overview");
  // Kept here and not in LogsTab, which is unmounted when another tab opens: the filter outlives
  // the change, and the tab label can count the filtered logs.
  const [wishes, setWishes] = useState<LogWishes>(noWishes);
  // Undefined until a bundle is first generated. Refresh does not touch it, so a bundle stays as
  // it was made until the next one replaces it.
  const [bundle, setBundle] = useState<DiagnosticBundle>();
  // Must stay below the hooks: React needs the same hooks in the same order in each render, with
  // or without a picture.
  if (!picture) return null;

  const { objectives, spans, latency } = picture;
  // Filtered from the full list at each render. The tab label counts this result, while the "Total
  // Logs" figure counts picture.logs, so the two differ once a filter is set.
  const logs = logsThat(picture.logs, wishes);
  const traces = tracesOf(spans);
  // A status other than HEALTHY or BREACHED counts in neither number, so the two need not add up
  // to the total.
  const healthy = objectives.filter(({ status }) => status === "HEALTHY").length;
  const breached = objectives.filter(({ status }) => status === "BREACHED");
  // The worst rate of all objectives, but at least 0.5: rates of 0.3 and 1.2 give 1.2, and 0.3
  // alone gives 0.5. The floor also covers an empty list, where Math.max without arguments would
  // be -Infinity.
  const burn = Math.max(0.5, ...objectives.map(({ burnRate }) => burnRate));
  // Shared by the tool at the top and the button in BundleTab. It opens the tab too, so a bundle
  // made from elsewhere comes into sight.
  const generate = () => {
    setBundle(ObservabilityEngine.generateDiagnosticBundle(60, null, operator));
    openTab("diagnostic");
  };

  return (
    <Console<Tab>
      label="Observability"
      title="Platform Observability & Reliability Operations"
      badges={["Phase 33", "W3C / B3 Distributed Tracing"]}
      state={
        breached.length
          ? `${countOf(breached.length, "objective")} missed`
          : `All ${countOf(objectives.length, "objective")} met`
      }
      proof={breached.map(({ sloName, currentPercentage }) => `${sloName}: ${currentPercentage}%`).join(" · ")}
      figures={[
        ["Total Logs", picture.logs.length, "Fully Redacted"],
        ["P95 Latency", `${latency?.p95 || 245} ms`, `P50: ${latency?.p50 || 120} ms | P99: ${latency?.p99 || 310} ms`],
        ["Active Traces", traces.length, `${spans.length} total spans recorded`],
        ["SLO Status", `${healthy} / ${objectives.length} Passing`, `${breached.length} breached targets`],
        ["Error Budget Burn", `${burn.toFixed(1)}x`, burn < 2 && "Within normal threshold"],
      ]}
      about="Unified telemetry pipeline: Metrics, Structured Logs, Distributed Spans, SLO Performance & Secret Redaction"
      note="Telemetry lives in this page only and begins with samples. Workers, queue depth and the health matrix are sample figures."
      tools={
        <>
          <ConsoleTool label="Refresh" icon={RefreshCw} onClick={read} />
          <ConsoleTool label="Diagnostic Bundle" icon={FileJson} onClick={generate} />
          {onNavigate && (
            <ConsoleTool
              label="70 Tests Suite"
              icon={FlaskConical}
              onClick={() => onNavigate("phase33-observability-tester")}
            />
          )}
        </>
      }
      tabs={[
        { value: "overview", label: "Metrics & Telemetry" },
        { value: "logs", label: `Structured Logs (${logs.length})` },
        { value: "traces", label: `Distributed Tracing (${traces.length})` },
        { value: "slos", label: `SLO & Error Budgets (${objectives.length})` },
        { value: "diagnostic", label: "Diagnostic Bundle" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "overview" && <OverviewTab latency={latency} />}
      {tab === "logs" && <LogsTab logs={logs} wishes={wishes} onWishes={setWishes} />}
      {tab === "traces" && <TracesTab traces={traces} />}
      {tab === "slos" && <ObjectivesTab objectives={objectives} />}
      {tab === "diagnostic" && <BundleTab bundle={bundle} onGenerate={generate} />}
    </Console>
  );
}
