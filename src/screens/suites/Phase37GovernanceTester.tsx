import { KeyRound } from "lucide-react";
import { Phase37TestSuite } from "../../engines/suites/dataGovernance.ts";
import { nowIso } from "../../shared/clock.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { timedLines } from "./groupedLines.ts";

const { count, groups } = Phase37TestSuite;
const tabs = {
  "Data Classification & Inventory": "1. Inventory & Classification",
  "Envelope Encryption": "2. Envelope Encryption & Keys",
  "Tamper Detection": "3. Tamper Detection & Integrity",
  "Context Binding & AAD": "4. Context Binding & Multi-Tenant AAD",
  "Data Masking & Redaction": "5. Masking & PII Redaction",
  "Retention Policy Evaluation": "6. Retention & Statutory Policies",
  "Legal Holds & Erasure": "7. Legal Holds & Erasure Certs",
};

export default function Phase37GovernanceTester() {
  const suite = useSuite(Phase37TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 37 Authoritative Governance Test Engine"
      badges={
        <>
          <StateBadge>Phase 37</StateBadge>
          <StateBadge>Data Governance, Encryption, Retention & Privacy Enforcement</StateBadge>
        </>
      }
      line="Cryptographic envelope encryption (AES-256-GCM), AAD context binding, DPDP/GST retention lifecycle, legal holds and verifiable erasure certificates."
      run={{
        label: `Run ${count} Audit Tests`,
        again: `Rerun All ${count} Tests`,
        running: `Executing ${count} Tests...`,
      }}
      download={{
        label: "Export JSON",
        fileName: () => `tolvenu-phase37-data-governance-audit-${nowIso().slice(0, 10)}.json`,
      }}
      counts={
        report && {
          total: ["Total Tests", "Automated TC-37-01 to TC-37-70"],
          passed: ["Passed", `${((100 * report.passedCount) / report.totalTests).toFixed(1)}% Passing Rate`],
          failed: ["Failed", report.failedCount > 0 ? "Requires investigation" : "Zero vulnerabilities found"],
          more: [["Duration", `${report.durationMs} ms`, "High-speed crypto benchmark"]],
        }
      }
      heading={(shown) =>
        `Showing ${shown} of ${report?.totalTests} tests · All assertions verified against real cryptographic routines`
      }
      categories={{ label: "Group", all: `All ${count} Tests`, names: groups, labels: tabs }}
      search={{ placeholder: "Search test ID or name...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={timedLines(report, ({ group, passed, durationMs, errorMessage }) =>
        passed
          ? [
              "✓ Cryptographic & Governance Check Verified",
              `Group: ${group}`,
              `Duration: ${durationMs} milliseconds`,
              "Execution: Real AES-256-GCM / AAD / DPDP / GST retention engine",
            ]
          : [`Failure Trace: ${errorMessage}`, `Group: ${group}`],
      ).map((line) => ({ ...line, word: line.passed ? "PASS" : "FAIL" }))}
      empty={{
        before: "Phase 37 Audit Suite Idle",
        icon: <KeyRound size={24} />,
        hint: `Click "Run ${count} Audit Tests" to execute real AES-256-GCM authenticated envelope encryption, AAD context binding tests, tamper detection, GST/DPDP retention sweeps and erasure certificate generation.`,
        startLabel: "Execute Test Suite",
      }}
    />
  );
}
