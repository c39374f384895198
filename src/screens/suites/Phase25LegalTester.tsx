import { phase25Cases, tryPhase25 } from "../../engines/suites/legalPolicies.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const categories: Readonly<Record<string, string>> = {
  ROUTING_ACCESS: "Policy Catalog & Routing",
  METADATA_CONTENT: "Metadata & Content",
  PLACEHOLDER_REPLACEMENT: "Placeholders",
  LIFECYCLE_VERSIONING: "Versioning & Lifecycle",
  CHECKOUT_CONSENT: "Checkout Consent",
  DATA_DELETION: "Data Deletion",
  AUDIT_SECURITY: "Audit & Security",
};

const count = phase25Cases.length;

export default function Phase25LegalTester() {
  const suite = useSuite(tryPhase25, { delayMs: 150, startsItself: true });
  const results = suite.report?.results ?? [];
  const { total, passed, failed, rate } = countPassed(results.map((result) => result.passed));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 25: Legal, Policy & Compliance Test Harness"
      badges={<StateBadge>{count} Tests</StateBadge>}
      line="Automated regression & verification of legal routing, versioning, checkout consent gates, and data retention."
      run={{ label: "Run Full Test Suite", running: `Running ${count} Tests...` }}
      summary={
        <StatStrip label="Phase 25 results">
          <StatCard label="Total Test Cases" value={String(total)} />
          <StatCard label="Passed Invariants" value={String(passed)} tone="paid" />
          <StatCard label="Failed Invariants" value={String(failed)} tone={failed > 0 ? "due" : "plain"} />
          <StatCard label="Compliance Pass Rate" value={`${rate}%`} />
        </StatStrip>
      }
      heading={(shown) => `Executing Suite: ${shown} Tests Displayed · Authoritative Execution`}
      search={{ placeholder: "Search tests by TC ID, name, keyword...", exact: true }}
      categories={{ label: "Category", all: "All Tests", names: Object.values(categories) }}
      lines={linesOf(results, ({ category, message }) => ({ category: categories[category], message }))}
    />
  );
}
