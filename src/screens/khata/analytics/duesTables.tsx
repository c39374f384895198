/** The lists of the collections desk; every line leads to a call, a promise, a reminder or the money. */
import { ActionIcon, Menu } from "@mantine/core";
import { EllipsisVertical } from "lucide-react";
import type { CollectionQueueEntry, CustomerRiskProfile, OverdueInvoice } from "../../../engines/receivables/index.ts";
import { dmy } from "../../../shared/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { type ReportColumn, reportTable } from "../../../ui/reports/reportTable.ts";
import { PriorityBadge, RiskBadge } from "../receivables/badges.tsx";
import styles from "./Analytics.module.css";
import type { DuesDeed } from "./DuesLayer.tsx";

type Open = (deed: DuesDeed) => void;
type Person = Pick<CustomerRiskProfile, "customerId" | "customerName" | "customerCode" | "outstandingAmount">;

const deeds: readonly { kind: DuesDeed["kind"]; label: string; hint: string }[] = [
  { kind: "remind", label: "Yaad dilayein", hint: "Send Payment Reminder" },
  { kind: "note", label: "Note", hint: "Log Collection Note" },
  { kind: "promise", label: "Promise", hint: "Record Promise to Pay" },
  { kind: "collect", label: "Collect", hint: "Collect Payment" },
];

function DuesTools({ of, onOpen }: { of: string; onOpen(kind: DuesDeed["kind"]): void }) {
  if (!useNarrow()) {
    return (
      <span className={styles.tools}>
        {deeds.map(({ kind, label, hint }) => (
          <RowTool key={kind} label={label} hint={hint} of={of} onClick={() => onOpen(kind)} />
        ))}
      </span>
    );
  }
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon aria-label={`Actions ${of}`}>
          <EllipsisVertical size={20} aria-hidden />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        {deeds.map(({ kind, hint }) => (
          <Menu.Item key={kind} onClick={() => onOpen(kind)}>
            {hint}
          </Menu.Item>
        ))}
      </Menu.Dropdown>
    </Menu>
  );
}

const toolsColumn = <T extends Person>(onOpen: Open): ReportColumn<T> => ({
  key: "tools",
  label: "Actions",
  phone: "tools",
  value: () => "",
  cell: (person) => <DuesTools of={person.customerName} onOpen={(kind) => onOpen({ kind, person })} />,
});

const customerColumn = <T extends Person & { mobile?: string }>(): ReportColumn<T> => ({
  key: "customer",
  label: "Customer",
  phone: "name",
  value: ({ customerName }) => customerName,
  cell: ({ customerName, customerCode, mobile }) => (
    <NameCell isOwnName name={customerName}>
      {[customerCode, mobile].filter(Boolean).join(" · ")}
    </NameCell>
  ),
});

const moneyColumn = <T extends Person>(): ReportColumn<T> => ({
  key: "open",
  label: "Outstanding",
  rupees: true,
  phone: "amount",
  value: ({ outstandingAmount }) => outstandingAmount,
});

const lateText = ({ daysOverdueMax: days, overdueInvoiceCount: count }: CustomerRiskProfile | CollectionQueueEntry) =>
  days > 0 ? `${days} din, ${count} bill` : "Time par";

export const queueTable = (queue: readonly CollectionQueueEntry[], onOpen: Open) =>
  reportTable<CollectionQueueEntry>({
    name: "Collection Queue",
    rows: queue,
    keyOf: ({ id }) => id,
    columns: [
      {
        key: "priority",
        label: "Priority",
        value: ({ priorityLevel }) => priorityLevel,
        cell: ({ priorityLevel }) => <PriorityBadge level={priorityLevel} />,
      },
      customerColumn(),
      moneyColumn(),
      { key: "overdue", label: "Overdue", rupees: true, phone: "hidden", value: ({ overdueAmount }) => overdueAmount },
      { key: "late", label: "Late", tight: true, value: lateText },
      {
        key: "risk",
        label: "Risk",
        phone: "hidden",
        value: ({ riskLevel }) => riskLevel,
        cell: ({ riskLevel }) => <RiskBadge level={riskLevel} />,
      },
      { key: "next", label: "Next", phone: "hidden", value: nextStep },
      toolsColumn(onOpen),
    ],
    empty: "Nobody to call",
    hint: "Customers who owe money stand here, the most urgent first.",
  });

function nextStep({ pendingPromise, nextFollowUpDate, lastFollowUpDate }: CollectionQueueEntry): string {
  if (pendingPromise) return `Promised ${dmy(pendingPromise.promiseDate)}`;
  if (nextFollowUpDate) return `Follow up ${dmy(nextFollowUpDate)}`;
  return lastFollowUpDate ? `Spoke ${dmy(lastFollowUpDate)}` : "–";
}

export const topCustomersTable = (customers: readonly CustomerRiskProfile[], onOpen: Open) =>
  reportTable<CustomerRiskProfile>({
    name: "Top Outstanding Customers",
    rows: customers,
    keyOf: ({ customerId }) => customerId,
    columns: [
      customerColumn(),
      moneyColumn(),
      { key: "overdue", label: "Overdue", rupees: true, phone: "hidden", value: ({ overdueAmount }) => overdueAmount },
      { key: "late", label: "Late", tight: true, value: lateText },
      {
        key: "limit",
        label: "Limit used",
        number: true,
        phone: "hidden",
        value: ({ creditLimit, creditUtilizationPct }) => (creditLimit > 0 ? `${creditUtilizationPct}%` : "–"),
      },
      {
        key: "risk",
        label: "Risk",
        phone: "badge",
        value: ({ riskLevel }) => riskLevel,
        cell: ({ riskLevel, riskReasons }) => (
          <span title={riskReasons.join("\n")}>
            <RiskBadge level={riskLevel} />
          </span>
        ),
      },
      toolsColumn(onOpen),
    ],
    empty: "Nobody owes anything",
  });

export const overdueTable = (invoices: readonly OverdueInvoice[], onOpen: Open) =>
  reportTable<OverdueInvoice>({
    name: "Top Overdue Invoices",
    rows: invoices,
    keyOf: ({ invoiceId }) => invoiceId,
    columns: [
      {
        key: "number",
        label: "Invoice #",
        phone: "beside",
        value: ({ invoiceNumber }) => invoiceNumber,
      },
      customerColumn(),
      { key: "due", label: "Due Date", tight: true, value: ({ dueDate }) => dmy(dueDate) },
      { key: "late", label: "Late", value: ({ daysOverdue }) => `${daysOverdue} din` },
      moneyColumn(),
      {
        key: "risk",
        label: "Risk",
        phone: "badge",
        value: ({ riskLevel }) => riskLevel,
        cell: ({ riskLevel }) => <RiskBadge level={riskLevel} />,
      },
      {
        ...toolsColumn<OverdueInvoice>(onOpen),
        cell: (invoice) => (
          <DuesTools of={invoice.invoiceNumber} onOpen={(kind) => onOpen({ kind, person: invoice, invoice })} />
        ),
      },
    ],
    empty: "No bill is late",
  });
