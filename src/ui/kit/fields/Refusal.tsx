import type { ReactNode } from "react";
import styles from "./Refusal.module.css";

interface RefusalProps {
  /** Without a sentence nothing stands there. */
  children: ReactNode;
  /** On the busy tint, where it stands alone and not below fields. */
  band?: boolean;
}

/** On a phone the key that was pressed may be far below. */
const bringIntoSight = (line: HTMLElement | null) => line?.scrollIntoView({ block: "nearest" });

/** Why something was not done, beside the key that was pressed. */
export const Refusal = ({ children, band }: RefusalProps) =>
  children ? (
    <p ref={bringIntoSight} className={styles.refusal} data-band={band || undefined} role="alert">
      {children}
    </p>
  ) : null;
