import type { ReactNode } from "react";
import styles from "./MainButton.module.css";

interface MainButtonProps {
  children: ReactNode;
  icon?: ReactNode;
  onClick?(): void;
  /** While it works it turns a wheel and takes no second tap. */
  busy?: boolean;
  disabled?: boolean;
  type?: "button" | "submit";
  form?: string;
  /** A dialog that opens gives it the focus, so that Enter goes on. */
  autoFocus?: boolean;
}

/** The next step: the one red button of its layer. */
export function MainButton({ children, icon, busy, disabled, autoFocus, ...button }: MainButtonProps) {
  return (
    <button
      {...button}
      type={button.type ?? "button"}
      data-autofocus={autoFocus || undefined}
      className={styles.main}
      disabled={disabled || busy}
      aria-busy={busy}
    >
      {busy ? <span className={styles.wheel} aria-hidden /> : icon}
      {children}
    </button>
  );
}

/** A key beside the main button on the ink ground. */
export function InkKey({ children, icon, busy, disabled, autoFocus: _, ...button }: MainButtonProps) {
  return (
    <button
      {...button}
      type={button.type ?? "button"}
      className={styles.key}
      disabled={disabled || busy}
      aria-busy={busy}
    >
      {busy ? <span className={styles.wheel} aria-hidden /> : icon}
      {children}
    </button>
  );
}

/** Buttons side by side at the foot of a total; a row with the main button is higher. */
export const KeyRow = ({ children }: { children: ReactNode }) => <div className={styles.row}>{children}</div>;
