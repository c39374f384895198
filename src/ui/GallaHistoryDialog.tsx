import { useState } from "react";
import { todayKey } from "../shared/days.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../utils/dukanStoreEngine/index.ts";
import { Dialog } from "./Dialog.tsx";
import { EmptyText } from "./EmptyText.tsx";
import { type CashInFilterMode, GallaCashInHistory } from "./GallaCashInHistory.tsx";
import { useStore } from "./useStore.ts";

/** A retail counter's cash-in entries in a layer of their own. */
export function GallaHistoryDialog({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const entries = useStore(() => DukanStoreEngine.getState(businessId).moneyInEntries, DUKAN_STORE_UPDATED_EVENT);
  const [mode, setMode] = useState<CashInFilterMode>("ALL");
  const [day, setDay] = useState(todayKey);
  return (
    <Dialog title="Galla Cash-In" width={720} onClose={onClose}>
      {entries.length === 0 && <EmptyText>Galla mein abhi koi cash-in nahi hai</EmptyText>}
      <GallaCashInHistory
        entries={entries}
        filterMode={mode}
        onChangeFilterMode={setMode}
        customDate={day}
        onChangeCustomDate={setDay}
        onDelete={(entryId) => DukanStoreEngine.deleteGallaMoneyIn(entryId, businessId)}
      />
    </Dialog>
  );
}
