import type { ReactNode } from "react";
import { Rupees } from "../figures/Rupees.tsx";
import styles from "./BottomBar.module.css";

interface BottomBarProps {
  /** The small line: "13 pieces", "Table 5 · Notes/Review ↓". */
  summary: ReactNode;
  /** The amount, large; or a text in its place: "5 items · ₹440". */
  total: number | string;
  /** A tap on the figures: opens the cart or brings it into sight. */
  onOpen?(): void;
  openLabel?: string;
  /** The `MainButton`. */
  action: ReactNode;
}

/** The total and the next step on one line at the foot of a phone, above the navigation. Last child of what scrolls. */
export function BottomBar({ summary, total, onOpen, openLabel, action }: BottomBarProps) {
  const figures = (
    <>
      <span className={styles.summary}>{summary}</span>
      {typeof total === "number" ? (
        <span className={styles.total}>
          <Rupees amount={total} />
        </span>
      ) : (
        <span className={styles.text}>{total}</span>
      )}
    </>
  );
  return (
    <section className={styles.bar} data-ink="" data-keep-clear="" aria-label="Total">
      {onOpen ? (
        <button type="button" className={styles.figures} onClick={onOpen} title={openLabel}>
          {figures}
        </button>
      ) : (
        <div className={styles.figures}>{figures}</div>
      )}
      <div className={styles.action}>{action}</div>
    </section>
  );
}
