import { Button } from "@mantine/core";
import { ArrowRight, CircleCheck, CircleX, MessageCircle } from "lucide-react";
import { phase18CaseCount as count, runPhase18Tests } from "../../engines/suites/whatsapp.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useSuite } from "../../ui/kit/hooks/useSuite.ts";
import { linesOf, SuiteFrame } from "../../ui/kit/layers/SuiteFrame.tsx";
import type { ViewProps } from "../../ui/page/view.ts";

export default function Phase18View({ openView }: ViewProps) {
  return <Phase18Tester onGoToWhatsAppManager={() => openView("whatsapp")} />;
}

export function Phase18Tester({ onGoToWhatsAppManager }: { onGoToWhatsAppManager?(): void }) {
  const suite = useSuite(runPhase18Tests);
  const { report } = suite;
  const isGood = report?.failed === 0;
  return (
    <SuiteFrame
      suite={suite}
      title="Phase 18 Test Suite"
      badges={<StateBadge>{count} Automated Test Cases (TC-18-01 to TC-18-35)</StateBadge>}
      line="WhatsApp Business Integration, Multi-Tenant Segregation, Vault Token Safety, Opt-In/Opt-Out, Queue, Webhooks & Zero Financial Side-Effects."
      run={{ label: "Run Phase 18 Suite", running: `Executing ${count} Tests...` }}
      tools={
        onGoToWhatsAppManager && (
          <Button variant="default" rightSection={<ArrowRight size={18} aria-hidden />} onClick={onGoToWhatsAppManager}>
            Open WhatsApp Manager
          </Button>
        )
      }
      summary={
        report && (
          <StatStrip label="Phase 18 results">
            <StatCard
              label="Test Suite Status"
              value={
                <>
                  {isGood ? <CircleCheck size={18} aria-hidden /> : <CircleX size={18} aria-hidden />}{" "}
                  {isGood ? "100% PASS" : `${report.failed} FAILED`}
                </>
              }
              tone={isGood ? "paid" : "due"}
            />
            <StatCard label="Passed Cases" value={`${report.passed} / ${report.total}`} />
            <StatCard label="Pass Percentage" value={`${report.passPercentage}%`} />
            <StatCard label="Execution Duration" value={`${report.durationMs} ms`} />
          </StatStrip>
        )
      }
      categories={{ label: "Filter by Domain:" }}
      lines={linesOf(report?.results, ({ category, message }) => ({ category, message }))}
      empty={{
        before: "Phase 18 Test Engine Ready",
        icon: <MessageCircle size={24} />,
        hint: `Click "Run Phase 18 Suite" to execute all ${count} authoritative test cases covering WhatsApp Business integration, Meta Cloud API adapter, Opt-In tracking, and historical immutability.`,
      }}
    />
  );
}
