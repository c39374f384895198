import { phase6aCases, runPhase6aTests } from "../../engines/suites/customers.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

export default function Phase6aTester() {
  const suite = useSuite(runPhase6aTests);
  const results = suite.report ?? [];
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 6A Compliance Test Suite"
      badges={<StateBadge>Customer & Ledger Foundation</StateBadge>}
      line="Checks customer records, unique codes, tenant isolation, ledger balancing and credit control."
      run={{ label: "Run All Phase 6A Tests", running: `Running ${phase6aCases.length} Tests...` }}
      summary={
        suite.report && (
          <StatStrip label="Phase 6A results">
            <StatCard label="Tests Passed" value={`${passed} / ${total}`} tone="paid" />
            <StatCard label="Tests Failed" value={String(failed)} tone={failed > 0 ? "due" : "plain"} />
            <StatCard label="System Compliance" value={failed > 0 ? "ACTION REQUIRED" : "100% PASS"} />
          </StatStrip>
        )
      }
      lines={linesOf(results, ({ category, message, details }) => ({ category, message, details }))}
    />
  );
}
