import { phase11cCases, runPhase11cTests } from "../../../engines/suites/partnerOrders.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";

/** Runs as soon as it opens. */
export default function Phase11cTester({ onClose }: { onClose(): void }) {
  const suite = useSuite(runPhase11cTests, { startsItself: true, delayMs: 100 });
  const { report } = suite;
  const results = report?.results ?? [];
  const count = new Set(results.map(({ category }) => category)).size;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 11C Automated Test Suite"
      badges={<StateBadge tone="blue">{phase11cCases.length} Specifications</StateBadge>}
      line="Restaurant Order Lifecycle, Cart Validation, Price Snapshotting, Financial Isolation & Multi-Tenant Security"
      run={{ label: "Re-Run Suite", running: "Running Tests..." }}
      summary={
        report && (
          <StatStrip label="Phase 11C results">
            <StatCard label="Total Tests" value={report.total} />
            <StatCard label="Passed" value={report.passed} tone="paid" />
            <StatCard label="Failed" value={report.failed} tone={report.failed > 0 ? "due" : "plain"} />
            <StatCard label="Duration" value={`${report.durationMs}ms`} />
            <StatCard label="Status" value={report.failed > 0 ? "FAILURES FOUND" : "ALL GREEN PASS"} />
          </StatStrip>
        )
      }
      search={{ placeholder: "Search tests by name, id or result..." }}
      categories={{ label: "Category", all: `All Categories (${count})`, as: "select" }}
      statuses={{ all: "All Statuses", passed: "Passed Only", failed: "Failed Only" }}
      lines={results.map(({ id, name, category, status, durationMs, error, details }) => ({
        id,
        title: name,
        category,
        passed: status === "PASSED",
        word: status === "PASSED" ? "PASS" : "FAIL",
        time: `${durationMs}ms`,
        message: error && `Error: ${error}`,
        details,
      }))}
      empty={{ running: "Executing Phase 11C Verification Specifications..." }}
      onClose={onClose}
    />
  );
}
