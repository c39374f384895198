import { ChefHat } from "lucide-react";
import { suiteBusiness, suiteOutlet } from "../../../engines/suites/fixtures.ts";
import { phase11dCaseCount as count, runPhase11dTests } from "../../../engines/suites/partnerKitchen.ts";
import { countPassed } from "../../../engines/suites/runCases.ts";
import { nowMs } from "../../../shared/clock.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";

interface TesterProps {
  businessId: string;
  restaurantId: string;
  onClose(): void;
}

/** Works in the open outlet when it is a sample, else in the sample restaurant. */
export default function Phase11dTester({ businessId, restaurantId, onClose }: TesterProps) {
  const where = [suiteBusiness(businessId), suiteOutlet(businessId, restaurantId)] as const;
  const suite = useSuite(() => runPhase11dTests(...where), { delayMs: 400, clears: true });
  const rows = suite.report ?? [];
  const { total, passed } = countPassed(rows.map((row) => row.passed));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 11D Automated Test Suite"
      badges={<StateBadge>{count} Test Cases</StateBadge>}
      line="Verifies KOT generation, station routing, state machine lifecycle, SLA calculations, multi-tenant isolation, and regression stability."
      run={{ label: "Run All Tests", running: "Running Suite..." }}
      download={{ label: "Export JSON", fileName: () => `phase11d_test_results_${nowMs()}.json` }}
      counts={{
        total: "Total Cases",
        passed: "Passed",
        failed: "Failed",
        more: [["Pass Rate", `${((passed / (total || 1)) * 100).toFixed(1)}%`]],
      }}
      search={{ placeholder: "Search test names or categories..." }}
      categories={{ label: "Category", all: "All Categories", as: "select" }}
      lines={linesOf(rows, ({ category, message, durationMs }) => ({
        category,
        time: `${durationMs.toFixed(1)}ms`,
        message,
      }))}
      empty={{
        before: "Phase 11D Test Suite Ready",
        icon: <ChefHat size={24} />,
        hint: `Click 'Run All Tests' to execute the ${count} test specifications covering the entire kitchen lifecycle.`,
        running: "Executing test assertions across kitchen engine...",
      }}
      footer="TOLVENU OS • Phase 11D Kitchen Management Verification Harness"
      onClose={onClose}
    />
  );
}
