import { type CSSProperties, type ReactNode, useRef } from "react";
import { formatInr } from "../../../shared/money.ts";
import { useStrip } from "../hooks/useStrip.ts";
import { Rupees } from "./Rupees.tsx";
import styles from "./StatCard.module.css";

interface StatCardProps {
  label: string;
  /** The figure as text: "₹12,480", "64". */
  value: ReactNode;
  /** Small lines under the figure. */
  lines?: readonly ReactNode[];
  tone?: "due" | "paid" | "warn" | "plain";
  onClick?(): void;
}

/** One figure of the day. Several of them join in a `StatStrip`. */
export function StatCard({ label, value, lines = [], tone = "plain", onClick }: StatCardProps) {
  const content = (
    <>
      <span className={styles.label}>{label}</span>
      <span
        className={styles.value}
        data-tone={tone}
        // Lakhs with paise are longer than a cell of six; a figure that is cut off is worth nothing.
        style={typeof value === "string" ? lettersOf(value) : undefined}
      >
        {value}
      </span>
      {lines.map((line, at) => (
        <span key={at} className={styles.line}>
          {line}
        </span>
      ))}
    </>
  );
  return onClick ? (
    <button type="button" className={styles.card} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div className={styles.card}>{content}</div>
  );
}

const lettersOf = (text: string) => ({ "--letters": text.length }) as CSSProperties;

interface InkStatProps {
  label: string;
  amount: number;
  /** What the amount is made of, as pairs of name and text. */
  parts?: readonly (readonly [name: string, text: string])[];
  onClick?(): void;
}

/** The one loud number of a screen; stands first in its strip. */
export function InkStat({ label, amount, parts = [], onClick }: InkStatProps) {
  const content = (
    <>
      <span className={styles.inkMain}>
        <span className={styles.inkLabel}>{label}</span>
        <span className={styles.inkAmount} style={lettersOf(formatInr(amount))}>
          <Rupees amount={amount} />
        </span>
      </span>
      {parts.length > 0 && (
        <span className={styles.parts}>
          {parts.map(([name, text]) => (
            <span key={name} className={styles.part}>
              <span className={styles.inkLabel}>{name}</span> <b>{text}</b>
            </span>
          ))}
        </span>
      )}
    </>
  );
  return onClick ? (
    <button type="button" className={styles.ink} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div className={styles.ink}>{content}</div>
  );
}

interface StatStripProps {
  children: ReactNode;
  label: string;
  /** Small cells that stay in one row, or one below the other, beside something larger. */
  small?: "row" | "column";
  /** A phone shows them in one line that scrolls, where a list should begin soon beneath. */
  brief?: boolean;
}

/** Cells joined in one frame with thin lines; on a phone two stand in a row below the ink cell. */
export function StatStrip({ children, label, small, brief }: StatStripProps) {
  const strip = useRef<HTMLDivElement>(null);
  useStrip(strip);
  return (
    <section className={styles.frame} aria-label={label} data-brief={brief || undefined}>
      <div ref={brief ? strip : undefined} className={styles.strip} data-small={small}>
        {children}
      </div>
    </section>
  );
}
