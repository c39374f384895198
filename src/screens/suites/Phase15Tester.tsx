import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { phase15TestCases, runPhase15Tests } from "../../engines/suites/hardware.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase15View({ openView }: ViewProps) {
  return <Phase15Tester onOpenHardwareManager={() => openView("hardware")} />;
}

const count = phase15TestCases.length;

export function Phase15Tester({ onOpenHardwareManager }: { onOpenHardwareManager?(): void }) {
  const suite = useSuite(runPhase15Tests);
  const { report } = suite;
  const verdicts = new Map(report?.results.map((result) => [result.id, result]));
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 15 Master Test Suite"
      badges={<StateBadge>Printer & Hardware Foundation</StateBadge>}
      line={`${count} Automated Regression & Hardware Abstraction Test Cases (Thermal 58/80mm, A4, Scanners, Cash Drawers, RBAC, IDOR).`}
      run={{ label: `Run All ${count} Tests`, running: "Executing Test Engine..." }}
      tools={
        onOpenHardwareManager && (
          <Button variant="default" leftSection={<Printer size={18} aria-hidden />} onClick={onOpenHardwareManager}>
            Open Hardware Manager
          </Button>
        )
      }
      counts={
        report && {
          total: "Total Test Cases",
          passed: "Passed",
          failed: "Failed",
          more: [["Execution Duration", `${report.durationMs} ms`]],
        }
      }
      categories={{ label: "Category" }}
      lines={phase15TestCases.map(({ id, name, category, description }) => {
        const { status = "READY", durationMs, error } = verdicts.get(id) ?? {};
        return {
          id,
          title: name,
          category,
          word: status,
          message: description,
          ...(status !== "READY" && { passed: status === "PASS", time: `${durationMs}ms` }),
          ...(error && { details: `Error: ${error}` }),
        };
      })}
    />
  );
}
