import { Trash2 } from "lucide-react";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { DukanStoreEngine, type RecycleBinEntry } from "../../../utils/dukanStoreEngine/index.ts";

interface DishRecycleBinProps {
  businessId: string;
  /** The dishes in the shop's recycle bin, the last deleted first. */
  entries: readonly RecycleBinEntry[];
  say(text: string): unknown;
  onClose(): void;
}

export function DishRecycleBin({ businessId, entries, say, onClose }: DishRecycleBinProps) {
  const restore = ({ id, title }: RecycleBinEntry) => {
    restSpot();
    if (DukanStoreEngine.restoreFromRecycleBin(id, businessId)) say(`Restored "${title}" back to live menu!`);
  };
  const remove = ({ id }: RecycleBinEntry) => {
    restSpot();
    DukanStoreEngine.permanentlyDeleteFromRecycleBin(id, businessId);
  };
  return (
    <Dialog title={`Deleted Menu Dishes · Recycle Bin (${entries.length})`} width={640} onClose={onClose}>
      {entries.length === 0 && <EmptyText icon={<Trash2 />}>No deleted menu dishes in Recycle Bin.</EmptyText>}
      {entries.map((entry) => (
        <ListRow
          key={entry.id}
          name={entry.title}
          details={`${entry.subtitle} · Deleted by ${entry.deletedBy}`}
          tools={
            <>
              <RowTool label="Restore" hint={`Restore ${entry.title}`} onClick={() => restore(entry)} />
              <RowTool
                label="Permanent Delete"
                hint={`Permanent Delete ${entry.title}`}
                onClick={() => remove(entry)}
              />
            </>
          }
        />
      ))}
    </Dialog>
  );
}
