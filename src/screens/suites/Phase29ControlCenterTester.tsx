import { ClipboardCheck } from "lucide-react";
import { Phase29TestSuite } from "../../engines/suites/controlCenter.ts";
import { dmy, time12 } from "../../shared/days.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { groupedLines } from "./groupedLines.ts";

const { testCases, groups } = Phase29TestSuite;
const runLabel = `Run ${testCases.length} Automated Tests`;
const areas = [
  "Control Plane",
  "Legal Policies",
  "Consent & Partners",
  "Trust & Grievance",
  "Website, SEO & Apps",
  "Cookies & Analytics",
  "RBAC & Security",
];

export default function Phase29ControlCenterTester() {
  const suite = useSuite(Phase29TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 29 — Admin Legal, Compliance & Website Control Center Test Suite"
      badges={areas.map((area) => <StateBadge key={area}>{area}</StateBadge>)}
      line={`Automated behavioural verification suite: ${testCases.length} cases, ${testCases[0]?.id} to ${testCases.at(-1)?.id}`}
      run={{ label: runLabel, running: `Executing ${testCases.length} Tests...` }}
      counts={
        report && {
          total: ["Total Tests", "Exhaustive coverage"],
          passed: ["Passed", `${((report.passedCount / report.totalTests) * 100).toFixed(1)}% success rate`],
          failed: ["Failed", report.failedCount ? "Requires remediation" : "Zero regression faults"],
          more: [["Execution Timestamp", time12(report.timestamp), dmy(report.timestamp)]],
        }
      }
      categories={{
        label: "Test group",
        all: "All Test Groups (7 Groups)",
        as: "select",
        names: groups,
      }}
      search={{ placeholder: "Search tests by ID or name...", exact: true }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={groupedLines(report, "Details:")}
      empty={{
        before: "Tests Ready For Execution",
        icon: <ClipboardCheck size={24} />,
        hint: `Press "${runLabel}" to run the whole phase 29 suite across the control center, legal, consent, trust, SEO, cookie and RBAC modules.`,
        filtered: "No tests match the current filter or search criteria.",
      }}
    />
  );
}
