import { FlaskConical } from "lucide-react";
import { Phase28TestSuite, phase28Groups } from "../../engines/suites/measurement.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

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
      summary={
        report && (
          <StatStrip label="Phase 28 results">
            <StatCard label="Total Test Cases" value={String(totalTests)} lines={["100% Phase 28 scope"]} />
            <StatCard
              label="Passed Tests"
              value={String(passedCount)}
              lines={[`${Math.round((passedCount / totalTests) * 100)}% Passing`]}
              tone="paid"
            />
            <StatCard
              label="Failed Tests"
              value={String(failedCount)}
              lines={[failedCount ? "Issues Detected" : "Zero Regressions"]}
              tone={failedCount ? "due" : "plain"}
            />
            <StatCard
              label="Execution Timestamp"
              value={new Date(report.timestamp).toLocaleTimeString()}
              lines={["Live In-Memory Runner"]}
            />
          </StatStrip>
        )
      }
      search={{ placeholder: "Search tests by ID, name, or detail message...", exact: true }}
      categories={{ label: "Group", names: phase28Groups }}
      lines={(report?.results ?? []).map(({ id, name, group, passed, details, error }) => ({
        id,
        title: name,
        category: group,
        passed,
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
