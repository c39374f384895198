import { suiteBusiness } from "../../engines/suites/fixtures.ts";
import { ensureSupplier, runPhase8aTests } from "../../engines/suites/purchases.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase8aTester({ businessId, openView }: ViewProps) {
  const shop = suiteBusiness(businessId);
  const suite = useSuite(
    () => {
      if (shop !== businessId) ensureSupplier(shop);
      return runPhase8aTests(shop);
    },
    { clears: true },
  );
  const results = suite.report ?? [];
  const { passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 8A Purchase Foundation Test Runner"
      badges={
        <>
          <StateBadge>10 AUDIT CASES</StateBadge>
          {suite.report && <StateBadge tone="green">{passed} PASSED</StateBadge>}
          {failed > 0 && <StateBadge tone="red">{failed} FAILED</StateBadge>}
        </>
      }
      line="Automated verification of supplier selection, draft CRUD, tax engine, decimal precision, and tenant isolation"
      run={{ label: "Run Phase 8A Audit Suite", running: "Running Test Suite..." }}
      lines={linesOf(results, ({ status, message, details }) => ({
        word: status === "PASSED" ? "PASS" : "FAIL",
        message,
        details,
      }))}
      empty={{
        before: 'Click "Run Phase 8A Audit Suite" to execute all automated test cases.',
        running: "Executing Purchase Management Foundation Tests...",
      }}
      footer="Phase 8A Audit Suite (Purchase Management Foundation)"
      onClose={() => openView("purchases")}
    />
  );
}
