import { Minus, Plus } from "lucide-react";
import { useRef, useState } from "react";
import { askForQuantity, isStrip, readQuantity } from "../../../shared/units.ts";
import { useScannerGuard } from "./NumberField.tsx";
import styles from "./QtyStepper.module.css";

interface QtyStepperProps {
  qty: number;
  /** What is counted; names the two keys: "Chakki Atta 5 kg". */
  label: string;
  onStep(step: 1 | -1): void;
  /** Stands for the bare number, until it is typed: "4 × ₹45". */
  text?: string;
  /** Lets a tap on the figure open it for typing. */
  onType?: ((qty: number) => void) | undefined;
  /** What it is sold by, pieces unless given; of a thing without a unit any part can be sold. */
  unit?: string | undefined;
  /** There is no more of it than this. */
  most?: number;
}

export function QtyStepper({ qty, label, onStep, text, onType, unit = "Pc", most }: QtyStepperProps) {
  return (
    <fieldset className={styles.stepper} aria-label={`Quantity of ${label}`}>
      <button type="button" className={styles.key} aria-label={`One less ${label}`} onClick={() => onStep(-1)}>
        <Minus size={16} aria-hidden />
      </button>
      {onType ? (
        <TypedQty qty={qty} text={text} label={label} unit={unit} onType={onType} />
      ) : (
        <output className={styles.qty}>{text ?? qty}</output>
      )}
      <button
        type="button"
        className={styles.key}
        aria-label={`One more ${label}`}
        disabled={most !== undefined && qty >= most}
        onClick={() => onStep(1)}
      >
        <Plus size={16} aria-hidden />
      </button>
    </fieldset>
  );
}

interface TypedQtyProps {
  qty: number;
  text?: string | undefined;
  label: string;
  unit: string;
  onType(qty: number): void;
}

/**
 * Counts when the field is left, by Enter or by going on: "1" on the way to "12" is no quantity. What can't be read stays
 * there in red, and the bill waits for it.
 */
function TypedQty({ qty, text = String(qty), label, unit, onType }: TypedQtyProps) {
  const [typed, setTyped] = useState<string>();
  const isGivenUp = useRef(false);
  const watchScanner = useScannerGuard({ value: typed ?? "", onChange: setTyped });
  const read = typed?.trim() ? readQuantity(typed, unit) : qty;
  const unread = read === undefined ? `${label}: ${askForQuantity(unit)}` : undefined;
  const finish = () => {
    if (read !== undefined || isGivenUp.current) setTyped(undefined);
    if (!isGivenUp.current && read !== undefined && read !== qty) onType(read);
    isGivenUp.current = false;
  };
  if (typed === undefined) {
    return (
      <button type="button" className={styles.qty} title="Type the quantity" onClick={() => setTyped(String(qty))}>
        {text}
      </button>
    );
  }
  return (
    <input
      className={styles.typed}
      aria-label={`How much ${label}`}
      // A phone's number keys have no "/".
      inputMode={isStrip(unit) ? "text" : "decimal"}
      autoComplete="off"
      autoFocus
      value={typed}
      onFocus={(event) => event.currentTarget.select()}
      aria-invalid={unread ? true : undefined}
      data-unread={unread}
      title={unread}
      onChange={(event) => setTyped(event.currentTarget.value)}
      onKeyDown={(event) => {
        watchScanner(event);
        if (event.isPropagationStopped() || (event.key !== "Enter" && event.key !== "Escape")) return;
        event.preventDefault();
        event.stopPropagation();
        isGivenUp.current = event.key === "Escape";
        event.currentTarget.blur();
      }}
      onBlur={finish}
    />
  );
}
