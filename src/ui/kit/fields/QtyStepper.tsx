import { Minus, Plus } from "lucide-react";
import { useRef, useState } from "react";
import { parseAmount } from "../../../shared/money.ts";
import { asNumberText, useScannerGuard } from "./NumberField.tsx";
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
  /** Sold by weight, length or volume: three decimals. */
  byMeasure?: boolean | undefined;
  /** There is no more of it than this. */
  most?: number;
}

export function QtyStepper({ qty, label, onStep, text, onType, byMeasure, most }: QtyStepperProps) {
  return (
    <fieldset className={styles.stepper} aria-label={`Quantity of ${label}`}>
      <button type="button" className={styles.key} aria-label={`One less ${label}`} onClick={() => onStep(-1)}>
        <Minus size={16} aria-hidden />
      </button>
      {onType ? (
        <TypedQty qty={qty} text={text} label={label} decimals={byMeasure ? 3 : 0} onType={onType} />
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
  decimals: number;
  onType(qty: number): void;
}

/** Counts when the field is left, by Enter or by going on: "1" on the way to "12" is no quantity. */
function TypedQty({ qty, text = String(qty), label, decimals, onType }: TypedQtyProps) {
  const [typed, setTyped] = useState<string>();
  const isGivenUp = useRef(false);
  const watchScanner = useScannerGuard({ value: typed ?? "", onChange: setTyped });
  const finish = () => {
    setTyped(undefined);
    if (!isGivenUp.current && typed?.match(/\d/) && parseAmount(typed) !== qty) onType(parseAmount(typed));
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
      inputMode="decimal"
      autoComplete="off"
      autoFocus
      value={typed}
      onFocus={(event) => event.currentTarget.select()}
      onChange={(event) => setTyped(asNumberText(event.currentTarget.value, decimals))}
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
