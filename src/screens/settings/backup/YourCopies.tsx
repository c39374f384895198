import { Button } from "@mantine/core";
import { Database, FileSpreadsheet, FolderOpen } from "lucide-react";
import { useRef, useState } from "react";
import type { BackupSummary } from "../../../engines/backup/index.ts";
import { groupIndian, sumOf } from "../../../shared/money.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Backup.module.css";
import type { Backups } from "./useBackups.ts";
import { sizeText, whenText } from "./words.ts";

export function YourCopies({ backups }: { backups: Backups }) {
  const { backups: copies, may, opened, work } = backups;
  const picker = useRef<HTMLInputElement>(null);
  const [leaving, setLeaving] = useState<BackupSummary>();
  const isFile = opened && !copies.some(({ backupId }) => opened.sourceName.endsWith(backupId));
  return (
    <section>
      <PageTitle section compact ruled title="Your copies" line="On this device only, newest first">
        <Button
          variant="subtle"
          color="gray"
          disabled={!!work}
          leftSection={<FolderOpen size={18} aria-hidden />}
          onClick={() => picker.current?.click()}
        >
          Open a backup file
        </Button>
        <input
          ref={picker}
          type="file"
          hidden
          accept=".json,.xlsx"
          aria-label="Backup file"
          onChange={(event) => {
            const [file] = event.currentTarget.files ?? [];
            if (file) void backups.openFile(file);
            event.currentTarget.value = ""; // so that the same file can be picked again
          }}
        />
      </PageTitle>
      <div className={styles.list}>
        {isFile && (
          <ListRow
            selected
            icon={<FileSpreadsheet size={20} aria-hidden />}
            name={opened.sourceName}
            details={`${opened.shopName} · ${whenText(opened.exportedAt)}`}
            badge={<StateBadge tone="blue">Opened</StateBadge>}
            tools={<RowTool label="Close" hint={`Close ${opened.sourceName}`} onClick={backups.close} />}
          />
        )}
        {copies.map((copy, at) => {
          const when = whenText(copy.createdAt);
          const records = groupIndian(sumOf(Object.values(copy.recordCounts), Number));
          return (
            <ListRow
              key={`${copy.backupId} ${at}`}
              icon={<Database size={20} aria-hidden />}
              name={when}
              details={`${records} records · ${sizeText(copy.sizeBytes)}`}
              badge={at === 0 && <StateBadge tone="green">Newest</StateBadge>}
              selected={opened?.sourceName.endsWith(copy.backupId) ?? false}
              onClick={() => void backups.inspect(copy)}
              tools={
                <>
                  {may.export && (
                    <RowTool label="Download" hint={`Download ${when}`} onClick={() => void backups.download(copy)} />
                  )}
                  {may.delete && <RowTool label="Trash" hint={`Delete ${when}`} onClick={() => setLeaving(copy)} />}
                </>
              }
            />
          );
        })}
      </div>
      {copies.length === 0 && !isFile && (
        <EmptyText icon={<Database size={24} />} hint="“Back up stock” puts the first one here.">
          No copies on this device yet
        </EmptyText>
      )}
      {leaving && (
        <Confirm
          title={`Are you sure you want to delete backup snapshot ${leaving.backupId}?`}
          message={`The copy of ${whenText(leaving.createdAt)} will be gone.`}
          confirmLabel="Delete"
          danger
          onConfirm={async () => {
            await backups.remove(leaving);
            setLeaving(undefined);
          }}
          onCancel={() => setLeaving(undefined)}
        />
      )}
    </section>
  );
}
