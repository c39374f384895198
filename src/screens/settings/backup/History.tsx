/*
 * Lists what was backed up and restored for one business, with a way back from finished restores.
 * Entries are read from the audit log on each render, and a lookup table turns each action into a
 * label and a badge colour. Going back is handed to the shared backups object with the entry's
 * restoreId; this list changes no data itself.
 */
import { History as Clock, Undo2 } from "lucide-react";
import { type BackupAuditEntry, getBackupAuditLogs } from "../../../engines/backup/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { Backups } from "./useBackups.ts";
import { whenText } from "./words.ts";

/**
 * The satisfies clause demands an entry for each action of the audit log, so a new action without
 * words here fails at type checking instead of breaking the row that looks it up. The second word
 * is the tone given to StateBadge.
 */
const words = {
  BACKUP_CREATED: ["Copy made", "green"],
  RESTORE_STARTED: ["Restore begun", "gray"],
  RESTORE_COMPLETED: ["Restored", "blue"],
  RESTORE_FAILED: ["Refused", "red"],
  RESTORE_ROLLED_BACK: ["Taken back", "yellow"],
} as const satisfies Record<BackupAuditEntry["action"], readonly [string, string]>;

export function History({ businessId, backups }: { businessId: string; backups: Backups }) {
  // Rows appear in the order and number the log returns; nothing is sorted or cut here.
  const entries = getBackupAuditLogs(businessId);
  // The way back is offered on a completed restore that carries a restoreId, because
  // inspectRollback needs that id to find the earlier books. Refused, begun and taken-back
  // restores get no button.
  return (
    <section>
      <PageTitle section compact ruled title="What was done" line="The last 500 backups and restores" />
      {entries.length === 0 && <EmptyText icon={<Clock size={24} />}>Nothing yet</EmptyText>}
      {entries.map(({ id, action, details, actorEmail, timestamp, restoreId }) => (
        <ListRow
          key={id}
          icon={action === "BACKUP_CREATED" ? <Clock size={20} aria-hidden /> : <Undo2 size={20} aria-hidden />}
          name={whenText(timestamp)}
          beside={actorEmail}
          details={details}
          badge={<StateBadge tone={words[action][1]}>{words[action][0]}</StateBadge>}
          tools={
            action === "RESTORE_COMPLETED" &&
            restoreId && (
              <RowTool
                label="Go back"
                hint={`Open the books from before ${whenText(timestamp)}`}
                onClick={() => void backups.inspectRollback(restoreId)}
              />
            )
          }
        />
      ))}
    </section>
  );
}
