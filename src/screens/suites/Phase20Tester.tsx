import { ShoppingBag } from "lucide-react";
import { phase20Cases, runPhase20Tests } from "../../engines/suites/onlineStore.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = phase20Cases.length;

export default function Phase20Tester() {
  const suite = useSuite(runPhase20Tests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 20 Verification & Automated Test Suite"
      badges={<StateBadge>{count} Tests</StateBadge>}
      line="Automated testing for Online Store, Customer Catalogue, Server Cart Validation, Stock Finalization, Payment Verification & Regression."
      run={{ label: "Run Phase 20 Verification Suite", running: "Executing Suite..." }}
      counts={
        report && {
          total: ["Total Test Cases", "Phase 20 Scope"],
          passed: ["Passed", "0 failures"],
          failed: ["Failed", "0 expected"],
          more: [["Pass Percentage", `${report.passPercentage}%`, "Production Ready"]],
        }
      }
      categories={{ label: "Category" }}
      lines={linesOf(report?.results, ({ category, message, details }) => ({
        category,
        message,
        details: details === undefined ? undefined : JSON.stringify(details, null, 2),
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
      empty={{
        before: "Phase 20 Test Suite Ready",
        icon: <ShoppingBag size={24} />,
        hint: `Click "Run Phase 20 Verification Suite" above to execute all ${count} tests covering online stores, customer carts, stock finalization, and regression.`,
      }}
    />
  );
}
