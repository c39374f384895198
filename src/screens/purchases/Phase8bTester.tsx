import { suiteBusiness } from "../../engines/suites/fixtures.ts";
import { runPhase8bTests } from "../../engines/suites/purchaseFinalisation.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

/** Runs as soon as it opens. */
export default function Phase8bTester({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const suite = useSuite(() => runPhase8bTests(suiteBusiness(businessId)), { startsItself: true, clears: true });
  const results = suite.report ?? [];
  const { total, passed, failed, rate } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 8B Automated Audit & Test Suite"
      badges={<StateBadge>PASS verification</StateBadge>}
      line="Atomic Purchase Finalization, Idempotency, Concurrency & Rollback"
      run={{ label: "Re-run Phase 8B Test Suite", running: "Re-run Phase 8B Test Suite" }}
      summary={
        <StatStrip label="Result" small="row">
          <StatCard label="Total Test Cases" value={total} />
          <StatCard label="Passed" value={passed} tone="paid" />
          <StatCard label="Failed" value={failed} tone={failed > 0 ? "due" : "plain"} />
          <StatCard label="Pass Rate" value={`${rate}%`} />
        </StatStrip>
      }
      lines={linesOf(results, ({ message, details }) => ({ message, details }))}
      empty={{
        running:
          "Executing Phase 8B Audit Suite... Validating atomic purchase finalization, supplier ledger posting, and rollback guarantees.",
      }}
      onClose={onClose}
    />
  );
}
