import { useState } from "react";
import { runPhase5bTests } from "../../engines/suites/inventory.ts";
import type { CaseResult } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

/** Each case shows as soon as it has run. */
export default function Phase5bTester() {
  const [results, setResults] = useState<readonly CaseResult[]>([]);
  const suite = useSuite(() => {
    setResults([]);
    return runPhase5bTests((row) => setResults((before) => [...before, row]));
  });
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 5B Test Verification Suite"
      badges={<StateBadge>P5B COMPLIANCE</StateBadge>}
      line="Automated compliance test suite validating inventory stock movements, ledger reconstruction, negative stock policy, reversal safety, and concurrency locks."
      run={{ label: "Execute Test Suite", running: "Running Tests..." }}
      counts={{ total: "Total Verified", passed: "Passed", failed: "Failed", small: "row" }}
      lines={linesOf(results, ({ category, message }) => ({ shownId: null, category, message }))}
    />
  );
}
