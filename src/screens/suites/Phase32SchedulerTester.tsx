import { ListChecks } from "lucide-react";
import { Phase32TestSuite } from "../../engines/suites/jobs.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { groupedLines } from "./groupedLines.ts";

const count = Phase32TestSuite.getTestCount();

export default function Phase32SchedulerTester() {
  const suite = useSuite(Phase32TestSuite.runAllTests);
  const { report } = suite;
  const hasPassed = report?.failedCount === 0;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 32: Durable Jobs & Scheduler Test Suite"
      line="Automated Verification of Job Queues, Idempotency, Leases, Retry Backoff, Dead Letters, RBAC & Financial Safety"
      run={{ label: `Run Full Test Suite (${count})`, running: `Executing ${count} Tests...` }}
      summary={
        report && (
          <StatStrip label="Phase 32 results">
            <StatCard label="Total Tests" value={report.totalTests} />
            <StatCard label="Passed Tests" value={report.passedCount} tone="paid" />
            <StatCard label="Failed Tests" value={report.failedCount} tone={hasPassed ? "plain" : "due"} />
            <StatCard
              label="Suite Status"
              value={hasPassed ? "✓ PASSED" : "✗ FAILED"}
              tone={hasPassed ? "paid" : "due"}
            />
          </StatStrip>
        )
      }
      categories={{ label: "Group", names: Phase32TestSuite.groups }}
      search={{ placeholder: "Search test ID, name or details...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={groupedLines(report, "Execution Details:")}
      empty={{
        before: "Suite Not Yet Executed",
        icon: <ListChecks size={24} />,
        hint: `Click "Run Full Test Suite (${count})" to verify all Phase 32 specifications across queues, backoff, idempotency and security.`,
        startLabel: `Execute ${count} Automated Tests`,
        filtered: "No tests match the current filter or search criteria.",
      }}
    />
  );
}
