import { useState } from "react";
import { runPhase5bTests } from "../../engines/suites/inventory.ts";
import { type CaseResult, countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

/** Each case shows as soon as it has run. */
export default function Phase5bTester() {
  const [results, setResults] = useState<readonly CaseResult[]>([]);
  const suite = useSuite(() => {
    setResults([]);
    return runPhase5bTests((row) => setResults((before) => [...before, row]));
  });
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 5B Test Verification Suite"
      badges={<StateBadge>P5B COMPLIANCE</StateBadge>}
      line="Automated compliance test suite validating inventory stock movements, ledger reconstruction, negative stock policy, reversal safety, and concurrency locks."
      run={{ label: "Execute Test Suite", running: "Running Tests..." }}
      summary={
        total > 0 && (
          <StatStrip label="Result" small="row">
            <StatCard label="Total Verified" value={total} />
            <StatCard label="Passed" value={passed} tone="paid" />
            <StatCard label="Failed" value={failed} tone={failed > 0 ? "due" : "plain"} />
          </StatStrip>
        )
      }
      lines={results.map(({ id, name, category, status, message, durationMs }) => ({
        id,
        shownId: null,
        title: name,
        category,
        passed: status === "PASSED",
        time: `${durationMs}ms`,
        message,
      }))}
    />
  );
}
