import { runPhase9c3Tests } from "../../engines/suites/profitAndLoss.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

const count = 25;

export default function Phase9c3Tester({ openView }: ViewProps) {
  const suite = useSuite(runPhase9c3Tests, { delayMs: 150 });
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 9C-3: Expense Analytics + P&L Foundation Audit Suite"
      badges={
        <>
          <StateBadge>{count} SCENARIOS</StateBadge>
          {report && <span>Execution Time: {report.durationMs}ms</span>}
          {report && <StateBadge tone="green">{report.passed} PASSED</StateBadge>}
          {report &&
            (report.failed > 0 ? (
              <StateBadge tone="red">{report.failed} FAILED</StateBadge>
            ) : (
              <StateBadge tone="green">ALL PASS (100%)</StateBadge>
            ))}
        </>
      }
      line="Automated Verification of Net Revenue, COGS, Gross Profit, Operating Expenses, Operating Profit, Void Netting & Reconciliations"
      run={{
        label: "Execute Phase 9C-3 Audit Suite",
        again: "Re-Run Audit Suite",
        running: `Executing ${count} Test Scenarios...`,
      }}
      categories={{ label: "Filter:" }}
      lines={linesOf(report?.results, (row) => ({
        id: row.id,
        title: row.title,
        category: row.category,
        passed: row.status === "PASS",
        word: row.status,
        time: `${row.executionTimeMs}ms`,
        message: row.details,
        details: `Expected: ${row.expected}\nActual: ${row.actual}`,
      }))}
      empty={{
        before: "Phase 9C-3 Audit Verification Suite",
        hint: "Runs complete verification of Expense Analytics Aggregations, Monthly Trends, P&L Foundation (Revenue, COGS, Gross Profit, Operating Expenses, Operating Profit), Void/Reversal Netting, and RBAC security.",
        startLabel: `Run ${count} Test Scenarios Now`,
        running: "Evaluating Analytics Math, Period Comparisons & P&L Reconciliations...",
      }}
      footer="Tolvenu OS • Phase 9C-3 Analytics + P&L Verification Engine"
      onClose={() => openView("finance-pnl")}
    />
  );
}
