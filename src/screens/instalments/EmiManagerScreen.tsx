/** Everything that the shop has sold on instalments: who is late, what came in this month, and the next payment. */
import { ActionIcon, Button } from "@mantine/core";
import { MessageCircle, Plus, Wallet } from "lucide-react";
import { useMemo, useState } from "react";
import { dmy } from "../../shared/days.ts";
import { formatInr, sumOf } from "../../shared/money.ts";
import { countOf } from "../../shared/words.ts";
import { IconTool } from "../../ui/kit/fields/IconTool.tsx";
import { InkKey } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { type Column, DataTable, rupeeColumn } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import {
  type EmiContract,
  type EmiOverdueEntry,
  isOpen,
  metricsOf,
  overdueOf,
  spanOfMonth,
} from "../../utils/emi/index.ts";
import { CollectInstallmentDialog } from "./CollectInstallmentDialog.tsx";
import { customerColumn } from "./deviceColumns.tsx";
import styles from "./Instalments.module.css";
import { KishtLine } from "./KishtLine.tsx";
import { remindOfInstallment } from "./messages.ts";
import { PlanForm, usePlanForm } from "./PlanForm.tsx";
import { PlanPanel } from "./PlanPanel.tsx";
import { endWord, nextOf, useContracts, useSearched } from "./useContracts.ts";

type Status = "ALL" | EmiContract["status"];

export default function EmiManagerScreen({ businessId, openView }: ViewProps) {
  const isNarrow = useNarrow();
  const contracts = useContracts(businessId);
  const overdue = useMemo(() => overdueOf(contracts), [contracts]);
  const [tab, setTab] = useState<"plans" | "late">("plans");
  const [status, setStatus] = useState<Status>("ALL");
  const isMeant = useMemo(
    () => (status === "ALL" ? undefined : (plan: EmiContract) => plan.status === status),
    [status],
  );
  const { search, setSearch, found } = useSearched(contracts, isMeant);
  const [openId, setOpenId] = useState<string>();
  const [paying, setPaying] = useState<{ contractId: string; installmentId: string }>();
  const [isAdding, setAdding] = useState(false);
  const form = usePlanForm();
  const toast = useToast(3500);

  const payNext = (plan: EmiContract) => {
    const next = nextOf(plan);
    if (next) setPaying({ contractId: plan.id, installmentId: next.id });
  };
  const open = contracts.find(({ id }) => id === openId);
  const payer = contracts.find(({ id }) => id === paying?.contractId);
  const lateOfOpen = overdue.find(({ contractId }) => contractId === openId);
  const shownIds = useMemo(() => new Set(found.map(({ id }) => id)), [found]);
  const tabs = (
    <Tabs<"plans" | "late">
      label="Plans"
      items={[
        { value: "plans", label: "All plans" },
        { value: "late", label: `Overdue (${overdue.length})` },
      ]}
      value={tab}
      onChange={setTab}
    />
  );
  const empty = search.trim() ? (
    <EmptyText hint="Naam, phone ya item se dhundein.">Aisa koi plan nahi mila</EmptyText>
  ) : (
    <EmptyText
      icon={<Wallet size={24} />}
      hint="Phone ya gaadi kisht par bechein: har mahine ki rakam turant dikhegi."
      actionLabel="+ New EMI"
      onAction={() => setAdding(true)}
    >
      Abhi koi EMI plan nahi hai
    </EmptyText>
  );

  return (
    <>
      <PageTools>
        {!isNarrow && tabs}
        {isNarrow ? (
          <ActionIcon aria-label="New EMI" onClick={() => setAdding(true)}>
            <Plus size={20} aria-hidden />
          </ActionIcon>
        ) : (
          <Button
            variant="subtle"
            color="gray"
            leftSection={<Plus size={18} aria-hidden />}
            onClick={() => setAdding(true)}
          >
            New EMI
          </Button>
        )}
      </PageTools>
      {isNarrow && tabs}
      <div className={styles.page}>
        <PlanFigures contracts={contracts} overdue={overdue} />
        <div className={styles.tools}>
          <SearchBox value={search} placeholder="Naam, phone ya item" onChange={setSearch} />
          {tab === "plans" && (
            <Chips<Status> label="Status" items={["ALL", "ACTIVE", "CLOSED"]} value={status} onChange={setStatus} />
          )}
        </div>
        {tab === "plans" ? (
          <DataTable
            label="Instalment plans"
            columns={planColumns(payNext)}
            rows={found}
            keyOf={({ id }) => id}
            selectedKey={openId}
            onOpen={({ id }) => setOpenId(id)}
            empty={empty}
          />
        ) : (
          <DataTable
            label="Overdue instalments"
            columns={lateColumns(setPaying)}
            rows={overdue.filter(({ contractId }) => shownIds.has(contractId))}
            keyOf={({ installmentId }) => installmentId}
            onOpen={({ contractId }) => setOpenId(contractId)}
            empty={<EmptyText>Koi kisht late nahi hai</EmptyText>}
          />
        )}
      </div>
      {open && (
        <PlanPanel
          businessId={businessId}
          contract={open}
          openView={openView}
          keys={
            lateOfOpen && (
              <InkKey icon={<MessageCircle size={18} aria-hidden />} onClick={() => remindOfInstallment(lateOfOpen)}>
                Reminder
              </InkKey>
            )
          }
          onCollect={(installmentId) => setPaying({ contractId: open.id, installmentId })}
          onClose={() => setOpenId(undefined)}
        />
      )}
      {payer && paying && (
        <CollectInstallmentDialog
          key={paying.installmentId}
          businessId={businessId}
          contract={payer}
          installmentId={paying.installmentId}
          method="CASH"
          chargesFine={false}
          server="leave out"
          invalidText="Kripya valid paid amount enter karein."
          onCollected={({ installmentNumber, receiptNumber }) => {
            toast.success(`Kisht #${installmentNumber} payment recorded! Receipt: ${receiptNumber}`);
            setPaying(undefined);
          }}
          onClose={() => setPaying(undefined)}
        />
      )}
      {isAdding && (
        <PlanForm
          businessId={businessId}
          openView={openView}
          form={form}
          title="New EMI"
          onCreated={({ assetName, monthlyInstallmentEmi }) =>
            toast.success(`EMI Contract for ${assetName} created! Monthly EMI: ${formatInr(monthlyInstallmentEmi)}`)
          }
          onClose={() => setAdding(false)}
        />
      )}
    </>
  );
}

