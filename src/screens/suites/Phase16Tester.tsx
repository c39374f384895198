import { Button } from "@mantine/core";
import { ArrowRight, ShieldCheck } from "lucide-react";
import { phase16Cases, runPhase16Tests } from "../../engines/suites/staffRoles.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase16View({ openView }: ViewProps) {
  return <Phase16Tester onGoToStaffManager={() => openView("staff")} />;
}

const count = phase16Cases.length;

export function Phase16Tester({ onGoToStaffManager }: { onGoToStaffManager?(): void }) {
  const suite = useSuite(runPhase16Tests);
  const { report } = suite;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 16 Test Suite"
      badges={<StateBadge>{count} Automated Test Cases (TC-16-01 to TC-16-35)</StateBadge>}
      line="Automated regression & verification of Staff Profiles, RBAC Boundaries, Scoping, IDOR, and Tenant Isolation"
      run={{ label: "Run All Tests", running: `Running ${count} Tests...` }}
      tools={
        onGoToStaffManager && (
          <Button variant="default" rightSection={<ArrowRight size={18} aria-hidden />} onClick={onGoToStaffManager}>
            Go to Staff Manager
          </Button>
        )
      }
      counts={
        report && {
          total: "Total Tests",
          passed: "Passed",
          failed: "Failed",
          more: [["Execution Time", `${report.durationMs} ms`]],
        }
      }
      categories={{ label: "Category" }}
      lines={linesOf(report?.results, ({ category, status, durationMs, error }) => ({
        category,
        word: status,
        time: `${durationMs} ms`,
        message: error,
      }))}
      empty={{
        before: "Phase 16 Test Suite Ready",
        icon: <ShieldCheck size={24} />,
        hint: `Click the button below to trigger automated verification across all ${count} test cases spanning RBAC boundaries, scoping, and lifecycle security.`,
        startLabel: "Execute Phase 16 Test Suite",
      }}
    />
  );
}
