import { Button } from "@mantine/core";
import { useState } from "react";
import { type AiAuditEntry, clearAiAuditLogs } from "../../engines/assistant/index.ts";
import { dateTimeText } from "../../shared/days.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./Assistant.module.css";

const statusOf = ({ isBlocked, blockReason, actionType, actionStatus }: AiAuditEntry): string => {
  if (isBlocked) return `BLOCKED: ${blockReason || "Security Policy"}`;
  return actionType ? `${actionType} (${actionStatus || "PROPOSED"})` : "Read-Only Query";
};

const columns: readonly Column<AiAuditEntry>[] = [
  { key: "time", label: "Timestamp", phone: "time", tight: true, cell: ({ timestamp }) => dateTimeText(timestamp) },
  { key: "intent", label: "Intent", cell: ({ intent }) => intent.replaceAll("_", " ") },
  {
    key: "query",
    label: "Query",
    phone: "name",
    cell: ({ queryText }) => (
      <span className={styles.query} title={queryText}>
        {queryText}
      </span>
    ),
  },
  { key: "source", label: "Source Engine", cell: ({ sourceDataRef }) => sourceDataRef || "Core Engine" },
  { key: "status", label: "Action / Status", cell: statusOf },
];

export function AuditTrail({ businessId, entries }: { businessId: string; entries: readonly AiAuditEntry[] }) {
  const [isClearing, setClearing] = useState(false);
  return (
    <section className={styles.sheet}>
      <PageTitle
        section
        title="AI Query & Action Audit Log"
        line="Full security transparency log. All API keys and private auth credentials strictly redacted."
      >
        <Button variant="default" disabled={entries.length === 0} onClick={() => setClearing(true)}>
          Clear Audit Trail
        </Button>
      </PageTitle>
      <DataTable
        label="Audit log"
        columns={columns}
        rows={entries}
        keyOf={({ id }) => id}
        empty={<EmptyText>No AI audit events recorded yet.</EmptyText>}
      />
      {isClearing && (
        <Confirm
          danger
          title="Clear Audit Trail?"
          message={`${entries.length} noted questions and actions are deleted for good.`}
          confirmLabel="Clear Audit Trail"
          onCancel={() => setClearing(false)}
          onConfirm={() => {
            clearAiAuditLogs(businessId);
            setClearing(false);
            return undefined;
          }}
        />
      )}
    </section>
  );
}
