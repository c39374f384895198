import { phase4bCases, runPhase4bTests } from "../../engines/suites/appShell.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteBanner, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

export default function Phase4bTester() {
  const suite = useSuite(runPhase4bTests, { clears: true });
  const results = suite.report ?? [];
  const { passed, total, rate } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 4B Automated Audit & Verification Suite"
      badges={<StateBadge>{phase4bCases.length} Verification Rules</StateBadge>}
      line="Validates the client shell, business switcher, dashboard, profile security, settings portal and tenant isolation."
      run={{ label: "Run Automated Verification Suite", running: "Running Audit Suite..." }}
      summary={
        suite.report && (
          <SuiteBanner
            good={passed === total}
            title={passed === total ? "PHASE 4 STATUS: PASS" : "PHASE 4 STATUS: NOT READY"}
            line={`${passed} out of ${total} Phase 4B compliance tests passed successfully.`}
            aside={
              <>
                {rate}% <small>Compliance Score</small>
              </>
            }
          />
        )
      }
      lines={linesOf(results, ({ message, details }) => ({ shownId: null, message, details }))}
    />
  );
}
