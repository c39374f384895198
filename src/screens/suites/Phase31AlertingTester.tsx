import { BellRing } from "lucide-react";
import { Phase31TestSuite } from "../../engines/suites/alerting.ts";
import { time12 } from "../../shared/days.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { groupedLines } from "./groupedLines.ts";

const count = Phase31TestSuite.getTestCount();

export default function Phase31AlertingTester() {
  const suite = useSuite(Phase31TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 31: Operational Alerting & Escalation Test Suite"
      line="Automated Verification of Rules, Lifecycle, Multi-Channel Delivery, Anti-Spam, Escalation, RBAC & Financial Safety"
      run={{ label: `Run All ${count} Automated Tests`, running: `Executing ${count} Tests...` }}
      summary={
        report && (
          <StatStrip label="Phase 31 results">
            <StatCard label="Total Tests" value={report.totalTests} lines={["Automated Test Cases"]} />
            <StatCard label="Passed" value={report.passedCount} tone="paid" lines={["100% Verified Invariants"]} />
            <StatCard
              label="Failed"
              value={report.failedCount}
              tone={report.failedCount > 0 ? "due" : "plain"}
              lines={["Failing Tests"]}
            />
            <StatCard
              label="Success Rate"
              value={`${Math.round((100 * report.passedCount) / (report.totalTests || 1))}%`}
              lines={[time12(report.timestamp)]}
            />
          </StatStrip>
        )
      }
      categories={{ label: "Group", as: "select", names: Phase31TestSuite.groups }}
      search={{ placeholder: "Search tests by ID, name or output...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={groupedLines(report, "Details:")}
      empty={{
        before: "Phase 31 Test Engine Ready",
        icon: <BellRing size={24} />,
        hint: `Click “Run All ${count} Automated Tests” to execute the complete verification suite for operational alerting, escalation, notification anti-spam, and incident correlation.`,
        startLabel: "Execute Suite",
      }}
    />
  );
}
