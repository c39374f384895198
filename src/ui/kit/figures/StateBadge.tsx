import type { ReactNode } from "react";
import styles from "./StateBadge.module.css";

export type BadgeTone = "red" | "orange" | "yellow" | "green" | "blue" | "purple" | "gray" | "accent";

/** A state in one word; the colour only repeats what the word says. */
export function StateBadge({ tone = "gray", children }: { tone?: BadgeTone; children: ReactNode }) {
  return (
    <span className={styles.badge} data-tone={tone}>
      {children}
    </span>
  );
}
