import { phase11cCases, runPhase11cTests } from "../../../engines/suites/partnerOrders.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";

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
      counts={
        report && {
          total: "Total Tests",
          passed: "Passed",
          failed: "Failed",
          more: [
            ["Duration", `${report.durationMs}ms`],
            ["Status", report.failed > 0 ? "FAILURES FOUND" : "ALL GREEN PASS"],
          ],
        }
      }
      search={{ placeholder: "Search tests by name, id or result..." }}
      categories={{ label: "Category", all: `All Categories (${count})`, as: "select" }}
      statuses={{ all: "All Statuses", passed: "Passed Only", failed: "Failed Only" }}
      lines={linesOf(results, ({ category, status, error, details }) => ({
        category,
        word: status === "PASSED" ? "PASS" : "FAIL",
        message: error && `Error: ${error}`,
        details,
      }))}
      empty={{ running: "Executing Phase 11C Verification Specifications..." }}
      onClose={onClose}
    />
  );
}
