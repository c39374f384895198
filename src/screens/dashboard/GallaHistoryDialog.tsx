import { useState } from "react";
import { todayKey } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { type CashInEntry, type CashInFilterMode, GallaCashInHistory } from "../../ui/shop/GallaCashInHistory.tsx";
import { gallaOf } from "./galla.ts";

interface GallaHistoryDialogProps {
  businessId: string;
  isRestaurant: boolean;
  onClose(): void;
}

/** The cash put into the drawer. */
export function GallaHistoryDialog({ businessId, isRestaurant, onClose }: GallaHistoryDialogProps) {
  const galla = gallaOf(businessId, isRestaurant);
  const entries = useStore(galla.entries, galla.events);
  const [mode, setMode] = useState<CashInFilterMode>("ALL");
  const [day, setDay] = useState(todayKey);
  const [leaving, setLeaving] = useState<CashInEntry>();
  return (
    <>
      <Dialog title="Galla Cash-In" width={720} onClose={onClose}>
        {entries.length === 0 && <EmptyText>Galla mein abhi koi cash-in nahi hai</EmptyText>}
        <GallaCashInHistory
          entries={entries}
          filterMode={mode}
          onChangeFilterMode={setMode}
          customDate={day}
          onChangeCustomDate={setDay}
          onDelete={(entryId) => setLeaving(entries.find(({ id }) => id === entryId))}
        />
      </Dialog>
      {leaving && (
        <Confirm
          danger
          title={`Remove ${formatInr(leaving.amount)} cash-in?`}
          // Unlike an expense it does not pass through the recycle bin.
          message="Yeh entry Galla se hat jayegi aur wapas nahi aayegi."
          confirmLabel="Remove"
          onCancel={() => setLeaving(undefined)}
          onConfirm={() => {
            galla.remove(leaving.id);
            setLeaving(undefined);
          }}
        />
      )}
    </>
  );
}
