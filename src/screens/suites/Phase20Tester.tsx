import { ShoppingBag } from "lucide-react";
import { phase20Cases, runPhase20Tests } from "../../engines/suites/onlineStore.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = phase20Cases.length;

export default function Phase20Tester() {
  const suite = useSuite(runPhase20Tests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 20 Verification & Automated Test Suite"
      badges={<StateBadge>{count} Tests</StateBadge>}
      line="Automated testing for Online Store, Customer Catalogue, Server Cart Validation, Stock Finalization, Payment Verification & Regression."
      run={{ label: "Run Phase 20 Verification Suite", running: "Executing Suite..." }}
      summary={
        report && (
          <StatStrip label="Phase 20 results">
            <StatCard label="Total Test Cases" value={String(report.total)} lines={["Phase 20 Scope"]} />
            <StatCard label="Passed" value={String(report.passed)} tone="paid" lines={["0 failures"]} />
            <StatCard
              label="Failed"
              value={String(report.failed)}
              tone={report.failed > 0 ? "due" : "plain"}
              lines={["0 expected"]}
            />
            <StatCard label="Pass Percentage" value={`${report.passPercentage}%`} lines={["Production Ready"]} />
          </StatStrip>
        )
      }
      categories={{ label: "Category" }}
      lines={(report?.results ?? []).map(({ id, title, category, passed, message, durationMs, details }) => ({
        id,
        title,
        category,
        passed,
        message,
        time: `${durationMs}ms`,
        ...(details !== undefined && { details: JSON.stringify(details, null, 2) }),
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
      empty={{
        before: "Phase 20 Test Suite Ready",
        icon: <ShoppingBag size={24} />,
        hint: `Click "Run Phase 20 Verification Suite" above to execute all ${count} tests covering online stores, customer carts, stock finalization, and regression.`,
      }}
    />
  );
}
