import { CircleCheck, CircleX, Globe } from "lucide-react";
import { phase24Cases, runPhase24Tests } from "../../engines/suites/customDomains.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = phase24Cases.length;

export default function Phase24CommerceTester() {
  const suite = useSuite(runPhase24Tests);
  const rows = suite.report ?? [];
  const { total, passed, failed } = countPassed(rows.map(({ status }) => status === "PASSED"));
  return (
    <SuiteFrame
      suite={suite}
      title="Custom Domains & White-Label Test Suite"
      badges={
        <>
          <StateBadge>Phase 24 Core Verification</StateBadge>{" "}
          <StateBadge>
            <CircleCheck size={14} aria-hidden /> {count} Test Invariants
          </StateBadge>
        </>
      }
      line="Verifies custom domains with their DNS TXT challenge, domain routing and white-label branding."
      run={{ label: "Run Complete Suite", running: `Running ${count} Invariant Tests...` }}
      summary={
        rows.length > 0 && (
          <StatStrip label="Phase 24 results">
            <StatCard label="Total Invariants" value={String(total)} />
            <StatCard
              label="Passed"
              tone="paid"
              value={
                <>
                  <CircleCheck size={18} aria-hidden /> {passed}
                </>
              }
            />
            <StatCard
              label="Failed"
              tone={failed > 0 ? "due" : "plain"}
              value={
                <>
                  <CircleX size={18} aria-hidden /> {failed}
                </>
              }
            />
            <StatCard
              label="Total Execution"
              value={`${rows.reduce((sum, { durationMs }) => sum + durationMs, 0)} ms`}
            />
          </StatStrip>
        )
      }
      categories={{ label: "Filter Category:" }}
      lines={linesOf(rows, ({ id, category, status, durationMs, message, details }) => ({
        category,
        word: status,
        message,
        details: [
          "// Invariant Verification Details:",
          details ?? message,
          `Category: ${category} | Duration: ${durationMs}ms | Invariant ID: ${id}`,
        ].join("\n"),
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
      empty={{
        before: "Domain invariants are ready to run",
        icon: <Globe size={24} />,
        hint: `Press "Run Complete Suite" above to run all ${count} tests.`,
        startLabel: "Start Test Suite",
      }}
    />
  );
}
