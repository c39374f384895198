import { runPhase9aTests } from "../../engines/suites/expenses.ts";
import { suiteBusiness } from "../../engines/suites/fixtures.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase9aTester({ businessId, openView }: ViewProps) {
  const suite = useSuite(() => runPhase9aTests(suiteBusiness(businessId)), { clears: true });
  const results = suite.report ?? [];
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 9A Expense Management Test Runner"
      badges={
        <>
          <StateBadge>10 AUDIT CASES</StateBadge>
          {total === 0 && <span>Ready to execute audit verification suite</span>}
          {total > 0 && <StateBadge tone="green">{passed} PASSED</StateBadge>}
          {failed > 0 && <StateBadge tone="red">{failed} FAILED</StateBadge>}
          {total > 0 && <span>TOTAL: {total}</span>}
        </>
      }
      line="Automated verification of categories, drafts, payee snapshot, tax math, payment methods, attachments, and isolation"
      run={{ label: "Run All Phase 9A Tests", running: "Running Audits..." }}
      lines={linesOf(results, ({ category, message, details }) => ({ category, message, details }))}
      empty={{
        before: "Phase 9A Verification Suite Ready",
        hint: "Click the button above to execute automated test cases covering categories, draft CRUD, Payee preservation, tax calculations, payment foundation, attachment security, and tenant isolation.",
        running: "Executing test assertions across engines and storage layers...",
      }}
      footer={total > 0 && failed === 0 && "ALL 10 PHASE 9A AUDIT CHECKS PASSED"}
      onClose={() => openView("finance-expenses")}
    />
  );
}
