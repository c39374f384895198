import type { ReactNode } from "react";
import styles from "./EmptyText.module.css";

interface EmptyTextProps {
  /** A 24 px icon. */
  icon?: ReactNode;
  /** What is missing, as a sentence. */
  children: ReactNode;
  hint?: ReactNode;
  actionLabel?: string | undefined;
  onAction?: (() => void) | undefined;
}

/** What stands where nothing is yet, and the way to the first one. */
export function EmptyText({ icon, children, hint, actionLabel, onAction }: EmptyTextProps) {
  return (
    <div className={styles.empty}>
      {icon && (
        <span className={styles.icon} aria-hidden>
          {icon}
        </span>
      )}
      <p className={styles.sentence}>{children}</p>
      {hint && <p className={styles.hint}>{hint}</p>}
      {actionLabel && (
        <button type="button" className={styles.action} onClick={onAction}>
          {actionLabel}
        </button>
      )}
    </div>
  );
}
