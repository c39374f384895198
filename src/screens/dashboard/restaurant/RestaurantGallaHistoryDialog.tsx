import { useState } from "react";
import { todayKey } from "../../../shared/days.ts";
import { Dialog } from "../../../ui/Dialog.tsx";
import { EmptyText } from "../../../ui/EmptyText.tsx";
import { type CashInFilterMode, GallaCashInHistory } from "../../../ui/GallaCashInHistory.tsx";
import { useStore } from "../../../ui/useStore.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

/** Cash put into the restaurant's own drawer. */
export function RestaurantGallaHistoryDialog({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const entries = useStore(
    () => RestaurantOmniEngine.getState(businessId).gallaMoneyInEntries,
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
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
        onDelete={(entryId) => RestaurantOmniEngine.deleteGallaMoneyIn(businessId, entryId)}
      />
    </Dialog>
  );
}
