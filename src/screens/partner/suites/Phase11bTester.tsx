import { phase11bCases, runPhase11bTests } from "../../../engines/suites/partnerMenu.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";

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
      counts={
        report && {
          total: "Total Test Cases",
          passed: "Passed",
          failed: "Failed",
          more: [["Success Rate", `${report.successRate}%`]],
        }
      }
      categories={{ label: "Category", all: `All Categories (${report?.total ?? 0})` }}
      lines={linesOf(report?.results, ({ category, message, details }) => ({
        category,
        message,
        details: `↳ ${details}`,
      }))}
      onClose={onClose}
    />
  );
}
