/*
 * Draws one button for each item and marks as pressed the one whose value equals `value`. The
 * choice lives with the caller: a tap only reports the item's value, and the mark moves once that
 * comes back as `value`.
 */
import type { ReactNode } from "react";
import styles from "./PayModes.module.css";

interface ChoiceButtonsProps<T extends string> {
  /**
   * Values must differ, as they are also the React keys.
   */
  items: readonly { value: T; label: ReactNode; icon?: ReactNode }[];
  value: T;
  onChange(value: T): void;
  label: string;
}

/** Two to four equal buttons of which one is chosen; looks like the payment modes. */
export function ChoiceButtons<T extends string>({ items, value, onChange, label }: ChoiceButtonsProps<T>) {
  return (
    <div className={styles.modes} role="group" aria-label={label} data-equal="">
      {items.map((item) => (
        <button
          key={item.value}
          type="button"
          className={styles.mode}
          aria-pressed={item.value === value}
          onClick={() => onChange(item.value)}
        >
          {item.icon}
          {item.label}
        </button>
      ))}
    </div>
  );
}
