import { BellRing } from "lucide-react";
import { Phase31TestSuite } from "../../engines/suites/alerting.ts";
import { time12 } from "../../shared/days.ts";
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
      counts={
        report && {
          total: ["Total Tests", "Automated Test Cases"],
          passed: ["Passed", "100% Verified Invariants"],
          failed: ["Failed", "Failing Tests"],
          more: [
            [
              "Success Rate",
              `${Math.round((100 * report.passedCount) / (report.totalTests || 1))}%`,
              time12(report.timestamp),
            ],
          ],
        }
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
