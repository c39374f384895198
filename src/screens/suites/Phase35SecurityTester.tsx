import { ShieldAlert } from "lucide-react";
import { Phase35TestSuite } from "../../engines/suites/securityOperations.ts";
import { nowMs } from "../../shared/clock.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { timedLines } from "./groupedLines.ts";

const { count, groups } = Phase35TestSuite;
const tabs = {
  "Group 1: Ingestion & Normalization": "1. Event Ingestion",
  "Group 2: Rules & Detection": "2. Detection Rules",
  "Group 3: Findings Lifecycle": "3. Findings Lifecycle",
  "Group 4: Containment Actions": "4. Containment Actions",
  "Group 5: Forensic Vault": "5. Forensic Evidence",
  "Group 6: Interoperability": "6. Interoperability",
  "Group 7: RBAC & Governance": "7. RBAC & Posture",
};

export default function Phase35SecurityTester() {
  const suite = useSuite(Phase35TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title={`Phase 35 Authoritative Test Suite (${count}/${count})`}
      badges={
        <>
          <StateBadge>Phase 35 Verification</StateBadge>
          <StateBadge>Security Operations & Threat Detection</StateBadge>
        </>
      }
      line="End-to-end verification of normalized security events, correlation rules, findings triage, containment safeguards, evidence vault, and cross-engine integrations."
      run={{ label: `Run All ${count} Security Tests`, running: "Executing Suite..." }}
      download={{ label: "Export Report", fileName: () => `phase35-security-test-report-${nowMs()}.json` }}
      counts={
        report && {
          total: "Total Test Cases",
          passed: "Passed",
          failed: "Failed",
          more: [["Execution Time", `${report.durationMs}ms`]],
        }
      }
      heading={
        report
          ? (shown) => `Security Verification Specifications · ${shown} test cases visible`
          : `Security Verification Specifications · ${count} test cases registered`
      }
      categories={{ label: "Group", all: `All ${count} Tests`, names: groups, labels: tabs }}
      search={{ placeholder: "Search test ID or description...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={timedLines(report, ({ group, passed, errorMessage }) => [
        `Group: ${group}`,
        passed ? "PASSED" : "FAILED",
        errorMessage,
      ])}
      empty={{
        before: "Phase 35 Test Suite Ready",
        icon: <ShieldAlert size={24} />,
        hint: `Click 'Run All ${count} Security Tests' to execute the comprehensive automated test suite covering all 7 operational security categories.`,
        running: `Running ${count} Phase 35 Security Verification Tests...`,
      }}
    />
  );
}
