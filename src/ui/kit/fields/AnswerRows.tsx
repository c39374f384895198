import { ChevronDown } from "lucide-react";
import type { ReactNode } from "react";
import styles from "./AnswerRows.module.css";

/** What a form asks only now and then, each with its present answer: no empty field stands open. */
export const AnswerRows = ({ title = "Baaki, zaroorat ho to", children }: { title?: string; children: ReactNode }) => (
  <aside className={styles.answers} aria-label={title}>
    <h3 className={styles.title}>{title}</h3>
    {children}
  </aside>
);

interface AnswerRowProps {
  label: string;
  /** The answer as it stands: "5% GST, price me shamil", "Nahi likha". */
  value: ReactNode;
  /** The fields that change it; they open in place. */
  children: ReactNode;
  /** Begins open, because it holds what must be answered. */
  open?: boolean;
  onOpen?(): void;
}

/** One of the `AnswerRows`; also stands alone, above the sums of an editor. */
export const AnswerRow = ({ label, value, children, open, onOpen }: AnswerRowProps) => (
  <details className={styles.answer} open={open} onToggle={(event) => event.currentTarget.open && onOpen?.()}>
    <summary>
      <span className={styles.words}>
        <b>{label}</b>
        <span>{value}</span>
      </span>
      <ChevronDown size={18} aria-hidden />
    </summary>
    <div className={styles.fields}>{children}</div>
  </details>
);
