/*
 * Shows the latest changes to the legal records as a read-only table. The entries come from the
 * audit logger through useStore, tied to the same update event as the other tabs, and the columns
 * turn codes for action and role into words.
 */
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import {
  LEGAL_RECORDS_UPDATED_EVENT,
  type LegalAuditEntry,
  LegalAuditLogger,
} from "../../../utils/customerTrust/index.ts";
import { asWords } from "../states.ts";

const columns: readonly Column<LegalAuditEntry>[] = [
  { key: "timestamp", label: "When", tight: true, phone: "time", cell: ({ timestamp }) => rowTime(timestamp) },
  { key: "action", label: "What", phone: "name", cell: ({ action }) => asWords(action) },
  { key: "details", label: "Details", cell: ({ details }) => details },
  { key: "actor", label: "Who", cell: ({ actorName, actorRole }) => `${actorName} (${asWords(actorRole)})` },
];

export function AuditTab() {
  // The limit and the table's pageSize are both 60, so everything fetched fits on one page; change
  // the two together.
  const entries = useStore(() => LegalAuditLogger.getLogs({ limit: 60 }), LEGAL_RECORDS_UPDATED_EVENT);
  return (
    <Sheet>
      <DataTable
        label="Audit log"
        columns={columns}
        rows={entries}
        keyOf={({ id }) => id}
        pageSize={60}
        empty={<EmptyText>Nothing has been changed since the page was loaded.</EmptyText>}
      />
    </Sheet>
  );
}
