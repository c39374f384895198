import { LifeBuoy } from "lucide-react";
import { Phase34TestSuite, resilienceSuite } from "../../engines/suites/resilience.ts";
import { nowMs } from "../../shared/clock.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const shortNames = Object.fromEntries(
  [
    "1. Fleet Health",
    "2. RPO Assessment",
    "3. RTO Assessment",
    "4. BCP Runbooks",
    "5. Recovery Drills",
    "6. Integrity & Interop",
    "7. RBAC & Governance",
  ].map((name, at) => [resilienceSuite.groups[at], name]),
);

export default function Phase34ResilienceTester() {
  const suite = useSuite(() => Phase34TestSuite.runAllTests());
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 34 Test Suite — Resilience & Disaster Recovery"
      badges={<StateBadge>TC-34-01 to TC-34-70</StateBadge>}
      line="Automated verification of RPO/RTO calculations, backup fleet health, dry-run simulations, and runbooks."
      run={{ label: "Run All 70 Tests", running: "Running 70 Tests..." }}
      download={{ label: "Export JSON", fileName: () => `phase34-resilience-tests-${nowMs()}.json` }}
      counts={
        report && {
          total: ["Total Test Cases", "Exhaustive automated suite"],
          passed: ["Passed", `${Math.round((report.passedCount / report.totalTests) * 100)}% Success Rate`],
          failed: ["Failed", "Zero regressions allowed"],
          more: [["Execution Duration", `${report.durationMs}ms`, "High-speed in-memory engine"]],
        }
      }
      categories={{ label: "Group", all: "All 70 Tests", names: resilienceSuite.groups, labels: shortNames }}
      heading={(shown, group) => `Showing ${shown} Test Cases · ${group === "ALL" ? "All Groups" : group}`}
      search={{ placeholder: "Search test case or ID...", exact: true }}
      unfold={{ show: "View Error", hide: "Hide Error" }}
      lines={linesOf(report?.results, ({ description, group, error }) => ({
        title: description,
        category: group,
        details: error,
      }))}
      empty={{
        before: "Test Suite Ready",
        icon: <LifeBuoy size={24} />,
        hint: 'Click "Run All 70 Tests" to execute automated validation of Phase 34 Disaster Recovery & Continuity Operations.',
        startLabel: "Execute Test Suite",
      }}
    />
  );
}
