import type { CSSProperties } from "react";
import { splitPayment } from "../../../shared/bill.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { MoneyField } from "./MoneyField.tsx";
import styles from "./SplitFields.module.css";

interface SplitFieldsProps {
  total: number;
  /** Both as typed. */
  cash: string;
  upi: string;
  onChange(cash: string, upi: string): void;
  labels?: { cash?: string; upi?: string; due?: string };
  /** More than the bill may be handed over: only the bill's part is booked, and the rest is named as change. */
  givesChange?: boolean;
  /** Parts count as whole rupees, as the bill's total does. */
  whole?: boolean;
}

/** How much came in cash and how much by UPI; what is left stands beside them as udhaar. */
export function SplitFields({ total, cash, upi, onChange, labels, givesChange, whole }: SplitFieldsProps) {
  const partOf = (typed: string) => {
    const amount = Math.max(0, parseAmount(typed));
    return whole ? roundRupee(amount) : amount;
  };
  const cashPart = partOf(cash);
  const upiPart = partOf(upi);
  const { due, error } = splitPayment("SPLIT", total, cashPart, upiPart);
  return (
    <div className={styles.fields}>
      <MoneyField label={labels?.cash ?? "Cash"} value={cash} onChange={(typed) => onChange(typed, upi)} />
      <MoneyField label={labels?.upi ?? "UPI"} value={upi} onChange={(typed) => onChange(cash, typed)} />
      <div className={styles.due}>
        <span>{labels?.due ?? "Udhaar"}</span>
        <output data-due={due > 0 || undefined} style={{ "--letters": formatInr(due).length } as CSSProperties}>
          {formatInr(due)}
        </output>
      </div>
      {/* No refusal, which would scroll to itself: the key that takes a dish off the bill would go from under the finger. */}
      {error && (
        <p className={styles.note} data-due={!givesChange || undefined} role={givesChange ? "status" : "alert"}>
          {givesChange ? `${formatInr(cashPart + upiPart - total)} wapas dein` : error}
        </p>
      )}
    </div>
  );
}
