import { runPhase13aTests } from "../../engines/suites/reports.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase13aView({ businessId, openView }: ViewProps) {
  return <Phase13aTester businessId={businessId} onClose={() => openView("reports")} />;
}

/** Runs by itself as soon as it opens. */
function Phase13aTester({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const suite = useSuite(() => runPhase13aTests(businessId), { startsItself: true, delayMs: 150 });
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 13A Core Reports Verification Suite"
      line="Authoritative validation for reporting aggregation layer, date boundaries & zero side-effects"
      run={{ label: "Rerun Tests", running: "Running Suite..." }}
      badges={
        report && (
          <>
            <StateBadge tone="green">{report.passed} Passed</StateBadge>
            {report.failed > 0 && <StateBadge tone="red">{report.failed} Failed</StateBadge>}
            <span>{report.durationMs}ms</span>
          </>
        )
      }
      categories={{ label: "Category" }}
      lines={linesOf(report?.results, ({ category, message, details }) => ({
        category,
        message,
        details: JSON.stringify(details, null, 2),
      }))}
      unfold={{ show: "Details", hide: "Hide details" }}
      empty={{
        running: "Executing deterministic test assertions... Validating reports aggregation & ledger integrity",
        filtered: "No tests matching selected category.",
      }}
      footer="Tolvenu OS Phase 13A Core Reports Suite"
      onClose={onClose}
    />
  );
}
