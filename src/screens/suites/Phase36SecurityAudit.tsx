import { ShieldCheck } from "lucide-react";
import { Phase36TestSuite } from "../../engines/suites/securityAudit.ts";
import { nowMs } from "../../shared/clock.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import { timedLines } from "./groupedLines.ts";

const { count, groups } = Phase36TestSuite;
const tabs = {
  "Authentication & Sessions": "1. Auth & Sessions",
  "Authorization & RBAC": "2. RBAC & Privileges",
  "Multi-Tenant Isolation": "3. Multi-Tenant & IDOR",
  "Input & Injection Security": "4. Injection & SSRF",
  "Financial & Commerce Safety": "5. POS & Financial",
  "Webhook & Cryptography": "6. Webhooks & Crypto",
  "Privacy & Compliance": "7. Privacy & Posture",
};

export default function Phase36SecurityAudit() {
  const suite = useSuite(Phase36TestSuite.runAllTests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title={`Phase 36 Authoritative Test Suite (${count}/${count})`}
      badges={
        <>
          <StateBadge>Phase 36 Certification</StateBadge>
          <StateBadge>Application Security Hardening & Attack-Surface Audit</StateBadge>
        </>
      }
      line="Exhaustive verification of authentication lifecycle, session rotation, RBAC boundary enforcement, multi-tenant IDOR protection, prototype pollution, SSRF mitigation, financial math integrity, and timing-safe cryptography."
      run={{ label: `Run All ${count} Tests`, running: "Auditing System..." }}
      download={{ label: "Export JSON", fileName: () => `phase36-security-hardening-report-${nowMs()}.json` }}
      summary={
        report && (
          <StatStrip label="Phase 36 results">
            <StatCard label="Total Audited" value={`${report.totalTests} Tests`} />
            <StatCard
              label="Passed Assertions"
              value={`${report.passedCount} (${Math.round((100 * report.passedCount) / report.totalTests)}%)`}
              tone="paid"
            />
            <StatCard label="Failed Tests" value={report.failedCount} tone={report.failedCount > 0 ? "due" : "plain"} />
            <StatCard label="Execution Duration" value={`${report.durationMs}ms`} />
          </StatStrip>
        )
      }
      categories={{ label: "Group", all: `All (${count})`, names: groups, labels: tabs }}
      search={{
        placeholder: "Filter tests by ID (e.g. TC-36-05) or keywords (e.g. session, SSRF, prototype, payment)...",
        exact: true,
      }}
      unfold={{ show: "Details", hide: "Hide" }}
      lines={timedLines(report, ({ group, passed, durationMs, errorMessage }) => [
        `Status: ${passed ? "PASSED" : "FAILED"}`,
        `Execution Time: ${durationMs} ms`,
        `Group: ${group}`,
        errorMessage,
      ])}
      empty={{
        before: "Phase 36 Security Audit Ready",
        icon: <ShieldCheck size={24} />,
        hint: `Run all ${count} tests across the seven attack surfaces and verification categories.`,
        startLabel: "Start Comprehensive Audit",
      }}
    />
  );
}
