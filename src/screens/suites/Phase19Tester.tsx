import { Button } from "@mantine/core";
import { Smartphone } from "lucide-react";
import { phase19Cases, runPhase19Tests } from "../../engines/suites/mobileCompanion.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase19View({ openView }: ViewProps) {
  return <Phase19Tester onGoToMobileApp={() => openView("android-mobile")} />;
}

const count = phase19Cases.length;

export function Phase19Tester({ onGoToMobileApp }: { onGoToMobileApp?(): void }) {
  const suite = useSuite(runPhase19Tests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Android Mobile App Foundation Test Suite"
      badges={
        <>
          <StateBadge>Phase 19 Verification</StateBadge> <StateBadge>{count} Test Cases</StateBadge>
        </>
      }
      line="Verifying Android client architecture, secure Keystore storage, session restoration, multi-branch scoping, authoritative POS calculation, hardware, and regression safety."
      run={{ label: `Run ${count} Tests`, running: "Executing Suite..." }}
      tools={
        onGoToMobileApp && (
          <Button variant="default" leftSection={<Smartphone size={18} aria-hidden />} onClick={onGoToMobileApp}>
            Open Mobile App
          </Button>
        )
      }
      summary={
        report && (
          <StatStrip label="Phase 19 results">
            <StatCard label="TOTAL TESTS" value={String(report.total)} />
            <StatCard label="PASSED" value={String(report.passed)} tone="paid" />
            <StatCard label="FAILED" value={String(report.failed)} tone={report.failed > 0 ? "due" : "plain"} />
            <StatCard label="PASS RATE" value={`${report.passPercentage}%`} />
          </StatStrip>
        )
      }
      categories={{ label: "Category" }}
      search={{ placeholder: "Search tests...", exact: true }}
      lines={(report?.results ?? []).map(({ id, title, category, passed, message, durationMs, details }) => ({
        id,
        title,
        category,
        passed,
        time: `${durationMs}ms`,
        details: `Status Message: ${message}${details === undefined ? "" : `\n${JSON.stringify(details, null, 2)}`}`,
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
    />
  );
}
