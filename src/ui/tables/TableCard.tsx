import type { ReactNode } from "react";
import styles from "./TableCard.module.css";

/** What a table is doing, as every floor shows it. */
export type TableState = "held" | "busy" | "printed" | "booked" | "vacant";

const signs: Record<TableState, string> = { held: "⏸️", busy: "🔴", printed: "🟡", booked: "🔵", vacant: "🟢" };

interface TableCardProps {
  /** "T5", "Parcel", "Table 5". */
  title: string;
  state: TableState;
  /** The one whose order is on the screen. */
  current?: boolean;
  /** A word above the figures: "Hold", "QR Editing...". */
  notice?: ReactNode;
  /** "₹770 · 8 items", a guest's name, or "Vacant". */
  figure: ReactNode;
  /** "24m · Busy · Raju". */
  detail?: ReactNode;
  /** A small button at the right: the QR code. */
  tool?: ReactNode;
  /** Badges above the figures and controls below, on floors with large cards. */
  badge?: ReactNode;
  /** The title on a line of its own, for long labels on narrow cards. */
  tall?: boolean;
  children?: ReactNode;
  onOpen(): void;
}

/** One table, tinted by its state; the whole card opens it. */
export function TableCard(props: TableCardProps) {
  const { title, state, current, notice, figure, detail, tool, badge, tall, children, onOpen } = props;
  return (
    <article
      className={styles.card}
      data-state={state}
      data-current={current || undefined}
      data-tall={tall || undefined}
    >
      <div className={styles.top}>
        <div className={styles.place}>
          <button type="button" className={styles.open} aria-current={current} onClick={onOpen}>
            {title}
          </button>
          <span className={styles.sign} aria-hidden>
            {signs[state]}
          </span>
        </div>
        <div className={styles.words}>
          {badge}
          {notice && <div className={styles.notice}>{notice}</div>}
          <div className={styles.figure}>{figure}</div>
          {detail && <div className={styles.detail}>{detail}</div>}
        </div>
        {tool && <div className={styles.tool}>{tool}</div>}
      </div>
      {children && <div className={styles.below}>{children}</div>}
    </article>
  );
}
