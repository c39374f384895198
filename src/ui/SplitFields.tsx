import { formatInr } from "../shared/money.ts";
import { MoneyField } from "./MoneyField.tsx";
import styles from "./SplitFields.module.css";
import { splitPayment } from "./splitPayment.ts";

interface SplitFieldsProps {
  total: number;
  /** Both as typed. */
  cash: string;
  upi: string;
  onChange(cash: string, upi: string): void;
  labels?: { cash?: string; upi?: string; due?: string };
}

/** How much came in cash and how much by UPI; what is left stands beside them as udhaar. */
export function SplitFields({ total, cash, upi, onChange, labels }: SplitFieldsProps) {
  const { due, error } = splitPayment("SPLIT", total, cash, upi);
  return (
    <div className={styles.fields}>
      <MoneyField label={labels?.cash ?? "Cash"} value={cash} onChange={(typed) => onChange(typed, upi)} />
      <MoneyField label={labels?.upi ?? "UPI"} value={upi} onChange={(typed) => onChange(cash, typed)} />
      <div className={styles.due}>
        <span>{labels?.due ?? "Udhaar"}</span>
        <output data-due={due > 0 || undefined}>{formatInr(due)}</output>
      </div>
      {error && (
        <p className={styles.error} role="alert">
          {error}
        </p>
      )}
    </div>
  );
}
