import { Bot, CircleCheck, CircleX } from "lucide-react";
import { phase21Cases, runPhase21Tests } from "../../engines/suites/assistant.ts";
import { countPassed } from "../../engines/suites/runCases.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";

const count = phase21Cases.length;

/** Runs by itself as soon as it opens. */
export default function Phase21Tester() {
  const suite = useSuite(runPhase21Tests, { startsItself: true });
  const { report } = suite;
  const results = report?.results ?? [];
  const { rate } = countPassed(results.map(({ passed }) => passed));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 21: AI & BI Automation Test Suite"
      badges={
        <StateBadge>
          <Bot size={14} aria-hidden /> {count} Automated Verification Tests
        </StateBadge>
      }
      line="Strict Verification: AI Gateway, Provider Abstraction, Multi-Tenant/Branch Isolation, RBAC Gating, Safe Actions & Prompt Defenses."
      run={{ label: "Re-Run Test Suite", running: `Running ${count} Tests...` }}
      summary={
        report && (
          <StatStrip label="Phase 21 results">
            <StatCard label="Total Tests Executed" value={String(report.total)} lines={["TC-21-01 to TC-21-40"]} />
            <StatCard
              label="Tests Passed"
              tone="paid"
              value={
                <>
                  <CircleCheck size={18} aria-hidden /> {report.passed}
                </>
              }
              lines={[`${rate}% Pass Rate`]}
            />
            <StatCard
              label="Tests Failed"
              tone={report.failed > 0 ? "due" : "plain"}
              value={
                <>
                  {report.failed > 0 && <CircleX size={18} aria-hidden />} {report.failed}
                </>
              }
              lines={[report.failed === 0 ? "Zero Regressions" : "Requires Investigation"]}
            />
          </StatStrip>
        )
      }
      categories={{ label: "Category Filter:", all: "ALL" }}
      lines={linesOf(results, ({ category, passed, error }) => ({
        category,
        word: passed ? "PASS" : "FAIL",
        message: error,
      }))}
    />
  );
}
