import { Button } from "@mantine/core";
import { ArrowRight, ShieldCheck } from "lucide-react";
import { phase16Cases, runPhase16Tests } from "../../engines/suites/staffRoles.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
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
      summary={
        report && (
          <StatStrip label="Phase 16 results">
            <StatCard label="Total Tests" value={String(report.total)} />
            <StatCard label="Passed" value={String(report.passed)} tone="paid" />
            <StatCard label="Failed" value={String(report.failed)} tone={report.failed > 0 ? "due" : "plain"} />
            <StatCard label="Execution Time" value={`${report.durationMs} ms`} />
          </StatStrip>
        )
      }
      categories={{ label: "Category" }}
      lines={(report?.results ?? []).map(({ id, name, category, status, durationMs, error }) => ({
        id,
        title: name,
        category,
        passed: status === "PASS",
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
