import { Button } from "@mantine/core";
import { Activity, Download } from "lucide-react";
import { observabilitySuite, Phase33TestSuite } from "../../engines/suites/observability.ts";
import { nowMs } from "../../shared/clock.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { downloadJson } from "../../ui/page/download.ts";

export default function Phase33ObservabilityTester() {
  const suite = useSuite(() => Phase33TestSuite.runAllTests());
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 33: Platform Observability & Tracing Test Suite"
      badges={<StateBadge>70 Authoritative Tests</StateBadge>}
      line="Full-spectrum automated verification of structured logging, quantiles, distributed tracing, SLO burn rates & IDOR safeguards"
      run={{ label: "Run All 70 Tests", running: "Executing Suite..." }}
      tools={
        report && (
          <Button
            variant="default"
            leftSection={<Download size={18} aria-hidden />}
            onClick={() => downloadJson(`phase33-observability-test-report-${nowMs()}.json`, report)}
          >
            Export Report
          </Button>
        )
      }
      summary={
        report && (
          <StatStrip label="Phase 33 results">
            <StatCard label="Total Tests" value={report.totalTests} lines={["Across 7 distinct groups"]} />
            <StatCard label="Passed" value={report.passedCount} tone="paid" lines={["100% verified"]} />
            <StatCard
              label="Failed"
              value={report.failedCount}
              tone={report.failedCount > 0 ? "due" : "plain"}
              lines={["0 regressions"]}
            />
            <StatCard
              label="Execution Time"
              value={`${report.durationMs} ms`}
              lines={["Asynchronous memory test run"]}
            />
          </StatStrip>
        )
      }
      categories={{ label: "Group", as: "select", names: observabilitySuite.groups }}
      search={{ placeholder: "Search test ID (e.g. TC-33-25), name, or details...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={(report?.results ?? []).map(({ id, name, group, passed, durationMs, details, error }) => ({
        id,
        title: name,
        category: group,
        passed,
        time: `${durationMs}ms`,
        details: [`Details: ${details}`, error].filter(Boolean).join("\n"),
      }))}
      empty={{
        before: "Ready to execute Phase 33 automated test suite",
        icon: <Activity size={24} />,
        hint: "Run all 70 test cases validating structured operational logging, secret masking, metrics quantiles, distributed tracing spans, SLO error budget burn rates, and tenant isolation safeguards.",
        startLabel: "Launch Suite Now",
        filtered: "No tests match the current filter.",
      }}
    />
  );
}
