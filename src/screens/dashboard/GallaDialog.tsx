/** The cash drawer: what lies in it, cash put into it, and its emptying in the evening. */

import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useId, useState } from "react";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import type { GuardedAction } from "../../ui/staff/usePinGate.tsx";
import { whenSaved } from "../../utils/documents/index.ts";
import styles from "./Dashboard.module.css";
import { gallaOf } from "./galla.ts";

interface GallaDialogProps {
  businessId: string;
  isRestaurant: boolean;
  /** Only the owner empties the drawer. */
  canClear: boolean;
  onHistory(): void;
  onGuarded(action: GuardedAction): void;
  onClose(): void;
}

/**
 * Adding cash happens at once in putIn, while clear only hands a PIN-guarded action to the parent.
 * Both write through the object gallaOf picks for the shop or restaurant, then wait for whenSaved
 * before telling whether this device has kept the change.
 */
export function GallaDialog({ businessId, isRestaurant, canClear, ...on }: GallaDialogProps) {
  // The submit button sits in the dialog's footer, outside the form element, so this id ties the
  // two together.
  const formId = useId();
  const galla = gallaOf(businessId, isRestaurant);
  // Subscribed to the galla's own events, so the subtitle follows changes made to the drawer while
  // the dialog is open.
  const balance = useStore(galla.balance, galla.events);
  const toast = useToast(3200);
  const { isBusy, error, save } = useSaving();
  const [typed, setTyped] = useState("");
  const [reason, setReason] = useState("");
  // Worked out anew on each render. The button label, the check and the stored entry share this
  // rounded figure, so what is shown is what gets added.
  const amount = roundRupee(parseAmount(typed));

  const putIn = async (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    const why = reason.trim() || "Added Cash from Pocket into Galla";
    // Returning the sentence ends the callback before galla.add, so a zero or negative amount
    // writes nothing. A write that this device has not kept returns no sentence: the cash is
    // already added, and only the toast changes.
    const isDone = await save(async () => {
      if (amount <= 0) return "Kitna cash dala? Kam se kam ₹1 likhein.";
      galla.add(amount, why);
      const { saved } = await whenSaved();
      if (saved) toast.success(`+${formatInr(amount)} "${why}" Galle Mein Add Ho Gaya!`);
      else toast.warning("Cash-in likh liya hai, par abhi is device par save nahi hua.");
    });
    // The dialog stays open, with the typed values in place, unless save reports that it is done.
    if (isDone) on.onClose();
  };

  const clear = () => {
    // Read at the click for the warning text. With a balance of ₹5,000 and ₹800 waiting, both
    // sentences appear; with 0 waiting the second is false and the filter drops it.
    const waiting = galla.waiting();
    on.onGuarded({
      title: "Clear Galla Cash",
      description: [
        `${formatInr(balance)} Galla se nikala gaya maana jayega. Drawer ₹0 se shuru hoga.`,
        waiting > 0 && `Staff ke ${formatInr(waiting)} bhi drawer mein hain, unke bill approve hona baaki hai.`,
      ]
        .filter(Boolean)
        .join(" "),
      confirmLabel: "Verify PIN & Clear",
      // The PIN goes into galla.clear itself, which returns the amount it cleared. The toast uses
      // that figure, since the balance in the description was taken before the PIN was typed.
      // Anything thrown on the way ends as an error toast.
      action: async (pin) => {
        try {
          const { clearedAmount } = galla.clear(pin);
          const { saved } = await whenSaved();
          if (saved) toast.success(`${formatInr(clearedAmount)} Galla se clear ho gaya.`);
          else toast.warning("Galla clear hua, par abhi is device par save nahi hua.");
        } catch (refusal) {
          toast.error(sentenceOf(refusal));
        }
      },
    });
  };

  return (
    <Dialog
      title="Galla Cash-In"
      subtitle={`Cash in drawer: ${formatInr(balance)}`}
      width={460}
      busy={isBusy}
      error={error}
      onClose={on.onClose}
      footer={
        <Button type="submit" form={formId} size="lg" fullWidth loading={isBusy}>
          Galle Mein Dalein{amount > 0 && ` (${formatInr(amount)})`}
        </Button>
      }
    >
      <form id={formId} className={styles.form} onSubmit={(event) => void putIn(event)} noValidate>
        <MoneyField label="Kitna Cash Dala (₹)" required autoFocus value={typed} onChange={setTyped} />
        <TextInput
          label="Kahan Se Aaya (Note)"
          placeholder="Added Cash from Pocket into Galla"
          value={reason}
          onChange={(event) => setReason(event.currentTarget.value)}
        />
        <div className={styles.tools}>
          <Button variant="subtle" color="accent" onClick={on.onHistory}>
            Cash-In History
          </Button>
          {canClear && (
            <Button variant="subtle" color="gray" onClick={clear}>
              Clear Galla
            </Button>
          )}
        </div>
      </form>
    </Dialog>
  );
}
