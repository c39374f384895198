/*
 * Draws a minus key, the quantity and a plus key. It keeps no state: the number changes only when
 * the caller answers `onStep` with a new `qty`.
 */
import { Minus, Plus } from "lucide-react";
import styles from "./QtyStepper.module.css";

interface QtyStepperProps {
  qty: number;
  /** What is counted; names the two keys: "Chakki Atta 5 kg". */
  label: string;
  /**
   * Gets the difference, not the new quantity. No lower limit is kept here: at 0 the minus key
   * still sends -1.
   */
  onStep(step: 1 | -1): void;
  /** Stands for the bare number: "4 × ₹45". */
  text?: string;
}

export function QtyStepper({ qty, label, onStep, text }: QtyStepperProps) {
  return (
    <fieldset className={styles.stepper} aria-label={`Quantity of ${label}`}>
      <button type="button" className={styles.key} aria-label={`One less ${label}`} onClick={() => onStep(-1)}>
        <Minus size={16} aria-hidden />
      </button>
      <output className={styles.qty}>{text ?? qty}</output>
      <button type="button" className={styles.key} aria-label={`One more ${label}`} onClick={() => onStep(1)}>
        <Plus size={16} aria-hidden />
      </button>
    </fieldset>
  );
}
