import { ShieldCheck } from "lucide-react";
import { Phase30TestSuite } from "../../engines/suites/governance.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { groupedLines } from "./groupedLines.ts";

const { testCases, groups } = Phase30TestSuite;
const runLabel = `Run ${testCases.length} Automated Tests`;

export default function Phase30GovernanceTester() {
  const suite = useSuite(Phase30TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 30 — Operational Intelligence, System Health & Governance Test Suite"
      line={`Automated behavioural verification suite: ${testCases.length} cases, ${testCases[0]?.id} to ${testCases.at(-1)?.id}`}
      run={{ label: runLabel, running: `Executing ${testCases.length} Tests...` }}
      summary={
        report && (
          <StatStrip label="Phase 30 results">
            <StatCard
              label="Status"
              value={report.failedCount ? `${report.failedCount} FAILED` : "100% PASS"}
              tone={report.failedCount ? "due" : "paid"}
            />
            <StatCard label="Total Tests" value={report.totalTests} />
            <StatCard label="Passed" value={report.passedCount} />
            <StatCard label="Failed" value={report.failedCount} />
          </StatStrip>
        )
      }
      categories={{ label: "Test group", as: "select", names: groups }}
      search={{ placeholder: "Search test ID or name...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={groupedLines(report, "Outcome Details:").map((line) => ({ ...line, word: line.passed ? "PASS" : "FAIL" }))}
      empty={{
        before: "Automated Governance Verification Suite Ready",
        icon: <ShieldCheck size={24} />,
        hint: `Press "${runLabel}" to run the whole phase 30 suite across the governance domains, the incident lifecycle, the action center, secret masking and RBAC governance.`,
        filtered: "No test cases match the current filter.",
      }}
    />
  );
}
