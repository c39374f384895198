/** What the hub has done and how much it was used. */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import type { IntegrationAuditEntry, IntegrationUsageRecord } from "../../engines/integrations/index.ts";
import { dateTimeText, time12 } from "../../shared/days.ts";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import styles from "./Integrations.module.css";
import type { Hub } from "./useHub.ts";

const newestShown = 10;

interface NewestActivityProps {
  logs: readonly IntegrationAuditEntry[];
  onSeeAll(): void;
  children: ReactNode;
}

export const NewestActivity = ({ logs, onSeeAll, children }: NewestActivityProps) => (
  <aside className={styles.side} aria-label="Newest activity">
    <PageTitle section compact ruled title="Activity Logs">
      <Button variant="subtle" color="accent" onClick={onSeeAll}>
        See all
      </Button>
    </PageTitle>
    {logs.length === 0 && <EmptyText>Abhi tak kuch nahi hua</EmptyText>}
    {logs.slice(0, newestShown).map(({ id, details, providerId = "SYSTEM", action, timestamp, status }) => (
      <ListRow
        key={id}
        name={details}
        details={`${providerId} · ${action}`}
        amount={<time className={styles.time}>{time12(timestamp)}</time>}
        badge={status !== "SUCCESS" && <StateBadge tone="red">{status}</StateBadge>}
      />
    ))}
    {children}
  </aside>
);

export const ActivityLogs = ({ logs }: { logs: readonly IntegrationAuditEntry[] }) => (
  <section className={styles.records}>
    <PageTitle
      section
      title="Immutable Integration Audit Trail (Secrets Redacted)"
      line={`Total Entries: ${logs.length}`}
    />
    <DataTable
      label="Integration audit trail"
      columns={logColumns}
      rows={logs}
      keyOf={({ id }) => id}
      empty={<EmptyText>Abhi tak kuch nahi hua</EmptyText>}
    />
  </section>
);

const logColumns: readonly Column<IntegrationAuditEntry>[] = [
  { key: "time", label: "Timestamp", tight: true, phone: "time", cell: ({ timestamp }) => dateTimeText(timestamp) },
  { key: "action", label: "Action", tight: true, phone: "name", cell: ({ action }) => <b>{action}</b> },
  { key: "provider", label: "Provider", tight: true, cell: ({ providerId }) => providerId ?? "SYSTEM" },
  {
    key: "actor",
    label: "Actor",
    phone: "hidden",
    cell: ({ actorName, actorRole }) => `${actorName} (${actorRole})`,
  },
  {
    key: "status",
    label: "Status",
    tight: true,
    phone: "badge",
    cell: ({ status }) => <StateBadge tone={status === "SUCCESS" ? "green" : "red"}>{status}</StateBadge>,
  },
  { key: "details", label: "Details (Redacted)", cell: ({ details }) => details },
];

export const Usage = ({ stats, usage }: Pick<Hub, "stats" | "usage">) => (
  <section className={styles.records}>
    <StatStrip label="Usage this month">
      <StatCard label="API Calls Consumed (This Month)" value={stats.totalApiCalls.toLocaleString("en-IN")} />
      <StatCard
        label="WhatsApp & Email Messages"
        value={stats.totalMessages.toLocaleString("en-IN")}
        lines={["Direct via Meta & Google APIs"]}
      />
      <StatCard
        label="Storage Allocated for Backups"
        value={`${stats.totalStorageMb} MB`}
        lines={["Synced to Google Drive Root"]}
      />
    </StatStrip>
    <PageTitle section title="Provider-Specific Monthly Metering" />
    {usage.length === 0 && <EmptyText>Is mahine kuch istemal nahi hua</EmptyText>}
    {usage.map((record: IntegrationUsageRecord) => (
      <ListRow
        key={record.id}
        name={record.providerId}
        badge={<StateBadge>{record.providerId}</StateBadge>}
        details={`Month: ${record.month} · ${record.syncsCount} Syncs • ${record.messagesSentCount} Messages`}
        amount={`${record.apiCallsCount} API Calls`}
      />
    ))}
  </section>
);
