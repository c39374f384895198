/** The cart before it goes to the kitchen: plates, a name, wishes, and the one button that sends it. */

import { CircleAlert, Trash2 } from "lucide-react";
import { useEffect, useRef } from "react";
import { sumInWords } from "../../shared/bill.ts";
import { formatInr } from "../../shared/money.ts";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { QtyStepper } from "../../ui/kit/fields/QtyStepper.tsx";
import { QuickNotes } from "../../ui/kit/fields/QuickNotes.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { Sheet } from "../../ui/kit/layers/Sheet.tsx";
import styles from "./CartSheet.module.css";
import { type CartLine, estimateOf, portionWords } from "./cart.ts";
import type { TableDesk, TableState } from "./TableDesk.ts";

interface CartSheetProps {
  state: TableState;
  menu: NonNullable<TableState["menu"]>;
  desk: TableDesk;
}

export function CartSheet({ state, menu, desk }: CartSheetProps) {
  const { cart, sending, message, isEditing } = state;
  const orderable = new Set(menu.menu.filter(({ isAvailable }) => isAvailable).map(({ id }) => id));
  const estimate = estimateOf(cart, menu.restaurant.gst);
  const words = {
    "": isEditing ? "Save Edited Order" : "Place Order (5m Editable)",
    SENDING: "Saving Order...",
    AGAIN: "Sending again...",
  };
  return (
    <Sheet
      title={`Review Order · ${menu.table.label || menu.table.id}`}
      subtitle={`Order sends directly to ${menu.restaurant.name || "the"} Kitchen`}
      onClose={() => desk.showCart(false)}
      footer={
        <TotalsBox label="Estimated Bill Total" note={sumInWords(estimate)} total={estimate.total}>
          <MainButton busy={sending !== ""} disabled={cart.length === 0} onClick={desk.send}>
            {words[sending]}
          </MainButton>
        </TotalsBox>
      }
    >
      {message && <Message text={message} />}
      {sending === "AGAIN" && (
        <p className={styles.note} role="status">
          The line broke while your order was on its way. We are sending it again; it will be cooked only once.
        </p>
      )}
      {menu.table.status === "BILL_PRINTED" && (
        <p className={styles.note}>
          Your bill is printed already. You can still order: the waiter will bring a new bill with these dishes.
        </p>
      )}
      <fieldset className={styles.order} disabled={sending !== ""} aria-label="Your order">
        {cart.length === 0 && (
          <p className={styles.empty}>
            {isEditing
              ? "The kitchen still has your order. To cancel all of it, please tell the waiter."
              : "Your cart is empty. Menu se dishes chunein."}
          </p>
        )}
        {cart.map((line) => (
          <Line
            key={`${line.dishId} ${line.portion}`}
            line={line}
            isOut={!orderable.has(line.dishId)}
            onChange={(more) => desk.change(line, more)}
          />
        ))}
        <Guest guest={state.guest} onChange={desk.describe} />
      </fieldset>
    </Sheet>
  );
}

/** Brought into sight, because the button that was pressed stands at the other end. */
function Message({ text }: { text: string }) {
  const box = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    box.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <p ref={box} className={styles.message} role="alert">
      <CircleAlert size={18} aria-hidden />
      {text}
    </p>
  );
}

function Line({ line, isOut, onChange }: { line: CartLine; isOut: boolean; onChange(more: number): void }) {
  return (
    <div className={styles.line}>
      <div className={styles.words}>
        <b>{line.name}</b>
        <span>
          {portionWords[line.portion]} · {formatInr(line.unitPrice)}
        </span>
        {isOut && <em>Out of stock, please remove</em>}
      </div>
      <QtyStepper qty={line.qty} label={line.name} onStep={onChange} />
      <button
        type="button"
        className={styles.remove}
        title="Remove item"
        aria-label={`Remove item ${line.name}`}
        onClick={() => onChange(-line.qty)}
      >
        <Trash2 size={18} aria-hidden />
      </button>
    </div>
  );
}

const wishes = ["Less Spicy", "No Onion / Garlic", "Extra Butter", "Jain"];

function Guest({ guest, onChange }: { guest: TableState["guest"]; onChange: TableDesk["describe"] }) {
  const { name, phone, note } = guest;
  return (
    <div className={styles.guest}>
      <label>
        Your Name (Optional)
        <input
          value={name}
          placeholder="e.g. Asha"
          autoComplete="given-name"
          maxLength={80}
          onChange={(event) => onChange({ name: event.currentTarget.value })}
        />
      </label>
      <label>
        Mobile Number (Optional)
        <input
          type="tel"
          value={phone}
          placeholder="10-digit Mobile"
          autoComplete="tel-national"
          maxLength={20}
          onChange={(event) => onChange({ phone: event.currentTarget.value })}
        />
      </label>
      <div className={styles.wishes}>
        <label htmlFor="cooking-note">Cooking Instructions (Optional)</label>
        <QuickNotes notes={wishes} onAdd={(wish) => onChange({ note: note ? `${note}, ${wish}` : wish })} />
        <input
          id="cooking-note"
          value={note}
          placeholder="e.g. Make it less spicy, serve water..."
          maxLength={240}
          onChange={(event) => onChange({ note: event.currentTarget.value })}
        />
      </div>
    </div>
  );
}
