/** The collections desk: how well dues come in, what is to be expected, and whom to call first. */
import { ActionIcon, Button, Menu } from "@mantine/core";
import { CalendarClock, Download } from "lucide-react";
import { useState } from "react";
import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import {
  agingNames,
  type CollectionsAnalytics,
  type PeriodComparison,
  type ReceivablesPeriod,
  receivablesEngine,
} from "../../../engines/receivables/index.ts";
import { SALES_UPDATED_EVENT } from "../../../engines/sales/index.ts";
import { dayMs, nowIso } from "../../../shared/clock.ts";
import { toLocalDateKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { ShareBar } from "../../../ui/kit/figures/ShareBar.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { downloadText } from "../../../ui/page/download.ts";
import { ChartBox, TwinBars } from "../../../ui/reports/charts.tsx";
import { PeriodBar } from "../../../ui/reports/PeriodBar.tsx";
import { ReportFrame, ReportTool } from "../../../ui/reports/ReportFrame.tsx";
import { DunningConfigModal } from "../dues/DunningConfigModal.tsx";
import type { KhataActor } from "../parties/types.ts";
import { type DuesDeed, DuesLayer } from "./DuesLayer.tsx";
import { overdueTable, queueTable, topCustomersTable } from "./duesTables.tsx";
import { type QueueCriteria, QueueFilters } from "./QueueFilters.tsx";

interface ReceivablesAnalyticsScreenProps {
  businessId: string;
  businessName: string;
  actorUser: KhataActor;
}

const periods: readonly { value: ReceivablesPeriod; label: string }[] = [
  { value: "TODAY", label: "Today" },
  { value: "THIS_WEEK", label: "This Week" },
  { value: "THIS_MONTH", label: "This Month" },
  { value: "LAST_MONTH", label: "Last Month" },
  { value: "THIS_QUARTER", label: "This Quarter" },
  { value: "THIS_YEAR", label: "This Year" },
  { value: "LAST_YEAR", label: "Last Year" },
];

type Tab = "OVERVIEW" | "QUEUE";
const events = `${KHATA_EVENTS} ${SALES_UPDATED_EVENT}`;

export function ReceivablesAnalyticsScreen({ businessId, businessName, actorUser }: ReceivablesAnalyticsScreenProps) {
  const [preset, setPreset] = useState<ReceivablesPeriod>("THIS_MONTH");
  const [tab, setTab] = useState<Tab>("OVERVIEW");
  const [criteria, setCriteria] = useState<QueueCriteria>({ search: "", riskLevel: "ALL", priorityLevel: "ALL" });
  const [deed, setDeed] = useState<DuesDeed>();
  const [isDunning, setDunning] = useState(false);
  const { start, end } = receivablesEngine.resolveReceivablesPeriod(preset);
  const dates = spanText(toLocalDateKey(start), toLocalDateKey(end));
  const tables = useStore(() => {
    if (tab === "QUEUE") return { queue: receivablesEngine.getCollectionQueue(businessId, filterOf(criteria)) };
    return {
      customers: receivablesEngine.getTopOutstandingCustomers(businessId, 10),
      invoices: receivablesEngine.getTopOverdueInvoices(businessId, 10),
    };
  }, events);

  return (
    <>
      <ReportFrame<Tab>
        name="Receivables Analytics"
        shopName={businessName}
        dates={dates}
        tabs={{
          items: [
            { value: "OVERVIEW", label: "Overview" },
            { value: "QUEUE", label: "Collection Queue" },
          ],
          value: tab,
          onChange: setTab,
        }}
        tools={
          <>
            <ReportTool icon={CalendarClock} label="Dunning" onClick={() => setDunning(true)} />
            <ExportMenu businessId={businessId} />
          </>
        }
        period={
          tab === "OVERVIEW" ? (
            <PeriodBar
              presets={periods}
              usual={5}
              value={{ preset, startDate: "", endDate: "" }}
              onChange={(chosen) => setPreset(chosen.preset)}
              dates={dates}
            />
          ) : (
            <QueueFilters value={criteria} onChange={setCriteria} />
          )
        }
        figures={tab === "OVERVIEW" && <Figures businessId={businessId} preset={preset} />}
        tables={
          tables.queue
            ? [queueTable(tables.queue, setDeed)]
            : [topCustomersTable(tables.customers, setDeed), overdueTable(tables.invoices, setDeed)]
        }
      >
        {tab === "OVERVIEW" && <Trend businessId={businessId} preset={preset} />}
      </ReportFrame>
      {deed && (
        <DuesLayer
          businessId={businessId}
          businessName={businessName}
          actorUser={actorUser}
          deed={deed}
          onClose={() => setDeed(undefined)}
        />
      )}
      {isDunning && <DunningConfigModal businessId={businessId} onClose={() => setDunning(false)} />}
    </>
  );
}

const filterOf = ({ search, riskLevel, priorityLevel }: QueueCriteria) => ({
  search,
  ...(riskLevel !== "ALL" && { riskLevel }),
  ...(priorityLevel !== "ALL" && { priorityLevel }),
});

interface PeriodProps {
  businessId: string;
  preset: ReceivablesPeriod;
}

const signed = (change: number, text: string): string => `${change > 0 ? "+" : change < 0 ? "−" : ""}${text}`;

function Figures({ businessId, preset }: PeriodProps) {
  const { current, changes } = useStore(
    (): PeriodComparison => receivablesEngine.compareCollectionPeriods(businessId, preset),
    events,
  );
  const forecast = useStore(() => receivablesEngine.forecastCollections(businessId), events);
  const { collectionsChange: more, collectionsPctChange: percent } = changes;
  return (
    <>
      <InkStat
        label="Collected"
        amount={current.totalCollected}
        parts={[
          ["Credit sales", formatInr(current.totalCreditSales)],
          ["Collection rate", `${current.collectionRate}%`],
          ["DSO", `${Math.round(current.dso)} days`],
        ]}
      />
      <StatCard
        label="vs the period before"
        value={signed(more, `${Math.abs(percent)}%`)}
        lines={[signed(more, formatInr(Math.abs(more)))]}
        tone={more > 0 ? "paid" : more < 0 ? "due" : "plain"}
      />
      <StatCard
        label="Overdue"
        value={formatInr(current.totalOverdue)}
        lines={[`${current.overdueRate}% of ${formatInr(current.totalOutstanding)}`]}
        tone={current.totalOverdue > 0 ? "due" : "plain"}
      />
      <StatCard
        label="Expected in 7 days"
        value={formatInr(forecast.expectedCollections7Days, "whole")}
        lines={[`30 days: ${formatInr(forecast.expectedCollections30Days, "whole")}`]}
      />
      <StatCard
        label="Days to collect"
        value={Math.round(current.averageDaysToCollect) || "–"}
        lines={[countsText(current)]}
      />
    </>
  );
}

const countsText = ({ invoiceCounts: counts }: CollectionsAnalytics): string =>
  `${counts.open + counts.partial + counts.overdue} open, ${counts.paid} paid`;

function Trend({ businessId, preset }: PeriodProps) {
  const { start, end } = receivablesEngine.resolveReceivablesPeriod(preset);
  // A single day in seven parts would bear the same date seven times.
  const parts = Math.min(7, Math.ceil((end.getTime() - start.getTime()) / dayMs));
  const points = useStore(() => receivablesEngine.getCollectionTrend(businessId, preset, parts), events);
  const aging = useStore(() => receivablesEngine.getAgingDistribution(businessId), events);
  return (
    <>
      {points.some(({ invoiceAmount, collectedAmount }) => invoiceAmount + collectedAmount > 0) && (
        <ChartBox title="Udhaar and collections" legend={{ before: "Credit sales", now: "Collected" }}>
          <TwinBars
            names={{ before: "Credit sales", now: "Collected" }}
            height={180}
            bars={points.map(({ label, invoiceAmount, collectedAmount }) => ({
              label,
              before: invoiceAmount,
              now: collectedAmount,
            }))}
          />
        </ChartBox>
      )}
      {aging.totalOutstanding > 0 && (
        <ShareBar
          title={`Age of ${formatInr(aging.totalOutstanding)} outstanding`}
          shares={Object.entries(agingNames).map(([field, name]) => {
            const { amount, customerCount } = aging[field as keyof typeof agingNames];
            const who = countOf(customerCount, "customer");
            return { name, amount, text: `${formatInr(amount)}, ${who}`, tone: field === "current" ? "open" : "late" };
          })}
        />
      )}
    </>
  );
}

const exportsOf = {
  Receivables: receivablesEngine.exportReceivablesCsv,
  Aging_Report: receivablesEngine.exportAgingReportCsv,
  Customer_Risk: receivablesEngine.exportCustomerRiskCsv,
};

const ExportMenu = ({ businessId }: { businessId: string }) => (
  <Menu position="bottom-end">
    <Menu.Target>
      {useNarrow() ? (
        <ActionIcon aria-label="Export CSV">
          <Download size={20} aria-hidden />
        </ActionIcon>
      ) : (
        <Button variant="subtle" color="gray" leftSection={<Download size={18} aria-hidden />}>
          Export CSV
        </Button>
      )}
    </Menu.Target>
    <Menu.Dropdown>
      {Object.entries(exportsOf).map(([name, textOf]) => (
        <Menu.Item
          key={name}
          onClick={() => downloadText(`${name}_${businessId}_${nowIso().slice(0, 10)}.csv`, textOf(businessId))}
        >
          {name.replace("_", " ")}
        </Menu.Item>
      ))}
    </Menu.Dropdown>
  </Menu>
);
