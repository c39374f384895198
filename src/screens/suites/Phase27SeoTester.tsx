import { Phase27TestSuite, phase27Groups } from "../../engines/suites/publicWebsite.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = Phase27TestSuite.getTestCount();

export default function Phase27SeoTester() {
  const suite = useSuite(Phase27TestSuite.runAllTests, { startsItself: true });
  const { report } = suite;
  const { totalTests = 0, passedCount = 0, failedCount = 0 } = report ?? {};
  return (
    <SuiteFrame
      suite={suite}
      title="Public Website, SEO & App Distribution Verifier"
      badges={<StateBadge>Phase 27 Authoritative Automated Test Suite</StateBadge>}
      line={`${count} cases verify public routes, restaurant catalogue sanitisation, the four-app launcher catalogue, schema.org structured data, sitemap generation and the integration with the legal suites.`}
      run={{ label: "Run Phase 27 Battery", running: `Running ${count} Tests...` }}
      summary={
        report && (
          <StatStrip label="Phase 27 results">
            <StatCard label="Total Tests" value={String(totalTests)} lines={["6 Specialized Test Groups"]} />
            <StatCard
              label="Passed"
              value={String(passedCount)}
              lines={[`${Math.round((passedCount / totalTests) * 100)}% Verification Pass Rate`]}
              tone="paid"
            />
            <StatCard
              label="Failed"
              value={String(failedCount)}
              lines={[failedCount ? "Failures Detected" : "Zero Regressions"]}
              tone={failedCount ? "due" : "plain"}
            />
            <StatCard
              label="Status"
              value={failedCount ? "NEEDS ATTENTION" : "100% PASS"}
              lines={[`Timestamp: ${new Date(report.timestamp).toLocaleTimeString()}`]}
            />
          </StatStrip>
        )
      }
      search={{ placeholder: "Search tests by ID, title, or details..." }}
      statuses={{
        all: `All (${totalTests})`,
        passed: `Passed (${passedCount})`,
        failed: `Failed (${failedCount})`,
      }}
      categories={{ label: "Group", names: phase27Groups }}
      heading={(shown) => `Displaying ${shown} tests`}
      lines={(report?.results ?? []).map(({ id, name, group, passed, details, error }) => ({
        id,
        title: name,
        category: group,
        passed,
        details: error ? `${details}\nError: ${error}` : details,
      }))}
      footer="Target: TC-27-01 to TC-27-60"
    />
  );
}
