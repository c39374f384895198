import { FlaskConical } from "lucide-react";
import { Phase28TestSuite, phase28Groups } from "../../engines/suites/measurement.ts";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const { testCases } = Phase28TestSuite;
const count = testCases.length;

export default function Phase28AnalyticsTester() {
  const suite = useSuite(Phase28TestSuite.runAllTests);
  const { report } = suite;
  const { totalTests = 0, passedCount = 0, failedCount = 0 } = report ?? {};
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 28: Cookie Consent, Analytics & Marketing Measurement"
      line={`${count} automated cases (${testCases[0]?.id} to ${testCases.at(-1)?.id}) drive consent, gateway, attribution and tag together.`}
      run={{ label: `Execute All ${count} Tests`, running: `Running ${count} Tests...` }}
      counts={
        report && {
          total: ["Total Test Cases", "100% Phase 28 scope"],
          passed: ["Passed Tests", `${Math.round((passedCount / totalTests) * 100)}% Passing`],
          failed: ["Failed Tests", failedCount ? "Issues Detected" : "Zero Regressions"],
          more: [["Execution Timestamp", new Date(report.timestamp).toLocaleTimeString(), "Live In-Memory Runner"]],
        }
      }
      search={{ placeholder: "Search tests by ID, name, or detail message...", exact: true }}
      categories={{ label: "Group", names: phase28Groups }}
      lines={linesOf(report?.results, ({ group, details, error }) => ({
        category: group,
        details: `Execution Details: ${details}${error ? `\nError: ${error}` : ""}`,
      }))}
      unfold={{ show: "Show", hide: "Hide" }}
      empty={{
        before: "TestSuite Ready",
        icon: <FlaskConical size={24} />,
        hint: `Press "Execute All ${count} Tests" to verify cookie consent, PII scrubbing, GA4 Consent Mode v2 and marketing attribution.`,
        startLabel: "Run Tests Now",
        filtered: "No matching test cases found.",
      }}
    />
  );
}
