import type { ReactNode } from "react";
import { Rupees } from "./Rupees.tsx";
import styles from "./TotalsBox.module.css";

interface TotalsBoxProps {
  total: number;
  /** "13 pieces", "Bill Total". */
  label: ReactNode;
  /** How the total came about: "₹1,204 − ₹20 + GST ₹59.20". */
  note?: ReactNode;
  /** Named sums above the total. */
  rows?: readonly (readonly [name: string, text: string])[];
  /** Shows paise always, as a tax bill does. */
  paise?: boolean;
  /** Total and main button on one line, as at a dialog's foot. */
  inline?: boolean;
  /** `MainButton`, `InkKey`s and `KeyRow`s. */
  children?: ReactNode;
}

/** What the customer pays and the step that takes it; pinned to the foot of a bill, never scrolled away. */
export function TotalsBox({ total, label, note, rows, paise, inline, children }: TotalsBoxProps) {
  return (
    <section className={styles.box} data-ink="" data-keep-clear="" data-inline={inline || undefined} aria-label="Total">
      {rows && (
        <dl className={styles.rows}>
          {rows.map(([name, text]) => (
            <div key={name}>
              <dt>{name}</dt> <dd>{text}</dd>
            </div>
          ))}
        </dl>
      )}
      <div className={styles.line}>
        <div className={styles.words}>
          <div className={styles.label}>{label}</div>
          {note && <div className={styles.note}>{note}</div>}
        </div>
        <output className={styles.total}>
          <Rupees amount={total} decimals={paise ? "paise" : "auto"} />
        </output>
      </div>
      {children && <div className={styles.actions}>{children}</div>}
    </section>
  );
}
