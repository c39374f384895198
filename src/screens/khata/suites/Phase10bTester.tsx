import { phase10bCount, runPhase10bTests } from "../../../engines/suites/duesAnalytics.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";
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
      counts={
        report && {
          total: "TOTAL TESTS",
          passed: "PASSED",
          failed: "FAILED",
          more: [["EXECUTION TIME", `${report.totalExecutionTimeMs}ms`]],
        }
      }
      categories={{ label: "Category:" }}
      lines={linesOf(report?.results, ({ category, message, details }) => ({ category, message, details }))}
      footer="Tolvenu OS Deterministic Test Runner v0.10.0"
      onClose={onClose}
    />
  );
}
