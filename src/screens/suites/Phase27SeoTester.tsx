import { Phase27TestSuite, phase27Groups } from "../../engines/suites/publicWebsite.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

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
      counts={
        report && {
          total: ["Total Tests", "6 Specialized Test Groups"],
          passed: ["Passed", `${Math.round((passedCount / totalTests) * 100)}% Verification Pass Rate`],
          failed: ["Failed", failedCount ? "Failures Detected" : "Zero Regressions"],
          more: [
            [
              "Status",
              failedCount ? "NEEDS ATTENTION" : "100% PASS",
              `Timestamp: ${new Date(report.timestamp).toLocaleTimeString()}`,
            ],
          ],
        }
      }
      search={{ placeholder: "Search tests by ID, title, or details..." }}
      statuses={{
        all: `All (${totalTests})`,
        passed: `Passed (${passedCount})`,
        failed: `Failed (${failedCount})`,
      }}
      categories={{ label: "Group", names: phase27Groups }}
      heading={(shown) => `Displaying ${shown} tests`}
      lines={linesOf(report?.results, ({ group, details, error }) => ({
        category: group,
        details: error ? `${details}\nError: ${error}` : details,
      }))}
      footer="Target: TC-27-01 to TC-27-60"
    />
  );
}
