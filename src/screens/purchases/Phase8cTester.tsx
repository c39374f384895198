import { suiteBusiness } from "../../engines/suites/fixtures.ts";
import { runPhase8cTests } from "../../engines/suites/purchaseReturns.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

export default function Phase8cTester({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const suite = useSuite(() => runPhase8cTests(suiteBusiness(businessId)), { delayMs: 150, clears: true });
  const results = suite.report ?? [];
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 8C Automated Audit Test Suite"
      line="Purchase Returns, Supplier Adjustments, Quantity Limits, Idempotency & Reversals"
      heading={suite.report ? "Execution Complete" : "Ready to Run Test Suite"}
      run={{ label: "Run Phase 8C Tests", again: "Re-run Test Suite", running: "Executing Test Suite..." }}
      summary={
        suite.report ? (
          <StatStrip label="Result" small="row">
            <StatCard label="Total Tests" value={total} />
            <StatCard label="Passed" value={passed} tone="paid" />
            <StatCard label="Failed" value={failed} tone={failed > 0 ? "due" : "plain"} />
          </StatStrip>
        ) : (
          <p>
            Verifies return calculations, negative stock guards, supplier credit foundation, idempotency & reversals.
          </p>
        )
      }
      lines={linesOf(results, ({ category, status, message, durationMs }) => ({
        shownId: null,
        category,
        word: status === "PASSED" ? "PASS" : "FAIL",
        time: `${durationMs} ms`,
        message,
      }))}
      empty={{
        before: "No Test Results Yet",
        hint: 'Click "Run Phase 8C Tests" to execute the 10 compliance checks.',
      }}
      onClose={onClose}
    />
  );
}
