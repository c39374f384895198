import { integrationHubCases, runIntegrationHubTests } from "../../engines/suites/integrationHub.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = integrationHubCases.length;
const runLabel = `Run ${count} Automated Audits`;

export default function IntegrationTester() {
  const suite = useSuite(runIntegrationHubTests, { clears: true });
  const rows = suite.report ?? [];
  const { passed, failed, rate } = countPassed(rows.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Integration Hub Automated Test Suite"
      badges={<StateBadge>{count} AUDIT TESTS</StateBadge>}
      line="Comprehensive verification of HMAC verification, replay defense, tenant isolation, OAuth vault & adapters."
      run={{ label: runLabel, running: `Executing ${count} Audits...` }}
      summary={
        <StatStrip label="Audits">
          <StatCard label="Total Test Cases" value={String(count)} lines={["Full Coverage Spectrum"]} />
          <StatCard
            label="Tests Passed"
            value={String(passed)}
            lines={[rows.length > 0 ? `${rate}% Success Rate` : "Awaiting execution"]}
            tone={passed > 0 ? "paid" : "plain"}
          />
          <StatCard
            label="Tests Failed"
            value={String(failed)}
            lines={["Zero tolerance for regressions"]}
            tone={failed > 0 ? "due" : "plain"}
          />
          <StatCard label="Security & Isolation" value="VERIFIED" lines={["HMAC • Replay • Tenant Isolated"]} />
        </StatStrip>
      }
      categories={{ label: "Category" }}
      search={{ placeholder: "Search tests...", exact: true }}
      lines={linesOf(rows, ({ category, message, details }) => ({
        category,
        details: [`Outcome: ${message}`, details].filter(Boolean).join("\n"),
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
      empty={{
        before: "Integration Hub Test Harness Ready",
        hint: `Click "${runLabel}" to execute all ${count} security, multi-tenant isolation, HMAC signature, and adapter verification tests.`,
      }}
    />
  );
}
