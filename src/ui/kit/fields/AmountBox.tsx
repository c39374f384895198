import { useId, useLayoutEffect, useRef } from "react";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import styles from "./AmountBox.module.css";
import { asNumberText } from "./NumberField.tsx";

interface AmountBoxProps {
  label: string;
  /** As typed, without the grouping that the box shows. */
  value: string;
  onChange(typed: string): void;
  /** Likely amounts, one tap each; those of nothing are left out. */
  quick: readonly (readonly [name: string, amount: number])[];
}

/** The one number of a payment, large and grouped while it is typed: nobody books ₹1,20,000 for ₹12,000. */
export function AmountBox({ label, value, onChange, quick }: AmountBoxProps) {
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  /** Where the caret stands, counted from the end: commas come and go before it. */
  const caret = useRef(0);
  const [whole = "", ...paise] = value.split(".");
  const shown = [whole && groupIndian(Number(whole)), ...paise].join(".");

  useLayoutEffect(() => {
    const field = input.current;
    if (field && document.activeElement === field) {
      const at = Math.max(0, shown.length - caret.current);
      field.setSelectionRange(at, at);
    }
  }, [shown]);

  const offered = quick.filter(([, amount], at) => amount > 0 && quick.findIndex((one) => one[1] === amount) === at);
  return (
    <div>
      <label htmlFor={id} className={styles.label}>
        {label} <i aria-hidden>*</i>
      </label>
      <div className={styles.box}>
        <span aria-hidden>₹</span>
        <input
          ref={input}
          id={id}
          inputMode="decimal"
          autoComplete="off"
          required
          data-autofocus
          placeholder="0.00"
          value={shown}
          onFocus={(event) => event.currentTarget.select()}
          onChange={({ currentTarget: field }) => {
            caret.current = field.value.length - (field.selectionStart ?? field.value.length);
            // The commas are the box's own, and wander while somebody deletes.
            onChange(asNumberText(field.value.replaceAll(",", ""), 2));
          }}
        />
      </div>
      <div className={styles.quick}>
        {offered.map(([name, amount]) => (
          <button key={name} type="button" onClick={() => onChange(String(amount))}>
            {name} {formatInr(amount)}
          </button>
        ))}
      </div>
    </div>
  );
}
