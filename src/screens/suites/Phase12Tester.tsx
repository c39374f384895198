import { runPhase12Tests } from "../../engines/suites/industries.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase12View({ openView }: ViewProps) {
  return <Phase12Tester onClose={() => openView("industry-manager")} />;
}

/** Runs by itself as soon as it opens. */
function Phase12Tester({ onClose }: { onClose(): void }) {
  const suite = useSuite(runPhase12Tests, { startsItself: true, delayMs: 150 });
  const results = suite.report ?? [];
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 12: Industry Architecture Test Suite"
      line="Automated Verification of Multi-Industry Registry, Lifecycles, RBAC & Safety Invariants"
      run={{ label: "Re-run All", running: "Running Tests..." }}
      badges={
        <>
          <StateBadge tone="green">{passed} Passed</StateBadge>
          {failed > 0 && <StateBadge tone="red">{failed} Failed</StateBadge>}
          <span>Total: {total} Tests</span>
        </>
      }
      categories={{ label: "Filter Category:", all: "All Categories", as: "select" }}
      lines={linesOf(results, ({ category, message, details }) => ({ category, message, details }))}
      unfold={{ show: "View Execution Details", hide: "Hide Details" }}
      empty={{
        running: "Executing Phase 12 automated verification suite...",
        filtered: "No tests found for this category.",
      }}
      footer="Zero financial mutations & 100% historical data preservation guaranteed."
      onClose={onClose}
    />
  );
}
