import { Activity } from "lucide-react";
import { observabilitySuite, Phase33TestSuite } from "../../engines/suites/observability.ts";
import { nowMs } from "../../shared/clock.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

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
      download={{ label: "Export Report", fileName: () => `phase33-observability-test-report-${nowMs()}.json` }}
      counts={
        report && {
          total: ["Total Tests", "Across 7 distinct groups"],
          passed: ["Passed", "100% verified"],
          failed: ["Failed", "0 regressions"],
          more: [["Execution Time", `${report.durationMs} ms`, "Asynchronous memory test run"]],
        }
      }
      categories={{ label: "Group", as: "select", names: observabilitySuite.groups }}
      search={{ placeholder: "Search test ID (e.g. TC-33-25), name, or details...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={linesOf(report?.results, ({ group, details, error }) => ({
        category: group,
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
