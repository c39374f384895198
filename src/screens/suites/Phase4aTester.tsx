import { runPhase4aTests } from "../../engines/suites/onboarding.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { time12 } from "../../shared/days.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { linesOf, SuiteBanner, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { auditLogsStore } from "../../utils/onboardingEngine/index.ts";
import styles from "./suites.module.css";

/** Opened from the developer mode only; it shows the audit trail as it stands at each drawing. */
export default function Phase4aTester() {
  const suite = useSuite(runPhase4aTests);
  const results = suite.report ?? [];
  const { passed, total } = countPassed(results.map((result) => result.passed));
  const isWhole = passed === total;
  return (
    <SuiteFrame
      suite={suite}
      title="Client Onboarding & Setup Audit Suite"
      badges={
        <>
          <StateBadge>Phase 4A Verification Suite</StateBadge>
          <StateBadge>Automated Test Engine</StateBadge>
        </>
      }
      line="Executes real-time verification tests covering Resumable State, Idempotent Completion, Tenant Isolation Boundaries, Asset File Validation, and Audit Logging."
      run={{ label: "Run All Phase 4A Verification Tests", running: "Run All Phase 4A Verification Tests" }}
      summary={
        suite.report && (
          <SuiteBanner
            good={isWhole}
            title={`${passed} / ${total} Tests Passed${isWhole ? " (100% Pass Rate)" : ""}`}
            line={isWhole && "All Phase 4A Client Onboarding rules & security boundaries verified green."}
            aside={isWhole && "SYSTEM READY"}
          />
        )
      }
      heading="Verification Test Matrix"
      lines={linesOf(results, ({ testName, message, durationMs }) => ({
        id: testName,
        shownId: null,
        title: `${testName} (${durationMs}ms)`,
        time: "",
        message,
      }))}
      empty={{
        before: 'Click "Run All Phase 4A Verification Tests" above to execute real-time state engine checks.',
      }}
    >
      <PageTitle
        section
        title={`System Audit Trail Records (${auditLogsStore.length})`}
        badge={<StateBadge>Real-Time Audit Stream</StateBadge>}
      />
      <ol className={styles.trail}>
        {auditLogsStore.map(({ id, action, timestamp, details, businessId, actorEmail }) => (
          <li key={id}>
            <b>{action}</b> <time dateTime={timestamp}>{time12(timestamp)}</time>
            <p>{details}</p>
            <p>
              <span>ID: {id}</span> <span>Tenant: {businessId}</span> <span>Actor: {actorEmail}</span>
            </p>
          </li>
        ))}
      </ol>
    </SuiteFrame>
  );
}
