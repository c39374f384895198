import { Button, TextInput } from "@mantine/core";
import { Pencil } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { QtyStepper } from "../kit/fields/QtyStepper.tsx";
import styles from "./OrderLine.module.css";

interface OrderLineProps {
  name: string;
  qty: number;
  unitPrice: number;
  /** Between the name and the note: "Full · ₹260", "₹245 / Packet". */
  details?: ReactNode;
  note?: string | undefined;
  /** Shows two decimals always. */
  paise?: boolean;
  onStep(step: 1 | -1): void;
  /** The quantity can be typed, in the `unit` that the thing is sold by. */
  onQty?(typed: number): void;
  unit?: string | undefined;
  /** Each operation given can be used; a tap on the line opens its fields. */
  onPrice?(typed: string): void;
  onNote?(note: string): void;
  onPortion?(): void;
  portionLabel?: string;
}

/** One line of a bill or order: what, how many, how much; price, portion and note one tap further. */
export function OrderLine(props: OrderLineProps) {
  const [isOpen, setOpen] = useState(false);
  const canEdit = props.onPrice || props.onNote || props.onPortion;
  const words = (
    <>
      <span className={styles.name} translate="no">
        {props.name}
      </span>
      <span className={styles.details}>
        {props.details}
        {props.note && (
          <b className={styles.note} translate="no">
            {" "}
            · {props.note}
          </b>
        )}
      </span>
    </>
  );
  return (
    <div className={styles.frame}>
      <div className={styles.line}>
        {canEdit ? (
          <button type="button" className={styles.words} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
            {words}
          </button>
        ) : (
          <div className={styles.words}>{words}</div>
        )}
        <QtyStepper qty={props.qty} label={props.name} onStep={props.onStep} onType={props.onQty} unit={props.unit} />
        <span className={styles.amount} data-paise={props.paise || undefined}>
          {formatInr(props.qty * props.unitPrice, props.paise ? "paise" : "auto")}
        </span>
      </div>
      {canEdit && isOpen && <LineFields {...props} />}
    </div>
  );
}

function LineFields({ name, unitPrice, note, onPrice, onNote, onPortion, portionLabel }: OrderLineProps) {
  const [price, setPrice] = useState(String(unitPrice));
  return (
    <div className={styles.fields}>
      {onPrice && (
        <MoneyField
          ariaLabel={`Price of ${name}`}
          value={price}
          onChange={(typed) => {
            setPrice(typed);
            onPrice(typed);
          }}
        />
      )}
      {onPortion && (
        <Button variant="default" leftSection={<Pencil size={16} aria-hidden />} onClick={onPortion}>
          {portionLabel ?? "Half / Full"}
        </Button>
      )}
      {onNote && (
        <TextInput
          className={styles.noteField}
          aria-label={`Note for ${name}`}
          placeholder="Note: less spicy, Jain..."
          value={note ?? ""}
          onChange={(event) => onNote(event.currentTarget.value)}
        />
      )}
    </div>
  );
}
