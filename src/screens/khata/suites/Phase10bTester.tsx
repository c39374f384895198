import { phase10bCount, runPhase10bTests } from "../../../engines/suites/duesAnalytics.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";
import type { SuiteDialogProps } from "./SuiteButton.tsx";

/** Runs by itself when it is first opened, and keeps its last report while it is closed. */
export default function Phase10bTester({ isOpen, onClose }: SuiteDialogProps) {
  const suite = useSuite(runPhase10bTests, { startsItself: true, delayMs: 100 });
  const { report } = suite;
  if (!isOpen) return null;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 10B Master Automated Test Suite"
      line="Receivables Analytics, Collection Management, DSO & Dunning Foundation"
      run={{ label: `Re-Run ${phase10bCount} Tests`, running: `Re-Run ${phase10bCount} Tests` }}
      badges={
        report && (
          <StateBadge tone={report.failedTests === 0 ? "green" : "red"}>
            {report.failedTests === 0 ? "STATUS: ALL PASS (100%)" : "STATUS: FAILURES DETECTED"}
          </StateBadge>
        )
      }
      summary={
        report && (
          <StatStrip label="Phase 10B results">
            <StatCard label="TOTAL TESTS" value={String(report.totalTests)} />
            <StatCard label="PASSED" value={String(report.passedTests)} tone="paid" />
            <StatCard label="FAILED" value={String(report.failedTests)} tone={report.failedTests ? "due" : "plain"} />
            <StatCard label="EXECUTION TIME" value={`${report.totalExecutionTimeMs}ms`} />
          </StatStrip>
        )
      }
      categories={{ label: "Category:" }}
      lines={(report?.results ?? []).map(({ name, executionTimeMs, ...row }) => ({
        ...row,
        title: name,
        time: `${executionTimeMs}ms`,
      }))}
      footer="Tolvenu OS Deterministic Test Runner v0.10.0"
      onClose={onClose}
    />
  );
}
