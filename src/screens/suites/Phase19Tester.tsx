import { Button } from "@mantine/core";
import { Smartphone } from "lucide-react";
import { phase19Cases, runPhase19Tests } from "../../engines/suites/mobileCompanion.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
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
      counts={
        report && {
          total: "TOTAL TESTS",
          passed: "PASSED",
          failed: "FAILED",
          more: [["PASS RATE", `${report.passPercentage}%`]],
        }
      }
      categories={{ label: "Category" }}
      search={{ placeholder: "Search tests...", exact: true }}
      lines={linesOf(report?.results, ({ category, message, details }) => ({
        category,
        details: `Status Message: ${message}${details === undefined ? "" : `\n${JSON.stringify(details, null, 2)}`}`,
      }))}
      unfold={{ show: "Details", hide: "Hide" }}
    />
  );
}
