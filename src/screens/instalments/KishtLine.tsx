import type { InstallmentStatus } from "../../utils/emi/index.ts";
import styles from "./KishtLine.module.css";

interface KishtLineProps {
  /** One state for each instalment, in order. */
  states: readonly InstallmentStatus[];
  large?: boolean;
}

/** A plan at a glance: one box for each instalment. The words beside it say the same. */
export const KishtLine = ({ states, large }: KishtLineProps) => (
  <span className={styles.line} data-large={large || undefined} aria-hidden>
    {states.map((state, at) => (
      <i key={at} data-state={state} />
    ))}
  </span>
);
