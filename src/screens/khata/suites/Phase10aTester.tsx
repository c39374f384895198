import { phase10aCount, runPhase10aTests } from "../../../engines/suites/dues.ts";
import { time12 } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteBanner, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";
import type { SuiteDialogProps } from "./SuiteButton.tsx";

const categoryNames: Readonly<Record<string, string>> = {
  RECEIVABLE_CREATION: "Receivable Creation",
  PAYMENT_ALLOCATION: "Payment Allocation",
  AGING_CALCULATION: "Aging & Overdue",
  LEDGER_FINANCIAL_INTEGRITY: "Ledger & Treasury",
  SECURITY_ROLLBACK_IDEMPOTENCY: "Security & Rollback",
};

/** Keeps its last report while it is closed. */
export default function Phase10aTester({ isOpen, onClose }: SuiteDialogProps) {
  const suite = useSuite(runPhase10aTests);
  const { report } = suite;
  if (!isOpen) return null;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 10A Audit Test Suite"
      badges={<StateBadge>Customer Receivables</StateBadge>}
      line={`${phase10aCount} Automated Test Cases: Credit Sales, Aging, Multi-Invoice Allocations, Overpayment Protection, Atomic Rollback, Idempotency & Tenant Isolation`}
      run={{ label: "Run Audit Suite", running: `Executing ${phase10aCount} Tests...` }}
      summary={
        report && (
          <SuiteBanner
            good={report.failed === 0}
            title={
              report.failed === 0
                ? `ALL ${report.total} TEST SCENARIOS PASSED WITH ZERO DRIFT`
                : `${report.failed} TEST SCENARIO(S) FAILED`
            }
            line={`Executed ${report.total} test cases in ${report.durationMs}ms at ${time12(report.timestamp)}`}
            aside={`Passed: ${report.passed} / ${report.total}`}
          />
        )
      }
      categories={{ label: "Filter Category:", all: `All (${phase10aCount})` }}
      lines={linesOf(report?.results, ({ category, status, expected, actual }) => ({
        word: status,
        category: categoryNames[category],
        details: `Expected: ${expected}\nActual:   ${actual}`,
      }))}
      empty={{
        before: "Audit Suite Ready",
        hint: `Click "Run Audit Suite" to execute all ${phase10aCount} rigorous validation checks across the customer receivables lifecycle.`,
      }}
      footer="Tolvenu OS Architecture • Phase 10A Master Compliance"
      onClose={onClose}
    />
  );
}