interface PlanFiguresProps {
  contracts: readonly EmiContract[];
  overdue: readonly EmiOverdueEntry[];
}

function PlanFigures({ contracts, overdue }: PlanFiguresProps) {
  const { today } = useBusinessDay();
  const figures = useMemo(() => metricsOf(contracts, spanOfMonth(today.slice(0, 7))), [contracts, today]);
  return (
    <StatStrip label="Instalments" brief>
      <InkStat
        label={`${figures.overdueInstallmentsCount} kisht overdue`}
        amount={sumOf(overdue, ({ totalDueWithFine }) => totalDueWithFine)}
        parts={[
          ["Kisht", formatInr(figures.totalOverdueAmount)],
          ["Late fine", formatInr(sumOf(overdue, ({ openFine }) => openFine))],
        ]}
      />
      <StatCard
        label="Is mahine ki kisht"
        value={formatInr(figures.monthlyEmiCollectedThisMonth)}
        lines={[`of ${formatInr(figures.monthlyEmiExpectedThisMonth)} expected`]}
        tone={figures.monthlyEmiCollectedThisMonth > 0 ? "paid" : "plain"}
      />
      <StatCard
        label="Active plans"
        value={String(figures.totalActiveContracts)}
        lines={[`${contracts.length - figures.totalActiveContracts} closed`]}
      />
      <StatCard
        label="Diya hua paisa"
        value={formatInr(figures.totalFinancedCapital)}
        lines={[`${formatInr(figures.totalInterestEarned)} interest`]}
      />
    </StatStrip>
  );
}

const planColumns = (onCollect: (plan: EmiContract) => void): readonly Column<EmiContract>[] => [
  customerColumn,
  { key: "asset", label: "Bought", cell: ({ assetName }) => assetName },
  {
    key: "plan",
    label: "Kisht",
    width: "15rem",
    phone: "hidden",
    cell: ({ installments }) => (
      <span className={styles.plan}>
        <KishtLine states={installments.map(({ status }) => status)} />
        {installments.filter((part) => !isOpen(part)).length} of {installments.length} paid
      </span>
    ),
  },
  { key: "next", label: "Next due", tight: true, cell: (plan) => <NextDue plan={plan} /> },
  rupeeColumn("emi", "Per month", ({ monthlyInstallmentEmi }) => monthlyInstallmentEmi),
  rupeeColumn("balance", "Baaki", ({ remainingBalance }) => remainingBalance, "amount"),
  {
    key: "tools",
    label: "",
    width: "4.5rem",
    phone: "hidden",
    cell: (plan) =>
      plan.status === "ACTIVE" && (
        <RowTool label="Collect" hint="Collect Payment" of={plan.customerName} onClick={() => onCollect(plan)} />
      ),
  },
];

function NextDue({ plan }: { plan: EmiContract }) {
  const next = nextOf(plan);
  if (!next) return endWord(plan) ?? "Settled";
  const isLate = next.status === "OVERDUE";
  return (
    <span className={styles.next} data-late={isLate || undefined}>
      <span className={isLate ? styles.wide : undefined}>{dmy(next.dueDate)}</span>
      {isLate && <small>{countOf(next.daysOverdue, "day")} late</small>}
    </span>
  );
}

const lateColumns = (
  onCollect: (entry: Pick<EmiOverdueEntry, "contractId" | "installmentId">) => void,
): readonly Column<EmiOverdueEntry>[] => [
  customerColumn,
  { key: "asset", label: "Bought", phone: "hidden", cell: ({ assetName }) => assetName },
  { key: "number", label: "Kisht", tight: true, cell: ({ installmentNumber }) => `#${installmentNumber}` },
  {
    key: "late",
    label: "Late",
    tight: true,
    cell: ({ daysOverdue, dueDate }) => (
      <span className={styles.next} data-late="">
        <span className={styles.wide}>{dmy(dueDate)}</span>
        <small>{countOf(daysOverdue, "day")} late</small>
      </span>
    ),
  },
  rupeeColumn("base", "Kisht amount", ({ baseEmiAmount }) => baseEmiAmount),
  rupeeColumn("fine", "Late fine", ({ openFine }) => openFine),
  rupeeColumn("total", "Kul baaki", ({ totalDueWithFine }) => totalDueWithFine, "amount"),
  {
    key: "tools",
    label: "",
    tight: true,
    phone: "tools",
    cell: (entry) => (
      <span className={styles.keys}>
        <IconTool
          label="WhatsApp reminder"
          icon={MessageCircle}
          of={entry.customerName}
          onClick={() => remindOfInstallment(entry)}
        />
        <RowTool label="Collect" hint="Collect Payment" of={entry.customerName} onClick={() => onCollect(entry)} />
      </span>
    ),
  },
];
