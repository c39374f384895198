import { phase11bCases, runPhase11bTests } from "../../../engines/suites/partnerMenu.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";

/** Runs as soon as it opens. */
export default function Phase11bTester({ onClose }: { onClose(): void }) {
  const suite = useSuite(runPhase11bTests, { startsItself: true, delayMs: 150 });
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 11B Automated Test Suite"
      badges={<StateBadge tone="blue">{phase11bCases.length} Test Specifications</StateBadge>}
      line="Categories, Menu Items, Portion Variants, Add-ons, Customization, Validation, Tenant Isolation, RBAC & Financial Safety."
      run={{ label: "Re-Execute All", running: "Running Tests..." }}
      summary={
        report && (
          <StatStrip label="Phase 11B results">
            <StatCard label="Total Test Cases" value={report.total} />
            <StatCard label="Passed" value={report.passed} tone="paid" />
            <StatCard label="Failed" value={report.failed} tone={report.failed > 0 ? "due" : "plain"} />
            <StatCard label="Success Rate" value={`${report.successRate}%`} />
          </StatStrip>
        )
      }
      categories={{ label: "Category", all: `All Categories (${report?.total ?? 0})` }}
      lines={(report?.results ?? []).map(({ id, name, category, status, durationMs, message, details }) => ({
        id,
        title: name,
        category,
        passed: status === "PASSED",
        time: `${durationMs}ms`,
        message,
        details: `↳ ${details}`,
      }))}
      onClose={onClose}
    />
  );
}
