import { Trash2 } from "lucide-react";
import { formatInr } from "../../shared/money.ts";
import { rowTime } from "../../ui/kit/hooks/days.ts";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import type { RecycleBinEntry } from "../../utils/dukanStoreEngine/index.ts";
import { isKeptForGood } from "../../utils/dukanStoreEngine/recycleBinRules.ts";
import styles from "./BillsRegister.module.css";
import type { Corrections } from "./useCorrections.tsx";

export function RecycleBin({
  entries,
  corrections,
}: {
  entries: readonly RecycleBinEntry[];
  corrections: Corrections;
}) {
  if (!entries.length) {
    return (
      <EmptyText icon={<Trash2 size={24} />} hint="Jo hatayein, woh yahan milega aur wapas aa sakta hai.">
        Recycle Bin khaali hai
      </EmptyText>
    );
  }
  return (
    <VirtualList items={entries} keyOf={({ id }) => id} label="Recycle Bin" rowHeight={50}>
      {(entry) => (
        <ListRow
          name={entry.title}
          beside={entry.subtitle}
          details={`Trash: ${entry.deletedBy}`}
          time={rowTime(entry.deletedAt)}
          amount={formatInr(entry.amount)}
          tools={
            <span className={styles.binTools}>
              <RowTool
                label="Restore"
                hint={`Restore ${entry.title}`}
                onClick={() => corrections.restoreEntry(entry)}
              />
              {/* Bills stay for good, so that no sale can be made to vanish. */}
              {!isKeptForGood(entry) && (
                <RowTool
                  label="Delete"
                  hint={`Permanently delete ${entry.title}`}
                  onClick={() => corrections.eraseEntry(entry)}
                />
              )}
            </span>
          }
        />
      )}
    </VirtualList>
  );
}
