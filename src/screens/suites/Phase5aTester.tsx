import { runPhase5aTests } from "../../engines/suites/catalog.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

export default function Phase5aTester() {
  const suite = useSuite(runPhase5aTests);
  const results = suite.report ?? [];
  const { passed, total } = countPassed(results.map(({ status }) => status === "PASS"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 5A Automated Test & Audit Suite"
      line="Verifies tenant isolation, barcode rules, GST taxes and price audit history."
      run={{ label: "Run Automated Verification", running: "Executing Tests..." }}
      summary={
        total > 0 && (
          <p>
            Test Execution Results:{" "}
            <StateBadge tone={passed === total ? "green" : "red"}>
              {passed} / {total} PASSED
            </StateBadge>
          </p>
        )
      }
      lines={linesOf(results, ({ status, message, executionMs }) => ({
        shownId: null,
        word: status,
        time: `${executionMs}ms`,
        message,
      }))}
    />
  );
}
