import { countPassed } from "../../engines/suites/runCases.ts";
import { phase6bCount, runPhase6bTests } from "../../engines/suites/suppliers.ts";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteBanner, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase6bTester({ openView }: ViewProps) {
  const suite = useSuite(runPhase6bTests);
  const results = suite.report ?? [];
  const { total, passed } = countPassed(results.map((result) => result.passed));
  const isWhole = passed === total;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 6B Verification & Audit Suite"
      line={`Supplier management, supplier groups and the ledger foundation: ${phase6bCount} functional checks across tenant isolation, supplier code uniqueness, opening balance postings and ledger reconstruction.`}
      run={{ label: "Run Phase 6B Audit Suite", running: "Executing Tests..." }}
      heading="Automated Functional Audit"
      summary={
        suite.report && (
          <SuiteBanner
            good={isWhole}
            title={
              isWhole
                ? `Phase 6B Audit Passed! All ${passed}/${total} verification checks green.`
                : `Phase 6B Audit Alert: ${passed}/${total} checks passed.`
            }
            aside={`Score: ${passed}/${total}`}
          />
        )
      }
      lines={linesOf(results, ({ details }, at) => ({ details, shownId: `${at + 1}.` }))}
      empty={{
        before: (
          <>
            Click <b>"Run Phase 6B Audit Suite"</b> to execute automated verification.
          </>
        ),
      }}
      onClose={() => openView("suppliers")}
    />
  );
}
