/*
 * Shows two kinds of drawer movement in one dialog: cash put in by hand, which can be filtered and
 * removed, and cash moved by the back office, where a tap opens the paper behind it. Both lists
 * are read through useStore, so no code here edits the rows after a removal. Removing takes two
 * steps: the delete button puts the entry into state, and the Confirm rendered for that entry
 * calls galla.remove.
 */
import { useState } from "react";
import { outsideMoney } from "../../engines/account/money.ts";
import { paperOf } from "../../engines/account/spending.ts";
import { formatInr } from "../../shared/money.ts";
import { rowTime } from "../../ui/kit/hooks/days.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../ui/kit/lists/ListRow.tsx";
import type { OpenView } from "../../ui/page/view.ts";
import { type CashInEntry, type CashInFilterMode, GallaCashInHistory } from "../../ui/shop/GallaCashInHistory.tsx";
import { DUKAN_STORE_UPDATED_EVENT } from "../../utils/dukanStoreEngine/index.ts";
import { gallaOf } from "./galla.ts";

interface GallaHistoryDialogProps {
  businessId: string;
  isRestaurant: boolean;
  openView: OpenView;
  onClose(): void;
}

/**
 * Limits the back-office rows only; the entries made by hand are passed on uncut.
 */
const linesShown = 30;

/** The cash put into the drawer by hand, and what the back office moved in it. */
export function GallaHistoryDialog({ businessId, isRestaurant, openView, onClose }: GallaHistoryDialogProps) {
  const galla = gallaOf(businessId, isRestaurant);
  const entries = useStore(galla.entries, galla.events);
  const moved = useStore(() => {
    // Other purses are filtered out before sorting and cutting. The rows are therefore the latest
    // 30 cash movements, not whatever cash happens to be among the latest 30 of every purse.
    const cash = outsideMoney(businessId).filter(({ purse }) => purse === "CASH");
    return cash.toSorted((a, b) => (a.createdAt < b.createdAt ? 1 : -1)).slice(0, linesShown);
  }, DUKAN_STORE_UPDATED_EVENT);
  // The filter mode and the custom day are only held here; GallaCashInHistory gets the full list
  // of entries together with them.
  const [mode, setMode] = useState<CashInFilterMode>("ALL");
  const [day, setDay] = useState("");
  // The entry waiting for a yes or no; undefined means that no question is open. An id that is no
  // longer in entries finds nothing, so no question appears for it.
  const [leaving, setLeaving] = useState<CashInEntry>();
  return (
    <>
      <Dialog title="Galla Cash-In" width={720} onClose={onClose}>
        {entries.length + moved.length === 0 && <EmptyText>Galla mein abhi koi cash-in nahi hai</EmptyText>}
        <GallaCashInHistory
          entries={entries}
          filterMode={mode}
          onChangeFilterMode={setMode}
          customDate={day}
          onChangeCustomDate={setDay}
          onDelete={(entryId) => setLeaving(entries.find(({ id }) => id === entryId))}
        />
        {moved.length > 0 && (
          <section>
            <PageTitle
              section
              compact
              title="Back office se galla mein"
              line="Kharid, voucher aur jama jo cash mein hue"
            />
            {moved.map(({ id, createdAt, text, amount, purpose }) => (
              <ListRow
                key={id}
                name={text}
                details={rowTime(createdAt)}
                amount={formatInr(amount)}
                amountTone={amount < 0 ? "due" : "paid"}
                onClick={() => openView(paperOf(purpose))}
              />
            ))}
          </section>
        )}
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
            // Clearing the state afterwards closes the question only, and the history dialog stays
            // open behind it.
            galla.remove(leaving.id);
            setLeaving(undefined);
          }}
        />
      )}
    </>
  );
}
