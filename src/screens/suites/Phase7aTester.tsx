import { runPhase7aTests } from "../../engines/suites/counterSales.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase7aTester({ businessId, openView }: ViewProps) {
  const suite = useSuite(() => runPhase7aTests(businessId), { delayMs: 400 });
  const results = suite.report ?? [];
  const { passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 7A POS Test Suite"
      badges={
        <>
          <StateBadge>Business ID: {businessId}</StateBadge>
          {suite.report && <StateBadge tone="green">{passed} Passed</StateBadge>}
          {failed > 0 && <StateBadge tone="red">{failed} Failed</StateBadge>}
        </>
      }
      line="Automated Verification of POS Search, GST Tax Engine, Credit Guards & Cart State"
      run={{ label: "Run Phase 7A Tests", running: "Running Suite..." }}
      lines={linesOf(results, ({ message, details }) => ({ message, details }))}
      empty={{
        before: "Ready to execute tests",
        hint: 'Click "Run Phase 7A Tests" above to verify product search, tax calculation integrity, credit limit enforcement, and cart state engine.',
      }}
      footer="Phase 7A POS Engine Integrity Check"
      onClose={() => openView("sales-pos")}
    />
  );
}
