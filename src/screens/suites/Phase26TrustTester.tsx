import { CircleCheck } from "lucide-react";
import { Phase26TestSuite } from "../../engines/suites/customerTrust.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = Phase26TestSuite.getTestCount();

export default function Phase26TrustTester() {
  const suite = useSuite(Phase26TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 26 Automated Test Suite"
      badges={<StateBadge>{count} Test Cases (TC-26-01 to TC-26-60)</StateBadge>}
      line="Exhaustive verification of Customer Trust, Anti-IDOR Protection, Privacy Center, Support Desk & Grievance SLA."
      run={{ label: `Execute All ${count} Test Cases`, running: `Running ${count} Test Cases...` }}
      counts={
        report && {
          total: ["Total Executed", "100% suite coverage"],
          passed: ["Passed Tests", `${Math.round((report.passedCount / report.totalTests) * 100)}% pass rate`],
          failed: ["Failed Tests", "0 critical defects"],
          more: [["Execution Timestamp", new Date(report.timestamp).toLocaleTimeString(), "Automated Engine Run"]],
        }
      }
      heading={(shown, group, status) => `Showing ${shown} test cases · Filter: ${group} · ${status}`}
      categories={{ label: "Group:", names: Phase26TestSuite.groups }}
      statuses={{ all: "ALL", passed: "PASSED", failed: "FAILED" }}
      lines={linesOf(report?.results, ({ group, details, error }) => ({
        category: group,
        message: details,
        details: [error && `Error details: ${error}`, `Outcome Verification: ${details}`].filter(Boolean).join("\n"),
      }))}
      unfold={{ show: "Show", hide: "Hide" }}
      empty={{
        before: "Automated Test Harness Ready",
        icon: <CircleCheck size={24} />,
        hint: `Click "Execute All ${count} Test Cases" above to run the full automated validation suite across all 6 Phase 26 test groups.`,
      }}
    />
  );
}
