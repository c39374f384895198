import { FlaskConical } from "lucide-react";
import { partnerTexts, phase11aCases, runPhase11aTests } from "../../../engines/suites/partnerAccounts.ts";
import { withStatePutBack } from "../../../engines/suites/putBack.ts";
import { nowMs } from "../../../shared/clock.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";

export default function Phase11aView({ openView }: ViewProps) {
  return <Phase11aTester onClose={() => openView("restaurant-partner")} />;
}

const count = phase11aCases.length;
const runLabel = "Run Full Phase 11A Test Suite";

export function Phase11aTester({ onClose }: { onClose(): void }) {
  const suite = useSuite(() => withStatePutBack([partnerTexts], runPhase11aTests), { delayMs: 150 });
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 11A Automated Test Suite Runner"
      line="Verifies Authentication, Tenant Isolation, KYC, Approval Lifecycle & Phase 10 Financial Regression"
      run={{ label: runLabel, again: `Re-run ${count} Tests`, running: `Executing ${count} Tests...` }}
      download={{ label: "Export JSON Log", fileName: () => `phase11a_test_report_${nowMs()}.json` }}
      badges={
        report && (
          <>
            <StateBadge tone="green">
              {report.passed} / {report.total} Passed ({report.successRate}%)
            </StateBadge>
            {report.failed > 0 && <StateBadge tone="red">{report.failed} Failed</StateBadge>}
          </>
        )
      }
      categories={{ label: "Category" }}
      lines={linesOf(report?.results, ({ category, status, durationMs, details }) => ({
        category,
        word: status === "PASSED" ? "PASS" : "FAIL",
        time: `${durationMs.toFixed(1)}ms`,
        details,
      }))}
      empty={{
        before: "Test Suite Ready",
        icon: <FlaskConical size={24} />,
        hint: `Click "${runLabel}" to execute all ${count} automated verification scenarios across authentication, tenant isolation, IDOR prevention, lifecycle approval, and financial safety.`,
        running: "Executing automated test matrices...",
      }}
      onClose={onClose}
    />
  );
}
